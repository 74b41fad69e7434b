/*
 * Checks that the tokenizer yields the same fields when walking forwards and backwards, that it
 * can turn round at any field, and that ForEachToken passes on the non-empty fields. Walks start
 * with First or Last and go on until IsAtEnd.
 */
#include "foundation/core/StringTokenizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

using namespace Ardel::Core;

namespace {

using Fields = std::vector<std::string>;

// Stores each field as its own string, so the results don't depend on how long the passed pointer
// stays valid.
struct Receiver final : TIArgCommand<const char*> {
    void Execute(const char* field) override { fields.push_back(field); }
    Fields fields;
};

} // namespace

// A separator always has a field on both sides, so "," has two empty fields, whereas an empty text
// has none. Spaces belong to the field.
TEST(StringTokenizer, KeepsEmptyFieldsInBothDirections) {
    const struct {
        const char* text;
        Fields fields;
    } cases[] = {
        {"a,b", {"a", "b"}}, {"a,,b", {"a", "", "b"}}, {",b", {"", "b"}}, {"a,", {"a", ""}},
        {",", {"", ""}},     {" a ,b", {" a ", "b"}},  {"a", {"a"}},      {"", {}},
    };
    for (const auto& c : cases) {
        const CCharString source(c.text);
        CStringTokenizer tokenizer(source, ',');
        Fields forwards, backwards;
        for (tokenizer.First(); !tokenizer.IsAtEnd(); tokenizer.Next())
            forwards.push_back(tokenizer.GetToken().GetString());
        for (tokenizer.Last(); !tokenizer.IsAtEnd(); tokenizer.Previous())
            backwards.push_back(tokenizer.GetToken().GetString());
        std::reverse(backwards.begin(), backwards.end());
        EXPECT_EQ(forwards, c.fields) << c.text;
        EXPECT_EQ(backwards, c.fields) << c.text;

        Receiver receiver;
        CStringTokenizer::ForEachToken(source, ',', receiver);
        // ForEachToken leaves out empty fields, so they are removed from the expected list too:
        // "a,,b" gives a and b.
        forwards.erase(std::remove(forwards.begin(), forwards.end(), ""), forwards.end());
        EXPECT_EQ(receiver.fields, forwards) << c.text;
    }
}

TEST(StringTokenizer, CanChangeItsDirection) {
    const CCharString source("a,,c,d");
    CStringTokenizer tokenizer(source, ',');
    std::string walk;
    const auto addToken = [&] {
        // Each step adds the field and then ";", or "|" at the end, so an empty field shows as a
        // lone ";".
        walk += std::string(tokenizer.GetToken().GetString()) + (tokenizer.IsAtEnd() ? "|" : ";");
    };
    tokenizer.First(), tokenizer.Next(), tokenizer.Next(), addToken();
    tokenizer.Previous(), addToken();
    tokenizer.Next(), addToken();
    tokenizer.Next(), addToken();
    // Three steps back from d pass c and the empty field and arrive at a. One more leaves the
    // text, where the token is empty and IsAtEnd is true.
    tokenizer.Previous(), tokenizer.Previous(), tokenizer.Previous(), addToken();
    tokenizer.Previous(), addToken();
    EXPECT_EQ(walk, "c;;c;d;a;|");
    // MarkEnd puts the tokenizer in the same end state directly from the first field.
    tokenizer.First(), tokenizer.MarkEnd(), addToken();
    EXPECT_EQ(walk, "c;;c;d;a;||");
}
