#include "SkinEngine/parser/ParseReport.h"

namespace Ardel::AppEngine {

std::optional<CParseReport> CreateParseReport(CoreUtilities::CMemMessageLog& log, bool showWarnings,
                                              bool showInfo) {
    // The index of both arrays is a Core::EMessageType.
    constexpr const char* Labels[] = {"error: ", "warning: ", "info: "};
    const bool isShown[] = {true, showWarnings, showInfo};
    constexpr bool withLabels = true;
    const auto listMessages = [&](std::string text, bool hasLabels) {
        for (const auto& entry : log.GetDistinctEntries())
            if (isShown[entry.type])
                text += std::string("\n- ") + (hasLabels ? Labels[entry.type] : "") + entry.text.GetString();
        return text;
    };
    if (log.GetCount(Core::MessageError) > 0)
        return CParseReport{Core::MessageError, "Skin Parsing Error",
                            listMessages("There were errors while parsing the skin:", withLabels)};
    if (showWarnings && log.GetCount(Core::MessageWarning) > 0)
        return CParseReport{Core::MessageWarning, "Skin Parsing Warning",
                            listMessages("There were warnings while parsing the skin:", withLabels)};
    log.Log(Core::MessageInformation, "Skin parsing successful", 0); // the report below lists it, too
    if (!showInfo) return std::nullopt;
    // Errors and visible warnings lead to the reports above, so this one lists only information.
    return CParseReport{Core::MessageInformation, "Skin Parsing Info",
                        listMessages("Information logged during skin parsing:", !withLabels)};
}

} // namespace Ardel::AppEngine
