#pragma once

// How often this thread has asked for memory with new.
long GetAllocationCount();
