#include "gui/window/DefaultButtonManager.h"

#include <algorithm>

namespace Ardel::GUI {

void CDefaultButtonManager::SetDefault(IButton* button) {
    if (!button) {
        current_ = nullptr; // doesn't change the button, which may be about to be deleted
        return;
    }
    const bool isRegistered =
        std::any_of(buttons_.begin(), buttons_.end(), [&](const Entry& e) { return e.button == button; });
    if (!isRegistered) Register(button);
    if (current_) current_->SetDefault(false);
    button->SetDefault(true);
    current_ = button;
}

void CDefaultButtonManager::Register(IButton* button) {
    auto command = std::make_unique<Core::CFunctionCommand>([this, button] { SetDefault(button); });
    button->GetFocusChangeEvent().AddListener(command.get());
    buttons_.push_back({button, std::move(command)});
}

void CDefaultButtonManager::Unregister(IButton* button) {
    const auto entry =
        std::find_if(buttons_.begin(), buttons_.end(), [&](const Entry& e) { return e.button == button; });
    if (entry == buttons_.end()) return;
    button->GetFocusChangeEvent().RemoveListener(entry->onFocusChange.get());
    buttons_.erase(entry);
}

void CDefaultButtonManager::Clear() {
    for (const Entry& entry : buttons_)
        entry.button->GetFocusChangeEvent().RemoveListener(entry.onFocusChange.get());
    buttons_.clear();
}

} // namespace Ardel::GUI
