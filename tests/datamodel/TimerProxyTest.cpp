/*
 * Checks the proxies that stand between a source, which may change at any time, and listeners that
 * are notified on timer ticks. Changes of the source wait for the next tick, while writes through
 * the proxy are reported immediately and passed on to the source. A gate can hold back values, and
 * a restoring mode postpones writes. In the logs, "[" and "]" are the begin and end of a gesture,
 * and a number followed by a space is a published value. The first tests run for several kinds of
 * objects, the later ones for parameters.
 */
#include "datamodel/TimerProxy.h"

#include "datamodel/MTCaptureObjectFactory.h"
#include "tests/datamodel/Kinds.h"
#include "tests/foundation/system/ManualThread.h"

namespace Ardel::DataModel {
namespace {

template <class Kind>
class TimerProxyTest : public testing::Test {
protected:
    using Source = std::conditional_t<std::is_same_v<Kind, CParamKind>, Objects::CMTCaptureParam,
                                      Audio::Plugin::TMTRefCountCaptureObjectFactory<Kind>>;

    TimerProxyTest() {
        // Gives parameters room for the numbers written by the tests, and makes 10 the limit at
        // which the source clamps in the later tests.
        if constexpr (std::is_same_v<Kind, CParamKind>) source.GetInfo().SetMax(10);
        Set<Kind>(source, 1);
    }

    Source source;
    System::CManualTimer timers;
};
TYPED_TEST_SUITE(TimerProxyTest, AllKinds);

TYPED_TEST(TimerProxyTest, PublishesGesturesAndValuesInOrderOnTicks) {
    this->source.BeginCapture();
    // The gesture is already running, so the proxy takes over this state and the value 1 without
    // reporting them as events on the first tick.
    TConstCaptureObjectTimerProxy<TypeParam> proxy(this->source, this->timers);
    TEventLog<TypeParam> log(proxy);
    EXPECT_TRUE(proxy.IsCaptured());
    EXPECT_EQ(Read(proxy.GetValue()), 1);
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "");

    this->source.EndCapture();
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "]");
    for (const double number : {2, 3, 4})
        Set<TypeParam>(this->source, number);
    // The three writes have merged into the last one, 4, but until the tick the proxy still
    // returns 1.
    this->source.BeginCapture();
    EXPECT_EQ(Read(proxy.GetValue()), 1);
    this->timers.Tick();
    // The begin comes before the value, and below the end comes after it, so that listeners see
    // the value inside its gesture.
    EXPECT_EQ(log.Take(), "[4 ");
    Set<TypeParam>(this->source, 5);
    Set<TypeParam>(this->source, 4); // the old value again, which is nevertheless published
    this->source.EndCapture();
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "4 ]");

    // A gesture that begins and ends between two ticks, without a new value, leaves nothing to
    // publish.
    this->source.BeginCapture();
    this->source.EndCapture();
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "");
}

TYPED_TEST(TimerProxyTest, WritesAreNotifiedOnce) {
    TCaptureObjectTimerProxy<TypeParam> proxy(this->source, this->timers);
    TEventLog<TypeParam> log(proxy);
    proxy.BeginCapture();
    proxy.BeginCapture();
    Set<TypeParam>(proxy, 2);
    EXPECT_EQ(log.Take(), "[2 ");
    EXPECT_EQ(Read(proxy.GetValue()), 2);
    EXPECT_TRUE(this->source.IsCaptured());
    // The proxy has already reported its own write, so this tick must not report the 2 again when
    // it looks at the source. The next log therefore holds just the end of the gesture.
    this->timers.Tick();
    proxy.EndCapture();
    proxy.EndCapture();
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "]");
    EXPECT_FALSE(this->source.IsCaptured());
    proxy.SetValue(proxy.GetValue()); // SetValue must accept the proxy's own value
    EXPECT_EQ(Read(proxy.GetValue()), 2);
}

TYPED_TEST(TimerProxyTest, EndsItsOwnGestureWhenItIsDestroyed) {
    using Proxy = TCaptureObjectTimerProxy<TypeParam>;
    auto proxy = std::make_unique<Proxy>(this->source, this->timers);
    proxy->BeginCapture();
    proxy.reset();
    // The destructor releases the source directly, without waiting for a tick.
    EXPECT_FALSE(this->source.IsCaptured());

    proxy = std::make_unique<Proxy>(this->source, this->timers);
    proxy->BeginCapture();
    this->source.EndCapture();
    // The tick tells the proxy that its gesture was ended from outside. From then on it has
    // nothing of its own to end.
    this->timers.Tick();
    this->source.BeginCapture(); // not by the proxy, so it must not end this gesture
    proxy.reset();
    EXPECT_TRUE(this->source.IsCaptured());
}

TYPED_TEST(TimerProxyTest, PublishesNothingWhilePausedAndNoValuesWhileItsGateIsClosed) {
    CProxyGate gate;
    TCaptureObjectTimerProxy<TypeParam> proxy(this->source, this->timers, &gate);
    TEventLog<TypeParam> log(proxy);
    proxy.SetPaused(true);
    Set<TypeParam>(this->source, 2);
    this->source.BeginCapture();
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "");
    gate.BeginChange();
    // Changes are counted: after the first EndChange one is still open, so TryOpen fails.
    gate.BeginChange(); // a second change at the same time
    proxy.SetPaused(false);
    this->timers.Tick();
    // A closed gate holds back the value 2 but lets the gesture through.
    EXPECT_EQ(log.Take(), "[");
    // A write through the proxy is dropped while the gate is closed. The source keeps its 2, which
    // is what gets published after the gate opens.
    Set<TypeParam>(proxy, 3);
    gate.EndChange();
    EXPECT_FALSE(gate.TryOpen());
    gate.EndChange();
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "") << "the gate stays closed until TryOpen is called";
    EXPECT_TRUE(gate.TryOpen());
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "2 ");
}

TYPED_TEST(TimerProxyTest, DisablingUpdatesDelaysValuesButNotGestures) {
    TCaptureObjectTimerProxy<TypeParam> proxy(this->source, this->timers);
    TEventLog<TypeParam> log(proxy);
    proxy.SetUpdateEnabled(false);
    this->source.BeginCapture();
    Set<TypeParam>(this->source, 2);
    this->timers.Tick();
    // Even an explicit update does nothing while updates are disabled.
    proxy.UpdateValue();
    EXPECT_EQ(log.Take(), "[");
    EXPECT_EQ(Read(proxy.GetValue()), 1);
    proxy.SetUpdateEnabled(true);
    // Enabling updates publishes nothing by itself; the pending 2 waits for the next tick.
    EXPECT_EQ(log.Take(), "");
    this->timers.Tick();
    EXPECT_EQ(log.Take(), "2 ");
}

TYPED_TEST(TimerProxyTest, ListenersMayChangeTheTimerAndDestroyTheProxy) {
    auto proxy = std::make_unique<TConstCaptureObjectTimerProxy<TypeParam>>(this->source, this->timers);
    EXPECT_EQ(this->timers.GetPeriod(), 50);
    Core::CFunctionCommand slowDown([&] { proxy->SetRefreshTime(200); });
    Core::CFunctionCommand destroy([&] { proxy.reset(); });
    proxy->GetValueChangedEvent().AddListener(slowDown);
    proxy->GetBeginCaptureEvent().AddListener(destroy);
    Set<TypeParam>(this->source, 2);
    this->timers.Tick();
    // The refresh time was changed from inside a tick. The timer has to be adjusted or replaced
    // without leaving a second one behind.
    ASSERT_EQ(this->timers.timers.size(), 1u);
    EXPECT_EQ(this->timers.GetPeriod(), 200);
    EXPECT_EQ(proxy->GetRefreshTime(), 200);

    Set<TypeParam>(this->source, 3);
    // The begin is published before the pending 3, so the proxy is destroyed in the middle of its
    // own tick. It must then stop: publishing the value would touch a destroyed object and call
    // `slowDown`, which would use a null pointer.
    this->source.BeginCapture();
    this->timers.Tick();
    EXPECT_FALSE(proxy);
    EXPECT_TRUE(this->timers.timers.empty());
    Set<TypeParam>(this->source, 4); // must not use the destroyed proxy
}

using ParamTimerProxyTest = TimerProxyTest<CParamKind>;

TEST_F(ParamTimerProxyTest, PublishesValuesThatTheSourceHasAdjusted) {
    Objects::CCaptureParamTimerProxy proxy(source, timers);
    TEventLog<CParamKind> log(proxy);
    proxy.SetValue(20);
    // The source clamps 20 to its maximum, and the proxy reports what the source accepted. The 30
    // below is clamped to the same 10, so there is no change to report.
    EXPECT_EQ(log.Take(), "10 ");
    proxy.SetValue(30);
    timers.Tick();
    EXPECT_EQ(log.Take(), "");
    // A host may respond to a write by setting another value.
    Core::CFunctionCommand answer([&] { source.SetValue(7); });
    source.GetValueChangedEvent().AddListener(answer);
    proxy.SetValue(3);
    timers.Tick();
    // The proxy's write comes first, then the answer, which differs clearly from it and is
    // therefore published as a change of its own.
    EXPECT_EQ(log.Take(), "3 7 ");
}

// Hosts take each write for an edit. Only during a gesture do they also have to record equal values.
TEST_F(ParamTimerProxyTest, WritesEqualValuesOnlyDuringGestures) {
    struct CHostParam : Objects::CMTCaptureParam {
        void SetValue(double value) override {
            ++writes;
            CMTCaptureParam::SetValue(value);
        }
        int writes = 0;
    } param;
    param.GetInfo().SetMax(10);
    Objects::CCaptureParamTimerProxy proxy(param, timers);
    // The parameter already is 0, so this write is not passed on. Of the two writes of 3 the first
    // gets through, which makes one write in total.
    proxy.SetValue(0);
    proxy.SetValue(3);
    proxy.SetValue(3);
    EXPECT_EQ(param.writes, 1);
    proxy.BeginCapture();
    proxy.SetValue(3);
    EXPECT_EQ(param.writes, 2);
    proxy.EndCapture();
    param.SetValue(4);
    // No tick has told the proxy about the 4. It has to compare with the source's current value,
    // because a comparison with its own old 3 would skip this write.
    proxy.SetValue(3);
    EXPECT_EQ(param.GetValue(), 3);

    // When a skin is opened, its links may set other values before they return to the old one.
    const int writes = param.writes;
    proxy.SetRestoring(true);
    proxy.SetValue(5);
    proxy.SetValue(3);
    proxy.SetRestoring(false);
    // The 5 stayed in the proxy, and the final 3 equals the source's value, so ending the
    // restoring writes nothing.
    EXPECT_EQ(param.writes, writes);
}

TEST_F(ParamTimerProxyTest, WhileItsModelIsRestoredOnlyTheLastValueIsWritten) {
    CProxyGate gate;
    Objects::CCaptureParamTimerProxy proxy(source, timers, &gate);
    TEventLog<CParamKind> written(source);
    proxy.SetRestoring(true);
    proxy.SetValue(5);
    proxy.SetValue(3);
    // The proxy shows the postponed value immediately, although the source has not been written
    // yet.
    EXPECT_EQ(proxy.GetValue(), 3);
    EXPECT_EQ(written.Take(), "");
    proxy.SetRestoring(false);
    EXPECT_EQ(written.Take(), "3 ");

    // If the source is being changed when the restoring ends, not even the last value is written.
    proxy.SetRestoring(true);
    proxy.SetValue(4);
    gate.BeginChange();
    proxy.SetRestoring(false);
    gate.EndChange();
    gate.TryOpen();
    timers.Tick();
    EXPECT_EQ(written.Take(), "");
    // The 4 was discarded, and the tick after the gate has opened brings the proxy back to the
    // source's 3.
    EXPECT_EQ(proxy.GetValue(), 3);
}

TEST_F(ParamTimerProxyTest, DoesNotPublishRoundingByTheSource) {
    // Setting the value from its own listener calls the listener again, but converting to float a
    // second time changes nothing more.
    Core::CFunctionCommand round([&] { source.SetValue(static_cast<float>(source.GetValue())); });
    source.GetValueChangedEvent().AddListener(round);
    Objects::CCaptureParamTimerProxy proxy(source, timers);
    TEventLog<CParamKind> log(proxy);
    proxy.SetValue(0.1);
    ASSERT_NE(source.GetValue(), 0.1);
    timers.Tick();
    EXPECT_EQ(log.Take(), "0.1 ");
    // The source now holds the float nearest to 0.1. The proxy treats so small a difference as
    // rounding and keeps the value that was written.
    EXPECT_EQ(proxy.GetValue(), 0.1);
}

} // namespace
} // namespace Ardel::DataModel
