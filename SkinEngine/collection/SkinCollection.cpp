#include "SkinEngine/collection/SkinCollection.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/links/JointRemoval.h"
#include "foundation/core/ChainStep.h"

#include <algorithm>
#include <string>
#include <utility>

namespace Ardel::AppEngine {

namespace {

std::string GetItemId(const Core::CCharString& collection, int index) {
    return std::string(collection.GetString()) + "[" + std::to_string(index) + "]";
}

} // namespace

CSkinCollectionBase::~CSkinCollectionBase() {
    if (count_ != 0) ChangeCount(0);
}

void CSkinCollectionBase::SetItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory) {
    factory_ = std::move(factory);
    UpdateItems();
}

void CSkinCollectionBase::ChangeCount(int count) {
    count = std::clamp(count, 0, CLoadLimits::MaxItems);
    if (count == count_) return;
    count_ = count;
    UpdateItems();
}

void CSkinCollectionBase::Disconnect() {
    isDisconnected_ = true;
    DisconnectItems(0, count_);
}

void CSkinCollectionBase::DisconnectItems(int first, int end) {
    if (!factory_) return;
    end = std::min(end, factory_->GetCount());
    for (int i = std::max(first, 0); i < end; ++i)
        if (ISkinCollectionItem* const item = factory_->GetItem(i)) item->Disconnect();
}

void CSkinCollectionBase::AddItemParameters(Containers::INamedAttributes&, int) const {}

// An item or a listener may change the count again during an update. The loop then makes that change in
// another round. After too many rounds, the collection can only shrink.
void CSkinCollectionBase::UpdateItems() {
    constexpr int maxRounds = 10; // each may create all items again
    // CChainStep limits the steps of work that a change can cause. Each round after the first uses up a large
    // part of them, so that two collections that keep changing each other's count soon reach this limit.
    constexpr int stepsOfFirstRound = 100;
    constexpr int stepsOfNextRounds = Core::CChainStep::MaxSteps / 20;
    if (updating_ || !factory_) return;
    updating_ = true;
    const CLoadLimits::CScope load;
    Core::CChainStep step;
    for (int round = 0; factory_->GetCount() != count_; ++round) {
        CLoadLimits& limits = CLoadLimits::ForThisThread();
        const int steps = round == 0 ? stepsOfFirstRound : stepsOfNextRounds;
        const bool hasTooManyChanges = round == maxRounds || !step.Spend(steps);
        if (hasTooManyChanges) limits.Exhaust(); // no collection can grow until the load ends
        const int existingItems = factory_->GetCount();
        if (count_ > existingItems && limits.IsExhausted())
            count_ = existingItems; // which ends the loop
        else
            ResizeTo(count_);
    }
    updating_ = false;
}

// Listeners and items may change `count_` in the meantime, but not `count`.
void CSkinCollectionBase::ResizeTo(int count) {
    const int oldCount = factory_->GetCount();
    const bool shrinks = count < oldCount;
    {
        const DataModel::CJointRemoval removal; // multi-links respond to removed sources after this block
        // Each FOREACH that follows this collection disconnects its own surplus items when it is notified.
        countChanging_.Notify(count);
        factory_->BeginResize(count - oldCount);
        if (shrinks) DisconnectItems(count, oldCount);
    }
    if (shrinks) {
        for (int i = count; i < oldCount; ++i)
            factory_->DeleteItem(i);
    } else {
        for (int i = oldCount; i < count; ++i)
            CreateItem(i);
    }
    factory_->EndResize(count - oldCount);
    changed_.Notify();
}

void CSkinCollectionBase::CreateItem(int index) {
    Containers::CNamedAttributes parameters;
    parameters.SetAttribute(itemName_.GetString(), GetItemId(identifier_, index).c_str());
    AddItemParameters(parameters, index);
    factory_->CreateItem(index, parameters);
    if (isDisconnected_) DisconnectItems(index, index + 1); // Disconnect has not reached this new item
}

CForEachSkinCollection::~CForEachSkinCollection() { CForEachSkinCollection::Disconnect(); }

void CForEachSkinCollection::Disconnect() {
    CSkinCollectionBase::Disconnect();
    RemoveAllCollections();
}

void CForEachSkinCollection::AddCollection(const char* identifier, DataModel::IConstCollection& collection) {
    sources_.push_back({identifier, &collection});
    collection.GetChangedEvent().AddListener(sourceChanged_);
    collection.GetCountChangingEvent().AddListener(sourceCountChanging_);
    OnSourceChanged();
}

void CForEachSkinCollection::RemoveCollection(const char* identifier) {
    const auto source = std::find_if(sources_.begin(), sources_.end(), [&](const CSource& candidate) {
        return candidate.identifier == identifier;
    });
    if (source == sources_.end()) return;
    StopFollowing(*source->collection);
    sources_.erase(source);
    OnSourceChanged();
}

void CForEachSkinCollection::AddItemParameters(Containers::INamedAttributes& parameters, int index) const {
    for (const CSource& source : sources_) {
        const std::string name = std::string(source.identifier.GetString()) + "_" + GetItemName();
        parameters.SetAttribute(name.c_str(), GetItemId(source.identifier, index).c_str());
    }
}

// Items whose source items are about to be deleted must be disconnected before that.
void CForEachSkinCollection::OnSourceCountChanging(int newCount) { DisconnectItems(newCount, GetCount()); }

void CForEachSkinCollection::OnSourceChanged() {
    int count = sources_.empty() ? 0 : INT32_MAX;
    for (const CSource& source : sources_)
        count = std::min(count, source.collection->GetCount());
    ChangeCount(count);
}

void CForEachSkinCollection::StopFollowing(DataModel::IConstCollection& collection) {
    collection.GetChangedEvent().RemoveListener(&sourceChanged_);
    collection.GetCountChangingEvent().RemoveListener(&sourceCountChanging_);
}

void CForEachSkinCollection::RemoveAllCollections() {
    for (const CSource& source : std::exchange(sources_, {}))
        StopFollowing(*source.collection);
}

} // namespace Ardel::AppEngine
