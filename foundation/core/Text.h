// Functions on plain texts. A null text is allowed everywhere.
#pragma once

#include "foundation/core/CharString.h"

#include <cstddef>
#include <vector>

namespace Ardel::Core {

int StringLength(const char* text);
bool AreStringsEqual(const char* a, const char* b); // null equals null only
int FindCharFrom(const char* text, char c, int from);
int ReverseFindCharFrom(const char* text, char c, int from); // from 0: from the end
int FindStringFrom(const char* text, const char* pattern, int from);
int SpanExcludingFrom(const char* text, const char* set, int from);

// Decimal syntax of the classic locale only (no "nan", "inf", "0x1p3"), limited to the
// type's range. They answer the characters consumed; out is untouched when that is 0.
int ParseInt(const char* text, int32_t& out, int base = 10);
int ParseDouble(const char* text, double& out);
bool TextToNumber(const char* text, double& out); // the whole text, blanks around it aside, is a number
void IntToText(int32_t value, CCharString& text, bool append = false, int reserve = 0);

// printf's conversion of one double with "." whatever the locale, cut to 511 characters.
CCharString FormatDouble(const char* format, double value);

// 32-bit FNV-1 over signed bytes.
uint32_t HashCString(const char* text);

// Lets hash maps keyed by CCharString look up a plain text without making a string of it.
struct CCharHash {
    using is_transparent = void;
    size_t operator()(const char* text) const { return HashCString(text); }
    size_t operator()(const CCharString& text) const { return HashCString(text.GetString()); }
};
struct CCharEquals {
    using is_transparent = void;
    static const char* Of(const char* text) { return text; }
    static const char* Of(const CCharString& text) { return text.GetString(); }
    template <class A, class B>
    bool operator()(const A& a, const B& b) const {
        return AreStringsEqual(Of(a), Of(b));
    }
};

bool HasWildcard(const char* text);
bool MatchWildcard(const char* text, const char* pattern, bool caseSensitive, char terminator = 0);

// Parameter types: 0 and 3 two-state, 1 whole steps, everything else continuous.
bool ParseParamValue(const char* text, double& value, int type);
double QuantizeParamValue(double value, double min, double max, int type);

// A double as an int without undefined conversions: limits saturate, not-a-number is 0.
int32_t ToInt32(double value);

// Base64 with "=" padding.
CCharString Base64Encode(const void* data, int size);
int Base64DecodedSize(const char* text, int length);
// False, with the data as it was, for a null text or a length that is not a multiple of 4.
bool Base64Decode(const char* text, std::vector<uint8_t>& data);

} // namespace Ardel::Core
