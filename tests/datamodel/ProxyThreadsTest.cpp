/*
 * Runs proxies and links on real message loop threads, to check that values and gestures stay
 * consistent while several threads write, follow, replace or destroy objects. After the first
 * test, each proxy is created and destroyed on the thread that it notifies, by means of RunOn,
 * which waits for its function. Work for an owner's thread is posted without waiting. Updates
 * therefore arrive at an unknown time, and the tests repeat their comparisons with Await until
 * they hold.
 */
#include "datamodel/MTCaptureObjectFactory.h"
#include "datamodel/MTProxy.h"
#include "datamodel/TimerProxy.h"
#include "datamodel/links/CaptureParamLink.h"
#include "datamodel/links/MultipleCaptureStringLink.h"
#include "foundation/system/MessageLoop.h"
#include "tests/Await.h"
#include "tests/datamodel/Kinds.h"

#include <chrono>

namespace Ardel::DataModel {
namespace {

using namespace std::chrono_literals;

// Runs a function on the thread and returns when it is done, so the function may use the caller's
// local variables.
template <class F>
void RunOn(System::IThreadInvoker& thread, F&& function) {
    Core::CFunctionCommand command(std::ref(function));
    // The command is a local variable, so the thread must not delete it. The commands created with
    // new below are posted with true instead.
    thread.Send(&command, false);
}

// Listens to a proxy on the proxy's thread, and makes the latest values available to the test's thread.
class CFollower {
public:
    explicit CFollower(IConstCaptureParam& proxy) : proxy_(proxy) {
        proxy.GetValueChangedEvent().AddListener(valueChanged_);
        proxy.GetEndCaptureEvent().AddListener(captureEnded_);
    }
    double GetValue() const { return value_; }
    double GetValueAtLastEnd() const { return valueAtEnd_; }

private:
    IConstCaptureParam& proxy_;
    // Written on the proxy's thread and read on the test's, hence atomic. The tests only set
    // positive values, so -1 means that nothing has arrived yet.
    std::atomic<double> value_ = -1;
    std::atomic<double> valueAtEnd_ = -1;
    Core::CFunctionCommand valueChanged_{[this] { value_ = proxy_.GetValue(); }};
    // Takes the last notified value and does not ask the proxy. So if the end came before the last
    // value, an older number would be stored here.
    Core::CFunctionCommand captureEnded_{[this] { valueAtEnd_ = value_.load(); }};
};

// The editor and models create and destroy links on different threads, for example in collections.
TEST(ProxyThreads, LinksOnTwoThreadsCanUseTheSameParameter) {
    Objects::CMTCaptureParam param;
    Audio::Plugin::TMTCaptureObjectFactory<CStringKind> text;
    // Each call has its own timer thread and proxies, so the two threads share only the parameter
    // and the text.
    const auto link = [&] {
        System::CMessageLoopThread timers;
        Objects::CConstCaptureParamTimerProxy paramProxy(param, timers);
        TConstCaptureObjectTimerProxy<CStringKind> textProxy(text, timers);
        // There is no result to compare. The many rounds make it likely that both threads add and
        // remove their links at the same time.
        for (int i = 0; i < 20000; ++i) {
            Objects::CCaptureParamLink paramLink;
            paramLink.SetSource(&paramProxy);
            Objects::CMultipleCaptureStringLink textLink;
            textLink.AddSource(&textProxy);
        }
    };
    std::thread models(link);
    link();
    models.join();
}

// One thread changes a parameter, and two others follow it with different kinds of proxies. Both must be
// notified of the last value, and only then of the end of the gesture.
TEST(ProxyThreads, TheLastValueArrivesBeforeTheEndOfTheGesture) {
    System::CMessageLoopThread reader, ticker, owner;
    Objects::CMTCaptureParam source;
    // The values count up through all gestures, so the range must be large enough that none is
    // clamped.
    source.GetInfo().SetMax(1e9);
    std::unique_ptr<TConstObjectMTProxy<CParamKind>> posted;
    std::unique_ptr<Objects::CConstCaptureParamTimerProxy> timed;
    std::unique_ptr<CFollower> postedFollower, timedFollower;
    RunOn(reader, [&] {
        posted = std::make_unique<TConstObjectMTProxy<CParamKind>>(source, &reader, owner);
        postedFollower = std::make_unique<CFollower>(*posted);
    });
    RunOn(ticker, [&] {
        timed = std::make_unique<Objects::CConstCaptureParamTimerProxy>(source, ticker);
        timed->SetRefreshTime(1);
        timedFollower = std::make_unique<CFollower>(*timed);
    });

    const auto end = std::chrono::steady_clock::now() + 1s;
    double value = 0;
    while (std::chrono::steady_clock::now() < end) {
        source.BeginCapture();
        // Proxies may skip a short gesture. So this waits until both have noticed this one.
        ASSERT_TRUE(Await([&] { return posted->IsCaptured() && timed->IsCaptured(); }));
        for (int i = 0; i < 500; ++i)
            source.SetValue(++value);
        source.EndCapture();
        ASSERT_TRUE(Await([&] { return !posted->IsCaptured() && !timed->IsCaptured(); }));
        for (const auto* follower : {postedFollower.get(), timedFollower.get()}) {
            // The proxy may report the end before its listener has run, so this waits for the
            // listener. If the end was notified too early, the number stays too small and the wait
            // fails.
            ASSERT_TRUE(Await([&] { return follower->GetValueAtLastEnd() >= value; }));
            ASSERT_EQ(follower->GetValue(), value);
        }
    }
    // Each gesture adds 500, so this requires at least two of them.
    EXPECT_GT(value, 500);
    // Each proxy is destroyed on its own thread, while the follower that listens to it still
    // exists.
    RunOn(reader, [&] { posted.reset(); });
    RunOn(ticker, [&] { timed.reset(); });
}

// Texts and curves are copied between the threads while both sides write.
template <class Kind>
class ProxyKindThreads : public testing::Test {};
using Copied = testing::Types<CStringKind, CCurveKind>;
TYPED_TEST_SUITE(ProxyKindThreads, Copied);

TYPED_TEST(ProxyKindThreads, BothSidesHaveTheSameValueAfterBothWereWriting) {
    using Source = std::conditional_t<std::is_same_v<TypeParam, CStringKind>, Objects::CCaptureString,
                                      Objects::CCaptureCurve>;
    System::CMessageLoopThread reader, owner;
    Source source;
    std::unique_ptr<TObjectMTProxy<TypeParam>> proxy;
    RunOn(reader, [&] { proxy = std::make_unique<TObjectMTProxy<TypeParam>>(source, &reader, owner); });
    for (int i = 1; i <= 300; ++i) {
        // The command runs later, so it needs its own copy of i.
        auto* const write = new Core::CFunctionCommand([&source, i] { Set<TypeParam>(source, i); });
        owner.Post(write, true);
        // Every third round the reader writes too, while commands of the owner may still be
        // waiting.
        if (i % 3 == 0) RunOn(reader, [&] { Set<TypeParam>(*proxy, -i); });
    }
    double atSource = 0, atProxy = 1;
    EXPECT_TRUE(Await([&] {
        RunOn(owner, [&] { atSource = Read(source.GetValue()); });
        RunOn(reader, [&] { atProxy = Read(proxy->GetValue()); });
        return atSource == atProxy;
    }));
    // 300 is divisible by 3, so the proxy's -300 is the last write. It must win over the owner's
    // 300, which was posted before it.
    EXPECT_EQ(atSource, -300);

    // The proxy is destroyed before it has published all changes.
    for (int i = 0; i < 100; ++i)
        owner.Post(new Core::CFunctionCommand([&source, i] { Set<TypeParam>(source, i); }), true);
    RunOn(reader, [&] { proxy.reset(); });
    // Gives the reader a turn after the proxy is gone, so that commands which it left behind can
    // run.
    RunOn(reader, [] {});
}

TYPED_TEST(ProxyKindThreads, SourcesCanBeReplacedWhileTheReaderWrites) {
    using Source = std::conditional_t<std::is_same_v<TypeParam, CStringKind>, Objects::CCaptureString,
                                      Objects::CCaptureCurve>;
    System::CMessageLoopThread reader, owner;
    auto source = std::make_unique<Source>();
    std::unique_ptr<TObjectMTProxy<TypeParam>> proxy;
    RunOn(reader, [&] { proxy = std::make_unique<TObjectMTProxy<TypeParam>>(*source, &reader, owner); });
    for (int i = 1; i <= 300; ++i) {
        auto* const replace = new Core::CFunctionCommand([&, i] {
            // The old source must be detached before the next line destroys it. The new one gets
            // its value before it is attached.
            proxy->SetSource(nullptr);
            source = std::make_unique<Source>();
            Set<TypeParam>(*source, i);
            proxy->SetSource(source.get());
            // Changes the description after attaching, so that the proxy has to copy it while the
            // reader may be using it.
            source->GetInfo().SetName("changed");
        });
        owner.Post(replace, true);
        RunOn(reader, [&] {
            if (i % 3 == 0) Set<TypeParam>(*proxy, -i);
            // No source has this name, so the check holds for any of them. It makes the reader go
            // through the text while the owner replaces the source.
            EXPECT_STRNE(proxy->GetInfo().GetName(), "another");
        });
    }
    EXPECT_TRUE(Await([&] {
        double atProxy = 0;
        RunOn(reader, [&] { atProxy = Read(proxy->GetValue()); });
        // The last replacement set 300 and was posted before the proxy wrote -300, so the proxy's
        // value must remain.
        return atProxy == -300;
    }));
    RunOn(reader, [&] { proxy.reset(); });
}

TYPED_TEST(ProxyKindThreads, ATimerProxyFollowsAFactoryThatTwoThreadsWrite) {
    System::CMessageLoopThread ticker;
    System::CCriticalSection lock;
    Audio::Plugin::TMTRefCountCaptureObjectFactory<TypeParam> source;
    // Both this thread and the ticker write to the factory, so it needs the lock before the proxy
    // is created.
    source.SetLock(&lock);
    Set<TypeParam>(source, 0);
    std::unique_ptr<TCaptureObjectTimerProxy<TypeParam>> proxy;
    RunOn(ticker, [&] {
        proxy = std::make_unique<TCaptureObjectTimerProxy<TypeParam>>(source, ticker);
        proxy->SetRefreshTime(1);
    });
    for (int round = 1; round <= 20; ++round) {
        Core::CFunctionCommand write([&] { Set<TypeParam>(*proxy, -round); });
        // Does not wait, so that this write overlaps with the loop below.
        ticker.Post(&write, false);
        for (int i = 0; i < 100; ++i)
            Set<TypeParam>(source, i);
        // Waits until the posted write has run. After that nobody writes, so the value read next
        // is final, and the local command can be destroyed.
        RunOn(ticker, [] {});
        // Either side may have written last, so the result is 99 or -round. The proxy is therefore
        // compared with the factory and not with a fixed number.
        const auto last = source.CreateValue();
        double atProxy = 0;
        ASSERT_TRUE(Await([&] {
            RunOn(ticker, [&] { atProxy = Read(proxy->GetValue()); });
            return atProxy == Read(TProxyValue<typename TypeParam::T>::Get(last));
        }));
    }
    RunOn(ticker, [&] { proxy.reset(); });
}

} // namespace
} // namespace Ardel::DataModel
