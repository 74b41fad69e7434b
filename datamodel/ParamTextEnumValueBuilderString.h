// The labels of an enumeration as one text ("Sine;Triangle") that skins can change.
#pragma once

#include "datamodel/CaptureString.h"

namespace Ardel::DataModel::Objects {

// Setting the text replaces the labels of the parameter. The first label belongs to the parameter's minimum.
// The description must still exist when a text is set.
class CParamTextEnumValueBuilderString : public CCaptureString {
public:
    explicit CParamTextEnumValueBuilderString(IParamInfo& info) : paramInfo_(info) {}

protected:
    void StoreValue(const char* text) override;

private:
    IParamInfo& paramInfo_;
};

} // namespace Ardel::DataModel::Objects
