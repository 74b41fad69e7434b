#pragma once

namespace Ardel {

// How often this thread has allocated with new.
long GetAllocationCount();

} // namespace Ardel
