// Which push button of a window the Return key clicks: the one chosen last, or the one that has
// gained or lost the focus since.
#pragma once

#include "gui/Object.h"

#include <list>

namespace Ardel::GUI {

class IButton : public virtual IWidget {
public:
    virtual void SetDefault(bool isDefault) = 0; // how it looks
    virtual void Click() = 0;
};

// Registered buttons must live until they are unregistered or all are cleared. The present default
// stays known after that: give another one, or null, before it goes.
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
