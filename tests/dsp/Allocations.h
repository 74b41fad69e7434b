#pragma once

#include <atomic>

// How often this program has asked for memory with new.
extern std::atomic<int> allocations;
