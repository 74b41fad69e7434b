/*
 * Checks the factories that pass values from writers to a reader: which writes count as changes,
 * which are notified, and how long replaced values live. The reference-counted factory hands out
 * items that a reader holds with AddRef and Release, and it destroys unused replaced items when it
 * is next written. The other factory can also borrow a value that its owner goes on changing. The
 * last test lets two threads write while a third reads under the factory's lock.
 */
#include "datamodel/MTCaptureObjectFactory.h"
#include "foundation/functions/ConstantFunction.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace Ardel::Audio::Plugin {
namespace {

using namespace DataModel;
using Math::CConstantFunction;

using CTexts = TMTRefCountCaptureObjectFactory<CStringKind>;
using CCurves = TMTRefCountCaptureObjectFactory<CCurveKind>;

TEST(MTRefCountCaptureObjectFactory, IgnoresEqualTexts) {
    CTexts factory;
    CEventLog log;
    log.ListenTo(factory);
    // A new factory already counts as changed, so a reader that checks the flag also takes the
    // first value.
    EXPECT_TRUE(factory.IsChanged());
    factory.SetValue("a");
    factory.ClearChanged();
    // The equal text comes from a separate string object, so the factory has to compare characters
    // and not addresses.
    factory.SetValue(Core::CCharString("a").GetString());
    EXPECT_FALSE(factory.IsChanged());
    EXPECT_EQ(log.Take(), "v");
    factory.SetValue(nullptr);
    factory.SetValue(nullptr);
    EXPECT_EQ(log.Take(), "vv") << "null is stored as an empty text, so it always counts as a change";
    EXPECT_STREQ(factory.CreateValue().GetString(), "");
}

TEST(MTRefCountCaptureObjectFactory, EveryReplacementCountsAsAChange) {
    CTexts factory;
    factory.SetValue("a");
    // The second round replaces "b" by "b". ReplaceValue then returns false, but unlike SetValue
    // it still sets the changed flag.
    for (const char* const text : {"b", "b"}) {
        factory.ClearChanged();
        // This must be evaluated before the replacement, after which the factory holds the new
        // text.
        const bool isOther = factory.CreateValue() != text;
        EXPECT_EQ(factory.ReplaceValue(text), isOther);
        EXPECT_TRUE(factory.IsChanged());
        EXPECT_STREQ(factory.CreateValue().GetString(), text);
    }
}

TEST(MTRefCountCaptureObjectFactory, ComparesCurvesByIdentity) {
    CCurves factory;
    factory.SetValue(CConstantFunction(1));
    CEventLog log;
    log.ListenTo(factory);
    // Passes the very object that the factory holds, so SetValue must accept a reference into its
    // own item.
    factory.SetValue(factory.GetCurrentItem()->GetValue());
    EXPECT_EQ(log.Take(), "");
    // This function also returns 1 but is another object, so it counts as a change.
    factory.SetValue(CConstantFunction(1));
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(factory.CreateValue()->Evaluate(0), 1);

    TMTRefCountCaptureObjectFactory<CCustomPropertyKind> properties;
    properties.SetValue(Objects::CEmptyDynamicPropertyValue());
    log.ListenTo(properties);
    properties.SetValue(Objects::CEmptyDynamicPropertyValue());
    EXPECT_EQ(log.Take(), "") << "properties are compared by value";
}

// Counts its existing copies.
class CCountedFunction : public CConstantFunction {
public:
    explicit CCountedFunction(int& alive) : alive_(alive) { ++alive_; }
    // Copies share the counter of the original. The function's value is not copied, because the
    // tests only count objects.
    CCountedFunction(const CCountedFunction& other) : CConstantFunction(), alive_(other.alive_) { ++alive_; }
    ~CCountedFunction() override { --alive_; }
    std::unique_ptr<Math::IFunction> Clone() const override {
        return std::make_unique<CCountedFunction>(*this);
    }

private:
    int& alive_;
};

TEST(MTRefCountCaptureObjectFactory, DestroysReplacedItemsWhenWriting) {
    int alive = 0;
    const CConstantFunction other;
    // Declared outside the block, because the item is still used after both factories are
    // destroyed.
    Core::IRefCountItem<const Math::IFunction&>* held;
    {
        CCurves factory;
        // The temporary is destroyed at the end of the statement, so that alive then counts only
        // what the factory keeps.
        const auto write = [&] { factory.SetValue(CCountedFunction(alive)); };
        write();
        factory.SetValue(other);
        EXPECT_EQ(alive, 0) << "unused, so the next write destroys it";

        write();
        held = factory.GetCurrentItem();
        // The reference makes the item count as used, so neither the next write nor
        // ReleaseUnusedItems may destroy it.
        held->AddRef();
        factory.SetValue(other);
        factory.ReleaseUnusedItems();
        EXPECT_EQ(alive, 1);
        held->Release();
        EXPECT_EQ(alive, 1) << "the factory keeps it until the next write";
        factory.SetValue(factory.GetCurrentItem()->GetValue());
        EXPECT_EQ(alive, 0) << "writing an equal value also destroys unused items";

        write();
        held = factory.GetCurrentItem();
        held->AddRef();
        // A copied factory shares the current item and does not clone the function.
        const CCurves copy = factory;
        EXPECT_EQ(copy.GetCurrentItem(), held);
    }
    EXPECT_EQ(alive, 1);
    // The reader's reference was the last one, so this call destroys the item.
    held->Release();
    EXPECT_EQ(alive, 0);
}

TEST(MTCaptureObjectFactory, BorrowsTheOwnersValuesAndCopiesOthers) {
    TMTCaptureObjectFactory<CCurveKind> factory;
    CEventLog log;
    log.ListenTo(factory);
    CConstantFunction output(1);
    factory.ClearChanged();
    // The factory refers to output itself, so the later change to 2 is visible without another
    // write. Borrowing sets the changed flag but does not notify listeners.
    factory.BorrowValue(output);
    EXPECT_TRUE(factory.IsChanged());
    output.SetValue(2);
    EXPECT_EQ(factory.CreateValue()->Evaluate(0), 2);
    EXPECT_EQ(log.Take(), "");

    factory.SetValue(output);
    // The factory now holds its own copy, which is not the same object as output. So the second
    // write is notified too.
    factory.SetValue(output);
    output.SetValue(3);
    EXPECT_EQ(factory.CreateValue()->Evaluate(0), 2);
    EXPECT_EQ(log.Take(), "vv");

    const auto copy = factory;
    EXPECT_EQ(copy.CreateValue()->Evaluate(0), 2);
}

TEST(MTCaptureObjectFactoryThreads, CanBeReadWhileOthersWrite) {
    System::CCriticalSection lock;
    CTexts factory;
    factory.SetLock(&lock);
    factory.SetValue("0");
    std::atomic<bool> stop = false;
    std::atomic<int> wrong = 0;

    const auto write = [&](const char* a, const char* b) {
        for (int i = 0; i < 20000; ++i)
            factory.SetValue(i % 3 ? a : b);
    };
    std::thread reader([&] { // like the audio thread
        while (!stop) {
            Core::RefCountItemPtr<const char*> item;
            {
                // The item must be fetched and referenced under one lock, or a writer could
                // replace and destroy it in between. Clearing the flag under the same lock ensures
                // that no later change is missed.
                const Core::CAutoLock hold(factory);
                item = Core::RefCountItemPtr<const char*>(factory.GetCurrentItem());
                factory.ClearChanged();
            }
            // The reference keeps the item alive without the lock. Each written text has one
            // character, so any other length means that the text was damaged.
            if (std::strlen(item->GetValue()) != 1) ++wrong;
        }
    });
    std::thread first(write, "1", "2");
    std::thread second(write, "2", "3");
    first.join();
    second.join();
    stop = true;
    reader.join();
    EXPECT_EQ(wrong, 0);
}

} // namespace
} // namespace Ardel::Audio::Plugin
