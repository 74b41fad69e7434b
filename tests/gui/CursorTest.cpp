/*
 * Checks which handle a cursor's number leads to, that a failed load gives null, and how files and
 * the mouse position are read. Handles are compared instead of images: equal ones show that a
 * cursor is shared, different ones that it was loaded anew. The current cursor is global state,
 * which the last test changes and clears again.
 */
#include "gui/Cursor.h"

#include "platform/display/Headless.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

TEST(Cursor, SystemCursorsAreThoseOfTheDesktop) {
    EXPECT_EQ(CreateSystemCursor(NormalCursor)->GetHandle(), LoadCursorA(nullptr, IDC_ARROW));
    EXPECT_EQ(CreateSystemCursor(SizeVerticalCursor)->GetHandle(), LoadCursorA(nullptr, IDC_SIZENS));
    EXPECT_EQ(CreateSystemCursor(IBeamCursor)->GetHandle(), LoadCursorA(nullptr, IDC_IBEAM));
    for (const int unknown : {-1, 14, 15}) {
        EXPECT_FALSE(CreateSystemCursor(unknown));
        EXPECT_FALSE(LoadBuiltInCursor(unknown));
    }
    EXPECT_FALSE(CreateCursorFromFile(nullptr));
    EXPECT_FALSE(CreateCursorFromFile("/no/such/file.cur"));
}

TEST(Cursor, HasAPositionOnTheScreen) {
    platform::headless::Start();
    platform::headless::MoveMouse(30, 40);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(GetCursorScreenPosition(), (Core::C2DPoint{30, 40}));
}

TEST(Cursor, FilesAreFoundRegardlessOfCase) {
    using namespace std::string_literals;
    // The s suffix keeps the length of the literal. Without it, the string would end at its first
    // zero byte, here the very first.
    const std::string directory = "\0\0\2\0\1\0\1\1\2\0\0\0\0\0\x38\0\0\0\x16\0\0\0"s;
    const std::string header = "\x28\0\0\0\1\0\0\0\2\0\0\0\1\0\1\0"s + std::string(24, '\0');
    const CTestFolder folder;
    folder.Write("Hand.cur", directory + header + std::string(16, '\0'));
    EXPECT_TRUE(CreateCursorFromFile(folder.At("Hand.cur").c_str()));
    EXPECT_TRUE(CreateCursorFromFile(folder.At("hand.CUR").c_str()));
}

TEST(Cursor, TheOpenHandOutlivesItsCopies) {
    auto hand = CreateSystemCursor(OpenHandCursor);
    ASSERT_TRUE(hand);
    const HCURSOR handle = hand->GetHandle();
    const auto copy = hand->Clone();
    // The copy must keep the handle valid without the original.
    hand.reset();
    EXPECT_EQ(copy->GetHandle(), handle);
    EXPECT_EQ(CreateSystemCursor(OpenHandCursor)->GetHandle(), handle);
    EXPECT_EQ(GetStandardCursor(OpenHandCursor), handle);
    // Unlike the calls above, this one gives a handle of its own.
    const CCursor another(LoadBuiltInCursor(OpenHandCursor));
    EXPECT_TRUE(another.GetHandle() && another.GetHandle() != handle);
    SetCursorHandle(handle);
    EXPECT_EQ(GetCursorHandle(), handle);
    {
        const CTemporaryCursor working(WorkingCursor);
        EXPECT_EQ(GetCursor(), CreateSystemCursor(WorkingCursor)->GetHandle());
    }
    EXPECT_EQ(GetCursor(), handle);
    // Later tests in the same process must not inherit the hand.
    SetCursorHandle(nullptr);
}

} // namespace
} // namespace Ardel::GUI
