// Pieces of interface that are repeated as often as a parameter says.
#include "SkinEngine/ui/UICollectionItemFactory.h"

namespace Ardel::AppEngine {

namespace {

using Attributes = CSkinElement::Attributes;

bool OnCollectionStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    return handler.GetModelFactory().OnCollectionStart(attributes);
}
bool OnForEachStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    return handler.GetModelFactory().OnForEachStart(attributes);
}

bool OnCollectionEnd(CSkinUIElementsHandler& handler) {
    auto block = handler.GetParser().StopRecording();
    if (!block || !handler.GetModelFactory().HasOpenCollection()) return true;
    const CSkinUIElementsHandler::CHandlerState& state = handler.GetState();
    const bool rows = state.table && state.group == state.table && !state.row;
    if (!rows) handler.AddPlaceMarker(); // another collection right behind this one has another place
    return handler.GetModelFactory().AddCollectionItemFactory(
        std::make_unique<CSkinUICollectionItemFactory>(handler, std::move(block), rows));
}

const CSkinElement CollectionTable[] = {
    {"COLLECTION", CSkinElement::Plain, &OnCollectionStart, {}, &OnCollectionEnd},
    {"FOREACH", CSkinElement::Plain, &OnForEachStart, {}, &OnCollectionEnd},
};

} // namespace

const std::span<const CSkinElement> CollectionElements = CollectionTable;

} // namespace Ardel::AppEngine
