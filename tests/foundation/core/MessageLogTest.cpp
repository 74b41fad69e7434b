/*
 * Checks how the in-memory log filters messages by level and type, and what it prints.
 */
#include "foundation/core/MessageLog.h"

#include <gtest/gtest.h>

using namespace Ardel::Core;
using namespace Ardel::CoreUtilities;

TEST(MessageLog, FiltersWhenStoringAndWhenCounting) {
    CMemMessageLog log;
    log.Log(MessageError, "a", 5);
    log.Log(MessageWarning, "b", 2);
    EXPECT_EQ(log.GetCount(MessageError), 1);
    log.SetLevelFilter(3);
    log.Log(MessageWarning, "c", 4);
    log.Log(MessageInformation, "d", 3);
    EXPECT_EQ(log.GetCount(MessageError), 0);
    // The filter hides a, which has level 5, and has rejected c, which has level 4. Raising the
    // filter brings back a but not c, so the next count is 3.
    EXPECT_EQ(log.GetCount(), 2);
    log.SetLevelFilter(UINT32_MAX);
    EXPECT_EQ(log.GetCount(), 3);
    log.Remove(MessageWarning);
    ASSERT_EQ(log.GetEntries().size(), 2u);
    EXPECT_EQ(log.GetEntries()[0].text, "a");
    EXPECT_EQ(log.GetEntries()[1].text, "d");
}

TEST(MessageLog, IsWrittenToStandardOutput) {
    CMemMessageLog log;
    testing::internal::CaptureStdout();
    // An empty log prints nothing.
    log.DumpLast();
    // The percent sign must come out unchanged, so the text can't serve as a format string.
    log.Log(MessageError, "100% wrong", 0);
    log.Log(7, "other", 0);
    log.Log(MessageInformation, "hidden", 9);
    log.SetLevelFilter(1);
    log.Dump();
    log.DumpLast();
    // Goes back past the newer message to the latest error.
    log.DumpLast(MessageError);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "Error: 100% wrong\nMessage: other\nMessage: other\nError: 100% wrong\n");
}
