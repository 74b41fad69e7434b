#include "foundation/serialization/XmlText.h"

#include <pugixml.hpp>

#include <algorithm>
#include <array>
#include <cstdio>

namespace Ardel::Serialization {

namespace {

// The length of the well-formed UTF-8 character at i, or 0.
size_t Utf8Length(const std::string& text, size_t i) {
    const auto byte = [&](size_t at) { return at < text.size() ? static_cast<unsigned char>(text[at]) : 0; };
    const auto lead = byte(i);
    if (lead < 0x80) return 1;
    const size_t length = lead < 0xc2 ? 0 : lead < 0xe0 ? 2 : lead < 0xf0 ? 3 : lead < 0xf5 ? 4 : 0;
    for (size_t k = 1; k < length; ++k)
        if ((byte(i + k) & 0xc0) != 0x80) return 0;
    return length;
}

// A stray lead byte would make the parser swallow the quotes and brackets after it.
std::string MendUtf8(std::string text) {
    const auto first = std::find_if(text.begin(), text.end(), [](char c) { return c < 0; });
    size_t i = static_cast<size_t>(first - text.begin());
    while (i < text.size()) {
        const size_t length = Utf8Length(text, i);
        if (length == 0) break;
        i += length;
    }
    if (i == text.size()) return text;
    std::string mended(text, 0, i);
    while (i < text.size()) {
        const size_t length = Utf8Length(text, i);
        if (length > 0) {
            mended.append(text, i, length);
            i += length;
        } else {
            const auto latin = static_cast<unsigned char>(text[i++]);
            mended += static_cast<char>(0xc0 | latin >> 6);
            mended += static_cast<char>(0x80 | (latin & 0x3f));
        }
    }
    return mended;
}

bool IsNameStart(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' ||
           static_cast<unsigned char>(c) >= 0x80;
}

// Without calling itself: the text may be nothing but beginnings of elements.
bool IsTooDeep(const pugi::xml_document& document) {
    int depth = 0;
    pugi::xml_node node = document;
    for (;;) {
        if (const pugi::xml_node child = node.first_child()) {
            node = child;
            if (node.type() == pugi::node_element && ++depth > MaxXmlDepth) return true;
            continue;
        }
        while (!node.next_sibling()) {
            if (node == document) return false;
            if (node.type() == pugi::node_element) --depth;
            node = node.parent();
        }
        if (node.type() == pugi::node_element) --depth;
        node = node.next_sibling();
        if (node.type() == pugi::node_element && ++depth > MaxXmlDepth) return true;
    }
}

// Takes the place of a text whose length is to be known before.
struct CTextLength {
    void operator+=(char) { ++size; }
    void operator+=(const char* text) { size += std::char_traits<char>::length(text); }
    void append(const char*, size_t length) { size += length; }
    void append(size_t count, char) { size += count; }
    size_t size = 0;
};

// What can't stand in an attribute as it is.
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
    TXmlPrinter(Text& text, bool lines) : text_(text), lines_(lines) {}

    bool PrintDocument(const pugi::xml_document& document) {
        text_ += R"(<?xml version="1.0" encoding="utf-8" ?>)";
        EndLine();
        return Print(document.document_element(), 0);
    }

private:
    // False for names that are none, and beyond the greatest depth.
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
        text_ += first ? ">" : " />";
        const bool holdsText = first && first.type() != pugi::node_element;
        if (!holdsText) EndLine();
        if (!first) return true;
        for (const pugi::xml_node& child : element.children())
            if (child.type() != pugi::node_element)
                Escape(child.value());
            else if (!Print(child, depth + 1))
                return false;
        if (!holdsText) Indent(depth);
        text_ += "</";
        text_ += element.name();
        text_ += '>';
        EndLine();
        return true;
    }
    void EndLine() {
        if (lines_) text_ += '\n';
    }
    void Indent(int depth) {
        if (lines_) text_.append(4 * static_cast<size_t>(depth), ' ');
    }
    // Every control character, too, which not every printer does: texts must come back as they were.
    void Escape(const char* text) {
        for (;; ++text) {
            const char* const plain = text;
            while (!isEscaped[static_cast<unsigned char>(*text)])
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
    const bool lines_;
};

} // namespace

bool ParseXml(std::string text, size_t maxSize, pugi::xml_document& document) {
    text.resize(std::char_traits<char>::length(text.c_str()));
    if (text.size() > maxSize) return false;
    text = MendUtf8(std::move(text));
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

bool PrintXml(const pugi::xml_document& document, bool lines, size_t maxSize, std::string& text) {
    CTextLength length;
    if (!TXmlPrinter(length, lines).PrintDocument(document) || length.size > maxSize) return false;
    text.clear();
    text.reserve(length.size);
    TXmlPrinter(text, lines).PrintDocument(document);
    text = MendUtf8(std::move(text));
    return text.size() <= maxSize;
}

} // namespace Ardel::Serialization
