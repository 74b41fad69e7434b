#include "widgets/FineEditDialog.h"

#include "gui/Win32Event.h"
#include "gui/light/LightWidget.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"

#include <algorithm>

namespace Ardel::DataModel::GUIWidgets {

namespace {

// Forwards all calls to an object except BeginCapture and EndCapture, which begin and end a user's edit. The
// edit must last until the dialog is closed, but the text box would end it when the box loses the focus.
template <class Kind>
class TObjectWithoutGestures final : public virtual TObjectOf<Kind> {
public:
    explicit TObjectWithoutGestures(TObjectOf<Kind>& object) : object_(object) {}
    const typename Kind::IInfo& GetInfo() const override { return object_.GetInfo(); }
    typename Kind::T GetValue() const override { return object_.GetValue(); }
    void SetValue(typename Kind::T value) override { object_.SetValue(value); }
    Core::IEventProvider& GetValueChangedEvent() override { return object_.GetValueChangedEvent(); }
    Core::IEventProvider& GetBeginCaptureEvent() override { return object_.GetBeginCaptureEvent(); }
    Core::IEventProvider& GetEndCaptureEvent() override { return object_.GetEndCaptureEvent(); }
    bool IsCaptured() const override { return object_.IsCaptured(); }
    void BeginCapture() override {}
    void EndCapture() override {}

private:
    TObjectOf<Kind>& object_;
};

// Returns the top-left corner of the box, relative to the widget that shows the text. The box is aligned like
// the text in `place`, so that it covers the text even if `place` is narrower than the box.
Core::C2DPoint AlignWithText(const Core::C2DSize& box, const Core::C2DRectangle& place,
                             const Graphics::CTextFormat& format) {
    // If freeWidth is -20, a right-aligned box begins 20 pixels to the left of `place`.
    const int freeWidth = place.width - box.width;
    // Often there is a label above the widget, which the box must not cover.
    const int freeHeight = std::max(place.height - box.height, 0);
    // Each alignment is 0, 1 or 2: none, half or all of the free space is before the box.
    const bool isMultiline = !(format.flags & Graphics::CTextFormat::SingleLine); // always begins at the top
    return place.GetCorner() + Core::C2DVector(freeWidth * format.horizontal / 2,
                                               isMultiline ? 0 : freeHeight * format.vertical / 2);
}

} // namespace

CFineEditDialog::CFineEditDialog(Controls::CControlGesture& gesture)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()), gesture_(gesture) {}

void CFineEditDialog::ShowAt(GUI::ILightWidget& widget, const Core::C2DPoint& point,
                             const Graphics::CTextDrawer* text) {
    widget_ = &widget;
    SetVisible(false); // until the position is set
    // The box gets its width before it is created, because a narrow box would scroll its text.
    const std::optional<Core::C2DRectangle> fittedPlace = text ? FitBoxTo(text->GetSize()) : std::nullopt;
    CreateNativeWindow(widget.GetTopLevelHandle());
    Core::C2DPoint corner = point;
    if (text) {
        // The new window takes the focus from the widget, and the skin may then change the size of the text.
        // A box that was adapted to the old size must still cover the old place.
        const Core::C2DRectangle currentPlace({}, text->GetSize());
        corner = AlignWithText(GetSize(), fittedPlace.value_or(currentPlace), text->GetTextFormat());
    }
    SetPosition(widget.GetScreenPosition() + Core::C2DVector(corner));
    BringToFront();
    SetVisible(true);
}

// Removes the window's frame, which would be larger than the text box and too narrow to show the title.
bool CFineEditDialog::CreateNativeWindow(HWND owner) {
    if (!CreateToolFrameWindow(owner)) return false;
    GUI::SetStyleBits(GetHandle(), WS_OVERLAPPEDWINDOW, false);
    GUI::SetStyleBits(GetHandle(), WS_POPUP, true);
    return true;
}

bool CFineEditDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    GUI::Widgets::CTextEditBoxBase& box = GetEditBox();
    gesture_.Begin(); // OnDestroy ends the gesture, even if this function returns false
    if (!CWidgetEventsTarget::OnCreate(event) || !box.CreateIn(*this)) return false;
    SetTitle(GetObjectName());
    FitToContent();
    box.BeginTyping();
    box.SetFocus(true);
    const auto listen = [](Core::IEventProvider& provider, Core::ICommand& command) {
        provider.RemoveListener(&command); // still registered if the dialog has been open before
        provider.AddListener(command);
    };
    listen(box.GetFocusChangeEvent(), close_);
    listen(box.GetReturnEvent(), closeAndFocusWidget_);
    listen(GetFocusChangeEvent(), onFocusChanged_);
    return true;
}

void CFineEditDialog::OnDestroy(const GUI::IEvent& event) {
    gesture_.End();
    CWidgetEventsTarget::OnDestroy(event);
}

void CFineEditDialog::CloseAndFocusWidget() {
    const Core::CLifeToken life = GetLifeToken();
    Destroy();
    if (life.IsAlive()) widget_->SetFocus(true);
}

void CFineEditDialog::ProcessNativeEvent(GUI::INativeEvent& event) {
    const WPARAM key = event.GetMessage() == WM_KEYDOWN ? event.GetWParam() : 0;
    if (key != VK_ESCAPE && key != VK_TAB) return CWindow::ProcessNativeEvent(event);
    if (key == VK_ESCAPE) GetEditBox().DiscardTypedText();
    CloseAndFocusWidget();
}

void CFineEditDialog::OnFocusChanged() {
    const bool hasFocusInside = GUI::Win32Window::GetTopLevelHandle(GetFocus()) == GetHandle();
    if (hasFocusInside) return;
    // The window is still handling the focus message, so it is destroyed later.
    constexpr bool destroyCommandAfter = true;
    GetThreadInvoker().Post(new Core::TCommand<CFineEditDialog>(this, &CFineEditDialog::Destroy),
                            destroyCommandAfter);
}

CGUISysParamFineEditDialog::CGUISysParamFineEditDialog(Controls::IParamControl& control,
                                                       const Objects::IParamValueToText* widgetFormatter)
    : CFineEditDialog(control.GetGesture()), control_(control),
      param_(std::make_unique<TObjectWithoutGestures<CParamKind>>(control.GetConnectedObject())),
      box_(*param_), paramListener_(&control.GetParamInfoChangedEvent(), &reconnect_) {
    if (widgetFormatter) box_.GetControl().SetTypedTextFormatter(*widgetFormatter);
}

// The dialog covers part of the widget. If the user turns the wheel there, the widget's value should change.
void CGUISysParamFineEditDialog::ProcessNativeEvent(GUI::INativeEvent& event) {
    if (event.GetMessage() != WM_MOUSEWHEEL) return CFineEditDialog::ProcessNativeEvent(event);
    GUI::ILightWidget& widget = *widget_;
    const Core::CLifeToken life = widget.GetLifeToken();
    CloseAndFocusWidget();
    if (life.IsAlive()) widget.GetMouseTarget()->OnMouseWheel(GUI::CWin32MouseWheelEvent(event));
}

void CGUISysParamFineEditDialog::Reconnect() {
    auto param = std::make_unique<TObjectWithoutGestures<CParamKind>>(control_.GetConnectedObject());
    box_.Connect(*param);
    param_ = std::move(param);
    if (!IsCreated()) return;
    box_.BeginTyping();
    gesture_.Begin(); // connecting the control has ended the gesture on the old parameter
}

CGUISysStringFineEditDialog::CGUISysStringFineEditDialog(Controls::CStringControl& control)
    : CFineEditDialog(control.GetGesture()), control_(control),
      string_(std::make_unique<TObjectWithoutGestures<CStringKind>>(control)), box_(*string_),
      gestureListener_(&control.GetEndCaptureEvent(), &discardTypedText_) {
    box_.SetLiveUpdate(false);
}

// Makes the box as wide as the part of the text that isn't outside the screen. The box doesn't become
// narrower than before, so that at least some words can be read in it.
std::optional<Core::C2DRectangle> CGUISysStringFineEditDialog::FitBoxTo(const Core::C2DSize& text) {
    const int screenLeft = GetSystemMetrics(SM_XVIRTUALSCREEN) - widget_->GetScreenPosition().x;
    const Core::C2DRectangle screen(screenLeft, 0, GetSystemMetrics(SM_CXVIRTUALSCREEN), text.height);
    const Core::C2DRectangle visible = Core::C2DRectangle::Intersection({{}, text}, screen);
    const Core::C2DSize box = box_.GetSize();
    box_.SetSize({std::max(box.width, visible.width), box.height});
    return visible;
}

} // namespace Ardel::DataModel::GUIWidgets
