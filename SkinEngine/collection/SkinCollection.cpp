#include "SkinEngine/collection/SkinCollection.h"

#include "SkinEngine/parser/LoadLimits.h"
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

// An item, or whoever hears of the change, may change the count again. That is made good once the
// change at hand is complete, unless it goes on without end.
void CSkinCollectionBase::UpdateItems() {
    constexpr int stepsOfChange = 100;
    constexpr int mostRounds = 10;                                 // each may build all items anew
    constexpr int stepsPerRound = Core::CChainStep::MaxSteps / 20; // collections may drive each other
    if (updating_ || !factory_) return;
    updating_ = true;
    const CLoadLimits::CScope load;
    Core::CChainStep step;
    for (int round = 0; factory_->GetCount() != count_; ++round) {
        const int last = factory_->GetCount();
        CLoadLimits& limits = CLoadLimits::OfThread();
        if (round == mostRounds || !step.Weigh(round == 0 ? stepsOfChange : stepsPerRound))
            limits.elements = CLoadLimits::MaxElements;
        if (count_ > last && limits.IsExhausted()) {
            count_ = last;
            break;
        }
        const int count = count_;
        countChanging_.Notify(count);
        factory_->BeginResize(count - last);
        for (int i = last; i < count; ++i) {
            Containers::CNamedAttributes parameters;
            parameters.SetAttribute(itemName_.GetString(), GetItemId(identifier_, i).c_str());
            AddItemParameters(parameters, i);
            factory_->CreateItem(i, parameters);
            if (isDisconnected_) DisconnectItems(i, i + 1);
        }
        DisconnectItems(count, last);
        for (int i = count; i < last; ++i)
            factory_->DeleteItem(i);
        factory_->EndResize(count - last);
        changed_.Notify();
    }
    updating_ = false;
}

CForEachSkinCollection::~CForEachSkinCollection() { CForEachSkinCollection::Disconnect(); }

void CForEachSkinCollection::Disconnect() {
    CSkinCollectionBase::Disconnect();
    LeaveSources();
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
    Leave(*source->collection);
    sources_.erase(source);
    OnSourceChanged();
}

void CForEachSkinCollection::AddItemParameters(Containers::INamedAttributes& parameters, int index) const {
    for (const CSource& source : sources_) {
        const std::string name = std::string(source.identifier.GetString()) + "_" + GetItemName();
        parameters.SetAttribute(name.c_str(), GetItemId(source.identifier, index).c_str());
    }
}

// The items that follow source items which are about to go let go of them first.
void CForEachSkinCollection::OnSourceCountChanging(int newCount) { DisconnectItems(newCount, GetCount()); }

void CForEachSkinCollection::OnSourceChanged() {
    int count = sources_.empty() ? 0 : INT32_MAX;
    for (const CSource& source : sources_)
        count = std::min(count, source.collection->GetCount());
    ChangeCount(count);
}

void CForEachSkinCollection::Leave(DataModel::IConstCollection& collection) {
    collection.GetChangedEvent().RemoveListener(&sourceChanged_);
    collection.GetCountChangingEvent().RemoveListener(&sourceCountChanging_);
}

void CForEachSkinCollection::LeaveSources() {
    for (const CSource& source : std::exchange(sources_, {}))
        Leave(*source.collection);
}

} // namespace Ardel::AppEngine
