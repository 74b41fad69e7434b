#pragma once

#include "SkinEngine/parser/ParseReport.h"
#include "platform/Handles.h"

#include <functional>

namespace Ardel::AppEngine {

// Shows the user all problems in `log` in one message box. If `owner` is null, it opens over the active
// window. `then` runs when the box has been closed, or immediately if there is nothing to show.
void ReportSkinParsing(CoreUtilities::CMemMessageLog& log, HWND owner, bool showWarnings, bool showInfo,
                       std::function<void()> then = {});

} // namespace Ardel::AppEngine
