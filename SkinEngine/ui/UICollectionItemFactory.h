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
    // The handler is the one that has just read the block. Rows of a table have no place of their
    // own before they are made: a collection of rows needs to know the one before it.
    CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler, std::unique_ptr<IParsedTemplate> block,
                                 CSkinUICollectionItemFactory* rowsBefore);

    void BeginResize(int delta) override;
    void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) override;
    void DeleteItem(int index) override;
    void EndResize(int delta) override;
    void SetOpenList(ISkinWidgetOpenList* list) { openList_ = list; } // null: windows are made at once
    Layout::ITableLayoutRow* GetLastRow() const;

private:
    ISkinUI& context_;
    const CSkinUIElementsHandler::CAdditions additions_;
    std::unique_ptr<IParsedTemplate> block_;
    CSkinUICollectionItemFactory* const rowsBefore_;
    Serialization::CMemDataObject parserState_;
    ISkinWidgetOpenList* openList_;
    std::vector<CSkinUIElementsHandler::CHandlerState> states_; // where each item begins, and the next one
    bool autoLayout_ = false;                                   // of the group, before a change
};

} // namespace Ardel::AppEngine
