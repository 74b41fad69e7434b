// The values of an element's attributes, read the same way by every element.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "graphics/Color.h"

#include <optional>

namespace Ardel::AppEngine {

// Present and exactly that word.
bool IsAttributeEqual(const Containers::IConstNamedAttributes& attributes, const char* name,
                      const char* word);

// Numbers end at the first character that does not fit ("12px" is 12). The default stands
// for a missing attribute and for one that does not begin with a number.
int32_t GetAttributeAsInt(const Containers::IConstNamedAttributes& attributes, const char* name,
                          int32_t defaultValue);
// For sizes, distances and places, which are limited. What a skin writes to them has the same limits.
int32_t LimitPixels(int32_t pixels);
int32_t GetAttributeAsPixels(const Containers::IConstNamedAttributes& attributes, const char* name,
                             int32_t defaultValue);
double GetAttributeAsDouble(const Containers::IConstNamedAttributes& attributes, const char* name,
                            double defaultValue);
float GetAttributeAsFloat(const Containers::IConstNamedAttributes& attributes, const char* name,
                          float defaultValue);
Graphics::CColor GetAttributeAsColor(const Containers::IConstNamedAttributes& attributes, const char* name,
                                     Graphics::CColor defaultValue); // "#RRGGBB"

// The attribute as a path below the folder; nothing when it is missing.
std::optional<Core::CCharString> GetAttributeAsPath(const Containers::IConstNamedAttributes& attributes,
                                                    const char* name, const char* baseFolder);

} // namespace Ardel::AppEngine
