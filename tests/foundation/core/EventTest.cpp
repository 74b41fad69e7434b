/*
 * Checks the order and number of listener calls that event providers make, including when
 * listeners change the provider during a notification. The typed tests run for three kinds of
 * provider through one fixture, whose listeners append their letters to a shared log, so an
 * expected call sequence is a short string such as "aba". A listener's action can start a nested
 * notification, add or remove listeners, throw, or destroy the provider. The remaining tests use a
 * provider directly and count calls, the last one across several threads.
 */
#include "foundation/core/Event.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

using namespace Ardel::Core;
using Ardel::System::CMTEventProvider;

namespace {

// The tests named Events run for each of these kinds of event.
struct Plain {
    using Provider = CEventProvider;
    using Command = ICommand;
    // Reduces both command interfaces to a Run without parameters, so that one Listener class in
    // the fixture serves each kind.
    struct Runner : Command {
        virtual void Run() = 0;
        void Execute() override { Run(); }
    };
    static void Notify(Provider& provider) { provider.Notify(); }
};
// Replaces only the provider type. The inherited Notify still takes a CEventProvider&, so
// CMTEventProvider must convert to that.
struct Locked : Plain {
    using Provider = CMTEventProvider;
};
struct WithArgument {
    using Provider = TArgEventProvider<int>;
    using Command = TIArgCommand<int>;
    struct Runner : Command {
        virtual void Run() = 0;
        void Execute(int) override { Run(); }
    };
    static void Notify(Provider& provider) { provider.Notify(1); }
};

template <class Kind>
class Events : public testing::Test {
protected:
    // Adds its name to the log, then calls the function that the test has assigned to `act`.
    struct Listener final : Kind::Runner {
        Listener(Events& test, char name) : test(test), name(name) {}
        void Run() override {
            // The letter is written before the action runs, so the letters of calls nested in the
            // action follow it.
            test.log += name;
            const auto action = act; // a copy, since this listener may delete itself
            if (action) action();
        }
        Events& test;
        char name;
        std::function<void()> act;
    };

    void Listen(std::initializer_list<Listener*> listeners) {
        for (Listener* listener : listeners)
            provider->AddListener(listener);
    }

    // Clears the log first, so a listener that wants a nested notification must use Kind::Notify
    // instead, or the letters so far would be lost. The log belongs to the fixture and stays
    // readable if a listener destroys the provider.
    std::string Notify() {
        log.clear();
        Kind::Notify(*provider);
        return log;
    }

    // The returned function calls `action` only the first time.
    static std::function<void()> Once(std::function<void()> action) {
        // The flag is shared because std::function copies its target and Run calls a copy; with a
        // flag in each copy, the action would run every time. It is set before the action starts,
        // so it also holds if the action notifies again or throws.
        return [action, done = std::make_shared<bool>(false)] {
            if (!std::exchange(*done, true)) action();
        };
    }

    // Held by pointer so that a test can destroy it in the middle of a notification. As the first
    // member it is destroyed last, when the listeners it may still refer to are already gone.
    std::unique_ptr<typename Kind::Provider> provider = std::make_unique<typename Kind::Provider>();
    std::string log;
    Listener a{*this, 'a'}, b{*this, 'b'}, c{*this, 'c'}, d{*this, 'd'};
};

using Kinds = testing::Types<Plain, Locked, WithArgument>;
TYPED_TEST_SUITE(Events, Kinds);

// Selects the expected log where the two sorts of provider differ in how an outer notification
// goes on after a nested one.
template <class Kind>
constexpr bool hasNoArgument = !std::is_same_v<Kind, WithArgument>;

} // namespace

TYPED_TEST(Events, CallListenersInOrderAndAsOftenAsTheyWereAdded) {
    this->Listen({&this->a, &this->b, &this->a});
    EXPECT_EQ(this->Notify(), "aba");
    // One call removes both entries of a, which turns "aba" into "b". The second removal below
    // finds nothing and must leave b alone.
    this->provider->RemoveListener(&this->a);
    EXPECT_EQ(this->Notify(), "b");
    this->provider->RemoveListener(&this->a);
    this->provider->AddListener(this->c);
    EXPECT_EQ(this->Notify(), "bc");
}

TYPED_TEST(Events, ANotificationWithinANotificationSkipsRunningListeners) {
    this->Listen({&this->a, &this->b, &this->c});
    // While a is running, the inner notification skips it and calls b and c. With an argument, the
    // outer one then still calls b and c itself, which gives "abcbc".
    this->a.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    // Without an argument, the inner notification calls the remaining listeners, and the outer one ends.
    EXPECT_EQ(this->Notify(), hasNoArgument<TypeParam> ? "abc" : "abcbc");
    // Shows that no listener is still marked as running after the nested calls.
    EXPECT_EQ(this->Notify(), "abc");

    // Now b is the running one: the outer notification logs "ab", the inner one adds a and c, and
    // with an argument the outer one adds another c.
    this->b.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    EXPECT_EQ(this->Notify(), hasNoArgument<TypeParam> ? "abac" : "abacc");
    EXPECT_EQ(this->Notify(), "abc");
}

TYPED_TEST(Events, AListenerThatThrowsIsCalledAgain) {
    this->Listen({&this->a, &this->b});
    this->a.act = this->Once([] { throw 1; });
    EXPECT_ANY_THROW(this->Notify());
    // If the exception left a marked as running, it would be skipped here and the log would be
    // "b".
    EXPECT_EQ(this->Notify(), "ab");
}

TYPED_TEST(Events, DoNotCallListenersRemovedDuringANotification) {
    this->Listen({&this->a, &this->b, &this->c, &this->d});
    // One listener removes the next one. Then c removes itself and a, which has already been called.
    this->a.act = this->Once([this] { this->provider->RemoveListener(&this->b); });
    EXPECT_EQ(this->Notify(), "acd");
    // Both removals hit entries at or before the current position, so the provider must not skip d
    // or call a listener twice when the list gets shorter.
    this->c.act = this->Once([this] {
        this->provider->RemoveListener(&this->c);
        this->provider->RemoveListener(&this->a);
    });
    EXPECT_EQ(this->Notify(), "acd");
    EXPECT_EQ(this->Notify(), "d");
    this->d.act = this->Once([this] { this->provider->RemoveListener(&this->d); });
    EXPECT_EQ(this->Notify(), "d");
    EXPECT_EQ(this->Notify(), "");
}

TYPED_TEST(Events, ListenersCanBeRemovedInANestedNotification) {
    this->Listen({&this->a, &this->b, &this->c});
    this->a.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    // Runs in the inner notification. With an argument, the outer one resumes after a, whose entry
    // is gone, and must find c without calling b: "ab", "c", then "c" again.
    this->b.act = this->Once([this] {
        this->provider->RemoveListener(&this->a); // still running in the outer notification
        this->provider->RemoveListener(&this->b);
    });
    EXPECT_EQ(this->Notify(), hasNoArgument<TypeParam> ? "abc" : "abcc");
    EXPECT_EQ(this->Notify(), "c");
}

TYPED_TEST(Events, ListenersAddedDuringANotificationAreCalled) {
    this->Listen({&this->a, &this->b});
    this->a.act = this->Once([this] { this->provider->AddListener(&this->c); });
    EXPECT_EQ(this->Notify(), "abc");
}

TYPED_TEST(Events, ListenersAddedByTheLastListenerWaitForTheNextNotification) {
    const auto provider = this->provider.get();
    this->Listen({&this->a, &this->b, &this->c});
    // With c and b removed, a is the last listener by the time d is added. A provider without an
    // argument ends there, while the one with an argument goes on to d.
    this->a.act = this->Once([this, provider] {
        provider->RemoveListener(&this->c);
        provider->RemoveListener(&this->b);
        provider->AddListener(&this->d);
    });
    EXPECT_EQ(this->Notify(), hasNoArgument<TypeParam> ? "a" : "ad");

    // The list is now a, d, b. Once a has removed b, d is the last listener when it adds c, so the
    // same difference appears one step later.
    this->Listen({&this->b});
    this->a.act = this->Once([this, provider] { provider->RemoveListener(&this->b); });
    this->d.act = this->Once([this, provider] { provider->AddListener(&this->c); });
    EXPECT_EQ(this->Notify(), hasNoArgument<TypeParam> ? "ad" : "adc");
}

TYPED_TEST(Events, AListenerMayDeleteItself) {
    // Declared with the command type because RemoveListener sets this pointer to null when it
    // deletes the command; the cast below is needed to reach act.
    typename TypeParam::Command* own = new typename TestFixture::Listener(*this, 'x');
    static_cast<typename TestFixture::Listener*>(own)->act = [&] {
        this->provider->RemoveListener(own, true);
    };
    this->Listen({&this->a});
    this->provider->AddListener(own);
    this->provider->AddListener(own); // a second time, so both entries must be removed
    this->Listen({&this->b});
    // The x appears once although it was added twice: its first call removes both entries and
    // deletes it, and the notification still reaches b.
    EXPECT_EQ(this->Notify(), "axb");
    EXPECT_EQ(own, nullptr);
    // The pointer is null by now, and removing null must change nothing.
    this->provider->RemoveListener(own, true);
    EXPECT_EQ(this->Notify(), "ab");

    own = new typename TestFixture::Listener(*this, 'y');
    this->provider->RemoveListener(own, true); // deletes it, although it was never added
    EXPECT_EQ(own, nullptr);
}

TYPED_TEST(Events, AListenerMayDestroyTheProvider) {
    this->Listen({&this->a, &this->b, &this->c});
    this->a.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    // Runs in the inner notification, so two notifications are under way on the destroyed
    // provider. Both must stop without touching it, and c is not called.
    this->b.act = [this] { this->provider.reset(); };
    EXPECT_EQ(this->Notify(), "ab");
}

TEST(EventProvider, RemovesACommandOnlyOnceIfItIsNotDestroyed) {
    CEventProvider provider;
    int calls = 0;
    CFunctionCommand command([&] { ++calls; });
    ICommand* pointer = &command;
    provider.AddListener(pointer);
    provider.AddListener(pointer);
    // With false, one of the two entries goes and the pointer is left as it is, unlike the call
    // without a second argument, which the typed tests expect to remove both entries.
    provider.RemoveListener(pointer, false);
    provider.Notify();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(pointer, &command);
}

TEST(EventProvider, DropsNotificationsWhileDisabled) {
    CEventProvider provider;
    int calls = 0;
    CFunctionCommand command([&] {
        ++calls;
        provider.SetNotificationsEnabled(false);
    });
    CFunctionCommand counter([&] { ++calls; });
    provider.AddListener(command);
    provider.AddListener(counter);
    provider.Notify(); // the running notification still calls the second listener
    EXPECT_EQ(calls, 2);
    provider.Notify();
    provider.Notify();
    EXPECT_EQ(provider.GetMissedCount(), 2);
    // Enabling resets the count of missed notifications but doesn't make up for them, so calls
    // stays at 2.
    provider.SetNotificationsEnabled(true);
    EXPECT_EQ(provider.GetMissedCount(), 0);
    EXPECT_EQ(calls, 2);
}

TEST(EventProvider, CallsMemberFunctions) {
    struct Target {
        void Count() { ++count; }
        int count = 0;
    } target;
    CEventProvider provider;
    ICommand* listener = AddMemberListener(provider, &target, &Target::Count);
    provider.Notify();
    // The command was created by AddMemberListener, so the test passes true to have it deleted
    // along with its entry.
    provider.RemoveListener(listener, true);
    provider.Notify();
    EXPECT_EQ(target.count, 1);
}

TEST(EventProvider, CallbackHelperListensUntilItIsDestroyed) {
    CEventProvider event;
    int calls = 0;
    CFunctionCommand command([&] { ++calls; });
    {
        // Registers the command when constructed and removes it at the end of the block, so the
        // second Notify finds no listener.
        const Ardel::CoreUtilities::CCallbackHelper helper(&event, &command);
        event.Notify();
    }
    event.Notify();
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(event.HasListeners());
}

TEST(EventProviderThreads, ListenersCanBeAddedAndRemovedWhileOtherThreadsNotify) {
    CMTEventProvider provider;
    int calls = 0; // not atomic, since the provider holds its lock while it calls listeners
    CFunctionCommand always([&] { ++calls; });
    provider.AddListener(always);
    constexpr int rounds = 2000;
    std::vector<std::thread> threads;
    for (int t = 0; t < 2; ++t) {
        threads.emplace_back([&] {
            for (int i = 0; i < rounds; ++i)
                provider.Notify();
        });
        threads.emplace_back([&] {
            for (int i = 0; i < rounds; ++i) {
                // Leaves the sum unchanged but writes to calls, so calls from two threads at once
                // could spoil the final count.
                ICommand* passing = new CFunctionCommand([&] { ++calls, --calls; });
                provider.AddListener(passing);
                // Another thread may be notifying at this moment. The command must not be deleted
                // while that thread is still running it.
                provider.RemoveListener(passing, true);
            }
        });
    }
    for (auto& thread : threads)
        thread.join();
    // Two threads notify 2000 times each, and the permanent listener must be called once for each,
    // so 4000 in total.
    EXPECT_EQ(calls, 2 * rounds);
}
