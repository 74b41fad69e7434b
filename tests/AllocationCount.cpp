#include "tests/AllocationCount.h"

#include <cstdlib>
#include <new>

namespace {

thread_local long count = 0;

void* Allocate(std::size_t size) noexcept {
    ++count;
    return std::malloc(size);
}
void* AllocateOrThrow(std::size_t size) {
    if (void* const block = Allocate(size)) return block;
    throw std::bad_alloc();
}

} // namespace

long GetAllocationCount() { return count; }

// All forms of new and delete are replaced, because with a sanitizer they don't call each other.
void* operator new(std::size_t size) { return AllocateOrThrow(size); }
void* operator new[](std::size_t size) { return AllocateOrThrow(size); }
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return Allocate(size); }
void* operator new[](std::size_t size, const std::nothrow_t&) noexcept { return Allocate(size); }
void operator delete(void* block) noexcept { std::free(block); }
void operator delete[](void* block) noexcept { std::free(block); }
void operator delete(void* block, std::size_t) noexcept { std::free(block); }
void operator delete[](void* block, std::size_t) noexcept { std::free(block); }
