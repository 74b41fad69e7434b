// Functions for C strings. Arguments of type const char* may be null.
#pragma once

#include "foundation/core/CharString.h"

#include <cstddef>
#include <vector>

namespace Ardel::Core {

int StringLength(const char* text);
bool AreStringsEqual(const char* a, const char* b); // null and "" are different
int FindCharFrom(const char* text, char c, int from);
int ReverseFindCharFrom(const char* text, char c, int from); // if from is 0, the search begins at the end
int FindStringFrom(const char* text, const char* pattern, int from);
int SpanExcludingFrom(const char* text, const char* set, int from);

// ParseInt and ParseDouble return the number of characters read. If the text doesn't begin with a number,
// this is 0, and out is unchanged. Values out of range are clamped. The decimal separator is always ".",
// whatever the locale. ParseDouble reads decimal numbers only, not "nan" or "inf".
int ParseInt(const char* text, int32_t& out, int base = 10);
int ParseDouble(const char* text, double& out);
bool TextToNumber(const char* text, double& out); // the text must be a number; blanks around it are allowed
void IntToText(int32_t value, CCharString& text, bool append = false, int reserve = 0);

// Like printf with one argument, but the decimal separator is always ".". Truncates the text to 511 bytes.
CCharString FormatDouble(const char* format, double value);

// 32-bit FNV-1 hash. Bytes are sign-extended.
uint32_t HashCString(const char* text);

// With CCharHash and CCharEquals, a hash map whose keys are CCharStrings can find a const char* directly.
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

// '*' stands for any number of characters. The terminator ends the text and the pattern, as a zero does.
bool HasWildcard(const char* text);
bool MatchWildcard(const char* text, const char* pattern, bool caseSensitive, char terminator = 0);

// The type is an EParamType (foundation/description/ParamInfo.h).
bool ParseParamValue(const char* text, double& value, int type);
double QuantizeParamValue(double value, double min, double max, int type);

// Clamps values that are out of range and returns 0 for not-a-number: a plain cast of these is undefined.
int32_t ToInt32(double value);

// Base64 with "=" padding.
CCharString Base64Encode(const void* data, int size);
int Base64DecodedSize(const char* text, int length);
// Returns false and leaves data unchanged if the text is null or its length isn't a multiple of 4.
bool Base64Decode(const char* text, std::vector<uint8_t>& data);

} // namespace Ardel::Core
