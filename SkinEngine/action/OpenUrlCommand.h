#pragma once

#include "datamodel/CaptureObject.h"

namespace Ardel::AppEngine {

// Opens the text of a string object, as it is when the command runs, in the program meant for it.
class COpenUrlFunctionWrapperCommand : public virtual Core::ICommand,
                                       public virtual Core::IDisconnect,
                                       public virtual Core::TIConnect<const DataModel::IConstCaptureString*> {
public:
    void Connect(const DataModel::IConstCaptureString* url) override { url_ = url; }
    void Disconnect() override { url_ = nullptr; }
    void Execute() override;

private:
    const DataModel::IConstCaptureString* url_ = nullptr;
};

} // namespace Ardel::AppEngine
