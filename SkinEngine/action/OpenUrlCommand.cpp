#include "SkinEngine/action/OpenUrlCommand.h"

#include "foundation/system/Folders.h"

namespace Ardel::AppEngine {

void COpenUrlFunctionWrapperCommand::Execute() {
    if (url_) System::OpenDocument(url_->GetValue());
}

} // namespace Ardel::AppEngine
