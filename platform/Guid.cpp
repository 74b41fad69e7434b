#include "platform/Guid.h"

#include <cstdio>

int StringFromGUID2(const GUID& guid, WCHAR* text, int size) {
    constexpr int length = 39; // including the final zero
    if (!text || size < length) return 0;
    char plain[length];
    const uint8_t* last = guid.Data4;
    std::snprintf(plain, sizeof plain, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1,
                  guid.Data2, guid.Data3, last[0], last[1], last[2], last[3], last[4], last[5], last[6],
                  last[7]);
    for (int i = 0; i < length; ++i)
        text[i] = static_cast<WCHAR>(plain[i]);
    return length;
}
