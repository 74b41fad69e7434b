/*
 * Feeds documents to the XML reader and compares its reports, collected in one string, with
 * expected ones. CNotes is both the handler and the notebook: the reader calls it for start tags,
 * end tags and problems, these calls append to text, and Read returns the result, so one
 * comparison checks content and order. Tests use one CNotes for several documents, so a document
 * that failed must not spoil the next.
 */
#include "SkinEngine/parser/XmlReader.h"

#include <gtest/gtest.h>

#include <new>
#include <stdexcept>

namespace Ardel::AppEngine {

namespace {

// Writes down the elements of a document, with the attribute "b", and its problems.
struct CNotes : IParserElementHandler {
    bool StartElement(const char* name, Containers::INamedAttributes& attributes) override {
        const char* const b = attributes.GetAttribute("b");
        text += '<' + std::string(name) + (b ? ' ' + std::string(b) : "") + '>';
        // Called after the element is noted, so a hook that throws leaves the start tag in text
        // without an end tag.
        if (onElement) onElement(name);
        return true;
    }
    bool EndElement(const char* name) override {
        text += "</" + std::string(name) + '>';
        return true;
    }
    std::string Read(std::string_view document) {
        text.clear();
        reader.Read(document);
        return text;
    }

    std::string text;
    std::function<void(std::string_view name)> onElement;
    // Declared last, so that text and onElement, which its callback uses, are built before the
    // reader and destroyed after it. The names are picked by the number of the problem and must
    // follow the order of EXmlProblem.
    CXmlReader reader{*this, [this](EXmlProblem problem, int line, const char* message) {
                          constexpr const char* Names[] = {"warning", "error", "fatal", "memory", "internal"};
                          text += std::string("[") + Names[static_cast<int>(problem)];
                          if (line > 0) text += ' ' + std::to_string(line) + ": " + message;
                          text += ']';
                          // Lets a hook throw from inside the problem callback too. Other problems
                          // don't call the hook, so the report of that exception can't throw
                          // again.
                          if (problem == EXmlProblem::Error && onElement) onElement("error");
                      }};
};

// The value goes in byte for byte, so callers pass bytes of the encoding they want to test. An
// apostrophe would end the attribute.
std::string Declare(const std::string& encoding, const std::string& value) {
    return "<?xml version='1.0' encoding='" + encoding + "'?><a b='" + value + "'/>";
}

std::string EncodeUtf16(std::u16string_view text, bool isBigEndian) {
    std::string bytes;
    for (const char16_t c : text) {
        const char low = static_cast<char>(c), high = static_cast<char>(c >> 8);
        // U+FEFF becomes FF FE in little endian and FE FF in big endian. Braces make a string of
        // two bytes; parentheses would mean a count and a character.
        bytes += isBigEndian ? std::string{high, low} : std::string{low, high};
    }
    return bytes;
}

std::string Repeat(const std::string& text, int count) {
    std::string result;
    for (int i = 0; i < count; ++i)
        result += text;
    return result;
}

} // namespace

TEST(XmlReader, ReadsTheEncodingsOfCommonEditors) {
    CNotes notes;
    EXPECT_EQ(notes.Read(Declare("UTF-8", "é漢")), "<a é漢></a>");
    EXPECT_EQ(notes.Read(Declare("ISO-8859-1", "\xE9")), "<a é></a>");
    EXPECT_EQ(notes.Read(Declare("ISO8859-1", "\xE9")), "<a é></a>");
    EXPECT_EQ(notes.Read(Declare("latin1", "\xE9")), "<a é></a>");
    // In UTF-8, no character begins with 0x80, so the declared encoding must be used even after a
    // UTF-8 byte order mark.
    for (const std::string byteOrderMark : {"", "\uFEFF"})
        EXPECT_EQ(notes.Read(byteOrderMark + Declare("Windows-1252", "\x80 \x93\xE9\x94 \x9F")),
                  "<a € “é” Ÿ></a>");
    for (const bool isBigEndian : {false, true})
        EXPECT_EQ(notes.Read(
                      EncodeUtf16(u"\uFEFF<?xml version='1.0' encoding='UTF-16'?><a b='é漢'/>", isBigEndian)),
                  "<a é漢></a>");

    // The declaration is wrong or unknown, but the document is in UTF-8.
    EXPECT_EQ(notes.Read(Declare("UTF-16", "é")),
              "[warning 1: encoding specified in XML declaration is incorrect]<a é></a>");
    EXPECT_EQ(notes.Read(Declare("utf8", "é")), "<a é></a>");
    EXPECT_EQ(notes.Read(Declare("UCS-2", "é")), "<a é></a>");
    EXPECT_EQ(notes.Read(Declare("windows-1251", "Громко")), "<a Громко></a>") << "saved as UTF-8";
    // Columns count from 1: the encoding's name begins in column 31, and the first slash in the
    // next check is in column 36.
    EXPECT_EQ(notes.Read(Declare("nonsense", "\xE9")), "[fatal 1: unknown encoding in column 31]");
    EXPECT_EQ(notes.Read(Declare("UTF-8//TRANSLIT", "x")),
              "[fatal 1: XML declaration not well-formed in column 36]");
}

TEST(XmlReader, ReadsTheEncodingsOfOtherLanguages) {
    // Each row has the encoding, the bytes and the same text in UTF-8. In the Big5 row, the second
    // byte of the last character is an ASCII letter, which must not be read on its own.
    constexpr const char* cases[][3] = {
        {"windows-1250", "\xD8\xEDzen\xED", "Řízení"},
        {"windows-1251", "\xC3\xF0\xEE\xEC\xEA\xEE", "Громко"},
        {"windows-1254", "I\xFE\xFDk", "Işık"},
        {"ISO-8859-15", "\xA4 \xBC", "€ Œ"},
        {"KOI8-R", "\xE7\xD2\xCF\xCD\xCB\xCF", "Громко"},
        {"Shift_JIS", "\x89\xB9\x97\xCA\\~", "音量\\~"},
        {"Big5", "\xAD\xB5\xB6q", "音量"},
        {"EUC-KR", "\xC0\xBD\xB7\xAE", "음량"},
    };
    CNotes notes;
    for (const auto& [encoding, bytes, text] : cases)
        EXPECT_EQ(notes.Read(Declare(encoding, bytes)), "<a " + std::string(text) + "></a>") << encoding;
    EXPECT_EQ(notes.Read(Declare("windows-1251", "\xC3\xF0") + "\n<!-- \xC3 -->\n  <c/>"),
              "<a Гр></a>[fatal 3: junk after document element in column 3]");
}

TEST(XmlReader, PassesOnQualifiedNamesWithoutNamespaces) {
    CNotes notes;
    EXPECT_EQ(notes.Read("<a xmlns='urn:x' xmlns:p='urn:y'><p:c b='1'/></a>"), "<a><p:c 1></p:c></a>");
    notes.onElement = [&](std::string_view) {
        notes.text += std::to_string(notes.reader.GetLine()) + ':' + std::to_string(notes.reader.GetColumn());
    };
    EXPECT_EQ(notes.Read("<a>\n <c\n/></a>"), "<a>1:1<c>2:2</c></a>");
    EXPECT_EQ(notes.reader.GetLine(), 0);
}

TEST(XmlReader, StopsWhenAHandlerThrows) {
    CNotes notes;
    notes.onElement = [](std::string_view name) {
        if (name == "full") throw std::bad_alloc();
        if (name == "bad" || name == "error") throw std::runtime_error("");
    };
    EXPECT_EQ(notes.Read("<a><full/><c/></a>"), "<a><full>[memory]");
    EXPECT_EQ(notes.Read("<a><bad><c/></bad></a>"), "<a><bad>[internal]");
    EXPECT_EQ(notes.Read("<!DOCTYPE a [<!ENTITY e SYSTEM 'x'>]><a>&e;<c/></a>"),
              "<a>[error 1: external entities are not read: 'x'][internal]");
    EXPECT_EQ(notes.Read("<a><c/></a>"), "<a><c></c></a>") << "the next document can be read";
}

TEST(XmlReader, RefusesIncompleteDocuments) {
    CNotes notes;
    EXPECT_EQ(notes.Read(""), "[fatal 1: no element found in column 1]");
    EXPECT_EQ(notes.Read("<a>\n\n"), "<a>[fatal 3: 'a' is not closed in column 1]");
    EXPECT_EQ(notes.Read("<a><b/><c></a>"), "<a><b></b><c>[fatal 1: 'c' is not closed in column 13]");
    // The length is given because a view made from the literal alone would end at the zero byte.
    EXPECT_EQ(notes.Read(std::string_view("<a>\n \0</a>", 10)),
              "<a>[fatal 2: not well-formed (invalid token) in column 2]");
}

TEST(XmlReader, LimitsEntities) {
    CNotes notes;
    const std::string longEntity = "<!DOCTYPE a [<!ENTITY e '" + std::string(4096, 'x') + "'>]>";
    // The start tag adds 4 characters to the value and the end tag another 4, which makes 8. The
    // attribute expands to 12,288,000 characters and the text in the next check to 41,369,600, so
    // the limit must lie between them.
    EXPECT_EQ(notes.Read(longEntity + "<a b='" + Repeat("&e;", 3000) + "'/>").size(), 3000 * 4096 + 8u)
        << "the library's own limits are lower";
    EXPECT_EQ(notes.Read(longEntity + "<a>" + Repeat("&e;", 10100) + "</a>"),
              "<a>[fatal 1: entities expand too far]");

    // Declares e0 to the entity numbered by levels, each of which refers to the one before, so
    // there are as many references as levels. 64 are accepted and 65 are not.
    const auto nest = [](int levels) {
        std::string document = "<!DOCTYPE a [<!ENTITY e0 'x'>";
        for (int i = 1; i <= levels; ++i)
            document += "<!ENTITY e" + std::to_string(i) + " '&e" + std::to_string(i - 1) + ";'>";
        const std::string last = "&e" + std::to_string(levels) + ";";
        return document + "]><a b='" + last + "'>" + last + "</a>";
    };
    EXPECT_EQ(notes.Read(nest(64)), "<a x></a>");
    EXPECT_EQ(notes.Read(nest(65)), "[fatal 1: too many entities refer to others]");
    // Far more than 64 entities, but they contain only the predefined entity amp, which must not
    // count as a reference to another one.
    std::string names = "<!DOCTYPE a [";
    for (int i = 0; i < 100; ++i)
        names += "<!ENTITY e" + std::to_string(i) + " 'Gain &amp; Tone'>";
    EXPECT_EQ(notes.Read(names + "]><a b='&e99;'/>"), "<a Gain & Tone></a>");

    EXPECT_EQ(notes.Read("<!DOCTYPE a [%p; <!ENTITY e 'x'>]><a b='&e;'/>"),
              "[fatal 1: parameter entities are not supported: '%p']");
}

} // namespace Ardel::AppEngine
