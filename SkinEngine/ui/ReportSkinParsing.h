#pragma once

#include "SkinEngine/parser/ParseReport.h"
#include "platform/Handles.h"

namespace Ardel::AppEngine {

// Tells the user in one message what was wrong with a skin, if anything. Null: over the window in front.
void ReportSkinParsing(CoreUtilities::CMemMessageLog& log, HWND owner, bool showWarnings, bool showInfo);

} // namespace Ardel::AppEngine
