/*
 * Checks that links of four kinds leave their former parameters alone after Disconnect. One
 * template runs the same scenario for each kind, once with the link still alive and once after its
 * destruction. Overloads of Connect hide how the kinds name their ends.
 */
#include "datamodel/links/CaptureParamConnection.h"
#include "datamodel/links/CaptureParamLink.h"
#include "datamodel/links/CaptureParamTimeLink.h"
#include "datamodel/links/MultipleCaptureParamLink.h"
#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/foundation/system/ManualThread.h"

namespace Ardel::DataModel::Objects {
namespace {

// This function and the next serve links without SetSource and SetDestination. As non-templates
// they take precedence over the template below.
void Connect(CCaptureParamConnection& link, CTestParam& a, CTestParam& b) {
    link.SetFirst(&a);
    link.SetSecond(&b);
}
void Connect(CMultipleCaptureParamLink& link, CTestParam& a, CTestParam& b) {
    for (CTestParam* const param : {&a, &b, &a}) { // an author may list a parameter twice
        link.AddSource(param);
        link.AddDestination(param);
    }
}
template <class Link>
void Connect(Link& link, CTestParam& a, CTestParam& b) {
    link.SetSource(&a);
    link.SetDestination(&b);
}

// For example, a skin removes the collection item that contains the link. Its parameters remain in use.
template <class Link, class... A>
void ExpectNoReaction(A&&... arguments) {
    for (const bool isDestroyed : {false, true}) {
        CEventLog logA, logB; // before the parameters, so that the logs exist as long as these
        CTestParam a(0.25), b(0.5);
        auto link = std::make_unique<Link>(std::forward<A>(arguments)...);
        link->SetEnabled(true);
        Connect(*link, a, b);
        a.BeginCapture();
        // Proves that the link worked, so that the silence afterwards means something.
        EXPECT_TRUE(b.IsCaptured());
        link->Disconnect();
        EXPECT_FALSE(b.IsCaptured());
        a.EndCapture();
        if (isDestroyed) link.reset();
        // The logs start to listen here, so the events of the preparation don't appear in them.
        logA.ListenTo(a);
        logB.ListenTo(b);
        for (CTestParam* const changed : {&a, &b}) {
            changed->BeginCapture();
            changed->SetValue(0.75);
            // Widening the range makes 1.5 a valid value. The change of the range adds no "v", so
            // two values remain in the log.
            changed->GetInfo().SetMax(2);
            changed->SetValue(1.5);
            changed->EndCapture();
            const std::string events = "(vv)";
            EXPECT_EQ(logA.Take(), changed == &a ? events : "") << typeid(Link).name();
            EXPECT_EQ(logB.Take(), changed == &b ? events : "") << typeid(Link).name();
        }
    }
}

TEST(DisconnectedLinks, IgnoreTheirFormerParameters) {
    System::CManualTimer timers;
    ExpectNoReaction<CCaptureParamLink>();
    ExpectNoReaction<CCaptureParamConnection>();
    ExpectNoReaction<CMultipleCaptureParamLink>();
    ExpectNoReaction<CCaptureParamTimeLink>(&timers);
    // The time link was created twice, and neither instance may leave a timer behind.
    EXPECT_TRUE(timers.timers.empty());
}

} // namespace
} // namespace Ardel::DataModel::Objects
