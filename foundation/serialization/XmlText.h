// Converts XML documents to text and back, with limits so that a file can't exhaust the memory or the stack.
#pragma once

#include <string>

namespace pugi {
class xml_document;
}

namespace Ardel::Serialization {

// Limits for reading and writing. CXmlDataObject allows larger texts if it expects much binary data.
constexpr size_t MaxXmlSize = 64 << 20;
// Nested objects are read recursively, so a deeper document could overflow the stack. This is enough for
// MaxObjectDepth functions, which take up to three levels each.
constexpr int MaxXmlDepth = 1300;

// Returns false unless the text is a complete, well-formed document within the limits. The text ends at its
// first zero byte. Bytes that aren't valid UTF-8 are read as Latin-1.
bool ParseXml(std::string text, size_t maxSize, pugi::xml_document& document);

// Whether ParseXml accepts the text as the name of an element or attribute.
bool IsXmlName(const char* text);

// Returns false if ParseXml would refuse the text. Without `isIndented`, the text has no line breaks.
bool PrintXml(const pugi::xml_document& document, bool isIndented, size_t maxSize, std::string& text);

} // namespace Ardel::Serialization
