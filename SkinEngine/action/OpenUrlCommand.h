#pragma once

#include "datamodel/CaptureObject.h"

namespace Ardel::AppEngine {

// Opens the URL that a string object contains when the command runs, for example in the web browser.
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
