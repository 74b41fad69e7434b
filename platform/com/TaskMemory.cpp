#include "platform/com/TaskMemory.h"

#include <cstdlib>

void* CoTaskMemAlloc(size_t size) { return std::malloc(size); }
void CoTaskMemFree(void* block) { std::free(block); }

namespace {

// Needs no reference count, since its only object exists as long as the process.
class TaskMemory final : public IMalloc {
public:
    HRESULT QueryInterface(const GUID& wanted, void** object) override {
        if (!object) return E_POINTER;
        *object = wanted == IUnknown::iid || wanted == IMalloc::iid ? this : nullptr;
        return *object ? S_OK : E_NOINTERFACE;
    }
    ULONG AddRef() override { return 1; }
    ULONG Release() override { return 1; }
    void* Alloc(size_t size) override { return std::malloc(size); }
    void* Realloc(void* block, size_t size) override { return std::realloc(block, size); }
    void Free(void* block) override { std::free(block); }
};

} // namespace

HRESULT CoGetMalloc(DWORD context, IMalloc** allocator) {
    static TaskMemory memory;
    if (!allocator) return E_POINTER;
    *allocator = context == MEMCTX_TASK ? &memory : nullptr;
    return *allocator ? S_OK : E_INVALIDARG;
}
