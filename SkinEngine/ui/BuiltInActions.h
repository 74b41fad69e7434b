// The action types that every skin can use: they open file and folder dialogs, message boxes and URLs.
#pragma once

namespace Ardel::Core {
class ICapture;
}

namespace Ardel::AppEngine {

class CSkinModelFactory;

// All changes that the user's answer to a dialog causes are captured as one gesture on `gesture`.
void RegisterBuiltInActions(CSkinModelFactory& factory, Core::ICapture& gesture);

} // namespace Ardel::AppEngine
