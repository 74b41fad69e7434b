#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

const std::span<const CSkinElement> KnobAndMeterElements;

} // namespace Ardel::AppEngine
