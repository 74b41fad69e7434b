// Asks for one of several texts. Made by its caller, created over an owner and run once.
#pragma once

#include "gui/controls/Button.h"
#include "gui/controls/DropDownList.h"
#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/window/Window.h"

#include <vector>

namespace Ardel::GUI {

class CDropDownDialog : public CWindow, public CWidgetEventsTarget {
public:
    CDropDownDialog();
    ~CDropDownDialog() override;

    void SetPrompt(const char* text) { prompt_.GetText().SetValue(text); }
    void AddEntry(const char* text);
    bool CreateNativeWindow(HWND owner) override { return CreateDialogWindow(owner); }
    // False unless the person says "Ok"; the selection counts only then. It is -1 without entries.
    bool RunDialog(int& selection);

    bool OnCreate(const IWindowCreateEvent& event) override;

protected:
    IWidgetEventsTarget* GetEventsTarget() override { return this; }

private:
    void LayOut();
    void Leave(bool confirmed);

    std::vector<std::string> entries_;
    LightWidgets::CTextLightWidget prompt_{true};
    CLightWidgetAdapter promptHost_{&prompt_, false};
    Widgets::CDropDownList list_;
    Widgets::CButton ok_, cancel_;
    Core::CFunctionCommand onOk_{[this] { Leave(true); }};
    Core::CFunctionCommand onCancel_{[this] { Leave(false); }};
    int selection_ = -1;
    bool confirmed_ = false;
};

} // namespace Ardel::GUI
