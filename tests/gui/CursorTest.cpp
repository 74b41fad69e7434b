#include "gui/Cursor.h"

#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

TEST(Cursor, SystemCursorsAreThoseOfTheDesktop) {
    EXPECT_EQ(CreateSystemCursor(NormalCursor)->GetHandle(), LoadCursorA(nullptr, IDC_ARROW));
    EXPECT_EQ(CreateSystemCursor(SizeVerticalCursor)->GetHandle(), LoadCursorA(nullptr, IDC_SIZENS));
    EXPECT_EQ(CreateSystemCursor(IBeamCursor)->GetHandle(), LoadCursorA(nullptr, IDC_IBEAM));
    for (const int unknown : {-1, 14, 15})
        EXPECT_FALSE(CreateSystemCursor(unknown));
    EXPECT_FALSE(CreateCursorFromFile(nullptr));
    EXPECT_FALSE(CreateCursorFromFile("/no/such/file.cur"));
}

TEST(Cursor, TheOpenHandOutlivesItsCopies) {
    auto hand = CreateSystemCursor(OpenHandCursor);
    ASSERT_TRUE(hand);
    const HCURSOR handle = hand->GetHandle();
    const auto copy = hand->Clone();
    hand.reset();
    EXPECT_EQ(copy->GetHandle(), handle);
    EXPECT_EQ(CreateSystemCursor(OpenHandCursor)->GetHandle(), handle);
    SetCursorHandle(handle);
    {
        const CTemporaryCursor working(WorkingCursor);
        EXPECT_EQ(GetCursor(), CreateSystemCursor(WorkingCursor)->GetHandle());
    }
    EXPECT_EQ(GetCursor(), handle);
    SetCursorHandle(nullptr);
}

} // namespace
} // namespace Ardel::GUI
