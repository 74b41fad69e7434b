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

// Both kinds of provider under one hand: the argument does not matter to their rules.
struct Plain {
    using Provider = CEventProvider;
    using Command = ICommand;
    struct Runner : Command {
        virtual void Run() = 0;
        void Execute() override { Run(); }
    };
    static void Notify(Provider& provider) { provider.Notify(); }
};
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
    // Writes its name into the log, then does what the test asks for.
    struct Listener final : Kind::Runner {
        Listener(Events& test, char name) : test(test), name(name) {}
        void Run() override {
            test.log += name;
            const auto action = act; // this listener may delete itself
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

    std::string Notify() {
        log.clear();
        Kind::Notify(*provider);
        return log;
    }

    // Lets a listener act in the first notification only.
    static std::function<void()> Once(std::function<void()> action) {
        return [action, done = std::make_shared<bool>(false)] {
            if (!std::exchange(*done, true)) action();
        };
    }

    std::unique_ptr<typename Kind::Provider> provider = std::make_unique<typename Kind::Provider>();
    std::string log;
    Listener a{*this, 'a'}, b{*this, 'b'}, c{*this, 'c'}, d{*this, 'd'};
};

using Kinds = testing::Types<Plain, Locked, WithArgument>;
TYPED_TEST_SUITE(Events, Kinds);

template <class Kind>
constexpr bool sharesItsWalk = !std::is_same_v<Kind, WithArgument>;

} // namespace

TYPED_TEST(Events, RunEveryEntryInOrder) {
    this->Listen({&this->a, &this->b, &this->a});
    EXPECT_EQ(this->Notify(), "aba");
    this->provider->RemoveListener(&this->a);
    EXPECT_EQ(this->Notify(), "b");
    this->provider->RemoveListener(&this->a);
    this->provider->AddListener(this->c);
    EXPECT_EQ(this->Notify(), "bc");
}

TYPED_TEST(Events, ANotificationWithinANotificationSkipsRunningListeners) {
    this->Listen({&this->a, &this->b, &this->c});
    this->a.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    // The plain event's inner walk finishes the outer one.
    EXPECT_EQ(this->Notify(), sharesItsWalk<TypeParam> ? "abc" : "abcbc");
    EXPECT_EQ(this->Notify(), "abc");

    this->b.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    EXPECT_EQ(this->Notify(), sharesItsWalk<TypeParam> ? "abac" : "abacc");
    EXPECT_EQ(this->Notify(), "abc");
}

TYPED_TEST(Events, AListenerThatThrowsIsCalledAgain) {
    this->Listen({&this->a, &this->b});
    this->a.act = this->Once([] { throw 1; });
    EXPECT_ANY_THROW(this->Notify());
    EXPECT_EQ(this->Notify(), "ab");
}

TYPED_TEST(Events, RemovalsTakeEffectAtOnce) {
    this->Listen({&this->a, &this->b, &this->c, &this->d});
    // The next one, the running one, and one that has been.
    this->a.act = this->Once([this] { this->provider->RemoveListener(&this->b); });
    EXPECT_EQ(this->Notify(), "acd");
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

TYPED_TEST(Events, ARemovalMayHappenInAnInnerNotification) {
    this->Listen({&this->a, &this->b, &this->c});
    this->a.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    this->b.act = this->Once([this] {
        this->provider->RemoveListener(&this->a); // still running further up
        this->provider->RemoveListener(&this->b);
    });
    EXPECT_EQ(this->Notify(), sharesItsWalk<TypeParam> ? "abc" : "abcc");
    EXPECT_EQ(this->Notify(), "c");
}

TYPED_TEST(Events, ListenersAddedMeanwhileAreReached) {
    this->Listen({&this->a, &this->b});
    this->a.act = this->Once([this] { this->provider->AddListener(&this->c); });
    EXPECT_EQ(this->Notify(), "abc");
}

TYPED_TEST(Events, ListenersAddedByTheLastOneWaitForTheNextNotification) {
    const auto provider = this->provider.get();
    this->Listen({&this->a, &this->b, &this->c});
    this->a.act = this->Once([this, provider] {
        provider->RemoveListener(&this->c);
        provider->RemoveListener(&this->b);
        provider->AddListener(&this->d);
    });
    EXPECT_EQ(this->Notify(), sharesItsWalk<TypeParam> ? "a" : "ad");

    this->Listen({&this->b});
    this->a.act = this->Once([this, provider] { provider->RemoveListener(&this->b); });
    this->d.act = this->Once([this, provider] { provider->AddListener(&this->c); });
    EXPECT_EQ(this->Notify(), sharesItsWalk<TypeParam> ? "ad" : "adc");
}

TYPED_TEST(Events, AListenerMayDeleteItself) {
    typename TypeParam::Command* own = new typename TestFixture::Listener(*this, 'x');
    static_cast<typename TestFixture::Listener*>(own)->act = [&] {
        this->provider->RemoveListener(own, true);
    };
    this->Listen({&this->a});
    this->provider->AddListener(own);
    this->provider->AddListener(own); // no entry of a deleted command may stay
    this->Listen({&this->b});
    EXPECT_EQ(this->Notify(), "axb");
    EXPECT_EQ(own, nullptr);
    this->provider->RemoveListener(own, true);
    EXPECT_EQ(this->Notify(), "ab");

    own = new typename TestFixture::Listener(*this, 'y');
    this->provider->RemoveListener(own, true); // deleted although it never listened
    EXPECT_EQ(own, nullptr);
}

TYPED_TEST(Events, AListenerMayDestroyTheProvider) {
    this->Listen({&this->a, &this->b, &this->c});
    this->a.act = this->Once([this] { TypeParam::Notify(*this->provider); });
    this->b.act = [this] { this->provider.reset(); };
    EXPECT_EQ(this->Notify(), "ab");
}

TEST(EventProvider, RemovesOneEntryWhenTheCommandLives) {
    CEventProvider provider;
    int calls = 0;
    CFunctionCommand command([&] { ++calls; });
    ICommand* pointer = &command;
    provider.AddListener(pointer);
    provider.AddListener(pointer);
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
    provider.Notify(); // the running walk goes on
    EXPECT_EQ(calls, 2);
    provider.Notify();
    provider.Notify();
    EXPECT_EQ(provider.GetMissedCount(), 2);
    provider.SetNotificationsEnabled(true);
    EXPECT_EQ(provider.GetMissedCount(), 0);
    EXPECT_EQ(calls, 2);
}

TEST(EventProvider, CallsMembers) {
    struct Target {
        void Count() { ++count; }
        int count = 0;
    } target;
    CEventProvider provider;
    ICommand* listener = AddMemberListener(provider, &target, &Target::Count);
    provider.Notify();
    provider.RemoveListener(listener, true);
    provider.Notify();
    EXPECT_EQ(target.count, 1);
}

TEST(EventProvider, CallbackHelperListensWhileItLives) {
    CEventProvider event;
    int calls = 0;
    CFunctionCommand command([&] { ++calls; });
    {
        const Ardel::CoreUtilities::CCallbackHelper helper(&event, &command);
        event.Notify();
    }
    event.Notify();
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(event.HasListeners());
}

TEST(EventProviderThreads, ListenersComeAndGoWhileOthersNotify) {
    CMTEventProvider provider;
    int calls = 0; // guarded by the provider's lock alone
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
                ICommand* passing = new CFunctionCommand([&] { ++calls, --calls; });
                provider.AddListener(passing);
                provider.RemoveListener(passing, true);
            }
        });
    }
    for (auto& thread : threads)
        thread.join();
    EXPECT_EQ(calls, 2 * rounds);
}
