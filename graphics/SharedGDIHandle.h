// An object of the desktop's drawing that several of ours share. It goes with the last of them.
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
