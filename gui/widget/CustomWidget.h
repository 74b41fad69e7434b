// Widgets that only contain other widgets.
#pragma once

#include "gui/widget/Widget.h"

namespace Ardel::GUI {

class CCustomWidget : public CWidget {
public:
    explicit CCustomWidget(bool doubleClicks) : doubleClicks_(doubleClicks) {}
    bool Create(IWidget* parent) override { return CreateNativeChild(parent, true, doubleClicks_); }

private:
    bool doubleClicks_;
};

// Contains the editor. Of all our windows, only this one is a direct child of the host's window.
class CIsolationWidget : public CWidget {
public:
    bool Create(IWidget* parent) override { return CreateNativeChild(parent, false, false); }
    bool CreateUnder(HWND parent) { return CreateNativeChild(parent, false, false); }
};

} // namespace Ardel::GUI
