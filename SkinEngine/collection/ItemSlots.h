// Stores the items of a collection. Deleted items are destroyed later, by a command that is posted to the
// thread of their model: an item may itself have caused the change of the count, and still be running.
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
    // `whenIdle` gets a function that destroys deleted items. An item that shows a menu is in use until the
    // menu is closed. If items can show menus, `whenIdle` must delay the function until then.
    using CWhenIdle = void (*)(std::function<void()> function);
    explicit TItemSlots(
        System::IThreadInvoker* invoker, CWhenIdle whenIdle = [](auto run) { run(); })
        : invoker_(invoker), whenIdle_(whenIdle) {}

    using CItems = std::vector<std::unique_ptr<Item>>;
    CItems items_;

private:
    System::IThreadInvoker* const invoker_;
    const CWhenIdle whenIdle_;
    const std::shared_ptr<CItems> deleted_ = std::make_shared<CItems>(); // waiting to be destroyed
};

} // namespace Ardel::AppEngine
