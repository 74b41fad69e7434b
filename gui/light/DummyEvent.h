// Placeholders for events, passed to event handlers that are called without a matching window message.
#pragma once

#include "gui/light/LightWidget.h"

namespace Ardel::GUI::Private {

class CDummyEvent : public virtual IEvent, public INativeEvent {
public:
    INativeEvent& GetNativeEvent() const override { return const_cast<CDummyEvent&>(*this); }
    UINT GetMessage() const override { return 0; }
    WPARAM GetWParam() const override { return 0; }
    LPARAM GetLParam() const override { return 0; }
    HWND GetHandle() const override { return nullptr; }
    LRESULT GetResult() const override { return 0; }
    void SetResult(LRESULT) override {}
};

// Says that no button is pressed and that the pointer is outside the widget.
class CDummyMouseEvent : public CDummyEvent, public IMouseEvent {
public:
    INativeEvent& GetNativeEvent() const override { return CDummyEvent::GetNativeEvent(); }
    Core::C2DPoint GetPosition() const override { return {-1, -1}; }
    bool IsKeyDown(EModifierKey) const override { return false; }
    bool IsButtonDown(EMouseButton) const override { return false; }
    bool IsAnyButtonDown() const override { return false; }
};

// Ends the press of a widget that won't get the actual release, for example because it was removed.
inline void ReleaseButtons(ILightWidget& widget) {
    const Core::CLifeToken life = widget.GetLifeToken();
    const CDummyMouseEvent event;
    // If the widget had appeared under the resting pointer, it hasn't got OnMouseLeave from its host. Without
    // it, a button would take the release for a click.
    if (widget.IsMouseInside()) widget.GetMouseTarget()->OnMouseLeave(event);
    if (life.IsAlive()) widget.GetMouseTarget()->OnLeftButtonUp(event);
    if (life.IsAlive()) widget.GetMouseTarget()->OnRightButtonUp(event);
}

} // namespace Ardel::GUI::Private
