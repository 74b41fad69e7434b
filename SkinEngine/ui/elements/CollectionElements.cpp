// Pieces of interface that are repeated as often as a parameter says.
#include "SkinEngine/ui/UICollectionItemFactory.h"
#include "gui/layout/GroupLayoutCell.h"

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
    CSkinUIElementsHandler::CHandlerState& state = handler.GetState();
    const bool rows = state.table && state.group == state.table && !state.row;
    // A cell that takes no room marks the collection's place: without it, another collection right
    // behind this one would have the same.
    if (!rows && state.group) {
        auto marker = std::make_unique<Layout::CGroupLayoutCell>(0, 0, 0, 0, 0, Layout::LayoutVertical);
        marker->SetDisplayed(false);
        const bool topmost = state.group == handler.GetBaseState().group;
        if (state.group->AddChild(marker.get(), Layout::CLayoutOptions(), !topmost)) {
            if (topmost)
                handler.GetSkinUI().AddLayoutCell(std::move(marker));
            else
                marker.release();
        }
    }
    auto factory = std::make_unique<CSkinUICollectionItemFactory>(
        handler, std::move(block), rows ? handler.FindRowsBefore(*state.table) : nullptr);
    handler.AddItemFactory(*factory, rows ? state.table : nullptr);
    return handler.GetModelFactory().AddCollectionItemFactory(std::move(factory));
}

const CSkinElement Elements[] = {
    {"COLLECTION", CSkinElement::Plain, &OnCollectionStart, {}, &OnCollectionEnd},
    {"FOREACH", CSkinElement::Plain, &OnForEachStart, {}, &OnCollectionEnd},
};

} // namespace

const std::span<const CSkinElement> CollectionElements = Elements;

} // namespace Ardel::AppEngine
