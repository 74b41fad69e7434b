#include "foundation/core/ChainStep.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

namespace Ardel::Core {

TEST(ChainStep, StepsOfAChainShareItsBudget) {
    for (int round = 0; round < 2; ++round) { // the second chain has its own budget
        const CChainStep outermost;
        int allowed = 1;
        for (int i = 0; i < 2 * CChainStep::MaxSteps; ++i)
            if (const CChainStep step; step) ++allowed;
        EXPECT_NEAR(allowed, CChainStep::MaxSteps, 1);
        {
            const CChainStep::CNestedMessageLoop loop;
            EXPECT_TRUE(CChainStep());
        }
        EXPECT_FALSE(CChainStep());
    }
    CChainStep heavy;
    EXPECT_TRUE(heavy.Spend(CChainStep::MaxSteps / 2));
    EXPECT_FALSE(heavy.Spend(CChainStep::MaxSteps / 2));
}

TEST(ChainStep, NestedNotificationsStopAtTheMaximumDepth) {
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

TEST(ChainStep, ANotificationRunsOnlyTheEventsDeferredWithinIt) {
    CChainEvent outer, inner, deferredByOuter, deferredByInner;
    auto destroyed = std::make_unique<CChainEvent>();
    std::string order;
    CFunctionCommand onOuter([&] {
        deferredByOuter.NotifyAfterwards();
        destroyed->NotifyAfterwards();
        inner.Notify();
        order += "inner is over, ";
    });
    CFunctionCommand onInner([&] {
        deferredByOuter.NotifyAfterwards();
        deferredByInner.NotifyAfterwards();
        destroyed.reset();
    });
    CFunctionCommand onDeferredByOuter([&] { order += "of outer"; }),
        onDeferredByInner([&] { order += "of inner, "; });
    outer.AddListener(onOuter);
    inner.AddListener(onInner);
    deferredByOuter.AddListener(onDeferredByOuter);
    deferredByInner.AddListener(onDeferredByInner);
    outer.Notify();
    EXPECT_EQ(order, "of inner, inner is over, of outer");
}

} // namespace Ardel::Core
