#include "SkinEngine/parser/ParseReport.h"

namespace Ardel::AppEngine {

std::optional<CParseReport> CreateParseReport(CoreUtilities::CMemMessageLog& log, bool showWarnings,
                                              bool showInfo) {
    constexpr const char* Labels[] = {"error: ", "warning: ", "info: "};
    const bool shown[] = {true, showWarnings, showInfo};
    const auto list = [&](std::string text, bool labelled) {
        for (const auto& entry : log.GetDistinctEntries())
            if (shown[entry.type])
                text += std::string("\n- ") + (labelled ? Labels[entry.type] : "") + entry.text.GetString();
        return text;
    };
    if (log.GetCount(Core::MessageError) > 0)
        return CParseReport{Core::MessageError, "Skin Parsing Error",
                            list("There were errors while parsing the skin:", true)};
    if (showWarnings && log.GetCount(Core::MessageWarning) > 0)
        return CParseReport{Core::MessageWarning, "Skin Parsing Warning",
                            list("There were warnings while parsing the skin:", true)};
    log.Log(Core::MessageInformation, "Skin parsing successful", 0);
    if (!showInfo) return std::nullopt;
    return CParseReport{Core::MessageInformation, "Skin Parsing Info",
                        list("Information logged during skin parsing:", false)};
}

} // namespace Ardel::AppEngine
