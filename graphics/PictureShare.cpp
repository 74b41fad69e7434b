#include "graphics/PictureShare.h"

namespace Ardel::Graphics {

namespace {

size_t bytesLeft = size_t{448} << 20; // used only on the UI thread

} // namespace

bool CPictureShare::Reserve(size_t bytes) {
    Release();
    if (bytes > bytesLeft) return false;
    bytesLeft -= bytes;
    bytes_ = bytes;
    return true;
}

bool CPictureShare::Reserve(const Core::C2DSize& size) {
    return Reserve(size_t{4} * static_cast<size_t>(size.width) * static_cast<size_t>(size.height));
}

void CPictureShare::Release() {
    if (bytes_ == 0) return; // so that an unused object can be destroyed on any thread
    bytesLeft += bytes_;
    bytes_ = 0;
}

} // namespace Ardel::Graphics
