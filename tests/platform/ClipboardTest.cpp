/*
 * Exercises the clipboard functions within one process and against a simulated other program. Data
 * goes in as global memory blocks made by Block and comes back as strings through Text.
 * OtherProgram connects itself as the clipboard's display while it exists: it supplies foreign
 * data on request, and reads our data when the clipboard is claimed. The clipboard must be opened
 * before data is read or set, and closed again by the same thread.
 */
#include "platform/Clipboard.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// The block has exactly the size of the text, without a final zero. Text relies on this, since it
// takes the length from GlobalSize.
HGLOBAL Block(const std::string& text) {
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, text.size());
    std::copy(text.begin(), text.end(), static_cast<char*>(GlobalLock(block)));
    GlobalUnlock(block);
    return block;
}

std::string Text(HGLOBAL block) {
    return block ? std::string(static_cast<char*>(GlobalLock(block)), GlobalSize(block)) : "none";
}

// Another program, which offers data in one format.
struct OtherProgram : IClipboardDisplay {
    UINT format = RegisterClipboardFormatA("other");
    bool foreign = true;
    int reads = 0;
    std::string claimed;

    OtherProgram() { ConnectClipboard(this); }
    ~OtherProgram() { ConnectClipboard(nullptr); }
    bool IsForeign() override { return foreign; }
    std::vector<UINT> GetForeignFormats() override { return {format}; }
    // Counts the requests, so that a test can tell whether data was fetched again or kept from the
    // first time.
    bool ReadForeign(UINT wanted, std::string& bytes) override {
        ++reads;
        bytes = "theirs";
        return wanted == format;
    }
    // From here on the clipboard counts as ours. The data is read at once, as another program
    // could do, and claimed keeps what was read last.
    void Claim() override {
        foreign = false;
        for (UINT own : GetOwnClipboardFormats())
            ReadOwnClipboard(own, claimed);
    }
};

} // namespace

TEST(Clipboard, ListsFormatsInTheOrderInWhichTheyWereSet) {
    const UINT a = RegisterClipboardFormatA("format a"), b = RegisterClipboardFormatA("format b");
    EXPECT_NE(a, b);
    EXPECT_EQ(RegisterClipboardFormatA("format a"), a);
    char name[256];
    // The result is the length without the final zero. A buffer of 4 holds 3 characters and the
    // zero, so the name is cut to "for".
    EXPECT_EQ(GetClipboardFormatNameA(b, name, 256), 8);
    EXPECT_STREQ(name, "format b");
    EXPECT_EQ(GetClipboardFormatNameA(CF_TEXT, name, 256), 0);
    EXPECT_EQ(GetClipboardFormatNameA(b, name, 4), 3);
    EXPECT_STREQ(name, "for");

    ASSERT_TRUE(OpenClipboard(nullptr));
    EmptyClipboard();
    // b is set again after a, which replaces its data and moves it behind a in the order.
    SetClipboardData(b, Block("old"));
    SetClipboardData(a, Block("one"));
    SetClipboardData(b, Block("two"));
    EXPECT_EQ(EnumClipboardFormats(0), a);
    EXPECT_EQ(EnumClipboardFormats(a), b);
    EXPECT_EQ(EnumClipboardFormats(b), 0u);
    EXPECT_EQ(Text(GetClipboardData(a)), "one");
    EXPECT_EQ(Text(GetClipboardData(b)), "two");
    EXPECT_TRUE(CloseClipboard());
    EXPECT_TRUE(IsClipboardFormatAvailable(a));
    EXPECT_FALSE(GetClipboardData(a)) << "closed";
}

TEST(Clipboard, CanBeOpenOnOnlyOneThread) {
    ASSERT_TRUE(OpenClipboard(nullptr));
    BOOL opened = TRUE, closed = TRUE;
    // The main thread still has the clipboard open, so another thread can neither open nor close
    // it. After the main thread has closed it, the same calls succeed.
    std::thread([&] { opened = OpenClipboard(nullptr), closed = CloseClipboard(); }).join();
    EXPECT_FALSE(opened);
    EXPECT_FALSE(closed);
    CloseClipboard();
    std::thread([&] { opened = OpenClipboard(nullptr), closed = CloseClipboard(); }).join();
    EXPECT_TRUE(opened && closed);
}

TEST(Clipboard, ExchangesDataWithOtherPrograms) {
    OtherProgram other;
    EXPECT_TRUE(IsClipboardFormatAvailable(other.format));
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_EQ(EnumClipboardFormats(0), other.format);
    // Reading twice must ask the other program only once.
    EXPECT_EQ(Text(GetClipboardData(other.format)), "theirs");
    EXPECT_EQ(Text(GetClipboardData(other.format)), "theirs");
    EXPECT_EQ(other.reads, 1);
    // Setting data makes the foreign format disappear at once, even without EmptyClipboard. The
    // other program is told only when the clipboard is closed, so claimed is still empty before
    // that.
    SetClipboardData(CF_TEXT, Block("ours"));
    EXPECT_FALSE(GetClipboardData(other.format));
    EXPECT_EQ(other.claimed, "");
    CloseClipboard();
    EXPECT_EQ(other.claimed, "ours");
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_TEXT));
}
