#include "SkinEngine/ui/ReportSkinParsing.h"

#include "gui/dialogs/MessageBox.h"

namespace Ardel::AppEngine {

void ReportSkinParsing(CoreUtilities::CMemMessageLog& log, HWND owner, bool showWarnings, bool showInfo,
                       std::function<void()> then) {
    const auto report = CreateParseReport(log, showWarnings, showInfo);
    if (!report) {
        if (then) then();
        return;
    }
    const auto show = report->type == Core::MessageError     ? &GUI::ShowErrorMessage
                      : report->type == Core::MessageWarning ? &GUI::ShowWarningMessage
                                                             : &GUI::ShowInformationMessage;
    show(owner, report->text.c_str(), report->title, std::move(then));
}

} // namespace Ardel::AppEngine
