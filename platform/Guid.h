// Class and interface identifiers as text.
#pragma once

#include "platform/Types.h"

// Writes "{XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX}" and a terminating zero. Returns the number of characters
// written, 39, or 0 if `size` is too small.
PLATFORM_API int StringFromGUID2(const GUID& guid, WCHAR* text, int size);

consteval int HexDigitValue(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    throw "not a hexadecimal digit";
}

// Converts text at compile time: ToGuid("00000000-0000-0000-C000-000000000046").
consteval GUID ToGuid(const char (&text)[37]) {
    uint8_t bytes[16] = {};
    int digit = 0;
    for (const char c : text) {
        if (c == '-' || c == 0) continue;
        bytes[digit / 2] = static_cast<uint8_t>(bytes[digit / 2] * 16 + HexDigitValue(c));
        ++digit;
    }
    if (digit != 32) throw "a GUID needs 32 hexadecimal digits";
    GUID guid{};
    for (int i = 0; i < 4; ++i)
        guid.Data1 = guid.Data1 << 8 | bytes[i];
    guid.Data2 = static_cast<uint16_t>(bytes[4] << 8 | bytes[5]);
    guid.Data3 = static_cast<uint16_t>(bytes[6] << 8 | bytes[7]);
    for (int i = 0; i < 8; ++i)
        guid.Data4[i] = bytes[8 + i];
    return guid;
}
