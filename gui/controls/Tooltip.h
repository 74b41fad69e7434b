// A tip that appears while the pointer rests over a widget, its tool. It shows an observable text.
#pragma once

#include "datamodel/CaptureString.h"
#include "foundation/core/Ownership.h"
#include "graphics/SharedFont.h"
#include "gui/widget/Widget.h"

#include <optional>

namespace Ardel::GUI::Widgets {

class CTooltipBase : public CWidget, public CWidgetEventsTarget {
public:
    using CTextSource = Core::TIConstValue<const char*>;

    CTooltipBase(CTextSource& text, bool balloon);
    ~CTooltipBase() override;

    // The parent is the tool.
    bool CreateIn(IWindow& window) override;
    bool Create(IWidget* parent) override;
    bool CreateAt(ILightWidget& context) override;
    IWidget* GetToolWidget() const; // of a light tool, the widget around it

    void SetFont(const Graphics::IFont& font);
    const Graphics::IFont& GetFont() const { return *font_; }
    void SetBackgroundColor(const Graphics::CColor& color);
    void SetTextColor(const Graphics::CColor& color);
    // Milliseconds; -1 is what the desktop finds right.
    void SetInitialDelay(int delay);
    void SetAutoPopDelay(int delay); // how long the tip stays
    // A press shows the tip at once. Otherwise it hides the tip until the button is released.
    void SetShowOnClick(bool show) { showOnClick_ = show; }

    IWidgetEventsTarget* GetEventsTarget() override { return this; }
    void OnDestroy(const IEvent& event) override;

private:
    bool CreateTip(IWidget& host);
    void JoinTool(IWidgetBase& tool);
    void LeaveTool();
    void OnToolEvent(const IEvent& event);
    void OnMouseInsideChanged(); // of a light tool
    void UpdateText();
    void ApplySettings();
    void Activate(bool active); // a change hides it, too
    void Rest();                // hidden until the pointer moves over the tool again
    void RelayMove();
    LRESULT SendTool(UINT message, const char* text) const;

    CTextSource& text_;
    const bool balloon_;
    bool showOnClick_ = false;
    std::unique_ptr<Graphics::IFont> font_ = Graphics::GetDefaultFont().Clone();
    std::optional<Graphics::CColor> backgroundColor_, textColor_;
    int initialDelay_ = -1, autoPopDelay_ = -1;

    HWND toolWindow_ = nullptr;
    IWidgetBase* tool_ = nullptr;
    Core::CLifeToken toolLife_;
    Core::TArgCommand<CTooltipBase, const IEvent&> onToolEvent_{this, &CTooltipBase::OnToolEvent};
    Core::TCommand<CTooltipBase> onMouseInsideChanged_{this, &CTooltipBase::OnMouseInsideChanged};
    Core::TCommand<CTooltipBase> onTextChanged_{this, &CTooltipBase::UpdateText};
};

// With a text of its own.
class CTooltip : public Core::THolder<DataModel::CCaptureText>, public CTooltipBase {
public:
    explicit CTooltip(bool balloon) : CTooltipBase(held_, balloon) {}
    void SetText(const char* text) { held_.SetValue(text); }
};

} // namespace Ardel::GUI::Widgets
