#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

const std::span<const CSkinElement> GraphElements;

} // namespace Ardel::AppEngine
