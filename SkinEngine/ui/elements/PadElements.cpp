#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

const std::span<const CSkinElement> PadElements;

} // namespace Ardel::AppEngine
