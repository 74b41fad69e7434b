#pragma once

// The number of allocations with new on the calling thread.
long GetAllocationCount();
