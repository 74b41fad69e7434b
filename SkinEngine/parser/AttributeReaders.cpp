#include "SkinEngine/parser/AttributeReaders.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <limits>

namespace Ardel::AppEngine {

using Containers::IConstNamedAttributes;

bool IsAttributeEqual(const IConstNamedAttributes& attributes, const char* name, const char* word) {
    const char* const text = attributes.GetAttribute(name);
    return text && Core::AreStringsEqual(text, word);
}

int32_t GetAttributeAsInt(const IConstNamedAttributes& attributes, const char* name, int32_t defaultValue) {
    Core::ParseInt(attributes.GetAttribute(name), defaultValue);
    return defaultValue;
}

int32_t ClampPixels(int32_t pixels) {
    constexpr int32_t max = 32767; // the desktop's own limit; thousands of such values can be added safely
    return std::clamp(pixels, -max, max);
}

int32_t GetAttributeAsPixels(const IConstNamedAttributes& attributes, const char* name,
                             int32_t defaultValue) {
    return ClampPixels(GetAttributeAsInt(attributes, name, defaultValue));
}

double GetAttributeAsDouble(const IConstNamedAttributes& attributes, const char* name, double defaultValue) {
    Core::ParseDouble(attributes.GetAttribute(name), defaultValue);
    return defaultValue;
}

float GetAttributeAsFloat(const IConstNamedAttributes& attributes, const char* name, float defaultValue) {
    constexpr double Max = std::numeric_limits<float>::max();
    return static_cast<float>(std::clamp(GetAttributeAsDouble(attributes, name, defaultValue), -Max, Max));
}

Graphics::CColor GetAttributeAsColor(const IConstNamedAttributes& attributes, const char* name,
                                     Graphics::CColor defaultValue) {
    const char* const text = attributes.GetAttribute(name);
    if (!text || !std::strchr(text, '#')) return defaultValue;
    uint32_t value = 0;
    const auto result = std::from_chars(text + 1, text + std::strlen(text), value, 16);
    if (result.ec == std::errc::result_out_of_range) value = UINT32_MAX; // too large a number means white
    return {static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value)};
}

std::optional<Core::CCharString> GetAttributeAsPath(const IConstNamedAttributes& attributes, const char* name,
                                                    const char* baseFolder) {
    const char* const text = attributes.GetAttribute(name);
    if (!text) return std::nullopt;
    Core::CCharString path(baseFolder);
    path.AppendPath(text);
    path.NormalizePath();
    return path;
}

} // namespace Ardel::AppEngine
