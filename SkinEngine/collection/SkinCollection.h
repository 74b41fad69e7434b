// Collections that skins declare. The content of their element is recorded and replayed for each new item.
#pragma once

#include "SkinEngine/collection/Collection.h"
#include "SkinEngine/collection/CollectionItem.h"
#include "foundation/core/CharString.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace Ardel::AppEngine {

class CSkinCollectionBase : public virtual DataModel::IConstCollection {
public:
    explicit CSkinCollectionBase(const char* identifier) : identifier_(identifier) {}
    CSkinCollectionBase(const CSkinCollectionBase&) = delete;
    CSkinCollectionBase& operator=(const CSkinCollectionBase&) = delete;
    ~CSkinCollectionBase() override;

    // In the recorded content, "$item_id$" is replaced by the identifier of the item that is being created.
    // This function sets another name than "item_id".
    void SetItemName(const char* name) { itemName_ = name; }
    const char* GetItemName() const { return itemName_.GetString(); }
    void SetItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory); // also creates missing items

    int32_t GetCount() const override { return count_; }
    void Disconnect() override;
    Core::TIArgEventProvider<int>& GetCountChangingEvent() override { return countChanging_; }
    Core::IEventProvider& GetChangedEvent() override { return changed_; }

protected:
    virtual void AddItemParameters(Containers::INamedAttributes& parameters, int index) const;
    void ChangeCount(int count);
    void DisconnectItems(int first, int end);

private:
    void UpdateItems();
    void ResizeTo(int count);
    void CreateItem(int index);

    int32_t count_ = 0;
    bool updating_ = false;
    bool isDisconnected_ = false; // can become true while an item is being created
    Core::CCharString identifier_;
    Core::CCharString itemName_ = "item_id";
    std::unique_ptr<ISkinCollectionItemFactory> factory_;
    Core::TArgEventProvider<int> countChanging_;
    Core::CEventProvider changed_;
};

class CSkinCollection : public CSkinCollectionBase, public virtual DataModel::ICollection {
public:
    using CSkinCollectionBase::CSkinCollectionBase;
    void SetCountRange(int min, int max) { min_ = min, max_ = max; } // doesn't change the current count
    void SetCount(int32_t count) override { ChangeCount(std::min(std::max(count, min_), max_)); }

private:
    int32_t min_ = 0;
    int32_t max_ = INT32_MAX;
};

// Has as many items as the smallest of the collections that were added to it.
class CForEachSkinCollection : public CSkinCollectionBase {
public:
    using CSkinCollectionBase::CSkinCollectionBase;
    ~CForEachSkinCollection() override;

    void AddCollection(const char* identifier, DataModel::IConstCollection& collection);
    void RemoveCollection(const char* identifier);
    void Disconnect() override; // also removes all collections that were added

protected:
    void AddItemParameters(Containers::INamedAttributes& parameters, int index) const override;

private:
    struct CSource {
        Core::CCharString identifier;
        DataModel::IConstCollection* collection;
    };

    void OnSourceCountChanging(int newCount);
    void OnSourceChanged();
    void StopFollowing(DataModel::IConstCollection& collection);
    void RemoveAllCollections();

    std::vector<CSource> sources_;
    Core::TArgCommand<CForEachSkinCollection, int> sourceCountChanging_{
        this, &CForEachSkinCollection::OnSourceCountChanging};
    Core::TCommand<CForEachSkinCollection> sourceChanged_{this, &CForEachSkinCollection::OnSourceChanged};
};

} // namespace Ardel::AppEngine
