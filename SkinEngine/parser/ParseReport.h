// The report that the user gets after a skin has been read.
#pragma once

#include "foundation/core/MessageLog.h"

#include <optional>
#include <string>

namespace Ardel::AppEngine {

struct CParseReport {
    Core::EMessageType type;
    const char* title;
    std::string text;
};

// Combines the messages in `log` into one report. Returns nullopt if there is nothing to show. If there are
// no errors, and no warnings to show, the function also logs that parsing was successful.
std::optional<CParseReport> CreateParseReport(CoreUtilities::CMemMessageLog& log, bool showWarnings,
                                              bool showInfo);

} // namespace Ardel::AppEngine
