// XML documents as text: what parses foreign text and prints our own.
#pragma once

#include <string>

namespace pugi {
class xml_document;
}

namespace Ardel::Serialization {

// Larger texts, unless much data is expected, and deeper nesting are refused, when written too: nothing
// else comes near, and objects read their parts by calling each other. Function objects nested as deep
// as they may be take up to three levels each.
constexpr size_t MaxXmlSize = 64 << 20;
constexpr int MaxXmlDepth = 1300;

// False for anything but a whole, well-formed document. Bytes that are not UTF-8 are taken
// for Latin-1; the text ends at its first zero.
bool ParseXml(std::string text, size_t maxSize, pugi::xml_document& document);

// Whether the parser above takes the text for an element's name.
bool IsXmlName(const char* text);

// With lines: one node a line, indented; otherwise no white space between nodes. False for what
// could not be read again.
bool PrintXml(const pugi::xml_document& document, bool lines, size_t maxSize, std::string& text);

} // namespace Ardel::Serialization
