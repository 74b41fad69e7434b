// Attributes in skin and model files are texts. These functions convert them to numbers, colours and paths.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "graphics/Color.h"

#include <optional>

namespace Ardel::AppEngine {

// Case-sensitive. Returns false if the attribute is missing.
bool IsAttributeEqual(const Containers::IConstNamedAttributes& attributes, const char* name,
                      const char* word);

// Characters after a number are ignored: "12px" is 12. The functions return the default value if the
// attribute is missing or doesn't begin with a number.
int32_t GetAttributeAsInt(const Containers::IConstNamedAttributes& attributes, const char* name,
                          int32_t defaultValue);
// As the default value, it tells the caller that the attribute sets no number. The text "-1" means the same.
inline constexpr int32_t NotSet = -1;
// Clamps a size, distance or position. To be used for attributes, and for values that links write later.
int32_t ClampPixels(int32_t pixels);
int32_t GetAttributeAsPixels(const Containers::IConstNamedAttributes& attributes, const char* name,
                             int32_t defaultValue);
double GetAttributeAsDouble(const Containers::IConstNamedAttributes& attributes, const char* name,
                            double defaultValue);
float GetAttributeAsFloat(const Containers::IConstNamedAttributes& attributes, const char* name,
                          float defaultValue);
Graphics::CColor GetAttributeAsColor(const Containers::IConstNamedAttributes& attributes, const char* name,
                                     Graphics::CColor defaultValue); // "#RRGGBB"

// The attribute is a path relative to `baseFolder`. Returns the whole path, or nullopt if it is missing.
std::optional<Core::CCharString> GetAttributeAsPath(const Containers::IConstNamedAttributes& attributes,
                                                    const char* name, const char* baseFolder);

} // namespace Ardel::AppEngine
