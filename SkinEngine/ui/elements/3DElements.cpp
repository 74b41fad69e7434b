#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

const std::span<const CSkinElement> Elements3D;

} // namespace Ardel::AppEngine
