// The state of top-level windows. Title, size and position can be set before the native window exists.
#pragma once

#include "foundation/core/Ownership.h"
#include "gui/NativeRoot.h"
#include "gui/window/DefaultButtonManager.h"

#include <string>

namespace Ardel::GUI {

class CWindowRoot : public TNativeRoot<IWindow> {
public:
    HWND GetTopLevelHandle() const override;
    void SetOwner(HWND owner) override;
    void SetTopMost() override;
    bool IsTransparent() const override;
    void SetOpacity(float opacity) override;
    void SetTitle(const char* title) override;
    const char* GetTitle() const override;
    Core::C2DRectangle GetClientArea() const override;

    IWidget* GetContent() const override { return contentLife_.IsAlive() ? content_.Get() : nullptr; }
    CDefaultButtonManager& GetDefaultButtonManager() override { return defaultButtons_; }
    void SetCloseOnEscape(bool close) override { closeOnEscape_ = close; }

    Core::IEventProvider& GetClosedByUserEvent() override { return closedByUserEvent_; }

protected:
    Core::CEventProvider closedByUserEvent_;
    mutable std::string title_;
    Core::TOwnership<IWidget> content_;
    Core::CLifeToken contentLife_; // the content may be deleted while it is in the window
    CDefaultButtonManager defaultButtons_;
    bool closeOnEscape_ = false;
    bool closedByUser_ = false;
};

} // namespace Ardel::GUI
