#include "foundation/core/CharString.h"

#include "foundation/core/Text.h"

#include <cstdarg>
#include <cstdio>
#include <functional>
#include <locale.h>

namespace Ardel::Core {

namespace {

constexpr bool KeepCapacity = false; // for `shrink`: the capacity may still grow

bool IsSeparator(char c) { return c == '/' || c == '\\'; }

// While this object exists, printf writes decimal points in this thread, whatever the host's locale.
class CClassicLocale {
public:
    CClassicLocale() : previous_(uselocale(GetClassicLocale())) {}
    CClassicLocale(const CClassicLocale&) = delete;
    CClassicLocale& operator=(const CClassicLocale&) = delete;
    ~CClassicLocale() { uselocale(previous_); }

private:
    static locale_t GetClassicLocale() {
        static const locale_t classic = newlocale(LC_ALL_MASK, "C", nullptr);
        return classic;
    }
    locale_t previous_;
};

// In UTF-8, up to three bytes of the form 10xxxxxx may follow the first byte of a character.
bool IsFurtherByte(char c) { return (c & 0xC0) == 0x80; }

int GetCharacterSize(char firstByte) {
    const auto byte = static_cast<uint8_t>(firstByte);
    return byte >= 0xF0 ? 4 : byte >= 0xE0 ? 3 : byte >= 0xC0 ? 2 : 1;
}

// Returns maxLength, or a little less if a UTF-8 character would otherwise be split. For example, "aä"
// consists of three bytes. If maxLength is 2, the result is 1, because the "ä" needs the last two.
int GetTruncatedLength(const char* text, int maxLength) {
    if (maxLength <= 0) return maxLength;
    constexpr int maxCharacterSize = 4;
    const int earliestStart = std::max(maxLength - maxCharacterSize, 0);
    int start = maxLength - 1; // becomes the position of the last character's first byte
    while (start > earliestStart && IsFurtherByte(text[start]))
        --start;
    const bool wouldBeSplit = start + GetCharacterSize(text[start]) > maxLength;
    return wouldBeSplit ? start : maxLength;
}

// Searches backwards, beginning with the character at `from`.
int FindLastSeparator(const char* text, int from) {
    while (from >= 0 && !IsSeparator(text[from]))
        --from;
    return from;
}

bool EndsWithSeparator(const CCharString& path) {
    return !path.IsEmpty() && IsSeparator(path.GetString()[path.GetLength() - 1]);
}

int FindExtensionDot(const CCharString& path) {
    const int dot = path.ReverseFindChar('.');
    const int separator = FindLastSeparator(path.GetString(), path.GetLength() - 1);
    return dot > separator ? dot : -1; // a dot before the separator belongs to a folder's name
}

} // namespace

CCharString::CCharString(const char* text) { Assign(text); }

CCharString::CCharString(const CCharString& other) { Assign(other.GetString()); }

CCharString& CCharString::operator=(const char* text) {
    Assign(text);
    return *this;
}

CCharString& CCharString::operator=(const CCharString& other) {
    if (this != &other) Assign(other.GetString());
    return *this;
}

bool CCharString::PointsIntoOwnBuffer(const char* text) const {
    const char* const data = text_.GetData();
    return data && !std::less<>()(text, data) && std::less<>()(text, data + text_.GetCapacity());
}

void CCharString::Assign(const char* text, bool shrink) {
    if (!text) return text_.Clear();
    if (PointsIntoOwnBuffer(text)) return Assign(CCharString(text), shrink);
    const int count = StringLength(text) + 1;
    text_.SetCount(count, shrink);
    std::memcpy(text_.GetData(), text, static_cast<size_t>(count));
}

void CCharString::AssignLeft(const CCharString& source, int n, bool shrink) {
    if (n < source.GetLength()) n = GetTruncatedLength(source.GetString(), n);
    if (n <= 0) return text_.Clear();
    AssignSubString(source, 0, n - 1, shrink);
}

void CCharString::AssignSubString(const CCharString& source, int first, int last, bool shrink) {
    if (&source == this) return AssignSubString(CCharString(source), first, last, shrink);
    if (first >= source.GetLength()) return text_.Clear();
    const int n = std::min(last, source.GetLength() - 1) - first + 1;
    if (n <= 0) return text_.SetCount(0, shrink);
    text_.SetCount(n + 1, shrink);
    std::memcpy(text_.GetData(), source.GetString() + first, static_cast<size_t>(n));
    text_[n] = 0;
}

const char* CCharString::GetPointerAt(int index) const {
    return index < 0 || index > GetLength() ? nullptr : GetString() + index;
}

int CCharString::FindChar(char c, int from) const { return FindCharFrom(GetString(), c, from); }

int CCharString::ReverseFindChar(char c, int from) const {
    const char* const text = GetString();
    int i = from >= 0 && from <= GetLength() ? from : GetLength();
    while (i >= 0 && text[i] != c)
        --i;
    return i;
}

int CCharString::Find(const char* text, int from) const { return FindStringFrom(GetString(), text, from); }

int CCharString::SpanExcluding(const char* set, int from) const {
    if (from >= text_.GetCount()) return -1;
    return static_cast<int>(std::strcspn(GetString() + from, set ? set : ""));
}

int CCharString::CountOccurrences(const char* text) const {
    const int length = StringLength(text);
    if (length == 0) return 0;
    int count = 0;
    for (int at = Find(text); at >= 0; at = Find(text, at + length))
        ++count;
    return count;
}

bool CCharString::ToInt(int32_t& out, int base) const { return ParseInt(GetString(), out, base) > 0; }

bool CCharString::ToDouble(double& out) const { return ParseDouble(GetString(), out) > 0; }

void CCharString::Append(const char* text, bool shrink) {
    if (const int n = StringLength(text); n > 0) AppendChars(text, n, shrink);
}

void CCharString::AppendChars(const char* buffer, int n, bool shrink) {
    if (n < 0) return;
    if (PointsIntoOwnBuffer(buffer)) {
        const TDynamicVector<char> copy(n, buffer); // SetCount may free the memory of `buffer`
        return AppendChars(copy.GetData(), n, shrink);
    }
    const int length = GetLength();
    text_.SetCount(length + n + 1, shrink);
    if (n > 0) std::memcpy(text_.GetData() + length, buffer, static_cast<size_t>(n));
    text_[length + n] = 0;
}

void CCharString::Insert(const char* text, int position) {
    const int length = GetLength();
    if (!text || position < 0 || position > length) return;
    if (PointsIntoOwnBuffer(text)) return Insert(CCharString(text).GetString(), position);
    const int n = StringLength(text);
    text_.SetCount(length + n + 1, KeepCapacity);
    char* const at = text_.GetData() + position;
    std::memmove(at + n, at, static_cast<size_t>(length - position));
    std::memcpy(at, text, static_cast<size_t>(n));
    text_[length + n] = 0;
}

int CCharString::Replace(const char* old, const char* replacement) {
    const int count = CountOccurrences(old);
    if (count == 0) return 0;
    const int oldLength = StringLength(old);
    const int newLength = GetLength() + (StringLength(replacement) - oldLength) * count;
    CCharString result;
    if (newLength > 0) {
        result.Reserve(newLength);
        int copied = 0; // how many bytes of this text have been copied or replaced so far
        for (int match = Find(old); match >= 0; match = Find(old, copied)) {
            result.AppendChars(GetString() + copied, match - copied);
            result.Append(replacement);
            copied = match + oldLength;
        }
        result.AppendChars(GetString() + copied, GetLength() - copied);
    }
    *this = std::move(result);
    return count;
}

void CCharString::Truncate(int n, bool shrink) {
    if (n >= GetLength()) return;
    n = n <= 0 ? 0 : GetTruncatedLength(GetString(), n);
    text_[n] = 0;
    text_.SetCount(n + 1, shrink);
}

void CCharString::Reserve(int n, bool shrink) {
    const int length = GetLength();
    text_.SetCount(std::max(n, length) + 1, shrink);
    text_.SetCount(length + 1, KeepCapacity);
    text_[length] = 0;
}

void CCharString::Format(const char* format, ...) {
    // The capacity and the count include the terminating zero, but the lengths don't.
    const int capacity = text_.GetCapacity(); // doesn't grow: the result is truncated to it
    if (capacity == 0) return;
    const CClassicLocale classic;
    va_list arguments;
    va_start(arguments, format);
    const int fullLength = std::vsnprintf(text_.GetData(), static_cast<size_t>(capacity), format, arguments);
    va_end(arguments);
    const bool isTruncated = fullLength >= capacity;
    const int length = isTruncated ? GetTruncatedLength(text_.GetData(), capacity - 1)
                                   : std::max(fullLength, 0); // negative after an error
    text_[length] = 0;
    text_.SetCount(length + 1, KeepCapacity);
}

void CCharString::MakeLower() {
    for (char& c : text_)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
}

void CCharString::MakeUpper() {
    for (char& c : text_)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
}

bool CCharString::IsAbsolutePath() const {
    const char* const text = GetString();
    return IsSeparator(text[0]) || (GetLength() > 3 && text[1] == ':' && IsSeparator(text[2]));
}

void CCharString::AddTrailingSeparator() {
    if (!IsEmpty() && !IsSeparator(text_[GetLength() - 1])) Append("/");
}

void CCharString::AppendPath(const char* component) {
    CCharString part(component);
    part.ConvertToForwardSlashes();
    AddTrailingSeparator();
    Append(part);
}

void CCharString::ConvertToForwardSlashes() { std::replace(text_.begin(), text_.end(), '\\', '/'); }

void CCharString::InsertBeforeExtension(const char* text) { Insert(text, FindExtensionDot(*this)); }

CCharString CCharString::DuplicateFolder() const {
    CCharString folder;
    GetSubString(0, FindLastSeparator(GetString(), GetLength() - 1), folder);
    return folder;
}

CCharString CCharString::DuplicateExtension() const {
    const int dot = FindExtensionDot(*this);
    return dot < 0 ? "" : GetString() + dot;
}

CCharString CCharString::DuplicateFileName() const {
    const char* const text = GetString();
    const int last = GetLength() - 1;
    if (!EndsWithSeparator(*this)) return text + FindLastSeparator(text, last) + 1;
    const int endOfName = last - 1; // "a/b/" has the name "b"
    // A name has at least one character, even if that is a separator: "a/b//" has the name "b/".
    const int separatorBeforeName = FindLastSeparator(text, endOfName - 1);
    const bool hasParent = separatorBeforeName >= 0;
    CCharString name; // remains empty for a folder without a parent, such as "b/"
    if (hasParent) GetSubString(separatorBeforeName + 1, endOfName, name);
    return name;
}

CCharString CCharString::DuplicateFileTitle() const {
    CCharString title = DuplicateFileName();
    if (const int dot = title.ReverseFindChar('.'); dot >= 0) title.Truncate(dot);
    return title;
}

void CCharString::NormalizePath() {
    ConvertToForwardSlashes();
    int length = 0; // the length of the normalized path, which overwrites the old one from the beginning
    for (int i = 0; i < GetLength(); ++i) {
        // Two separators at the beginning are kept: a server's name follows them.
        const bool isRepeated = length > 1 && text_[i] == '/' && text_[length - 1] == '/';
        if (isRepeated) continue;
        text_[length++] = text_[i];
    }
    if (length < GetLength()) {
        text_[length] = 0;
        text_.SetCount(length + 1, KeepCapacity);
    }
}

void CCharString::RemoveLastPathComponent() {
    NormalizePath();
    const int last = GetLength() - 1;
    // If there is no separator before the name, separatorBeforeName is -1.
    if (EndsWithSeparator(*this)) {
        const int separatorBeforeName = FindLastSeparator(GetString(), last - 1);
        Truncate(separatorBeforeName + 1); // "a/b/" becomes "a/", and "b/" becomes empty
    } else {
        const int separatorBeforeName = FindLastSeparator(GetString(), last);
        Truncate(std::max(separatorBeforeName, 0)); // "a/b" becomes "a", and "b" becomes empty
    }
}

bool CCharString::MakeAbsolutePath(const char* baseFolder) {
    if (IsAbsolutePath()) return false;
    CCharString path(baseFolder);
    path.AddTrailingSeparator();
    path.Append(*this);
    path.NormalizePath();
    *this = std::move(path);
    return true;
}

bool CCharString::MakeRelativePath(const char* baseFolder) {
    NormalizePath();
    CCharString base(baseFolder);
    base.AddTrailingSeparator();
    base.NormalizePath();
    base.MakeLower(); // the comparison ignores case
    CCharString lowerCasePath(*this);
    lowerCasePath.MakeLower();
    const bool startsWithBase = lowerCasePath.Find(base.GetString()) == 0;
    if (base.IsEmpty() || !startsWithBase) return false;
    Assign(GetString() + base.GetLength());
    return true;
}

} // namespace Ardel::Core
