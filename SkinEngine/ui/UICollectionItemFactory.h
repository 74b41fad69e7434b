// Creates the items of collections in skins. Each item has its own model and widgets, which are placed where
// the collection's element is.
#pragma once

#include "SkinEngine/collection/ItemSlots.h"
#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "foundation/serialization/MemDataObject.h"

namespace Ardel::AppEngine {

class CSkinUICollectionItem : public virtual ISkinCollectionItem {
public:
    explicit CSkinUICollectionItem(ISkinUI& parent);
    ~CSkinUICollectionItem() override { Disconnect(); }
    void Disconnect() override;
    CGUISkinData& GetData() { return data_; }

private:
    ISkinUI& parent_;
    CGUISkinData data_;
    bool connected_ = true;
};

class CSkinUICollectionItemFactory : public TItemSlots<CSkinUICollectionItem> {
public:
    // `content` is the recorded content of the collection's element, which `handler` has just read. If
    // `itemsAreRows` is true, the items add rows to its current table, otherwise cells to its current group.
    CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler, std::unique_ptr<IParsedTemplate> content,
                                 bool itemsAreRows);

    void BeginResize(int delta) override;
    void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) override;
    void DeleteItem(int index) override;
    void EndResize(int delta) override;

private:
    using CHandlerState = CSkinUIElementsHandler::CHandlerState;

    bool IsSkinLoaded() const { return openList_.expired(); }
    ISkinDynamicObjectsDictionary& GetObjects() const { return context_.GetSkinModel().GetObjects(); }
    CHandlerState MarkNextPlace(CSkinUIElementsHandler& handler) const;
    bool BuildWidgets(CSkinUIElementsHandler& handler) const;

    ISkinUI& context_;
    const CSkinUIElementsHandler::CAdditions additions_;
    std::unique_ptr<IParsedTemplate> content_;
    const bool itemsAreRows_;
    Serialization::CMemDataObject parserState_;
    const std::weak_ptr<CSkinWidgetOpenList> openList_; // expires when the skin has been loaded
    std::vector<CHandlerState> places_; // where each item is inserted, and where a new one would be
    bool wasAutoLayout_ = false;        // the group's setting, which BeginResize switches off
};

} // namespace Ardel::AppEngine
