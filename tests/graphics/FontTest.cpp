/*
 * Checks that font descriptions survive the trip into a GDI font and back, and that font handles
 * live exactly as long as they are needed. A single font replaces its handle after a real change,
 * while shared fonts with equal descriptions use one handle until the last of them lets go. The
 * tests ask GDI about raw handles to see whether they have been deleted.
 */
#include "graphics/SharedFont.h"

#include "platform/drawing/Gdi.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

// GetObjectA returns 0 for a handle that has been deleted.
bool IsAlive(HFONT font) {
    LOGFONTA about;
    return GetObjectA(font, sizeof about, &about) != 0;
}

CFontDescription Describe(const char* face, int height) {
    CFontDescription description;
    description.SetFaceName(face);
    description.SetHeight(height);
    return description;
}

TEST(Font, KeepsEveryPropertyInItsHandle) {
    CFontDescription description = Describe("A face whose name is longer than all others", -17);
    description.SetWidth(6);
    description.SetWeight(700);
    description.SetItalic(true);
    description.SetUnderline(true);
    description.SetStrikeOut(true);
    description.SetEscapement(45);
    for (int quality = 0; quality < 4; quality++) {
        description.SetQuality(quality);
        CFontDescription read;
        // The temporary font lives until the end of this statement, so its handle is still valid
        // while it is being read.
        ReadFontDescription(CFont(description).GetFontHandle(), read);
        EXPECT_STREQ(read.GetFaceName(), "A face whose name is longer tha");
        // LOGFONTA has room for 31 characters and a terminator, so the name was cut. Putting the
        // full name back lets the comparison cover the other properties.
        read.SetFaceName(description.GetFaceName());
        EXPECT_EQ(read, description) << quality;
    }
}

TEST(Font, ConvertsDegreesToTenths) {
    for (const auto& [degrees, tenths] : {std::pair(12.34f, 123), {-4.5f, -44}, {NAN, 0}}) {
        CFontDescription description;
        description.SetEscapement(degrees);
        LOGFONTA about;
        ASSERT_TRUE(GetObjectA(CFont(description).GetFontHandle(), sizeof about, &about));
        EXPECT_EQ(about.lfEscapement, tenths);
        EXPECT_EQ(about.lfOrientation, tenths);
    }
}

TEST(Font, CreatesANewHandleOnlyAfterAChange) {
    const HFONT first = CreateFontFromDescription(Describe("sans-serif", 12));
    // The font takes over the handle and reads its height from it. It also becomes the owner,
    // which is why the first handle is dead after the change below.
    CFont font(first);
    EXPECT_EQ(font.GetHeight(), 12);
    font.SetHeight(12);
    EXPECT_EQ(font.GetFontHandle(), first);
    font.SetHeight(13);
    const HFONT second = font.GetFontHandle();
    EXPECT_NE(second, first);
    EXPECT_FALSE(IsAlive(first));

    EXPECT_EQ(font.Detach(), second);
    EXPECT_EQ(font.GetFontHandle(), nullptr);
    // After Detach the font no longer owns the second handle, so this resets the description
    // without deleting that handle.
    font.SetHandle(nullptr);
    EXPECT_TRUE(IsAlive(second));
    EXPECT_EQ(static_cast<const CFontDescription&>(font), CFontDescription());
    DeleteObject(second);
}

TEST(SharedFont, EqualDescriptionsShareOneHandle) {
    auto first = std::make_unique<CSharedFont>(Describe("serif", 21));
    // Face names are compared with regard to case, so "Serif" gets a handle of its own.
    CSharedFont second(*first), otherCase(Describe("Serif", 21));
    const HFONT handle = first->GetFontHandle();
    EXPECT_EQ(second.GetFontHandle(), handle);
    EXPECT_EQ(first->Clone()->GetFontHandle(), handle);
    EXPECT_NE(otherCase.GetFontHandle(), handle);

    first.reset();
    EXPECT_TRUE(IsAlive(handle));
    // The second font was the last user of the old handle, so changing it deletes that handle.
    second.SetHeight(22);
    EXPECT_NE(second.GetFontHandle(), handle);
    EXPECT_FALSE(IsAlive(handle));
}

TEST(SharedFont, DefaultFontIsTheDesktopsFont) {
    LOGFONTA about;
    GetObjectA(GetStockObject(DEFAULT_GUI_FONT), sizeof about, &about);
    EXPECT_STREQ(GetDefaultFont().GetFaceName(), about.lfFaceName);
    EXPECT_EQ(GetDefaultFont().GetHeight(), about.lfHeight);
    EXPECT_TRUE(IsAlive(GetDefaultFont().GetFontHandle()));
}

} // namespace
} // namespace Ardel::Graphics
