// A tip that appears while the pointer rests over a widget, which is called its tool.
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

    // The argument becomes the tool.
    bool CreateIn(IWindow& window) override;
    bool Create(IWidget* parent) override;
    bool CreateAt(ILightWidget& context) override;
    IWidget* GetToolWidget() const; // the tool itself or, if that is a light widget, its native host

    void SetFont(const Graphics::IFont& font);
    const Graphics::IFont& GetFont() const { return *font_; }
    void SetBackgroundColor(const Graphics::CColor& color);
    void SetTextColor(const Graphics::CColor& color);
    // Times in milliseconds; -1 for the system's default.
    void SetInitialDelay(int delay);
    void SetAutoPopDelay(int delay); // how long the tip is shown
    // True: pressing a mouse button shows the tip after the initial delay, even if the mouse moves. False: it
    // hides the tip until the button is released.
    void SetShowOnClick(bool show) { showOnClick_ = show; }

    IWidgetEventsTarget* GetEventsTarget() override { return this; }
    void OnDestroy(const IEvent& event) override;

private:
    bool CreateTipWindow(IWidget& host);
    void AttachToTool(IWidgetBase& tool);
    void DetachFromTool();
    void OnToolEvent(const IEvent& event);
    void OnMouseInsideChanged(); // called only if the tool is a light widget
    void UpdateText();
    void ApplySettings();
    void Activate(bool active); // false hides the tip; true lets it appear again when the mouse moves
    void HideUntilMouseMoves();
    void RelayMouseMove();
    void ShowAfterDelay();
    LRESULT SendToolMessage(UINT message, const char* text) const;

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

// A tooltip that owns its text.
class CTooltip : public Core::THolder<DataModel::CCaptureText>, public CTooltipBase {
public:
    explicit CTooltip(bool balloon) : CTooltipBase(held_, balloon) {}
    void SetText(const char* text) { held_.SetValue(text); }
};

} // namespace Ardel::GUI::Widgets
