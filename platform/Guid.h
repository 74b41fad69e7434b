// Class and interface identifiers as text.
#pragma once

#include "platform/Types.h"

// Writes "{XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX}" with its end zero. Answers the
// units written, 39, or 0 when they do not fit.
PLATFORM_API int StringFromGUID2(const GUID& guid, WCHAR* text, int size);
