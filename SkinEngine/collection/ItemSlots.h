// The items of a collection as their factories keep them. One that is deleted ends from the message
// loop of its model: what lowered the count may be a part of it.
#pragma once

#include "SkinEngine/collection/CollectionItem.h"
#include "foundation/system/ThreadInvoker.h"

#include <functional>
#include <memory>
#include <vector>

namespace Ardel::AppEngine {

template <class Item>
class TItemSlots : public virtual ISkinCollectionItemFactory {
public:
    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    void BeginResize(int delta) override {
        if (delta > 0) items_.resize(items_.size() + delta);
    }
    void EndResize(int delta) override {
        if (delta < 0) items_.resize(items_.size() + delta);
    }
    void DeleteItem(int index) override {
        deleted_->push_back(std::move(items_[index]));
        if (!invoker_) return;
        const auto destroy = [weak = std::weak_ptr(deleted_)] {
            if (const auto deleted = weak.lock()) std::exchange(*deleted, {}).clear();
        };
        invoker_->Post(new Core::CFunctionCommand([whenIdle = whenIdle_, destroy] { whenIdle(destroy); }),
                       true);
    }
    ISkinCollectionItem* GetItem(int index) override { return items_[index].get(); }

protected:
    // Message loops run within others where there are dialogs and menus: then somebody has to tell
    // when nothing of an item is running any more.
    using CWhenIdle = void (*)(std::function<void()> function);
    explicit TItemSlots(
        System::IThreadInvoker* invoker, CWhenIdle whenIdle = [](auto run) { run(); })
        : invoker_(invoker), whenIdle_(whenIdle) {}

    using CItems = std::vector<std::unique_ptr<Item>>;
    CItems items_;

private:
    System::IThreadInvoker* const invoker_;
    const CWhenIdle whenIdle_;
    const std::shared_ptr<CItems> deleted_ = std::make_shared<CItems>(); // as soon as nothing of them runs
};

} // namespace Ardel::AppEngine
