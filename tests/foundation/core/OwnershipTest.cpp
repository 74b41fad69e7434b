/*
 * Checks who destroys an object and when, for owning holders, reference-counted items and a
 * recursive lock. CTracked counts its living objects in a static counter that the tests share, so
 * a test that left an object behind would upset the counts in later ones. Expected counts include
 * the borrowed objects on the stack.
 */
#include "foundation/core/Ownership.h"
#include "foundation/core/Lock.h"
#include "foundation/core/RefCount.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

using namespace Ardel::Core;

namespace {

// Counts the existing objects.
struct CTracked {
    // Atomic because the threaded test destroys objects on whichever thread releases last.
    static inline std::atomic<int> alive = 0;
    CTracked() { ++alive; }
    // Without this, a copy would not be counted when made but would still be subtracted when
    // destroyed.
    CTracked(const CTracked&) { ++alive; }
    virtual ~CTracked() { --alive; }
    std::unique_ptr<CTracked> Clone() const { return std::make_unique<CTracked>(*this); }
};

// Adds up the numbers of objects that exist when it is constructed and when it is destroyed.
struct CWitness {
    static inline int seen = 0;
    explicit CWitness(CTracked&) { seen = CTracked::alive; }
    ~CWitness() { seen += CTracked::alive; }
};

} // namespace

TEST(Ownership, DestroysOnlyOwnedObjects) {
    CTracked borrowed;
    {
        TOwnership<CTracked> holder(new CTracked, true);
        // Setting the pointer that is already held must not delete the object. The count of 2 is
        // this object plus the borrowed one.
        holder.Set(holder.Get(), true);
        EXPECT_EQ(CTracked::alive, 2);
        // Deletes the owned object and then merely refers to the borrowed one, which must survive
        // the holder.
        holder.Set(&borrowed, false);
        EXPECT_EQ(CTracked::alive, 1);
        holder.Set(std::make_unique<CTracked>());
        EXPECT_EQ(CTracked::alive, 2);
        TOwnership<CTracked> other(std::move(holder));
        EXPECT_FALSE(holder);
        // A holder that has been moved from is empty but can be assigned to again.
        holder = std::move(other);
        EXPECT_EQ(holder.GetVoid(), holder.Get());
        EXPECT_EQ(CTracked::alive, 2);
    }
    EXPECT_EQ(CTracked::alive, 1);
}

TEST(Ownership, CopiesOwnClones) {
    CTracked borrowed;
    {
        const TOwnershipWithClone<CTracked> holder(&borrowed, false);
        // The source doesn't own its object, yet the copy gets a clone and owns it. Assigning once
        // more replaces that clone, so the count stays at 2.
        TOwnershipWithClone<CTracked> copy(holder);
        EXPECT_TRUE(copy.IsOwned());
        EXPECT_NE(copy.Get(), &borrowed);
        copy = holder;
        EXPECT_EQ(CTracked::alive, 2);
        copy = TOwnershipWithClone<CTracked>();
        EXPECT_FALSE(copy);
        EXPECT_EQ(CTracked::alive, 1);
    }
    EXPECT_EQ(CTracked::alive, 1);
}

TEST(Ownership, HeldObjectsOutliveTheFollowingBaseClasses) {
    // Base classes are constructed in the order listed and destroyed in reverse. The held object
    // therefore exists in both the constructor and the destructor of CWitness, and seen becomes 1
    // + 1. As a member of CWhole it would be gone before the CWitness destructor ran.
    struct CWhole : THolder<CTracked>, CWitness {
        CWhole() : CWitness(held_) {}
    };
    { CWhole whole; }
    EXPECT_EQ(CWitness::seen, 2);
    EXPECT_EQ(CTracked::alive, 0);

    std::vector<std::unique_ptr<IDestroy>> items;
    items.push_back(std::make_unique<Ardel::CoreUtilities::TDestroyAdapter<CTracked>>(new CTracked));
    items.clear();
    EXPECT_EQ(CTracked::alive, 0);
}

TEST(RefCount, PointersShareTheirItem) {
    using Text = RefCountItem<const char*, COwnedText>;
    auto* item = new Text(COwnedText(nullptr));
    EXPECT_STREQ(item->GetValue(), "");
    // The new item starts with its creator's reference, so the two pointers make 3 and the Release
    // below leaves 2.
    RefCountItemPtr<const char*> first(item), second(first);
    item->Release(); // the reference of its creator
    EXPECT_EQ(item->GetRefCount(), 2);
    second = first;
    // The temporary pointer takes a reference and gives one back, so the count must end up
    // unchanged.
    second = RefCountItemPtr<const char*>(second.Get());
    EXPECT_EQ(item->GetRefCount(), 2);
    // Moving hands over the reference instead of adding one, so third alone remains once second is
    // cleared.
    RefCountItemPtr<const char*> third(std::move(first));
    EXPECT_FALSE(first);
    second = nullptr;
    EXPECT_EQ(third->GetRefCount(), 1);
}

TEST(RefCountThreads, TheLastReleaseDestroysOnce) {
    using Item = MTRefCountItem<const CTracked&, OwnedPtr<CTracked>>;
    for (int round = 0; round < 50; ++round) {
        auto* item = new Item(std::make_unique<CTracked>());
        std::vector<std::thread> threads;
        for (int t = 0; t < 4; ++t)
            threads.emplace_back([held = RefCountItemPtr<const CTracked&>(item)]() mutable {
                for (int i = 0; i < 100; ++i)
                    RefCountItemPtr<const CTracked&> passing(held);
                held = nullptr;
            });
        // The pointers captured for the threads were made before this release, so the item can't
        // die before its threads have finished with it.
        item->Release();
        for (auto& thread : threads)
            thread.join();
        // A leaked object would leave the count above 0, and a second destruction would push it
        // below.
        ASSERT_EQ(CTracked::alive, 0);
    }
}

TEST(LockThreads, OnlyTheThreadThatHoldsALockCanLockItAgain) {
    Ardel::System::CCriticalSection lock;
    const auto canAnotherThreadLock = [&lock] {
        bool entered = false;
        // The attempt must come from another thread, since the thread that holds the lock may
        // enter again. A successful attempt is undone on the same thread.
        std::thread([&] {
            entered = lock.TryLock();
            if (entered) lock.Unlock();
        }).join();
        return entered;
    };
    {
        const CAutoLock outer(lock);
        { const CAutoLock inner(lock); }
        // Leaving the inner scope undoes one of two entries, so the lock must still be held.
        EXPECT_FALSE(canAnotherThreadLock());
    }
    EXPECT_TRUE(canAnotherThreadLock());
}
