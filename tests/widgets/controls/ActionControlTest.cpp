/*
 * Checks that a control reports a new action on a switch, but a change of the enabled state only
 * when that state really differs.
 */
#include "widgets/controls/ActionControl.h"

#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Ardel::DataModel::Controls {
namespace {

TEST(ActionControl, IsEnabledWhileItsActionIs) {
    Objects::CAction first, second;
    CEventLog log;
    CActionControl control(first);
    log.Listen(control.GetActionChangedEvent(), 'a');
    log.Listen(control.GetEnableChangedEvent(), 'e');
    second.SetEnabled(false);
    EXPECT_EQ(log.Take(), "");
    control.Connect(second);
    EXPECT_EQ(log.Take(), "ae");
    EXPECT_FALSE(control.IsEnabled());
    first.SetEnabled(false);
    EXPECT_EQ(log.Take(), "");
    // Both actions are disabled by now, so the switch reports the new action alone, with no enable
    // event.
    control.Connect(first);
    EXPECT_EQ(log.Take(), "a");
    first.SetEnabled(true);
    EXPECT_EQ(log.Take(), "e");
    EXPECT_EQ(&control.GetAction(), &first);
}

} // namespace
} // namespace Ardel::DataModel::Controls
