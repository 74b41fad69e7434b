#include "foundation/system/Clipboard.h"

#include "platform/Clipboard.h"

#include <cstring>

namespace Ardel::System {

namespace {

class CWin32GlobalDataBuffer final : public IConstBuffer {
public:
    explicit CWin32GlobalDataBuffer(HGLOBAL block) : block_(block) {}
    ~CWin32GlobalDataBuffer() override {
        if (data_) GlobalUnlock(block_);
    }
    const void* GetData() const override {
        if (!data_) data_ = GlobalLock(block_);
        return data_;
    }
    int GetSize() const override { return static_cast<int>(GlobalSize(block_)); }

private:
    const HGLOBAL block_; // owned by the clipboard
    mutable const void* data_ = nullptr;
};

} // namespace

// Keeps the clipboard open. If several of these objects exist, only the first opens and the last closes it.
class CClipboard::COpen {
public:
    explicit COpen(CClipboard& clipboard)
        : count_(clipboard.openCount_), succeeded_(count_ > 0 || OpenClipboard(nullptr)) {
        if (succeeded_) ++count_;
    }
    COpen(const COpen&) = delete;
    COpen& operator=(const COpen&) = delete;
    ~COpen() {
        if (succeeded_ && --count_ == 0) CloseClipboard();
    }
    explicit operator bool() const { return succeeded_; }

private:
    int& count_;
    const bool succeeded_;
};

class CClipboard::CWin32ClipboardFormatsIter final : public Containers::IConstValueIterator<const char*> {
public:
    explicit CWin32ClipboardFormatsIter(CClipboard& clipboard) : open_(clipboard) {}
    bool IsOpen() const { return static_cast<bool>(open_); }

    bool IsDone() const override { return format_ == 0; }
    void MoveToEnd() override { format_ = 0, name_[0] = 0; }
    void First() override {
        format_ = 0;
        Next();
    }
    void Next() override {
        format_ = EnumClipboardFormats(format_);
        name_[0] = 0;
        if (format_ != 0) GetClipboardFormatNameA(format_, name_, sizeof name_);
    }
    // Standard formats, such as plain text, have no name: this returns "" for them.
    const char* GetCurrent() const override { return name_; }

private:
    const COpen open_;
    UINT format_ = 0;
    char name_[256] = "";
};

CClipboard& CClipboard::GetInstance() {
    static CClipboard instance;
    return instance;
}

bool CClipboard::Clear() {
    const COpen open(*this);
    return open && EmptyClipboard();
}

bool CClipboard::SetData(const void* data, int size, const char* formatName) {
    const COpen open(*this);
    if (!open || !data || size <= 0 || !formatName) return false;
    const UINT format = RegisterClipboardFormatA(formatName);
    const HGLOBAL block = format ? GlobalAlloc(GMEM_MOVEABLE, static_cast<size_t>(size)) : nullptr;
    if (!block) return false;
    std::memcpy(GlobalLock(block), data, static_cast<size_t>(size));
    GlobalUnlock(block);
    if (SetClipboardData(format, block)) return true; // the clipboard now owns the block
    GlobalFree(block);
    return false;
}

bool CClipboard::IsFormatAvailable(const char* formatName) {
    const COpen open(*this);
    return open && formatName && IsClipboardFormatAvailable(RegisterClipboardFormatA(formatName));
}

std::unique_ptr<IConstBuffer> CClipboard::GetData(const char* formatName) {
    const COpen open(*this);
    if (!open || !formatName) return nullptr;
    const HGLOBAL block = GetClipboardData(RegisterClipboardFormatA(formatName));
    return block ? std::make_unique<CWin32GlobalDataBuffer>(block) : nullptr;
}

std::unique_ptr<Containers::IConstValueIterator<const char*>> CClipboard::CreateFormatsIterator() {
    auto iterator = std::make_unique<CWin32ClipboardFormatsIter>(*this);
    return iterator->IsOpen() ? std::move(iterator) : nullptr;
}

} // namespace Ardel::System
