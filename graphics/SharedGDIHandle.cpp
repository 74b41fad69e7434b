/*
 * Deletes the held GDI object, unless its handle has become null.
 */
#include "graphics/SharedGDIHandle.h"

#include "platform/drawing/Gdi.h"

namespace Ardel::Graphics {

CSharedGDIHandle::~CSharedGDIHandle() {
    if (handle) DeleteObject(handle);
}

} // namespace Ardel::Graphics
