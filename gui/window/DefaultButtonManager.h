// Determines which button of a window the Return key clicks: the last one that got the focus or was passed to
// SetDefault. A button that loses the focus becomes the default again, even if SetDefault has replaced it.
#pragma once

#include "gui/Object.h"

#include <list>

namespace Ardel::GUI {

class IButton : public virtual IWidget {
public:
    virtual void SetDefault(bool isDefault) = 0; // changes only the appearance
    virtual void Click() = 0;
};

// Before a button is destroyed, it must be unregistered. If it is the default button, SetDefault must be
// called as well, with another button or null, since Unregister and Clear don't change the default.
class CDefaultButtonManager {
public:
    CDefaultButtonManager() = default;
    CDefaultButtonManager(const CDefaultButtonManager&) = delete;
    CDefaultButtonManager& operator=(const CDefaultButtonManager&) = delete;
    ~CDefaultButtonManager() { Clear(); }

    IButton* GetDefault() const { return current_; }
    void SetDefault(IButton* button);
    void Register(IButton* button);
    void Unregister(IButton* button);
    void Clear();

private:
    struct Entry {
        IButton* button;
        std::unique_ptr<Core::ICommand> onFocusChange;
    };

    IButton* current_ = nullptr;
    std::list<Entry> buttons_;
};

} // namespace Ardel::GUI
