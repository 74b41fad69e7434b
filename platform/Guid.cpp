#include "platform/Guid.h"

#include <cstdio>

int StringFromGUID2(const GUID& guid, WCHAR* text, int size) {
    constexpr int length = 39;
    if (!text || size < length) return 0;
    char plain[length];
    const uint8_t* rest = guid.Data4;
    std::snprintf(plain, sizeof plain, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1,
                  guid.Data2, guid.Data3, rest[0], rest[1], rest[2], rest[3], rest[4], rest[5], rest[6],
                  rest[7]);
    for (int i = 0; i < length; ++i)
        text[i] = static_cast<WCHAR>(plain[i]);
    return length;
}
