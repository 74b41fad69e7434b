// A GDI object, such as a bitmap or a font, that is deleted together with the last object that uses it.
#pragma once

#include "platform/Handles.h"

#include <memory>

namespace Ardel::Graphics {

struct CSharedGDIHandle {
    explicit CSharedGDIHandle(HGDIOBJ handle) : handle(handle) {}
    CSharedGDIHandle(const CSharedGDIHandle&) = delete;
    CSharedGDIHandle& operator=(const CSharedGDIHandle&) = delete;
    ~CSharedGDIHandle();

    HGDIOBJ handle; // may be null
};

inline std::shared_ptr<CSharedGDIHandle> MakeSharedGDIHandle(HGDIOBJ handle) {
    return std::make_shared<CSharedGDIHandle>(handle);
}

} // namespace Ardel::Graphics
