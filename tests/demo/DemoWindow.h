// A window with examples of the controls, light widgets, layouts and dialogs in gui/, to try out by hand.
#pragma once

#include "gui/controls/Button.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/light/BasicLightWidgets.h"
#include "gui/window/Window.h"

#include <vector>

namespace Ardel::GUI::Demo {

class CDemoWindow : public CWindow, public CWidgetEventsTarget {
public:
    CDemoWindow();
    ~CDemoWindow() override;

    bool CreateNativeWindow(HWND owner) override { return CreateDialogWindow(owner); }
    bool OnCreate(const IWindowCreateEvent& event) override;
    void OnDestroy(const IEvent& event) override; // ends the message loop

protected:
    IWidgetEventsTarget* GetEventsTarget() override { return this; }

private:
    using CGroup = Layout::CGroupLayoutCell;

    // These functions create something at the end of a group.
    CGroup& AddGroup(CGroup& in, int type, int spacing, float relativeWidth = -1);
    template <class Widget>
    Widget& Add(CGroup& in, std::unique_ptr<Widget> widget, float relativeWidth = -1, float flex = 0);
    Widgets::CButton& AddButton(CGroup& in, const char* text, std::function<void()> action);
    LightWidgets::CTextLightWidget& AddLabel(CGroup& in, const char* text, bool heading);

    void FillControls(CGroup& column);
    void FillLightWidgets(CGroup& column);
    void FillViews(CGroup& column);
    void FillLayouts(CGroup& row);
    void FillDialogs(CGroup& row);

    void Say(const std::string& text) { status_->GetText().SetValue(text.c_str()); }
    void ShowMenu(IWidget& at);
    void Ask();
    void Choose();

    LightWidgets::CTextLightWidget* status_ = nullptr; // describes the user's last action
    std::unique_ptr<CWidgetLayoutCell> layout_;
    std::vector<std::unique_ptr<Core::CFunctionCommand>> commands_;
    std::vector<std::unique_ptr<IWidget>> widgets_;
};

} // namespace Ardel::GUI::Demo
