#pragma once

#include "SkinEngine/parser/ParseReport.h"
#include "platform/Handles.h"

#include <functional>

namespace Ardel::AppEngine {

// Tells the user in one message what was wrong with a skin, if anything. Null: over the window in front.
// `then` runs when the message has been read.
void ReportSkinParsing(CoreUtilities::CMemMessageLog& log, HWND owner, bool showWarnings, bool showInfo,
                       std::function<void()> then = {});

} // namespace Ardel::AppEngine
