/*
 * Checks proxies through which a reader's thread follows, and in some cases writes, an object that
 * belongs to another thread. Both threads are replaced by manual invokers, so that everything runs
 * on the test's thread in a fixed order. A change of the source posts a command to the reader, and
 * RunPosted delivers it, so the tests compare values and logs before and after that call. The last
 * two tests are only for parameters, whose values are clamped and compared.
 */
#include "datamodel/MTProxy.h"

#include "tests/datamodel/Kinds.h"
#include "tests/foundation/system/ManualThread.h"

namespace Ardel::DataModel {
namespace {

// Selects the type of the object that a proxy follows. Curves, surfaces and custom properties
// share the general template.
template <class Kind>
struct SourceOf {
    using Type = Objects::TCaptureFunction<Kind>;
};
template <>
struct SourceOf<CParamKind> {
    using Type = Objects::CMTCaptureParam;
};
template <>
struct SourceOf<CStringKind> {
    using Type = Objects::CCaptureString;
};

template <class Kind>
class MTProxyTest : public testing::Test {
protected:
    MTProxyTest() {
        // Only parameters have a range. Without a maximum, the values would be clamped to 0.
        if constexpr (std::is_same_v<Kind, CParamKind>) source.GetInfo().SetMax(10);
        source.GetInfo().SetName("source");
        Set<Kind>(source, 1);
    }

    typename SourceOf<Kind>::Type source;
    System::CManualInvoker reader, owner;
};
TYPED_TEST_SUITE(MTProxyTest, AllKinds);

TYPED_TEST(MTProxyTest, StartsWithTheStateOfItsSource) {
    // The gesture begins before the proxy exists, so no event can tell the proxy about it.
    this->source.BeginCapture();
    TObjectMTProxy<TypeParam> proxy(this->source, &this->reader, this->owner);
    EXPECT_TRUE(proxy.IsCaptured());
    EXPECT_EQ(Read(proxy.GetValue()), 1);
    EXPECT_STREQ(proxy.GetInfo().GetName(), "source");
    this->source.GetInfo().SetName("renamed");
    // The proxy has its own copy of the description, which is updated when the reader runs.
    EXPECT_STREQ(proxy.GetInfo().GetName(), "source");
    this->reader.RunPosted();
    EXPECT_STREQ(proxy.GetInfo().GetName(), "renamed");
}

TYPED_TEST(MTProxyTest, MergesChangesUntilTheReaderRuns) {
    TConstObjectMTProxy<TypeParam> proxy(this->source, &this->reader, this->owner);
    TEventLog<TypeParam> log(proxy);
    this->source.BeginCapture();
    for (const double number : {2, 3, 4})
        Set<TypeParam>(this->source, number);
    EXPECT_EQ(Read(proxy.GetValue()), 1);
    // The gesture and the three values share one command, which delivers only the last value.
    EXPECT_EQ(this->reader.posted.size(), 1u);
    this->reader.RunPosted();
    EXPECT_EQ(log.Take(), "[4 ");

    // If a gesture ends and another begins before the reader runs, the reader sees only one gesture. Its end
    // must be notified after the last value.
    this->source.EndCapture();
    this->source.BeginCapture();
    Set<TypeParam>(this->source, 5);
    this->source.EndCapture();
    this->reader.RunPosted();
    EXPECT_EQ(log.Take(), "5 ]");

    // This gesture is over before the reader runs, so the reader finds the same state as before.
    this->source.BeginCapture();
    this->source.EndCapture();
    this->reader.RunPosted();
    EXPECT_EQ(log.Take(), "");
}

TYPED_TEST(MTProxyTest, WritesReachTheSourceImmediately) {
    TObjectMTProxy<TypeParam> proxy(this->source, &this->reader, this->owner);
    TEventLog<TypeParam> log(proxy);
    proxy.BeginCapture();
    // A repeated call does not begin a second gesture, so the log below has only one bracket.
    proxy.BeginCapture();
    EXPECT_TRUE(this->source.IsCaptured());
    Set<TypeParam>(proxy, 2);
    EXPECT_EQ(Read(proxy.GetValue()), 2);
    EXPECT_EQ(Read(this->source.GetValue()), 2);
    // Comparable values are notified during the write, and the posted command then finds nothing
    // new. Other kinds are notified when the command runs.
    const bool notifiesImmediately = TProxyValue<typename TypeParam::T>::IsComparable;
    EXPECT_EQ(log.Take(), notifiesImmediately ? "[2 " : "[");
    this->reader.RunPosted();
    EXPECT_EQ(log.Take(), notifiesImmediately ? "" : "2 ");

    proxy.SetValue(proxy.GetValue()); // SetValue must accept the proxy's own value
    EXPECT_EQ(Read(this->source.GetValue()), 2);
    proxy.EndCapture();
    proxy.EndCapture();
    EXPECT_FALSE(this->source.IsCaptured());
    this->reader.RunPosted();
    // For kinds that cannot be compared, writing back the proxy's own value counts as another
    // change. It is notified after the end of the gesture.
    EXPECT_EQ(log.Take(), notifiesImmediately ? "]" : "]2 ");
}

TYPED_TEST(MTProxyTest, DisablingUpdatesDelaysValuesButNotGestures) {
    TConstObjectMTProxy<TypeParam> proxy(this->source, &this->reader, this->owner);
    TEventLog<TypeParam> log(proxy);
    proxy.SetUpdateEnabled(false);
    this->source.BeginCapture();
    Set<TypeParam>(this->source, 2);
    this->reader.RunPosted();
    EXPECT_EQ(log.Take(), "[");
    proxy.SetUpdateEnabled(true);
    // Fetches the value that was held back. The source does not have to change again.
    proxy.UpdateValue();
    EXPECT_EQ(log.Take(), "2 ");
}

TYPED_TEST(MTProxyTest, ReturnsTheCurrentValueWithoutAReaderThread) {
    // Without a reader there is nothing to post to, so listeners are notified while the source
    // changes.
    TConstObjectMTProxy<TypeParam> proxy(this->source, nullptr, this->owner);
    TEventLog<TypeParam> log(proxy);
    this->source.BeginCapture();
    EXPECT_TRUE(proxy.IsCaptured());
    Set<TypeParam>(this->source, 2);
    EXPECT_EQ(Read(proxy.GetValue()), 2);
    EXPECT_EQ(log.Take(), "[2 ");
}

TYPED_TEST(MTProxyTest, MayBeDestroyedBeforePostedCommandsAndAfterTheOwnersThread) {
    auto proxy = std::make_unique<TObjectMTProxy<TypeParam>>(this->source, &this->reader, this->owner);
    Set<TypeParam>(this->source, 2);
    // From now on the owner acts like a thread that has ended. The write of 3 changes the proxy
    // but cannot reach the source.
    this->owner.takesCalls = false;
    Set<TypeParam>(*proxy, 3);
    EXPECT_EQ(Read(this->source.GetValue()), 2);
    EXPECT_EQ(Read(proxy->GetValue()), 3);
    proxy.reset();
    Set<TypeParam>(this->source, 4); // must not use the destroyed proxy
    // Only the write of 2 has posted a command. It is still waiting and must not use the destroyed
    // proxy when it runs.
    EXPECT_EQ(this->reader.posted.size(), 1u);
    this->reader.RunPosted();
}

TYPED_TEST(MTProxyTest, KeepsItsValueUntilItGetsANewSource) {
    auto first = std::make_unique<typename SourceOf<TypeParam>::Type>();
    if constexpr (std::is_same_v<TypeParam, CParamKind>) first->GetInfo().SetMax(10);
    Set<TypeParam>(*first, 3);
    TObjectMTProxy<TypeParam> proxy(*first, &this->reader, this->owner);
    proxy.BeginCapture();
    proxy.SetSource(nullptr);
    // The source may be destroyed as soon as the proxy has been detached from it.
    first.reset();
    // Without a source this write is not kept, so the proxy still has the value 3 afterwards.
    Set<TypeParam>(proxy, 4);
    this->reader.RunPosted();
    EXPECT_EQ(Read(proxy.GetValue()), 3);
    EXPECT_FALSE(proxy.IsCaptured());
    proxy.SetSource(&this->source);
    this->reader.RunPosted();
    EXPECT_EQ(Read(proxy.GetValue()), 1);
    Set<TypeParam>(proxy, 5);
    EXPECT_EQ(Read(this->source.GetValue()), 5);
}

TYPED_TEST(MTProxyTest, EndsItsOwnGestureWhenItIsDestroyed) {
    {
        TObjectMTProxy<TypeParam> proxy(this->source, &this->reader, this->owner);
        // Nobody else would end this gesture, so the proxy's destructor has to do it.
        proxy.BeginCapture();
    }
    EXPECT_FALSE(this->source.IsCaptured());
    this->reader.RunPosted();
}

TYPED_TEST(MTProxyTest, MayBeDestroyedByAListener) {
    auto proxy = std::make_unique<TConstObjectMTProxy<TypeParam>>(this->source, &this->reader, this->owner);
    // The proxy is destroyed in the middle of its own notification, so it must not use its members
    // after that.
    Core::CFunctionCommand destroy([&] { proxy.reset(); });
    proxy->GetValueChangedEvent().AddListener(destroy);
    Set<TypeParam>(this->source, 2);
    this->reader.RunPosted();
    EXPECT_FALSE(proxy);
}

using MTParamProxyTest = MTProxyTest<CParamKind>;

TEST_F(MTParamProxyTest, PublishesTheValueThatTheSourceHasClamped) {
    TObjectMTProxy<CParamKind> proxy(source, &reader, owner);
    TEventLog<CParamKind> log(proxy);
    proxy.SetValue(20);
    // The source clamps 20 to 10 during the write, so listeners never see 20.
    EXPECT_EQ(log.Take(), "10 ");
    // 30 is clamped to 10 as well, which is no change.
    proxy.SetValue(30);
    reader.RunPosted();
    EXPECT_EQ(log.Take(), "");
}

TEST_F(MTParamProxyTest, DoesNotNotifyIfTheOldValueIsRestored) {
    TConstObjectMTProxy<CParamKind> proxy(source, &reader, owner);
    TEventLog<CParamKind> log(proxy);
    source.SetValue(2);
    // The reader compares only the final value with its last one, and both are 1.
    source.SetValue(1);
    reader.RunPosted();
    EXPECT_EQ(log.Take(), "");
}

} // namespace
} // namespace Ardel::DataModel
