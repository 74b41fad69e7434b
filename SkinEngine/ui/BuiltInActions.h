// The action types that every skin can use: they open file and folder dialogs, message boxes and URLs.
#pragma once

namespace Ardel::Core {
class ICapture;
}

namespace Ardel::AppEngine {

class CSkinModelFactory;

// The user's answer to a dialog is applied between BeginCapture and EndCapture of `gesture`, as one edit.
void RegisterBuiltInActions(CSkinModelFactory& factory, Core::ICapture& gesture);

} // namespace Ardel::AppEngine
