#include "platform/Encoding.h"

#include "platform/Utf8.h"

#include <array>
#include <cerrno>
#include <iconv.h>
#include <memory>

namespace {

using Converter = std::unique_ptr<void, decltype(&iconv_close)>;

Converter OpenConverter(const std::string& encoding) {
    const iconv_t converter = iconv_open("UTF-8", encoding.c_str());
    const bool isKnown = converter != reinterpret_cast<iconv_t>(-1);
    return {isKnown ? converter : nullptr, iconv_close};
}

Converter FindConverter(std::string_view name) {
    std::string encoding = platform::LowerCase(name);
    // The C library reads the backslash in Shift_JIS as a yen sign, which would break paths. Windows doesn't.
    for (const char* const shiftJis : {"shift_jis", "shift-jis", "sjis", "x-sjis"})
        if (encoding == shiftJis) return OpenConverter("CP932");
    if (encoding == "ks_c_5601-1987") return OpenConverter("CP949");
    // Latin-1 has many names, such as "iso-latin-1" and "x-iso-8859-1". Windows programs also declare it for
    // texts in windows-1252, which contains the same characters and some more.
    for (const char* const end : {"latin1", "latin-1", "8859-1"})
        if (encoding.ends_with(end)) return OpenConverter("CP1252");

    if (Converter converter = OpenConverter(encoding)) return converter;
    // Code pages have many names, such as "windows1252" or "x-cp1252", but the number is always the same.
    const std::string number = encoding.substr(encoding.find_last_not_of("0123456789") + 1);
    if (Converter converter = OpenConverter("CP" + number)) return converter;
    std::erase(encoding, '-'); // for example in "latin-2"
    return OpenConverter(encoding);
}

// Converts as much from the start of `text` as fits into a buffer, and removes that part from `text`. Returns
// false if the rest begins with an invalid or incomplete character.
bool ConvertStart(iconv_t converter, std::string_view& text, std::string& converted) {
    char* next = const_cast<char*>(text.data()); // iconv doesn't change the text
    size_t remaining = text.size();
    std::array<char, 4096> buffer;
    char* bufferEnd = buffer.data();
    size_t space = buffer.size();
    const size_t result = iconv(converter, &next, &remaining, &bufferEnd, &space);
    const bool isInvalid = result == static_cast<size_t>(-1) && errno != E2BIG;
    converted.append(buffer.data(), bufferEnd);
    text.remove_prefix(text.size() - remaining);
    return !isInvalid;
}

} // namespace

std::optional<std::string> ConvertToUtf8(std::string_view text, const std::string& encoding) {
    const Converter converter = FindConverter(encoding);
    if (!converter) return std::nullopt;
    std::string converted;
    while (!text.empty()) {
        // ConvertStart also removes the converted part from `text`.
        const bool canContinue = ConvertStart(converter.get(), text, converted);
        if (canContinue) continue;
        converted += "\uFFFD"; // replaces the invalid byte
        text.remove_prefix(1);
    }
    // In some encodings, accents follow their letter. So iconv keeps a letter until it has seen the next
    // character, and returns the last one when it is called with a null pointer instead of a text.
    std::string_view end(nullptr, 0);
    ConvertStart(converter.get(), end, converted);
    return converted;
}
