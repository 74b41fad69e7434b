#include "foundation/core/Text.h"

#include <array>
#include <cfloat>
#include <charconv>
#include <cmath>
#include <string_view>
#include <utility>

namespace Ardel::Core {

namespace {

bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

const char* SkipBlanks(const char* text) {
    while (IsBlank(*text))
        ++text;
    return text;
}

int GetDigitValue(char c) {
    if (IsDigit(c)) return c - '0';
    if (c >= 'a' && c <= 'z') return c - 'a' + 10;
    if (c >= 'A' && c <= 'Z') return c - 'A' + 10;
    return 36; // not a digit in any base up to 36
}

char ToLower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

// The numbers are values of EParamType (foundation/description/ParamInfo.h).
bool IsBooleanType(int type) { return type == 0 || type == 3; }
bool IsIntegerType(int type) { return type == 1; }

// A number that is out of range for a double is either too large or too close to 0. from_chars doesn't tell
// which.
bool IsTooLarge(std::string_view number) {
    const size_t mantissaLength = std::min(number.find_first_of("eE"), number.size());
    const size_t point = std::min(number.find('.'), mantissaLength);
    const size_t firstDigit = number.find_first_not_of("0."); // other than 0
    int32_t exponent = 0;
    if (mantissaLength < number.size()) ParseInt(&number[mantissaLength + 1], exponent);
    // This sum is roughly the number's power of ten. Because the number is out of range, the sum is far from
    // 0: about 308 or more, or about -308 or less.
    return static_cast<int64_t>(point) - static_cast<int64_t>(firstDigit) + exponent > 0;
}

constexpr char base64Alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The position of each character in base64Alphabet. Other characters are read as 'A', whose value is 0.
constexpr auto base64Values = [] {
    std::array<uint8_t, 256> values{};
    for (uint8_t i = 0; i < 64; ++i)
        values[static_cast<uint8_t>(base64Alphabet[i])] = i;
    return values;
}();
uint32_t Base64Value(char c) { return base64Values[static_cast<uint8_t>(c)]; }

// The number of bytes that a group of four characters stands for: 3, or less if it ends with padding.
int Base64GroupSize(const char* group) { return group[3] != '=' ? 3 : group[2] != '=' ? 2 : 1; }

} // namespace

int StringLength(const char* text) { return text ? static_cast<int>(std::strlen(text)) : 0; }

bool AreStringsEqual(const char* a, const char* b) { return a && b ? std::strcmp(a, b) == 0 : a == b; }

int FindCharFrom(const char* text, char c, int from) {
    if (!text || from > StringLength(text)) return -1;
    const char* const found = std::strchr(text + from, c);
    return found ? static_cast<int>(found - text) : -1;
}

int ReverseFindCharFrom(const char* text, char c, int from) {
    if (!text) return -1;
    const int length = StringLength(text);
    int i = from > 0 && from <= length ? from : length;
    while (i >= 0 && text[i] != c)
        --i;
    return i;
}

int FindStringFrom(const char* text, const char* pattern, int from) {
    if (!pattern || from >= StringLength(text)) return -1;
    const char* const found = std::strstr(text + from, pattern);
    return found ? static_cast<int>(found - text) : -1;
}

int SpanExcludingFrom(const char* text, const char* set, int from) {
    if (from >= StringLength(text)) return -1;
    return static_cast<int>(std::strcspn(text + from, set ? set : ""));
}

int ParseInt(const char* text, int32_t& out, int base) {
    if (!text) return 0;
    const char* p = SkipBlanks(text);
    const bool negative = *p == '-';
    if (negative || *p == '+') ++p;
    const bool hasHexPrefix = p[0] == '0' && ToLower(p[1]) == 'x' && GetDigitValue(p[2]) < 16;
    // As with strtol, base 0 reads "0x1f" as 31 and "017" as 15, and base 16 also accepts the prefix.
    if (base == 0) base = hasHexPrefix ? 16 : *p == '0' ? 8 : 10;
    if (base == 16 && hasHexPrefix) p += 2;

    const char* const digits = p;
    const int64_t limit = negative ? -int64_t{INT32_MIN} : INT32_MAX;
    int64_t value = 0;
    for (; GetDigitValue(*p) < base; ++p)
        value = std::min(value * base + GetDigitValue(*p), limit);
    if (p == digits) return 0;
    out = static_cast<int32_t>(negative ? -value : value);
    return static_cast<int>(p - text); // the number of characters read
}

int ParseDouble(const char* text, double& out) {
    if (!text) return 0;
    const char* const sign = SkipBlanks(text);
    const bool isNegative = *sign == '-';
    const char* const number = isNegative || *sign == '+' ? sign + 1 : sign;
    // Checked here, because from_chars also accepts "inf", "nan" and another minus.
    const bool hasDigits = IsDigit(number[0]) || (number[0] == '.' && IsDigit(number[1]));
    if (!hasDigits) return 0;

    // The number may end before latestEnd: in "1-2", all characters are accepted here, but the number is 1.
    const char* const latestEnd = number + std::strspn(number, "0123456789.eE+-");
    double value = 0;
    const auto [end, error] = std::from_chars(number, latestEnd, value);
    const bool isOutOfRange = error != std::errc() || std::isinf(value);
    if (isOutOfRange) value = IsTooLarge({number, end}) ? DBL_MAX : 0;
    out = isNegative ? -value : value;
    return static_cast<int>(end - text); // the number of characters read
}

bool TextToNumber(const char* text, double& out) {
    double value;
    const int n = ParseDouble(text, value);
    if (n == 0 || *SkipBlanks(text + n)) return false;
    out = value;
    return true;
}

void IntToText(int32_t value, CCharString& text, bool append, int reserve) {
    char digits[12];
    *std::to_chars(digits, digits + sizeof digits - 1, value).ptr = 0;
    if (reserve > 0) text.Reserve(reserve);
    if (append)
        text.Append(digits);
    else
        text.Assign(digits, false);
}

CCharString FormatDouble(const char* format, double value) {
    CCharString text;
    text.Reserve(511); // Format truncates the text to this length
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
    text.Format(format, value);
#pragma GCC diagnostic pop
    return text.GetString(); // a copy that has no unused memory
}

uint32_t HashCString(const char* text) {
    uint32_t hash = 2166136261u;
    for (; text && *text; ++text)
        hash = hash * 16777619u ^ static_cast<uint32_t>(static_cast<signed char>(*text));
    return hash;
}

bool HasWildcard(const char* text) { return FindCharFrom(text, '*', 0) >= 0; }

bool MatchWildcard(const char* text, const char* pattern, bool caseSensitive, char terminator) {
    if (!text) text = "";
    if (!pattern) pattern = "";
    const auto atEnd = [&](const char* p) { return *p == 0 || *p == terminator; };
    const auto equal = [&](char a, char b) { return caseSensitive ? a == b : ToLower(a) == ToLower(b); };

    // A star first matches no characters. Whenever the pattern after it doesn't match, the latest star
    // matches one character more, and the pattern after the star is compared with the remaining text. For
    // example, to match "aab" with "*ab", the star first matches nothing, then the first "a".
    const char* afterStar = nullptr;
    const char* endOfStarMatch = nullptr;
    while (!atEnd(text)) {
        if (!atEnd(pattern) && *pattern == '*') {
            afterStar = ++pattern;
            endOfStarMatch = text;
        } else if (!atEnd(pattern) && equal(*text, *pattern)) {
            ++text;
            ++pattern;
        } else if (afterStar) {
            pattern = afterStar;
            text = ++endOfStarMatch;
        } else {
            return false;
        }
    }
    while (!atEnd(pattern) && *pattern == '*') // these match no characters
        ++pattern;
    return atEnd(pattern);
}

bool ParseParamValue(const char* text, double& value, int type) {
    const bool isBoolean = IsBooleanType(type);
    const bool isContinuous = !isBoolean && !IsIntegerType(type);
    if (isContinuous) return ParseDouble(text, value) > 0;
    if (int32_t number; ParseInt(text, number) > 0) {
        value = number;
        return true;
    }
    if (!isBoolean) return false;
    const bool isTrue = AreStringsEqual(text, "true") || AreStringsEqual(text, "yes");
    const bool isFalse = AreStringsEqual(text, "false") || AreStringsEqual(text, "no");
    if (!isTrue && !isFalse) return false;
    value = isTrue;
    return true;
}

double QuantizeParamValue(double value, double min, double max, int type) {
    if (IsBooleanType(type)) return value - min > (max - min) * 0.5 ? max : min;
    if (IsIntegerType(type)) return value < 0 ? -std::floor(-value + 0.5) : std::floor(value + 0.5);
    return value;
}

int32_t ToInt32(double value) {
    if (std::isnan(value)) return 0;
    return static_cast<int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
}

CCharString Base64Encode(const void* data, int size) {
    CCharString text;
    text.Reserve((size + 2) / 3 * 4); // four characters for up to three bytes
    const auto* bytes = static_cast<const uint8_t*>(data);
    char block[1024 * 4]; // groups of four characters to append to the text together, which is quicker
    int used = 0;
    for (int left = size; left > 0; left -= 3, bytes += 3) {
        const bool hasSecondByte = left > 1;
        const bool hasThirdByte = left > 2;
        const uint32_t first = bytes[0];
        const uint32_t second = hasSecondByte ? bytes[1] : 0;
        const uint32_t third = hasThirdByte ? bytes[2] : 0;
        const uint32_t bits = first << 16 | second << 8 | third;
        block[used++] = base64Alphabet[bits >> 18];
        block[used++] = base64Alphabet[bits >> 12 & 63];
        block[used++] = hasSecondByte ? base64Alphabet[bits >> 6 & 63] : '=';
        block[used++] = hasThirdByte ? base64Alphabet[bits & 63] : '=';
        if (used == sizeof block) {
            text.AppendChars(block, used);
            used = 0;
        }
    }
    text.AppendChars(block, used);
    return text;
}

int Base64DecodedSize(const char* text, int length) {
    if (!text || length <= 0 || length % 4 != 0) return 0;
    int size = 0;
    for (int i = 0; i < length; i += 4)
        size += Base64GroupSize(text + i);
    return size;
}

bool Base64Decode(const char* text, std::vector<uint8_t>& data) {
    const int length = StringLength(text);
    if (!text || length % 4 != 0) return false;
    data.resize(static_cast<size_t>(Base64DecodedSize(text, length)));
    uint8_t* byte = data.data();
    for (const char* group = text; *group; group += 4) {
        const uint32_t bits = Base64Value(group[0]) << 18 | Base64Value(group[1]) << 12 |
                              Base64Value(group[2]) << 6 | Base64Value(group[3]);
        const int size = Base64GroupSize(group);
        for (int i = 0; i < size; ++i)
            *byte++ = static_cast<uint8_t>(bits >> (16 - 8 * i));
    }
    return true;
}

} // namespace Ardel::Core
