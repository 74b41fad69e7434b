#include "gui/PictureShare.h"

#include <map>

namespace Ardel::GUI {

namespace {

constexpr size_t MostBytes = size_t{448} << 20; // of a window

std::map<HWND, size_t>& GetTaken() {
    static std::map<HWND, size_t> taken;
    return taken;
}

} // namespace

bool CPictureShare::Take(HWND topLevel, size_t bytes) {
    Release();
    const auto entry = GetTaken().find(topLevel);
    const size_t taken = entry == GetTaken().end() ? 0 : entry->second;
    if (bytes > MostBytes - taken) return false;
    GetTaken()[topLevel] = taken + bytes;
    topLevel_ = topLevel;
    bytes_ = bytes;
    return true;
}

bool CPictureShare::Take(HWND topLevel, const Core::C2DSize& size) {
    return Take(topLevel, size_t{4} * static_cast<size_t>(size.width) * static_cast<size_t>(size.height));
}

void CPictureShare::Release() {
    if (bytes_ == 0) return;
    const auto entry = GetTaken().find(topLevel_);
    entry->second -= bytes_;
    if (entry->second == 0) GetTaken().erase(entry);
    bytes_ = 0;
}

} // namespace Ardel::GUI
