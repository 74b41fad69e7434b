// How much one load may unfold to. Skins come from anywhere, and a few lines of templates,
// repeats or includes can ask for more than any machine has.
#pragma once

#include <cstddef>

namespace Ardel::AppEngine {

// A load is the outermost parse of a thread with all that run within it: the items of collections are
// parsed while their model is linked. A collection whose count changes later loads all its new items at once.
struct CLoadLimits {
    static constexpr int MaxParses = 32;
    static constexpr int MaxFiles = 64;             // open within each other
    static constexpr size_t MaxFileSize = 64 << 20; // of those together that are open within each other
    static constexpr int MaxElements = 500'000;
    static constexpr int ItemCost = 50;    // what a parse within another counts, in elements
    static constexpr int FormulaCost = 10; // what a formula counts that has to be parsed
    static constexpr int WidgetCost = 10;
    static constexpr int WindowCost = 50;                   // of a widget with a window of its own
    static constexpr int TextPerElement = 1000;             // so much text counts like one more
    static constexpr int MaxItems = MaxElements / ItemCost; // of one collection, at any time
    static constexpr int MaxNesting = 1000;
    static constexpr int MaxTemplateDepth = 256;

    // Makes one load of the parses that follow each other in it; within a load it changes nothing.
    class CScope {
    public:
        CScope() : isOutermost_(OfThread().parses == 0) {
            if (isOutermost_) OfThread() = {.parses = 1};
        }
        CScope(const CScope&) = delete;
        CScope& operator=(const CScope&) = delete;
        ~CScope() {
            if (isOutermost_) OfThread().parses = 0;
        }

    private:
        const bool isOutermost_;
    };

    static CLoadLimits& OfThread();
    bool IsExhausted() const { return parses > 0 && elements >= MaxElements; }

    // What the account of links and formulas was too small for.
    static constexpr char TooManyChanges[] =
        "Links and formulas set off too many changes: some values may be wrong.";

    int parses = 0; // running within each other
    int files = 0;
    size_t fileSizes = 0;
    int elements = 0;
    bool filesRefused = false; // once the limit was met, until the load ends
};

} // namespace Ardel::AppEngine
