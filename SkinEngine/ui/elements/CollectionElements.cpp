// COLLECTION and FOREACH elements. Their content is recorded, and replayed for each item of the collection.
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
    auto content = handler.GetParser().StopRecording();
    if (!content || !handler.GetModelFactory().HasOpenCollection()) return true; // the start has failed
    const bool itemsAreRows = handler.GetState().IsBetweenRows();
    // Separates the items of this collection from those of a collection that follows it directly.
    if (!itemsAreRows) handler.AddPlaceMarker();
    return handler.GetModelFactory().AddCollectionItemFactory(
        std::make_unique<CSkinUICollectionItemFactory>(handler, std::move(content), itemsAreRows));
}

const CSkinElement CollectionTable[] = {
    {"COLLECTION", CSkinElement::Plain, &OnCollectionStart, {}, &OnCollectionEnd},
    {"FOREACH", CSkinElement::Plain, &OnForEachStart, {}, &OnCollectionEnd},
};

} // namespace

const std::span<const CSkinElement> CollectionElements = CollectionTable;

} // namespace Ardel::AppEngine
