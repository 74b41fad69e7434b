#include "foundation/core/ChainStep.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

namespace Ardel::Core {

TEST(ChainStep, AllThatFollowsFromOneDrawsFromItsAccount) {
    for (int round = 0; round < 2; ++round) { // the next one has an account of its own
        const CChainStep outermost;
        int allowed = 1;
        for (int i = 0; i < 2 * CChainStep::MaxSteps; ++i)
            if (const CChainStep step; step) ++allowed;
        EXPECT_NEAR(allowed, CChainStep::MaxSteps, 1);
        {
            const CChainStep::CMessageLoop loop;
            EXPECT_TRUE(CChainStep());
        }
        EXPECT_FALSE(CChainStep());
    }
    CChainStep heavy;
    EXPECT_TRUE(heavy.Weigh(CChainStep::MaxSteps / 2));
    EXPECT_FALSE(heavy.Weigh(CChainStep::MaxSteps / 2));
}

TEST(ChainStep, EventsEndBeforeTheStackDoes) {
    std::vector<std::unique_ptr<CChainEvent>> events;
    std::vector<std::unique_ptr<TCommand<CChainEvent>>> commands;
    int reached = 0;
    CFunctionCommand count([&] { ++reached; });
    for (int i = 0; i < 10 * CChainStep::MaxDepth; ++i) {
        events.push_back(std::make_unique<CChainEvent>());
        commands.push_back(std::make_unique<TCommand<CChainEvent>>(events[i].get(), &CChainEvent::Notify));
        events[i]->AddListener(count);
        if (i > 0) events[i - 1]->AddListener(*commands[i]);
    }
    events[0]->Notify();
    EXPECT_EQ(reached, CChainStep::MaxDepth);
}

TEST(ChainStep, ANotificationRunsOnlyWhatItHasSetOff) {
    CChainEvent outer, inner, ofOuter, ofInner;
    auto gone = std::make_unique<CChainEvent>();
    std::string order;
    CFunctionCommand onOuter([&] {
        ofOuter.NotifyAfterwards();
        gone->NotifyAfterwards();
        inner.Notify();
        order += "inner is over, ";
    });
    CFunctionCommand onInner([&] {
        ofOuter.NotifyAfterwards();
        ofInner.NotifyAfterwards();
        gone.reset();
    });
    CFunctionCommand onOfOuter([&] { order += "of outer"; }), onOfInner([&] { order += "of inner, "; });
    outer.AddListener(onOuter);
    inner.AddListener(onInner);
    ofOuter.AddListener(onOfOuter);
    ofInner.AddListener(onOfInner);
    outer.Notify();
    EXPECT_EQ(order, "of inner, inner is over, of outer");
}

} // namespace Ardel::Core
