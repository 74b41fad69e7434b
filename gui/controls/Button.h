#pragma once

#include "gui/widget/Widget.h"
#include "gui/window/DefaultButtonManager.h"

namespace Ardel::GUI {

class IButtonEventsHandler {
public:
    virtual void OnClick() = 0;
    virtual ~IButtonEventsHandler() = default;
};

} // namespace Ardel::GUI

namespace Ardel::GUI::Widgets {

class CButtonBase : public CWidget {
public:
    Core::IEventProvider& GetClickEvent() { return clicked_; }
    void SetText(const char* text);
    std::string GetText() const;

protected:
    bool CreateButton(IWidget* parent, DWORD style);
    void SendClick(); // has the same effect as a mouse click
    void ProcessNativeEvent(INativeEvent& event) override;
    virtual void OnClicked() { clicked_.Notify(); }

private:
    Core::CEventProvider clicked_;
    std::string caption_;
};

class CButton : public CButtonBase, public virtual IButton {
public:
    CButton() { SetSize({75, 23}); }
    bool Create(IWidget* parent) override;
    void SetDefault(bool isDefault) override;
    void Click() override { SendClick(); }

protected:
    void ProcessNativeEvent(INativeEvent& event) override;
};

class CCheckBoxBase : public CButtonBase {
public:
    CCheckBoxBase() { SetSize({13, 13}); }
    bool Create(IWidget* parent) override;
    void Click() { SendClick(); }
    void SetPushLike(bool pushLike); // true: looks like a button, which stays pressed while it is checked
    bool IsChecked() const;
    void SetChecked(bool checked);

protected:
    virtual IButtonEventsHandler& GetEventsHandler() = 0; // called before the listeners of the click event
    void OnClicked() override;

private:
    bool pushLike_ = false;
};

} // namespace Ardel::GUI::Widgets
