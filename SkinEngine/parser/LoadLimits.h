// How much one load may unfold to. Skins come from anywhere, and a few lines of templates,
// repeats or includes can ask for more than any machine has.
#pragma once

#include <cstddef>

namespace Ardel::AppEngine {

// A load is the outermost parse of a thread with all that run within it: the items of
// collections are parsed while their model is linked.
struct CLoadLimits {
    static constexpr int MaxParses = 32;
    static constexpr int MaxFiles = 64;             // open within each other
    static constexpr size_t MaxFileSize = 64 << 20; // of those together that are open within each other
    static constexpr int MaxElements = 500'000;
    static constexpr int ItemCost = 50;                     // what a parse within another counts, in elements
    static constexpr int TextPerElement = 1000;             // so much text counts like one more
    static constexpr int MaxItems = MaxElements / ItemCost; // of one collection, at any time
    static constexpr int MaxNesting = 1000;
    static constexpr int MaxTemplateDepth = 256;

    static CLoadLimits& OfThread();
    bool IsExhausted() const { return parses > 0 && elements >= MaxElements; }

    int parses = 0; // running within each other
    int files = 0;
    size_t fileSizes = 0;
    int elements = 0;
    bool filesRefused = false; // once the limit was met, until the load ends
};

} // namespace Ardel::AppEngine
