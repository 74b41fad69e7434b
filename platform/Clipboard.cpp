#include "platform/Clipboard.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>
#include <new>
#include <thread>
#include <utility>

struct GlobalBlock {
    std::unique_ptr<char[]> bytes;
    size_t size = 0;
};

HGLOBAL GlobalAlloc(UINT, size_t size) {
    std::unique_ptr<char[]> bytes(new (std::nothrow) char[size]());
    return bytes ? new (std::nothrow) GlobalBlock{std::move(bytes), size} : nullptr;
}

void* GlobalLock(HGLOBAL block) { return block ? block->bytes.get() : nullptr; }
BOOL GlobalUnlock(HGLOBAL) { return FALSE; } // FALSE means that the block is no longer locked
size_t GlobalSize(HGLOBAL block) { return block ? block->size : 0; }

HGLOBAL GlobalFree(HGLOBAL block) {
    delete block;
    return nullptr;
}

namespace {

constexpr UINT firstRegistered = 0xC000;
constexpr UINT lastRegistered = 0xFFFF;

using Entry = std::pair<UINT, std::unique_ptr<GlobalBlock>>;

HGLOBAL Find(const std::vector<Entry>& entries, UINT format) {
    auto found = std::find_if(entries.begin(), entries.end(), [&](auto& e) { return e.first == format; });
    return found == entries.end() ? nullptr : found->second.get();
}

struct State {
    std::mutex lock;
    std::vector<std::string> formatNames; // formatNames[i] is the name of the format firstRegistered + i
    std::vector<Entry> own;               // in the order in which they were set
    bool isForeign = false;               // true if the content comes from another program
    std::vector<UINT> foreignFormats;     // that the other program offered at OpenClipboard
    std::vector<Entry> foreignRead;       // read from the other program since OpenClipboard
    std::thread::id openedBy;
    bool changed = false;
    std::atomic<IClipboardDisplay*> display{nullptr};

    bool IsOpenHere() const { return openedBy == std::this_thread::get_id(); }
    std::vector<UINT> GetFormats() const { return isForeign ? foreignFormats : GetOwnFormats(); }
    std::vector<UINT> GetOwnFormats() const {
        std::vector<UINT> formats;
        for (auto& entry : own)
            formats.push_back(entry.first);
        return formats;
    }
};

State& GetState() {
    static State& state = *new State;
    return state;
}

} // namespace

BOOL OpenClipboard(const void*) {
    State& state = GetState();
    {
        std::lock_guard guard(state.lock);
        if (state.IsOpenHere()) return TRUE;
        if (state.openedBy != std::thread::id()) return FALSE;
        state.openedBy = std::this_thread::get_id(); // from now on, other threads can't open the clipboard
    }
    // The lock isn't held here: while the display waits for an answer, its thread may need the lock.
    IClipboardDisplay* display = state.display;
    const bool isForeign = display && display->IsForeign();
    auto formats = isForeign ? display->GetForeignFormats() : std::vector<UINT>();
    std::lock_guard guard(state.lock);
    state.isForeign = isForeign;
    state.foreignFormats = std::move(formats);
    return TRUE;
}

BOOL CloseClipboard() {
    State& state = GetState();
    bool changed;
    {
        std::lock_guard guard(state.lock);
        if (!state.IsOpenHere()) return FALSE;
        state.foreignRead.clear();
        changed = std::exchange(state.changed, false);
    }
    // Claim may have to wait until another thread has read the clipboard. Meanwhile, the display's thread may
    // need the lock, because other programs may be reading the clipboard, so the lock isn't held here.
    IClipboardDisplay* display = state.display;
    if (display && changed) display->Claim();
    // The clipboard stays open until now. Otherwise, another thread could open it before the claim, and would
    // still get another program's previous content.
    std::lock_guard guard(state.lock);
    state.openedBy = {};
    return TRUE;
}

BOOL EmptyClipboard() {
    State& state = GetState();
    std::lock_guard guard(state.lock);
    if (!state.IsOpenHere()) return FALSE;
    state.own.clear();
    state.isForeign = false;
    state.changed = true;
    return TRUE;
}

HGLOBAL SetClipboardData(UINT format, HGLOBAL block) {
    State& state = GetState();
    std::lock_guard guard(state.lock);
    if (!state.IsOpenHere() || !format || !block) return nullptr;
    // If the content is foreign, another program has replaced the blocks in `own`, so they are outdated.
    if (state.isForeign) state.own.clear();
    state.isForeign = false;
    std::erase_if(state.own, [&](auto& entry) { return entry.first == format; });
    state.own.emplace_back(format, block); // from now on, the block belongs to the clipboard
    state.changed = true;
    return block;
}

HGLOBAL GetClipboardData(UINT format) {
    State& state = GetState();
    {
        std::lock_guard guard(state.lock);
        if (!state.IsOpenHere()) return nullptr;
        if (!state.isForeign) return Find(state.own, format);
        if (HGLOBAL alreadyRead = Find(state.foreignRead, format)) return alreadyRead;
    }
    // Reads the content from the other program. The lock isn't held here: while the display waits for the
    // content, its thread may need the lock.
    std::string bytes;
    IClipboardDisplay* display = state.display;
    if (!display || !display->ReadForeign(format, bytes)) return nullptr;
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    if (!block) return nullptr;
    std::copy(bytes.begin(), bytes.end(), block->bytes.get());
    std::lock_guard guard(state.lock);
    state.foreignRead.emplace_back(format, block); // CloseClipboard frees it
    return block;
}

UINT EnumClipboardFormats(UINT previous) {
    State& state = GetState();
    std::lock_guard guard(state.lock);
    if (!state.IsOpenHere()) return 0;
    const auto formats = state.GetFormats();
    if (previous == 0) return formats.empty() ? 0 : formats.front();
    const auto found = std::find(formats.begin(), formats.end(), previous);
    return found == formats.end() || found + 1 == formats.end() ? 0 : found[1];
}

BOOL IsClipboardFormatAvailable(UINT format) {
    State& state = GetState();
    std::vector<UINT> formats;
    IClipboardDisplay* display = state.display;
    std::unique_lock guard(state.lock);
    if (state.IsOpenHere() || !display) {
        formats = state.GetFormats();
    } else {
        guard.unlock(); // while the display waits for an answer, its thread may need the lock
        formats = display->IsForeign() ? display->GetForeignFormats() : GetOwnClipboardFormats();
    }
    return std::find(formats.begin(), formats.end(), format) != formats.end();
}

UINT RegisterClipboardFormatA(const char* name) {
    constexpr size_t longestName = 255;
    if (!name || !*name || std::strlen(name) > longestName) return 0;
    State& state = GetState();
    std::lock_guard guard(state.lock);
    auto& names = state.formatNames;
    const auto found = std::find(names.begin(), names.end(), name);
    // A new name gets the next free number.
    const UINT format = firstRegistered + static_cast<UINT>(found - names.begin());
    if (format > lastRegistered) return 0;
    if (found == names.end()) names.emplace_back(name);
    return format;
}

int GetClipboardFormatNameA(UINT format, char* name, int size) {
    State& state = GetState();
    std::lock_guard guard(state.lock);
    if (!name || size <= 0 || format < firstRegistered ||
        format - firstRegistered >= state.formatNames.size())
        return 0;
    const std::string& text = state.formatNames[format - firstRegistered];
    const size_t length = std::min<size_t>(text.size(), size - 1); // leaves space for the final zero
    std::copy_n(text.data(), length, name);
    name[length] = 0;
    return static_cast<int>(length);
}

void ConnectClipboard(IClipboardDisplay* display) { GetState().display = display; }

std::vector<UINT> GetOwnClipboardFormats() {
    State& state = GetState();
    std::lock_guard guard(state.lock);
    return state.GetOwnFormats();
}

bool ReadOwnClipboard(UINT format, std::string& bytes) {
    State& state = GetState();
    std::lock_guard guard(state.lock);
    const HGLOBAL block = Find(state.own, format);
    if (!block) return false;
    bytes.assign(block->bytes.get(), block->size);
    return true;
}

void platform::WriteClipboardText(const std::string& text) {
    if (!OpenClipboard(nullptr)) return;
    if (EmptyClipboard())
        // The block also contains the text's final zero.
        if (HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, text.size() + 1)) {
            std::memcpy(GlobalLock(block), text.c_str(), text.size() + 1);
            GlobalUnlock(block);
            if (!SetClipboardData(CF_TEXT, block)) GlobalFree(block);
        }
    CloseClipboard();
}
