// What a person is told after a skin was read.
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

// One report for all messages, or none when there is nothing to show. A parse without errors
// or shown warnings adds a line that says so to the log.
std::optional<CParseReport> CreateParseReport(CoreUtilities::CMemMessageLog& log, bool showWarnings,
                                              bool showInfo);

} // namespace Ardel::AppEngine
