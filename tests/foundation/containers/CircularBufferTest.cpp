#include "foundation/containers/CircularBuffer.h"

#include <gtest/gtest.h>

using Ardel::Containers::TCircularBuffer;

TEST(CircularBuffer, LengthsArePowersOfTwo) {
    const uint32_t cases[][2] = {{0, 1}, {1, 2}, {2, 2}, {3, 4}, {4, 4}, {5, 8}, {48000, 65536}};
    for (const auto& [asked, length] : cases)
        EXPECT_EQ(TCircularBuffer<float>(asked).GetLength(), length);
}

TEST(CircularBuffer, ReadsTheLastValuesInReverseOrder) {
    TCircularBuffer<float> ring(4);
    EXPECT_EQ(ring.Read(1), 0);
    for (int i = 1; i <= 6; ++i)
        ring.Write(static_cast<float>(i));
    for (uint32_t n = 1; n <= 4; ++n)
        EXPECT_EQ(ring.Read(n), 7 - static_cast<float>(n));
    ring.SetLength(3); // rounded up to 4, the current length, so nothing is deleted
    EXPECT_EQ(ring.Read(1), 6);
    ring.SetLength(8);
    EXPECT_EQ(ring.Read(1), 0);
    ring.Write(1);
    ring.Clear();
    EXPECT_EQ(ring.Read(1), 0);
}
