// Opens files at names that everybody knows, or that somebody else has written down.
#pragma once

#include "platform/Types.h"

#include <fstream>
#include <string>

// Only regular files are opened: a pipe under such a name would be waited for without end.
PLATFORM_API std::ifstream OpenInputFile(const std::string& path);
