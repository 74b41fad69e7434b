// The action types that every skin has: dialogs for files and folders, messages, links.
#pragma once

namespace Ardel::Core {
class ICapture;
}

namespace Ardel::AppEngine {

class CSkinModelFactory;

// What an answer changes is a gesture of the skin.
void RegisterBuiltInActions(CSkinModelFactory& factory, Core::ICapture& gesture);

} // namespace Ardel::AppEngine
