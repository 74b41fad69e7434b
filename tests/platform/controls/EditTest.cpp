/*
 * Drives a native edit control with simulated keys, mouse and clock, then compares its text,
 * selection, notifications to the parent, clipboard contents and pixels with what is expected. The
 * fixture gives each window test a new focused box, and input is run through the message loop
 * until idle before a result is read. Positions are byte offsets into UTF-8 text, so a character
 * such as "ü" advances them by two and "日" by three. Some tests build on their own earlier steps,
 * through the clipboard, the undo history or the caret position, so the order of statements
 * matters. The last test calls the text functions directly and needs no window.
 */
#include "platform/Clipboard.h"
#include "platform/Utf8.h"
#include "platform/controls/EditText.h"
#include "platform/window/Painting.h"
#include "tests/platform/controls/Desktop.h"

#include <algorithm>

namespace {

namespace headless = platform::headless;
using platform::EditText;

class EditTest : public DesktopTest {
protected:
    void SetUp() override {
        DesktopTest::SetUp();
        edit = Add("Edit", ES_AUTOHSCROLL, {10, 10, 210, 36}, "", WS_EX_CLIENTEDGE);
        // Simulated keys go to the window with the focus, so without this the typed text would not
        // reach the box.
        SetFocus(edit);
    }
    void TearDown() override {
        // CloseClipboard succeeds only if this thread still has the clipboard open, so failure is
        // the wanted result here. If a test did leave it open, this call also closes it.
        EXPECT_FALSE(CloseClipboard()) << "it was left open, so no other thread could use it";
        DesktopTest::TearDown();
    }
    std::pair<int, int> Selection() const {
        DWORD start = 0, end = 0;
        // The offsets are taken through the two pointers because the return value of EM_GETSEL has
        // just 16 bits for each.
        SendMessageA(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
        return {start, end};
    }
    void Write(const char* text) {
        headless::TypeText(text);
        headless::RunUntilIdle();
    }
    HWND edit = nullptr;
};

TEST_F(EditTest, TypesSelectsCopiesAndPastesWholeCharacters) {
    Write("Grüße 日本");
    EXPECT_EQ(Text(edit), "Grüße 日本");
    // The text has 14 bytes but 8 characters, so a notification for each byte would fail here.
    EXPECT_EQ(log, Log(8, "UPDATE")) << "one for each character";

    TypeWith(VK_SHIFT, VK_LEFT);
    // "Grüße " takes 8 bytes and "日" takes 3, so "本" lies from 11 to 14.
    EXPECT_EQ(Selection(), std::pair(11, 14));
    TypeWith(VK_CONTROL, 'C');
    EXPECT_EQ(OnClipboard(), "本");
    TypeWith(VK_CONTROL, 'A');
    TypeWith(VK_CONTROL, 'X');
    EXPECT_EQ(Text(edit), "");
    EXPECT_EQ(OnClipboard(), "Grüße 日本");
    TypeWith(VK_CONTROL, 'V');
    TypeWith(VK_CONTROL, 'V');
    EXPECT_EQ(Text(edit), "Grüße 日本Grüße 日本");
    TypeWith(VK_CONTROL, 'Z');
    // One undo takes back one whole paste, not single characters.
    EXPECT_EQ(Text(edit), "Grüße 日本");

    Type(VK_BACK);
    Type(VK_HOME);
    Type(VK_RIGHT);
    Type(VK_RIGHT);
    Type(VK_DELETE);
    // Backspace removed "本" at the end. Home and two steps to the right put the caret at offset 2,
    // where Delete removed both bytes of "ü".
    EXPECT_EQ(Text(edit), "Grße 日");
    TypeWith(VK_CONTROL, VK_RIGHT);
    EXPECT_EQ(Selection(), std::pair(6, 6));
    char few[8];
    // Seven bytes fit beside the terminating null. "Grße " fills 6 of them, and the seventh could
    // hold only the first byte of "日", so the copy stops at 6.
    EXPECT_EQ(GetWindowTextA(edit, few, 8), 6) << "no half character";
}

// In these texts, the selection is in brackets, and "|" is the caret.
TEST_F(EditTest, KeysMoveTheCaretAndChangeTheText) {
    constexpr int none = 0;
    // The cases are not independent: the clipboard carries over from one to the next. Ctrl+Insert
    // copies the "o" that Shift+Insert pastes over "n", and Shift+Delete cuts the "ne" that turns
    // "to" into "tone". Keep these in order, with no other copy or cut between them.
    const struct {
        const char* before;
        int modifier, key;
        const char* after;
    } cases[] = {
        {"one| two", none, VK_LEFT, "on|e two"},
        {"one| two", none, VK_RIGHT, "one |two"},
        {"one| two", none, VK_HOME, "|one two"},
        {"one| two", none, VK_END, "one two|"},
        {"o[ne t]wo", none, VK_LEFT, "o|ne two"},
        {"o[ne t]wo", none, VK_RIGHT, "one t|wo"},
        {"one two thr|ee", VK_CONTROL, VK_LEFT, "one two |three"},
        {"one two |three", VK_CONTROL, VK_LEFT, "one |two three"},
        {"on|e two three", VK_CONTROL, VK_RIGHT, "one |two three"},
        {"one| two", VK_SHIFT, VK_LEFT, "on[e] two"},
        {"one| two", VK_SHIFT, VK_HOME, "[one] two"},
        {"one| two", VK_SHIFT, VK_END, "one[ two]"},
        {"one| two", none, VK_BACK, "on| two"},
        {"|one", none, VK_BACK, "|one"},
        {"o[ne t]wo", none, VK_BACK, "o|wo"},
        {"one two|", VK_CONTROL, VK_BACK, "one |"},
        {"one| two", none, VK_DELETE, "one|two"},
        {"one|", none, VK_DELETE, "one|"},
        {"o[ne t]wo", none, VK_DELETE, "o|wo"},
        {"|one two", VK_CONTROL, VK_DELETE, "|two"},
        {"o[ne t]wo", none, 'X', "ox|wo"},
        {"[o]ne", VK_CONTROL, VK_INSERT, "[o]ne"}, // copies "o"
        {"[n]e", VK_SHIFT, VK_INSERT, "o|e"},
        {"o[ne] two", VK_SHIFT, VK_DELETE, "o| two"}, // cuts "ne"
        {"to| two", VK_CONTROL, 'V', "tone| two"},
        {"o|ne", VK_CONTROL, 'A', "[one]"},
        {"o|ne", VK_CONTROL, 'B', "o|ne"},
    };
    for (const auto& [before, modifier, key, after] : cases) {
        std::string text = before;
        const size_t start = text.find_first_of("[|"), end = text.find_first_of("]|", start);
        // For a caret both searches find the same "|", so nothing is subtracted. For a selection,
        // the "[" before it has shifted the end by one: in "o[ne t]wo" the brackets are at 1 and
        // 6, which gives the selection 1 to 5 in "one two".
        const int first = static_cast<int>(start), last = static_cast<int>(end - (start < end));
        std::erase_if(text, [](char c) { return c == '[' || c == ']' || c == '|'; });
        SetWindowTextA(edit, text.c_str());
        SendMessageA(edit, EM_SETSEL, first, last);
        modifier ? TypeWith(modifier, key) : Type(key);
        const auto [from, to] = Selection();
        text = Text(edit);
        // The closing bracket goes in first, because inserting the opening one would shift the
        // position of the end.
        if (from != to) text.insert(to, "]");
        text.insert(from, from == to ? "|" : "[");
        EXPECT_EQ(text, after) << before << ", key " << modifier << " + " << key;
    }
}

TEST_F(EditTest, ShowsTheSelectionAndABlinkingCaret) {
    const auto getPixels = [&] {
        headless::RunUntilIdle();
        return headless::Screenshot(edit).pixels;
    };
    const auto countSelected = [&] {
        const auto pixels = getPixels();
        return std::count(pixels.begin(), pixels.end(), 0x2B6CD4u);
    };
    Write("mmmm");
    const auto withCaret = getPixels();
    // Counted without a selection, so that pixels which have this colour anyway don't pass for a
    // highlight.
    const auto plainCount = countSelected();
    headless::AdvanceClock(600);
    // After 600 ms the caret has changed between shown and hidden, and after 600 more it is back,
    // so the first picture must return exactly.
    EXPECT_FALSE(getPixels() == withCaret);
    headless::AdvanceClock(600);
    EXPECT_TRUE(getPixels() == withCaret);
    TypeWith(VK_CONTROL, 'A');
    EXPECT_GT(countSelected(), plainCount + 200);
}

TEST_F(EditTest, ScrollsToTheCaretButNotBeyondTheText) {
    const auto getPixels = [&] {
        headless::RunUntilIdle();
        return headless::Screenshot(edit).pixels;
    };
    Write("start");
    const auto start = getPixels();
    // These letters are far wider than the box, so the caret can be visible at the end only if the
    // text has scrolled.
    Write((std::string(100, 'm') + "end").c_str());
    const auto end = getPixels();
    Type(VK_HOME);
    EXPECT_FALSE(getPixels() == end);
    Type(VK_END);
    EXPECT_TRUE(getPixels() == end);
    // The end -1 stands for the end of the text, so this selects everything after the 5 bytes of
    // "start".
    SendMessageA(edit, EM_SETSEL, 5, -1);
    Type(VK_DELETE);
    EXPECT_EQ(Text(edit), "start");
    // The remaining text fits again. If the box kept its old scroll position, the picture would
    // differ from the first one.
    EXPECT_TRUE(getPixels() == start);
}

// The numbers of MIDI controllers are typed in boxes of this size.
TEST_F(EditTest, NarrowBoxShowsThreeDigits) {
    // Returns the pixel columns that differ from the empty box, joined together. Blank columns are
    // left out, so the results for two widths are equal only if the same parts of the digits are
    // visible in both. A digit cut off in the narrow box would make its list differ.
    const auto takeColumnsWithText = [&](int width) {
        const HWND box = Add("Edit", ES_AUTOHSCROLL, {10, 50, 10 + width, 70}, "", WS_EX_CLIENTEDGE);
        const auto takePicture = [&] {
            headless::RunUntilIdle();
            return headless::Screenshot(box);
        };
        const headless::Picture empty = takePicture();
        SetFocus(box);
        Write("127");
        // The focus moves away before the second picture, as the first was also taken without it.
        // Otherwise the caret and the edge, which changes with the focus, would count as text.
        SetFocus(edit);
        const headless::Picture full = takePicture();
        std::vector<uint32_t> columns;
        for (int x = 0; x < full.width; ++x) {
            std::vector<uint32_t> column, emptyColumn;
            for (int y = 0; y < full.height; ++y) {
                column.push_back(full.At(x, y));
                emptyColumn.push_back(empty.At(x, y));
            }
            if (column != emptyColumn) columns.insert(columns.end(), column.begin(), column.end());
        }
        DestroyWindow(box);
        return columns;
    };
    EXPECT_TRUE(takeColumnsWithText(30) == takeColumnsWithText(200));
}

TEST_F(EditTest, PastesOnlyTheFirstLine) {
    SetWindowTextA(edit, "one\r\ntwo");
    TypeWith(VK_CONTROL, 'A');
    TypeWith(VK_CONTROL, 'X');
    // The text returns from the clipboard without the line break and what follows it.
    TypeWith(VK_CONTROL, 'V');
    EXPECT_EQ(Text(edit), "one");
}

TEST_F(EditTest, PastingNothingKeepsTheSelectedText) {
    // EmptyClipboard works only while this thread has the clipboard open, and it must be closed
    // again before the box can open it to paste.
    ASSERT_TRUE(OpenClipboard(nullptr));
    EmptyClipboard();
    CloseClipboard();
    Write("text");
    TypeWith(VK_CONTROL, 'A');
    TypeWith(VK_CONTROL, 'V');
    EXPECT_EQ(Text(edit), "text");
}

TEST_F(EditTest, UndoesAndRedoes) {
    Write("one");
    Type(VK_HOME);
    Write("2");
    // Each run of typing is one step: the first undo removes "2", the second the whole of "one".
    // Moving the caret with Home separated the two.
    TypeWith(VK_CONTROL, 'Z');
    TypeWith(VK_CONTROL, 'Z');
    EXPECT_EQ(Text(edit), "");
    TypeWith(VK_CONTROL, 'Y');
    EXPECT_EQ(Text(edit), "one");
    // TypeWith holds a single modifier, so Shift is held around it. Ctrl+Shift+Z redoes, like
    // Ctrl+Y.
    headless::PressKey(VK_SHIFT);
    TypeWith(VK_CONTROL, 'Z');
    headless::ReleaseKey(VK_SHIFT);
    EXPECT_EQ(Text(edit), "2one");
    TypeWith(VK_CONTROL, 'Z');
    // The undo has put the caret back at the start, so "!" lands before "one".
    Write("!");
    TypeWith(VK_CONTROL, 'Y');
    EXPECT_EQ(Text(edit), "!one") << "after typing, nothing can be redone";
}

TEST_F(EditTest, ContextMenu) {
    SetWindowTextA(edit, "Grüße");
    for (const int key : {VK_UP, VK_RETURN}) // the last item: "Select all"
        headless::Then([=] { headless::TypeKey(key); });
    headless::Click(130, 122, headless::Button::Right);
    headless::RunUntilIdle();
    EXPECT_EQ(Selection(), std::pair(0, 7));
    EXPECT_EQ(GetFocus(), edit);
    headless::Click(130, 122, headless::Button::Right);
    // "C" alone also fits "Copy", so the second letter decides.
    for (const char letter : {'C', 'U'}) // the start of "Cut"
        headless::TypeKey(letter);
    headless::TypeKey(VK_RETURN);
    headless::RunUntilIdle();
    EXPECT_EQ(Text(edit), "");
    EXPECT_EQ(OnClipboard(), "Grüße");

    // The menu also opens with a key. Each letter selects the item that starts with it.
    const std::pair<char, const char*> items[] = {{'P', "Grüße"}, {'U', ""}, {'R', "Grüße"}};
    // The order matters, as each item acts on the result of the one before: Paste brings back the
    // text that was cut, Undo removes it, and Redo restores it.
    for (const auto& [letter, expected] : items) {
        for (const int key : {VK_APPS, int{letter}, VK_RETURN})
            headless::TypeKey(key);
        headless::RunUntilIdle();
        EXPECT_EQ(Text(edit), expected) << letter;
    }
    // The redo left the caret at the end, so this selects the final "e".
    TypeWith(VK_SHIFT, VK_LEFT);
    for (const int key : {VK_APPS, int{'C'}, int{'O'}, VK_RETURN, VK_APPS, int{'D'}, VK_RETURN})
        headless::TypeKey(key);
    headless::RunUntilIdle();
    EXPECT_EQ(OnClipboard(), "e");
    EXPECT_EQ(Text(edit), "Grüß") << "Delete doesn't change the clipboard";
}

TEST_F(EditTest, Mouse) {
    SetWindowTextA(edit, "Grüße 日本 und mehr, viel mehr, als in dem Feld zu sehen sein kann");
    headless::MoveMouse(112, 122);
    headless::PressButton();
    headless::MoveMouse(700, 122);
    headless::ReleaseButton();
    headless::RunUntilIdle();
    EXPECT_EQ(Selection().first, 0);
    EXPECT_EQ(Selection().second, GetWindowTextLengthA(edit)) << "the pointer far outside reaches the end";
    // The mouse is captured during a drag so that moves outside the box still arrive. It must be
    // released with the button, or other windows would get no clicks.
    EXPECT_EQ(GetCapture(), nullptr);
    // The drag left the caret at the far end. Home scrolls back, so that the clicks below hit the
    // first word.
    Type(VK_HOME);
    Click(20, 20);
    Click(20, 20);
    // "Grüße" has 7 bytes, and the space after it is not selected.
    EXPECT_EQ(Selection(), std::pair(0, 7)) << "a double click selects the word";
    Click(20, 20);
    EXPECT_EQ(Selection(), std::pair(0, GetWindowTextLengthA(edit))) << "a third click selects everything";
    // This pause ends the series of clicks, so the next one counts as a single click and only
    // places the caret.
    headless::AdvanceClock(2000);
    Click(20, 20);
    EXPECT_EQ(Selection().first, Selection().second);
}

TEST_F(EditTest, Restrictions) {
    const auto setStyle = [&](DWORD style) {
        SetWindowLongA(edit, GWL_STYLE, GetWindowLongA(edit, GWL_STYLE) | style);
    };
    setStyle(ES_UPPERCASE);
    Write("süß");
    // "ß" has no single capital letter in the usual case mapping and stays as it is.
    EXPECT_EQ(Text(edit), "SÜß");
    // The style is removed before the opposite one is set, so the two never apply together. Text
    // typed earlier keeps its case: only the new "É" becomes small.
    SetWindowLongA(edit, GWL_STYLE, GetWindowLongA(edit, GWL_STYLE) & ~LONG_PTR{ES_UPPERCASE});
    setStyle(ES_LOWERCASE);
    Write("É");
    EXPECT_EQ(Text(edit), "SÜßé");

    SendMessageA(edit, EM_SETREADONLY, TRUE, 0);
    // Drops the notifications from the typing above, so that the log shows just what happens while
    // the box is read-only.
    log.clear();
    Write("x");
    Type(VK_BACK);
    TypeWith(VK_CONTROL, 'V');
    TypeWith(VK_CONTROL, 'X');
    EXPECT_EQ(Text(edit), "SÜßé");
    EXPECT_EQ(log, Log{});
    SendMessageA(edit, EM_SETREADONLY, FALSE, 0);

    SendMessageA(edit, EM_SETPASSWORDCHAR, '*', 0);
    TypeWith(VK_CONTROL, 'A');
    TypeWith(VK_CONTROL, 'C');
    EXPECT_NE(OnClipboard(), "SÜßé") << "a password can't be copied";
    EXPECT_EQ(Text(edit), "SÜßé");
}

// The parent chooses the colours, and is notified of a new text before the edit box is repainted.
TEST_F(EditTest, ParentChoosesTheColours) {
    // Static because a lambda that is converted to a window procedure can't capture. It keeps its
    // value if the test is repeated, hence the reset below.
    static bool changed;
    changed = false;
    // Until the old procedure is restored at the end, the parent handles just these two messages
    // itself and leaves the rest to DefWindowProcA.
    const auto before = SetWindowLongA(
        window, GWL_WNDPROC,
        reinterpret_cast<LONG_PTR>(+[](HWND parent, UINT message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_CTLCOLOREDIT) {
                SetBkColor(reinterpret_cast<HDC>(wParam), RGB(0, 0, 255));
                return reinterpret_cast<LRESULT>(GetStockObject(BLACK_BRUSH));
            }
            if (message == WM_COMMAND) changed = true;
            return DefWindowProcA(parent, message, wParam, lParam);
        }));
    SetWindowTextA(edit, "mmmm");
    EXPECT_TRUE(changed);
    UpdateWindow(edit);
    const headless::Picture picture = headless::Screenshot(edit);
    // The brush fills the field where there are no letters, such as this point near the right
    // edge, while the background colour fills the cells of the letters. Pixels are 0xRRGGBB, so
    // RGB(0, 0, 255) appears as 0x0000FF, although a COLORREF stores blue in its high byte.
    EXPECT_EQ(picture.At(picture.width - 10, 10), 0x000000u);
    EXPECT_GT(std::count(picture.pixels.begin(), picture.pixels.end(), 0x0000FFu), 20)
        << "behind the letters";

    // The edge uses the same background colour. Its outermost pixels show whether the edit box has the focus.
    HWND framed = Add("Edit", 0, {10, 200, 100, 225}, "", WS_EX_CLIENTEDGE);
    const auto edge = [&] {
        headless::RunUntilIdle();
        const headless::Picture now = headless::Screenshot(framed);
        return std::pair(now.At(0, 0), now.At(1, 1));
    };
    const auto [line, inside] = edge();
    EXPECT_EQ(inside, 0x000000u);
    SetFocus(framed);
    EXPECT_NE(edge().first, line);
    SetFocus(edit);
    EXPECT_EQ(edge().first, line);
    SetWindowLongA(window, GWL_WNDPROC, before);
}

TEST(EditTextTest, StepsOverWholeCharacters) {
    // The stops are byte offsets: "a", "ü", "日" and "😀" take 1, 2, 3 and 4 bytes, which gives 1,
    // 3, 6 and 10. In the last text, 0xC3 would start a character of two bytes, but "z" can't
    // continue it, so it stands alone.
    const struct {
        const char* text;
        std::vector<size_t> stops;
    } cases[] = {
        {"aü日😀", {0, 1, 3, 6, 10}},
        {"e\u0301x", {0, 3, 4}},                // a letter and its accent are one character
        {"👩\u200D🚀!", {0, 11, 12}},             // two emoji that are shown as one
        {"a\xFF\xC3z\x80", {0, 1, 2, 3, 4, 5}}, // each invalid byte counts as a character
    };
    for (const auto& [text, stops] : cases) {
        // Walking from either end must give the same stops, or moving left and right would
        // disagree. Each call has to make progress, else these loops would not end.
        std::vector<size_t> forwards{0}, backwards{std::strlen(text)};
        while (forwards.back() < std::strlen(text))
            forwards.push_back(platform::NextCharacter(text, forwards.back()));
        while (backwards.back() > 0)
            backwards.push_back(platform::PreviousCharacter(text, backwards.back()));
        EXPECT_EQ(forwards, stops) << text;
        EXPECT_EQ(std::vector<size_t>(backwards.rbegin(), backwards.rend()), stops) << text;
    }
    EditText edit;
    edit.Assign("日本");
    // Both offsets are inside a character and move back to its start: 1 becomes 0, and 5 becomes
    // 3, where "本" begins.
    edit.Select(1, 5);
    EXPECT_EQ(edit.SelectionStart(), 0u);
    EXPECT_EQ(edit.SelectionEnd(), 3u);
}

} // namespace
