// XML documents as text: what parses foreign text and prints our own.
#pragma once

#include <string>

class TiXmlDocument;

namespace Ardel::Serialization {

// Larger texts and deeper nesting are refused: no state comes near, and the parser
// calls itself once for each level. Function objects nested as deep as they may be take
// up to three levels each.
constexpr size_t MaxXmlSize = 64 << 20;
constexpr int MaxXmlDepth = 1300;

// False for anything but a whole, well-formed document. Bytes that are not UTF-8 are taken
// for Latin-1; the text ends at its first zero.
bool ParseXml(std::string text, TiXmlDocument& document);

// Whether the parser above takes the text for an element's name.
bool IsXmlName(const char* text);

// With lines: one node a line, indented; otherwise no white space between nodes.
std::string PrintXml(const TiXmlDocument& document, bool lines);

} // namespace Ardel::Serialization
