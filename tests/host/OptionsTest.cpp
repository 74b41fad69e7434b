/*
 * Parses command lines into an Options object and checks single fields of it, then parses wrong
 * ones, which must throw an InputError whose message has one line.
 */
#include "host/Options.h"

#include "host/InputError.h"

#include <gtest/gtest.h>

using namespace Host;

TEST(Options, ParsesACommandLineWithManyOptions) {
    // File names and options are mixed on purpose: the three names without an option are taken in
    // order as plug-in, input and output.
    const char* const arguments[] = {
        "a.so",         "--set",     "Delay=12.5", "--set",
        "Formula=a=b",  "in.wav",    "--envelope", "OUT:Level:invsquare:0:1.5:0.25:1",
        "out.wav",      "--format",  "8",          "--block",
        "64",           "--program", "3",          "--editor",
        "--screenshot", "x.png",     "--list"};
    const Options options = ParseOptions(arguments);
    EXPECT_EQ(options.plugin + "|" + options.input + "|" + options.output, "a.so|in.wav|out.wav");
    EXPECT_EQ(options.assignments[0].name, "Delay");
    // Only the first "=" separates name and value, so "Formula=a=b" keeps the second one in its
    // value.
    EXPECT_EQ(options.assignments[1].value, "a=b");
    ASSERT_EQ(options.envelopes.size(), 1u);
    // The name may contain a colon itself. The last five fields are the curve, the start and end
    // in seconds, and the first and last value; what stands before them is the name.
    EXPECT_EQ(options.envelopes[0].name, "OUT:Level");
    EXPECT_EQ(options.envelopes[0].curve, MP_CURVE_INVSQUARE);
    EXPECT_EQ(options.envelopes[0].endSeconds, 1.5);
    EXPECT_EQ(options.envelopes[0].from, 0.25f);
    EXPECT_EQ(options.format, SampleFormat::Pcm8);
    EXPECT_EQ(options.blockFrames, 64);
    EXPECT_EQ(options.program, 3);
    EXPECT_TRUE(options.list && options.editor && options.screenshot == "x.png");
}

TEST(Options, ReportsErrorsInOneLine) {
    // Among these are half a pair of files, a number with a letter behind it, one too big for an
    // int, an envelope that ends before it starts, one with a value above 1, and a screenshot
    // without the editor.
    const std::vector<const char*> wrong[] = {
        {},
        {"a.so", "in.wav"},
        {"a.so", "", "out.wav"},
        {"a.so", "in.wav", ""},
        {"a.so", "in.wav", "-"},
        {"a.so", "--sett", "a=b"},
        {"a.so", "--set"},
        {"a.so", "--set", "Delay"},
        {"a.so", "--set", "=3"},
        {"a.so", "--block", "0"},
        {"a.so", "--block", "64x"},
        {"a.so", "--block", "99999999999"},
        {"a.so", "--format", "24"},
        {"a.so", "--program", "-1"},
        {"a.so", "--envelope", "Dry:linear:0:1:0"},
        {"a.so", "--envelope", "Dry:round:0:1:0:1"},
        {"a.so", "--envelope", "Dry:linear:1:0:0:1"},
        {"a.so", "--envelope", "Dry:linear:0:1:0:2"},
        {"a.so", "--envelope", "Dry:linear:0:1:nan:1"},
        {"a.so", "--screenshot", "x.png"},
    };
    for (auto& arguments : wrong) {
        try {
            ParseOptions(arguments);
            // Reached only if nothing was thrown. The last argument tells which case it was, and
            // the first case has none.
            ADD_FAILURE() << (arguments.empty() ? "" : arguments.back());
        } catch (const InputError& error) {
            EXPECT_EQ(std::string(error.what()).find('\n'), std::string::npos);
        }
    }
}
