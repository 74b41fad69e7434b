#include "dsp/streams/StreamOperations.h"

#include <gtest/gtest.h>

#include <vector>

namespace Ardel::Audio::DSP {

TEST(StreamOperations, CrossfadesAllChannelsEqually) {
    std::vector<float> dry(16), output(16);
    for (size_t i = 0; i < 16; ++i)
        dry[i] = 1;
    CAudioStream drySides[] = {{dry.data(), 0, 16, 2}, {dry.data(), 1, 16, 2}};
    CAudioStream outputSides[] = {{output.data(), 0, 16, 2}, {output.data(), 1, 16, 2}};
    const CAudioStreams dryStreams(2, drySides);
    CAudioStreams outputStreams(2, outputSides);
    float position = 0;
    EXPECT_TRUE(CrossfadeStreams(dryStreams, CEmptyStreams(2, 8), outputStreams, 2, position, 0.25f));
    EXPECT_EQ(position, 0.5f);
    position = 0;
    EXPECT_FALSE(CrossfadeStreams(dryStreams, CEmptyStreams(2, 8), outputStreams, 8, position, 0.25f));
    EXPECT_EQ(position, 1);
    EXPECT_EQ(output,
              (std::vector<float>{1, 1, 0.75f, 0.75f, 0.5f, 0.5f, 0.25f, 0.25f, 0, 0, 0, 0, 0, 0, 0, 0}));
}

TEST(StreamOperations, CopiesBetweenStridesAndFromEmptyStreams) {
    float from[] = {1, 2, 3, 4, 5, 6};
    float to[] = {9, 9, 9};
    const CAudioStream second(from, 1, 6, 2), none;
    CAudioStream destination(to, 0, 3, 1);
    CopyStream(second, destination, 3);
    EXPECT_EQ(to[2], 6);
    CopyStream(none, destination, 2);
    EXPECT_EQ(to[1], 0);
    EXPECT_EQ(to[2], 6);
    CEmptyStream unwritable(3);
    CopyStream(second, unwritable, 3);
    EXPECT_EQ(*unwritable.GetConstBuffer(), 0);
    CAudioStreamToStreams streams(&destination);
    ClearStreams(streams);
    EXPECT_EQ(to[2], 0);
    EXPECT_EQ(CAudioStream(from, 0, 6, 0).GetFramesCount(), 6);
    EXPECT_EQ(CAudioStreams(2, nullptr).GetCount(), 0);
    EXPECT_EQ(CAudioStreamToStreams(nullptr).GetCount(), 0);
}

} // namespace Ardel::Audio::DSP
