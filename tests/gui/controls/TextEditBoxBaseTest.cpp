/*
 * Types into an edit box and checks when the text reaches the string object behind it, and when
 * the box follows changes of that object. The log turns events into letters: '(' and ')' enclose a
 * gesture, 'v' is a new value and 'r' the Return key. A second box exists to take the keyboard
 * focus away. Type and Focus run the message loop themselves, while a bare TypeKey needs
 * RunUntilIdle before its effect can be checked.
 */
#include "gui/controls/TextEditBoxBase.h"

#include "datamodel/CaptureString.h"
#include "gui/window/Window.h"
#include "gui/window/WindowLayer.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Ardel::GUI::Widgets {
namespace {

using namespace platform::headless;

class TextEditBoxBase : public testing::Test {
protected:
    TextEditBoxBase() {
        Start();
        window.SetSize({300, 200});
        window.CreateNativeWindow(nullptr);
        box.Create(window.GetContent());
        other.SetPosition({0, 100});
        other.Create(window.GetContent());
        RunUntilIdle();
        log.Listen(box.GetReturnEvent(), 'r');
    }
    void Type(const std::string& text) {
        TypeText(text);
        RunUntilIdle();
    }
    void Focus(CTextEditBoxBase& target) {
        target.SetFocus(true);
        RunUntilIdle();
    }

    // The strings come first because the log and the boxes refer to them and have to be destroyed
    // earlier.
    DataModel::Objects::CCaptureString text, otherText;
    CEventLog log{text};
    CFrameWindow window;
    CTextEditBoxBase box{text}, other{otherText};
};

TEST_F(TextEditBoxBase, WritesWhileOrAfterTyping) {
    Focus(box);
    EXPECT_EQ(log.Take(), "(");
    Type("abc");
    EXPECT_STREQ(text.GetValue(), "abc");
    EXPECT_EQ(log.Take(), "vvv");

    box.SetLiveUpdate(false);
    Type("d\te");
    EXPECT_EQ(log.Take(), "");
    TypeKey(VK_RETURN);
    RunUntilIdle();
    EXPECT_STREQ(text.GetValue(), "abcde");
    // Return writes the pending text and ends the gesture. The box keeps the focus, so a new
    // gesture begins at once, and the next entry below has no '('.
    EXPECT_EQ(log.Take(), "v)(r");
    Type("f");
    Focus(other);
    EXPECT_STREQ(text.GetValue(), "abcdef");
    EXPECT_EQ(log.Take(), "v)");
}

TEST_F(TextEditBoxBase, ShowsItsSourceAndWritesOnlyWhatWasTyped) {
    text.SetValue("new");
    EXPECT_EQ(box.GetText(), "new");
    Focus(box);
    box.SetText("only in the window");
    box.Invalidate();
    EXPECT_EQ(box.GetText(), "new");
    box.SelectAll();
    Type("x");
    EXPECT_EQ(box.GetText(), "x");
    log.Take();
    Focus(other);
    // Typing has already written "x", so losing the focus has nothing left to write.
    EXPECT_EQ(log.Take(), ")");

    box.SetLiveUpdate(false);
    Focus(box);
    Type("y");
    const std::string typed = box.GetText();
    EXPECT_STREQ(text.GetValue(), "x");
    box.SetTextColor({255, 0, 0});
    EXPECT_EQ(box.GetText(), typed) << "a new colour doesn't discard typed text";
}

TEST_F(TextEditBoxBase, KeepsTypedTextWhenTheValueChanges) {
    for (const bool live : {false, true}) {
        SCOPED_TRACE(live);
        box.SetLiveUpdate(live);
        text.SetValue("20");
        Focus(box);
        text.SetValue("21");
        Type("4");
        text.SetValue("22");
        Type("2");
        text.SetValue("23");
        EXPECT_EQ(box.GetText(), "42") << "the first typed character replaces the changing text";
        TypeKey(VK_RETURN);
        RunUntilIdle();
        // With live update, typing "2" has already written "42" and the value then became 23, so
        // Return writes nothing. Without it, Return is the first write, and 42 replaces 23.
        EXPECT_STREQ(text.GetValue(), live ? "23" : "42") << "written once";
        EXPECT_EQ(box.GetText(), text.GetValue());
        text.SetValue("24");
        EXPECT_EQ(box.GetText(), "24");
        Type("5");
        text.SetValue("25");
        Focus(other);
        text.SetValue("26");
        EXPECT_EQ(box.GetText(), "26");
    }
    Focus(box);
    box.BeginTyping();
    text.SetValue("27");
    EXPECT_EQ(box.GetText(), "26") << "after BeginTyping, the text no longer follows the value";
    Type("3");
    EXPECT_EQ(box.GetText(), "3");
}

TEST_F(TextEditBoxBase, TypingReplacesTheTextAfterTabOrADoubleClickThatOpenedTheBox) {
    text.SetValue("old");
    Focus(other);
    TypeKey(VK_TAB);
    Type("1");
    EXPECT_STREQ(text.GetValue(), "1");

    const auto click = [this] {
        const Core::C2DPoint corner = box.GetScreenPosition();
        Click(corner.x + 5, corner.y + 5);
        RunUntilIdle();
    };
    box.BeginTyping(); // the first click has opened the box
    click();
    Type("2");
    EXPECT_STREQ(text.GetValue(), "2");
    box.BeginTyping();
    // Two seconds exceed the double-click time, so the next click stands alone. The digits may end
    // up in either order, hence the check of the length only.
    AdvanceClock(2000);
    click();
    Type("3");
    EXPECT_EQ(box.GetText().size(), 2u) << "a later click deselects the text";
}

TEST_F(TextEditBoxBase, EndsItsGestureWhenItIsDestroyed) {
    auto passing = std::make_unique<CTextEditBoxBase>(text);
    passing->SetLiveUpdate(false);
    passing->Create(window.GetContent());
    Focus(*passing);
    Type("x");
    // The typed "x" was never written, hence no 'v', but the gesture that the focus began is still
    // closed.
    passing.reset();
    EXPECT_EQ(log.Take(), "()");
}

} // namespace
} // namespace Ardel::GUI::Widgets
