#pragma once

#include "foundation/core/Vector.h"

namespace Ardel::Core {

// The framework's string type, for UTF-8 text. Positions and lengths are in bytes, and `last` is the position
// of the last byte that is included. Searches return -1 if they find nothing. With `shrink`, a function also
// releases memory that the text no longer needs. Paths may contain '/' and '\' as separators; only '/' is
// added.
class CCharString {
public:
    CCharString() = default;
    CCharString(const char* text); // null: empty
    CCharString(const CCharString& other);
    CCharString(CCharString&& other) noexcept = default;
    CCharString& operator=(const char* text);
    CCharString& operator=(const CCharString& other);
    CCharString& operator=(CCharString&& other) noexcept = default;

    void Assign(const char* text, bool shrink = true);
    void Assign(const CCharString& other, bool shrink = true) { Assign(other.GetString(), shrink); }
    void AssignLeft(const CCharString& source, int n, bool shrink = true);
    void AssignSubString(const CCharString& source, int first, int last, bool shrink = true);
    void GetSubString(int first, int last, CCharString& out) const {
        out.AssignSubString(*this, first, last, true);
    }

    int GetLength() const { return text_.GetCount() < 1 ? 0 : text_.GetCount() - 1; }
    bool IsEmpty() const { return GetLength() == 0; }
    const char* GetString() const { return text_.GetCount() < 2 ? "" : text_.GetData(); } // never null
    const char* GetPointerAt(int index) const; // null unless 0 <= index <= length
    int GetCapacity() const { return text_.GetCapacity(); }

    int FindChar(char c, int from = 0) const;
    int ReverseFindChar(char c, int from = -1) const;
    int Find(const char* text, int from = 0) const;
    int SpanExcluding(const char* set, int from = 0) const;
    int CountOccurrences(const char* text) const;
    // If the text doesn't begin with a number, both return false and don't change `out`.
    bool ToInt(int32_t& out, int base = 10) const;
    bool ToDouble(double& out) const;

    void Append(const char* text, bool shrink = false);
    void Append(const CCharString& other, bool shrink = false) { Append(other.GetString(), shrink); }
    void AppendChars(const char* buffer, int n, bool shrink = false);
    void Insert(const char* text, int position);
    int Replace(const char* old, const char* replacement);
    void Truncate(int n, bool shrink = false);
    void Reserve(int n, bool shrink = false);
    void Format(const char* format, ...)
        __attribute__((format(printf, 2, 3))); // truncated to the current capacity: call Reserve first
    void MakeLower();                          // A to Z only: other bytes may be parts of characters
    void MakeUpper();

    bool IsAbsolutePath() const;
    void AddTrailingSeparator();
    void AppendPath(const char* component);
    void ConvertToForwardSlashes();
    void InsertBeforeExtension(const char* text); // no effect if there is no extension
    CCharString DuplicateFolder() const;          // including the separator at its end
    CCharString DuplicateExtension() const;       // including the dot
    CCharString DuplicateFileName() const;
    CCharString DuplicateFileTitle() const; // the file name without its extension
    // Replaces '\' by '/', and several separators in a row by one (by two at the beginning of the path).
    void NormalizePath();
    void RemoveLastPathComponent();
    bool MakeAbsolutePath(const char* baseFolder); // returns whether the text was changed
    bool MakeRelativePath(const char* baseFolder);

    friend bool operator<(const CCharString& a, const CCharString& b) {
        return std::strcmp(a.GetString(), b.GetString()) < 0;
    }
    friend bool operator==(const CCharString& a, const CCharString& b) {
        return std::strcmp(a.GetString(), b.GetString()) == 0;
    }
    friend bool operator==(const CCharString& a, const char* b) {
        return std::strcmp(a.GetString(), b ? b : "") == 0;
    }

private:
    bool PointsIntoOwnBuffer(const char* text) const; // if true, text must be copied before text_ changes

    TDynamicVector<char, CExpGrowthStrategy, TMemoryCopier> text_; // ends with a zero unless it is empty
};

} // namespace Ardel::Core
