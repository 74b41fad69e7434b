#include "foundation/core/CharString.h"

#include "foundation/core/Text.h"

#include <cstdarg>
#include <cstdio>
#include <functional>
#include <locale.h>

namespace Ardel::Core {

namespace {

bool IsSeparator(char c) { return c == '/' || c == '\\'; }

// Hosts may run in any locale; printf must write the same numbers in all of them.
class CClassicLocale {
public:
    CClassicLocale() : previous_(uselocale(Classic())) {}
    CClassicLocale(const CClassicLocale&) = delete;
    CClassicLocale& operator=(const CClassicLocale&) = delete;
    ~CClassicLocale() { uselocale(previous_); }

private:
    static locale_t Classic() {
        static const locale_t classic = newlocale(LC_ALL_MASK, "C", nullptr);
        return classic;
    }
    locale_t previous_;
};

// Where to cut a longer text after at most n bytes without splitting a UTF-8 character.
int CutLength(const char* text, int n) {
    int lead = n - 1;
    while (lead >= 0 && lead > n - 4 && (text[lead] & 0xC0) == 0x80)
        --lead;
    if (lead < 0) return n;
    const auto c = static_cast<uint8_t>(text[lead]);
    const int size = c >= 0xF0 ? 4 : c >= 0xE0 ? 3 : c >= 0xC0 ? 2 : 1;
    return lead + size > n ? lead : n;
}

// The last separator at or before from.
int LastSeparator(const char* text, int from) {
    while (from >= 0 && !IsSeparator(text[from]))
        --from;
    return from;
}

// The dot before the extension. Folders may have dots in their names too.
int ExtensionDot(const CCharString& path) {
    const int dot = path.ReverseFindChar('.');
    return dot > LastSeparator(path.GetString(), path.GetLength() - 1) ? dot : -1;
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

bool CCharString::IsInside(const char* text) const {
    const char* const data = text_.GetData();
    return data && !std::less<>()(text, data) && std::less<>()(text, data + text_.GetCapacity());
}

void CCharString::Assign(const char* text, bool shrink) {
    if (!text) return text_.Clear();
    if (IsInside(text)) return Assign(CCharString(text), shrink);
    const int count = StringLength(text) + 1;
    text_.SetCount(count, shrink);
    std::memcpy(text_.GetData(), text, static_cast<size_t>(count));
}

void CCharString::AssignLeft(const CCharString& source, int n, bool shrink) {
    if (n < source.GetLength()) n = CutLength(source.GetString(), n);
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
    if (IsInside(buffer)) {
        const TDynamicVector<char> copy(n, buffer);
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
    if (IsInside(text)) return Insert(CCharString(text).GetString(), position);
    const int n = StringLength(text);
    text_.SetCount(length + n + 1, false);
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
        int end = 0; // of the previous match
        for (int at = Find(old); at >= 0; at = Find(old, end)) {
            result.AppendChars(GetString() + end, at - end);
            result.Append(replacement);
            end = at + oldLength;
        }
        result.AppendChars(GetString() + end, GetLength() - end);
    }
    *this = std::move(result);
    return count;
}

void CCharString::Truncate(int n, bool shrink) {
    if (n >= GetLength()) return;
    n = n <= 0 ? 0 : CutLength(GetString(), n);
    text_[n] = 0;
    text_.SetCount(n + 1, shrink);
}

void CCharString::Reserve(int n, bool shrink) {
    const int length = GetLength();
    text_.SetCount(std::max(n, length) + 1, shrink);
    text_.SetCount(length + 1, false);
    text_[length] = 0;
}

void CCharString::Format(const char* format, ...) {
    const int capacity = text_.GetCapacity();
    if (capacity == 0) return;
    const CClassicLocale classic;
    va_list arguments;
    va_start(arguments, format);
    int n = std::vsnprintf(text_.GetData(), static_cast<size_t>(capacity), format, arguments);
    va_end(arguments);
    if (n >= capacity) n = CutLength(text_.GetData(), capacity - 1);
    n = std::max(n, 0);
    text_[n] = 0;
    text_.SetCount(n + 1, false);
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

void CCharString::InsertBeforeExtension(const char* text) { Insert(text, ExtensionDot(*this)); }

CCharString CCharString::DuplicateFolder() const {
    CCharString folder;
    GetSubString(0, LastSeparator(GetString(), GetLength() - 1), folder);
    return folder;
}

CCharString CCharString::DuplicateExtension() const {
    const int dot = ExtensionDot(*this);
    return dot < 0 ? "" : GetString() + dot;
}

CCharString CCharString::DuplicateFileName() const {
    int last = GetLength() - 1;
    int separator = LastSeparator(GetString(), last);
    if (separator < 0) return *this;
    CCharString name;
    while (separator >= 0 && name.IsEmpty()) {
        GetSubString(separator + 1, last, name);
        last = separator - 1;
        // The character before a separator always belongs to the name that it ends.
        separator = last > 0 ? LastSeparator(GetString(), last - 1) : last;
    }
    return name;
}

CCharString CCharString::DuplicateFileTitle() const {
    CCharString title = DuplicateFileName();
    if (const int dot = title.ReverseFindChar('.'); dot >= 0) title.Truncate(dot);
    return title;
}

void CCharString::NormalizePath() {
    ConvertToForwardSlashes();
    int length = 0;
    for (int i = 0; i < GetLength(); ++i) {
        // Two separators at the very beginning name a server.
        if (length > 1 && text_[i] == '/' && text_[length - 1] == '/') continue;
        text_[length++] = text_[i];
    }
    if (length < GetLength()) {
        text_[length] = 0;
        text_.SetCount(length + 1, false);
    }
}

void CCharString::RemoveLastPathComponent() {
    NormalizePath();
    const int last = GetLength() - 1;
    int end = LastSeparator(GetString(), last);
    if (end >= 0 && end == last) {
        end = LastSeparator(GetString(), last - 1);
        if (end >= 0) ++end;
    }
    Truncate(end);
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
    base.MakeLower();
    CCharString path(*this);
    path.MakeLower();
    if (base.IsEmpty() || path.Find(base.GetString()) != 0) return false;
    Assign(GetString() + base.GetLength());
    return true;
}

} // namespace Ardel::Core
