// Limits the work and the memory that loading a skin or model can take. Skins may come from anywhere, and a
// few lines with templates, repeats or includes can expand to billions of elements.
#pragma once

#include <cstddef>

namespace Ardel::AppEngine {

// A load is the outermost parse on a thread, including all parses that run within it, for example those of
// collection items. If a collection gets new items later, creating them together is a load, too.
struct CLoadLimits {
    static constexpr int MaxNestedParses = 32;           // the parse of a collection item is a nested parse
    static constexpr int MaxNestedFiles = 64;            // a file, one that it includes, and so on
    static constexpr size_t MaxTotalFileSize = 64 << 20; // of all files that are being read at the same time
    // Other work is converted to elements: a formula, for example, counts as FormulaCost elements.
    static constexpr int MaxElements = 500'000;
    static constexpr int ItemCost = 50; // of each nested parse, which usually reads a collection item
    static constexpr int FormulaCost = 10;
    static constexpr int WidgetCost = 10;
    static constexpr int WindowCost = 50;       // of a widget that has its own window
    static constexpr int TextPerElement = 1000; // this many characters in attributes count as one element
    static constexpr int MaxItems = MaxElements / ItemCost; // in one collection
    static constexpr int MaxNesting = 1000;
    static constexpr int MaxTemplateDepth = 256;

    // All parses within this scope count as one load. It has no effect if a load is already in progress.
    class CScope {
    public:
        CScope() : isOutermost_(ForThisThread().parses == 0) {
            if (isOutermost_) ForThisThread() = {.parses = 1};
        }
        CScope(const CScope&) = delete;
        CScope& operator=(const CScope&) = delete;
        ~CScope() {
            if (isOutermost_) ForThisThread().parses = 0;
        }

    private:
        const bool isOutermost_;
    };

    static CLoadLimits& ForThisThread();
    bool IsExhausted() const { return parses > 0 && elements >= MaxElements; }
    void Exhaust() { elements = MaxElements; } // as if the load had reached its limit

    // The message for a load in which Core::CChainStep has refused to run some links or formulas.
    static constexpr char TooManyChanges[] =
        "Links and formulas set off too many changes: some values may be wrong.";

    int parses = 0; // nested parses that are running; a CScope counts as one
    int files = 0;
    size_t totalFileSize = 0;
    int elements = 0;
    bool areFilesRefused = false; // once a file has exceeded MaxNestedFiles, the load reads no more files
};

} // namespace Ardel::AppEngine
