// Opens files for reading, but nothing else that a path might lead to, for example a pipe or a device.
#pragma once

#include "platform/Types.h"

#include <fstream>
#include <string>

// Fails for anything but a regular file: opening a pipe, for example, could block forever.
PLATFORM_API std::ifstream OpenInputFile(const std::string& path);
