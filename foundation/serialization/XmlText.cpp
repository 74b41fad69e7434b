#include "foundation/serialization/XmlText.h"

#include <pugixml.hpp>

#include <algorithm>
#include <array>
#include <cstdio>

namespace Ardel::Serialization {

namespace {

// The length of the UTF-8 character at i, or 0 if the bytes there aren't valid UTF-8.
size_t GetUtf8CharacterLength(const std::string& text, size_t i) {
    const auto byte = [&](size_t at) { return at < text.size() ? static_cast<unsigned char>(text[at]) : 0; };
    const auto lead = byte(i);
    if (lead < 0x80) return 1;
    const size_t length = lead < 0xc2 ? 0 : lead < 0xe0 ? 2 : lead < 0xf0 ? 3 : lead < 0xf5 ? 4 : 0;
    for (size_t k = 1; k < length; ++k)
        if ((byte(i + k) & 0xc0) != 0x80) return 0;
    return length;
}

// Converts invalid bytes from Latin-1 to UTF-8. Otherwise, the parser could take such a byte and the quote or
// bracket after it for a single character.
std::string RepairUtf8(std::string text) {
    // The first loop only looks for an invalid byte, so that a valid text isn't copied. The second loop
    // copies and repairs the rest.
    const auto firstNonAscii = std::find_if(text.begin(), text.end(), [](char c) { return c < 0; });
    size_t i = static_cast<size_t>(firstNonAscii - text.begin());
    while (i < text.size()) {
        const size_t length = GetUtf8CharacterLength(text, i);
        if (length == 0) break;
        i += length;
    }
    const bool isValid = i == text.size();
    if (isValid) return text;
    std::string repaired(text, 0, i);
    while (i < text.size()) {
        const size_t length = GetUtf8CharacterLength(text, i);
        if (length > 0) {
            repaired.append(text, i, length);
            i += length;
        } else {
            const auto latin = static_cast<unsigned char>(text[i++]); // becomes two bytes
            repaired += static_cast<char>(0xc0 | latin >> 6);
            repaired += static_cast<char>(0x80 | (latin & 0x3f));
        }
    }
    return repaired;
}

bool IsNameStart(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' ||
           static_cast<unsigned char>(c) >= 0x80;
}

// The walker visits all nodes without recursion, which could overflow the stack in a document that is too
// deep.
bool IsTooDeep(const pugi::xml_document& document) {
    struct CDepthCheck final : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node& node) override {
            const int ancestorsCount = depth(); // apart from the document
            return node.type() != pugi::node_element || ancestorsCount < MaxXmlDepth;
        }
    };
    CDepthCheck check;
    const bool hasVisitedAll = pugi::xml_node(document).traverse(check); // ends when for_each returns false
    return !hasVisitedAll;
}

// TXmlPrinter "prints" to this instead of a text in order to compute the text's length.
struct CTextLength {
    void operator+=(char) { ++size; }
    void operator+=(const char* text) { size += std::char_traits<char>::length(text); }
    void append(const char*, size_t length) { size += length; }
    void append(size_t count, char) { size += count; }
    size_t size = 0;
};

// The characters that Escape replaces, and the terminating zero.
constexpr auto isEscaped = [] {
    std::array<bool, 256> escaped{};
    for (size_t control = 0; control < 0x20; ++control)
        escaped[control] = true;
    for (const char c : {'&', '<', '>', '"'})
        escaped[static_cast<unsigned char>(c)] = true;
    return escaped;
}();

template <class Text>
class TXmlPrinter {
public:
    TXmlPrinter(Text& text, bool isIndented) : text_(text), isIndented_(isIndented) {}

    bool PrintDocument(const pugi::xml_document& document) {
        text_ += R"(<?xml version="1.0" encoding="utf-8" ?>)";
        EndLine();
        return Print(document.document_element(), 0);
    }

private:
    // Returns false if a name is invalid or the element is nested too deeply.
    bool Print(const pugi::xml_node& element, int depth) {
        if (depth >= MaxXmlDepth || !IsXmlName(element.name())) return false;
        Indent(depth);
        text_ += '<';
        text_ += element.name();
        for (const pugi::xml_attribute& attribute : element.attributes()) {
            if (!IsXmlName(attribute.name())) return false;
            text_ += ' ';
            text_ += attribute.name();
            text_ += "=\"";
            Escape(attribute.value());
            text_ += '"';
        }
        const pugi::xml_node first = element.first_child();
        if (!first) {
            text_ += " />";
            EndLine();
            return true;
        }
        text_ += '>';
        // Line breaks and indentation would become a part of the text.
        const bool startsWithText = first.type() != pugi::node_element;
        if (!startsWithText) EndLine();
        for (const pugi::xml_node& child : element.children())
            if (child.type() != pugi::node_element)
                Escape(child.value());
            else if (!Print(child, depth + 1))
                return false;
        if (!startsWithText) Indent(depth);
        text_ += "</";
        text_ += element.name();
        text_ += '>';
        EndLine();
        return true;
    }
    void EndLine() {
        if (isIndented_) text_ += '\n';
    }
    void Indent(int depth) {
        if (isIndented_) text_.append(4 * static_cast<size_t>(depth), ' ');
    }
    // Control characters such as line breaks are replaced, too, because XML parsers may change them.
    void Escape(const char* text) {
        for (;; ++text) {
            const char* const plain = text;
            while (!isEscaped[static_cast<unsigned char>(*text)]) // true for the terminating zero, too
                ++text;
            text_.append(plain, static_cast<size_t>(text - plain));
            const char c = *text;
            if (!c) return;
            if (c == '&') {
                text_ += "&amp;";
            } else if (c == '<') {
                text_ += "&lt;";
            } else if (c == '>') {
                text_ += "&gt;";
            } else if (c == '"') {
                text_ += "&quot;";
            } else {
                char code[8];
                std::snprintf(code, sizeof code, "&#x%02X;", static_cast<unsigned char>(c));
                text_ += code;
            }
        }
    }

    Text& text_;
    const bool isIndented_;
};

} // namespace

bool ParseXml(std::string text, size_t maxSize, pugi::xml_document& document) {
    text.resize(std::char_traits<char>::length(text.c_str()));
    if (text.size() > maxSize) return false;
    text = RepairUtf8(std::move(text));
    const auto result = document.load_buffer(text.data(), text.size(),
                                             pugi::parse_cdata | pugi::parse_escapes, pugi::encoding_utf8);
    return result && !IsTooDeep(document);
}

bool IsXmlName(const char* text) {
    const auto isInner = [](char c) {
        return IsNameStart(c) || (c >= '0' && c <= '9') || c == '-' || c == '.' || c == ':';
    };
    return IsNameStart(*text) && std::all_of(text, text + std::char_traits<char>::length(text), isInner);
}

bool PrintXml(const pugi::xml_document& document, bool isIndented, size_t maxSize, std::string& text) {
    CTextLength length;
    if (!TXmlPrinter(length, isIndented).PrintDocument(document) || length.size > maxSize) return false;
    text.clear();
    text.reserve(length.size);
    TXmlPrinter(text, isIndented).PrintDocument(document);
    text = RepairUtf8(std::move(text)); // may become longer
    return text.size() <= maxSize;
}

} // namespace Ardel::Serialization
