// The labels of an enumeration as one text ("Sine;Triangle") that skins can change.
#pragma once

#include "datamodel/CaptureString.h"

namespace Ardel::DataModel::Objects {

// A new text labels the parameter again, from its minimum on. The description must be
// there as long as texts are set.
class CParamTextEnumValueBuilderString : public CCaptureString {
public:
    explicit CParamTextEnumValueBuilderString(IParamInfo& info) : paramInfo_(info) {}

protected:
    void StoreValue(const char* text) override;

private:
    IParamInfo& paramInfo_;
};

} // namespace Ardel::DataModel::Objects
