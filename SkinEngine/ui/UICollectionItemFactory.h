// Makes the items of collections in skins: each is a piece of interface with a model of its own, in
// the place where the collection stands.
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
    // The handler is the one that has just read the block. The items are rows of its current table, or
    // go into its current group.
    CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler, std::unique_ptr<IParsedTemplate> block,
                                 bool rows);

    void BeginResize(int delta) override;
    void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) override;
    void DeleteItem(int index) override;
    void EndResize(int delta) override;

private:
    using CHandlerState = CSkinUIElementsHandler::CHandlerState;
    Layout::ITableLayoutRow* GetLastRow() const;
    CHandlerState GetStart(int index) const;

    ISkinUI& context_;
    const CSkinUIElementsHandler::CAdditions additions_;
    std::unique_ptr<IParsedTemplate> block_;
    const bool rows_;
    // Rows have no place of their own before they are made: those of two collections with nothing
    // between them need to know each other.
    CSkinUICollectionItemFactory* rowsBefore_ = nullptr;
    Serialization::CMemDataObject parserState_;
    const std::weak_ptr<CSkinWidgetOpenList> openList_; // gone: windows are made at once
    std::vector<CHandlerState> states_;                 // where each item begins, and the next one
    bool autoLayout_ = false;                           // of the group, before a change
};

} // namespace Ardel::AppEngine
