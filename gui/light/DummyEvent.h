// For notifications that no message of the desktop stands behind.
#pragma once

#include "gui/Event.h"

namespace Ardel::GUI::Private {

class CDummyEvent : public IEvent, public INativeEvent {
public:
    INativeEvent& GetNativeEvent() const override { return const_cast<CDummyEvent&>(*this); }
    UINT GetMessage() const override { return 0; }
    WPARAM GetWParam() const override { return 0; }
    LPARAM GetLParam() const override { return 0; }
    HWND GetHandle() const override { return nullptr; }
    LRESULT GetResult() const override { return 0; }
    void SetResult(LRESULT) override {}
};

} // namespace Ardel::GUI::Private
