#include "foundation/serialization/XmlText.h"

#include <tinyxml.h>

#include <algorithm>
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
    size_t i = 0;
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

// The end of the tag that starts at i: its '>' outside of quotes.
size_t FindTagEnd(const std::string& text, size_t i) {
    char quote = 0;
    for (; i < text.size(); ++i) {
        const char c = text[i];
        if (quote != 0) {
            if (c == quote) quote = 0;
        } else if (c == '"' || c == '\'') {
            quote = c;
        } else if (c == '>') {
            return i;
        }
    }
    return std::string::npos;
}

bool IsNameStart(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' ||
           static_cast<unsigned char>(c) >= 0x80;
}

// Whether all markup is closed and nests no deeper than allowed. It sees tags exactly
// where the parser does, else a text could hide its depth from it.
bool IsNestingSound(const std::string& text) {
    int depth = 0;
    size_t i = 0;
    while ((i = text.find('<', i)) != std::string::npos) {
        const auto startsWith = [&](const char* mark) {
            return text.compare(i, std::char_traits<char>::length(mark), mark) == 0;
        };
        if (startsWith("<!--")) {
            i = text.find("-->", i + 4);
        } else if (startsWith("<![CDATA[")) {
            i = text.find("]]>", i + 9);
        } else if (startsWith("<!")) {
            i = text.find('>', i);
        } else if (startsWith("</")) {
            if (--depth < 0) return false;
            i = text.find('>', i);
        } else if (startsWith("<?")) {
            const size_t end = text.find('>', i);
            if (FindTagEnd(text, i) != end) return false; // the parser does not always heed quotes here
            i = end;
        } else {
            if (!IsNameStart(text[i + 1])) return false;
            i = FindTagEnd(text, i);
            if (i != std::string::npos && text[i - 1] != '/' && ++depth > MaxXmlDepth) return false;
        }
        if (i == std::string::npos) return false;
    }
    return depth == 0;
}

std::string Escape(const std::string& text) {
    std::string escaped;
    for (const char c : text) {
        if (c == '&') {
            escaped += "&amp;";
        } else if (c == '<') {
            escaped += "&lt;";
        } else if (c == '>') {
            escaped += "&gt;";
        } else if (c == '"') {
            escaped += "&quot;";
        } else if (static_cast<unsigned char>(c) < 0x20) {
            char code[8];
            std::snprintf(code, sizeof code, "&#x%02X;", static_cast<unsigned>(c));
            escaped += code;
        } else {
            escaped += c;
        }
    }
    return escaped;
}

// The library's printer leaves texts such as "&#x41;" as they are, which read back as "A".
class CXmlPrinter final : public TiXmlVisitor {
public:
    explicit CXmlPrinter(bool lines) : lines_(lines) {}
    std::string Take() { return std::move(text_); }

    bool VisitEnter(const TiXmlDocument&) override { return true; }
    bool VisitEnter(const TiXmlElement& element, const TiXmlAttribute* attribute) override {
        Indent();
        text_ += '<' + element.ValueStr();
        for (; attribute; attribute = attribute->Next())
            text_ += ' ' + attribute->NameTStr() + "=\"" + Escape(attribute->ValueStr()) + '"';
        text_ += element.NoChildren() ? " />" : ">";
        ++depth_;
        if (!HoldsText(element)) EndLine();
        return true;
    }
    bool VisitExit(const TiXmlElement& element) override {
        --depth_;
        if (element.NoChildren()) return true;
        if (!HoldsText(element)) Indent();
        text_ += "</" + element.ValueStr() + '>';
        EndLine();
        return true;
    }
    bool Visit(const TiXmlDeclaration& declaration) override {
        text_ += std::string("<?xml version=\"") + declaration.Version() + "\" encoding=\"utf-8\" ?>";
        EndLine();
        return true;
    }
    bool Visit(const TiXmlText& text) override {
        text_ += Escape(text.ValueStr());
        return true;
    }

private:
    static bool HoldsText(const TiXmlElement& element) {
        return element.FirstChild() && element.FirstChild()->ToText();
    }
    void Indent() {
        if (lines_) text_.append(4 * static_cast<size_t>(depth_), ' ');
    }
    void EndLine() {
        if (lines_) text_ += '\n';
    }

    std::string text_;
    bool lines_;
    int depth_ = 0;
};

} // namespace

bool ParseXml(std::string text, TiXmlDocument& document) {
    if (text.size() > MaxXmlSize) return false;
    text.resize(std::char_traits<char>::length(text.c_str()));
    text = MendUtf8(std::move(text));
    if (!IsNestingSound(text)) return false;
    document.SetTabSize(0); // it need not know where it is
    document.Parse(text.c_str(), nullptr, TIXML_ENCODING_UTF8);
    return !document.Error() && document.FirstChildElement();
}

bool IsXmlName(const char* text) {
    const auto isInner = [](char c) {
        return IsNameStart(c) || (c >= '0' && c <= '9') || c == '-' || c == '.' || c == ':';
    };
    return IsNameStart(*text) && std::all_of(text, text + std::char_traits<char>::length(text), isInner);
}

std::string PrintXml(const TiXmlDocument& document, bool lines) {
    CXmlPrinter printer(lines);
    document.Accept(&printer);
    return MendUtf8(printer.Take());
}

} // namespace Ardel::Serialization
