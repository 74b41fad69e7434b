/*
 * Checks the text form of a GUID, which takes 38 characters and a final zero, so a buffer of 38 is
 * refused with 0.
 */
#include "platform/Guid.h"

#include <gtest/gtest.h>

#include <string>

TEST(Guid, TextIsBracedAndUpperCase) {
    const GUID guid = {0x94dcee97, 0x654e, 0x4027, {0xb8, 0xb1, 0xca, 0x7c, 0xf6, 0x9f, 0xac, 0x46}};
    WCHAR text[39];
    EXPECT_EQ(StringFromGUID2(guid, text, 39), 39);
    EXPECT_EQ(std::u16string(text), u"{94DCEE97-654E-4027-B8B1-CA7CF69FAC46}");
    EXPECT_EQ(StringFromGUID2(guid, text, 38), 0);
}
