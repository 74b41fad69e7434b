#include "graphics/TextMeasure.h"

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace Ardel::Graphics {

namespace {

template <class Measure>
Core::C2DSize MeasureWith(const IFont* font, IDrawSurface* surface, Measure measure) {
    if (!surface) {
        const CDIBBitmap bitmap({2, 2}, 32); // the size doesn't matter, since nothing is drawn
        const auto temporary = bitmap.CreateDrawSurface(CompatibleWithScreen);
        return temporary ? MeasureWith(font, temporary.get(), measure) : Core::C2DSize{};
    }
    surface->SaveState();
    if (font) surface->SelectFont(*font);
    const Core::C2DSize size = measure(*surface);
    surface->RestoreState();
    return size;
}

// These functions return true only for ASCII characters, which have a single byte in UTF-8. So removing such
// a byte doesn't damage another character.
bool IsSmallLetter(char c) { return c >= 'a' && c <= 'z'; }
bool IsVowel(char c) { return std::string_view("aeiouy").find(c) != std::string_view::npos; }
bool IsPunctuation(char c) {
    return std::string_view("!\"#$%&'*+,-./:;<=>?@[\\]^_`{|}~").find(c) != std::string_view::npos;
}

// Removes the characters whose indices meet the condition, the last one first, until `excess` is 0. `word`
// doesn't change before the condition has been checked for all characters.
template <class Condition>
void RemoveCharacters(std::string& word, int& excess, Condition condition) {
    if (excess <= 0) return;
    std::string kept; // in reverse order
    for (size_t i = word.size(); i-- > 0;) {
        if (excess > 0 && condition(i))
            --excess;
        else
            kept += word[i];
    }
    word.assign(kept.rbegin(), kept.rend());
}

std::string RemoveFirstSpaces(std::string_view text, int count) {
    std::string shorter;
    for (const char c : text) {
        if (c == ' ' && count > 0)
            --count;
        else
            shorter += c;
    }
    return shorter;
}

std::vector<std::string> SplitAtSpaces(std::string_view text) {
    std::vector<std::string> words(1);
    for (const char c : text) {
        if (c == ' ')
            words.emplace_back();
        else
            words.back() += c;
    }
    return words;
}

// In UTF-8, all bytes of a character except the first one start with the bits 10.
bool IsFirstByte(char c) { return (c & 0xC0) != 0x80; }

} // namespace

Core::C2DSize MeasureTextWithFont(const char* text, const IFont* font, IDrawSurface* surface) {
    return MeasureWith(font, surface, [&](IDrawSurface& on) { return on.MeasureText(text); });
}

Core::C2DSize MeasureFormattedTextWithFont(const char* text, const CTextFormat& format, int maximumWidth,
                                           const IFont* font, IDrawSurface* surface) {
    return MeasureWith(font, surface,
                       [&](IDrawSurface& on) { return on.MeasureFormattedText(text, format, maximumWidth); });
}

int CountCharacters(const char* text) {
    return static_cast<int>(std::ranges::count_if(std::string_view(text), IsFirstByte));
}

Core::CCharString AbbreviateText(const Core::CCharString& text, int maximumLength, bool dropPunctuation) {
    const std::string_view full = text.GetString();
    int excess = CountCharacters(text.GetString()) - maximumLength;
    if (excess <= 0) return text;
    const auto spaces = static_cast<int>(std::ranges::count(full, ' '));
    const bool canKeepLetters = excess <= spaces;
    if (canKeepLetters) return RemoveFirstSpaces(full, excess).c_str();
    excess -= spaces; // all spaces are left out

    std::vector<std::string> words = SplitAtSpaces(full);
    const auto isDroppable = [&](char c) {
        return IsSmallLetter(c) || (dropPunctuation && IsPunctuation(c));
    };
    // RemoveCharacters reduces `excess`, and does nothing once it is 0.
    if (dropPunctuation)
        for (std::string& word : words)
            RemoveCharacters(word, excess, [&](size_t i) { return IsPunctuation(word[i]); });
    // The following steps never remove the first character of a word.
    for (std::string& word : words)
        RemoveCharacters(word, excess, [&](size_t i) { return i > 0 && IsVowel(word[i]); });
    for (std::string& word : words)
        RemoveCharacters(word, excess,
                         [&](size_t i) { return i > 0 && word[i] == word[i - 1] && isDroppable(word[i]); });
    for (std::string& word : words) {
        // The last letter of a word is removed after those in the middle.
        RemoveCharacters(word, excess,
                         [&](size_t i) { return i > 0 && i < word.size() - 1 && isDroppable(word[i]); });
        RemoveCharacters(word, excess, [&](size_t i) { return i > 0 && isDroppable(word[i]); });
    }

    std::string result;
    for (const std::string& word : words)
        result += word;
    // Cut off the end byte by byte. The first byte of each character is removed last, so it is counted.
    for (; excess > 0 && !result.empty(); result.pop_back())
        if (IsFirstByte(result.back())) --excess;
    return result.c_str();
}

} // namespace Ardel::Graphics
