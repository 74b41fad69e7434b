// The action types that every skin has: dialogs for files and folders, messages, links.
#pragma once

namespace Ardel::AppEngine {

class CSkinModelFactory;

void RegisterBuiltInActions(CSkinModelFactory& factory);

} // namespace Ardel::AppEngine
