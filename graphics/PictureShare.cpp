#include "graphics/PictureShare.h"

namespace Ardel::Graphics {

namespace {

size_t bytesLeft = size_t{448} << 20; // on the thread of the interface

} // namespace

bool CPictureShare::Take(size_t bytes) {
    Release();
    if (bytes > bytesLeft) return false;
    bytesLeft -= bytes;
    bytes_ = bytes;
    return true;
}

bool CPictureShare::Take(const Core::C2DSize& size) {
    return Take(size_t{4} * static_cast<size_t>(size.width) * static_cast<size_t>(size.height));
}

void CPictureShare::Release() {
    if (bytes_ == 0) return; // an empty one may go on any thread
    bytesLeft += bytes_;
    bytes_ = 0;
}

} // namespace Ardel::Graphics
