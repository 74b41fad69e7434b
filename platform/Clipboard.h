// The clipboard: blocks of bytes under numbered formats, with one content for the
// whole process. A display back end joins it to the clipboard of other programs.
#pragma once

#include "platform/Types.h"

#include <cstddef>
#include <string>
#include <vector>

using HGLOBAL = struct GlobalBlock*;

constexpr UINT GMEM_MOVEABLE = 2;
constexpr UINT GMEM_ZEROINIT = 0x40; // all blocks are
constexpr UINT CF_TEXT = 1;

// Memory blocks that can be handed to the clipboard. A locked block does not move.
PLATFORM_API HGLOBAL GlobalAlloc(UINT flags, size_t size);
PLATFORM_API void* GlobalLock(HGLOBAL block);
PLATFORM_API BOOL GlobalUnlock(HGLOBAL block);
PLATFORM_API size_t GlobalSize(HGLOBAL block);
PLATFORM_API HGLOBAL GlobalFree(HGLOBAL block); // null: it is gone

// The calls below fail while another thread has the clipboard open, and all but
// the registration and the question for one format need it open.
PLATFORM_API BOOL OpenClipboard(const void* ownerWindow);
PLATFORM_API BOOL CloseClipboard();
PLATFORM_API BOOL EmptyClipboard();
// Takes the block over and answers it, or answers null and leaves it to the caller.
PLATFORM_API HGLOBAL SetClipboardData(UINT format, HGLOBAL block);
// The block stays the clipboard's and lives until it is closed.
PLATFORM_API HGLOBAL GetClipboardData(UINT format);
PLATFORM_API UINT EnumClipboardFormats(UINT previous);
PLATFORM_API BOOL IsClipboardFormatAvailable(UINT format);
PLATFORM_API UINT RegisterClipboardFormatA(const char* name);
// Writes at most size characters with the end zero; answers the length, 0 for a
// format that has no name.
PLATFORM_API int GetClipboardFormatNameA(UINT format, char* name, int size);

namespace platform {
void WriteClipboardText(const std::string& text); // leaves the clipboard alone if another has it open
}

// What the display back end gives, to reach other programs. Called on the threads
// that use the clipboard, never with the clipboard's lock held.
class IClipboardDisplay {
public:
    // True while another program's content is the current one.
    virtual bool IsForeign() = 0;
    virtual std::vector<UINT> GetForeignFormats() = 0;
    virtual bool ReadForeign(UINT format, std::string& bytes) = 0;
    // This process's content has changed and becomes the current one.
    virtual void Claim() = 0;

protected:
    ~IClipboardDisplay() = default;
};
PLATFORM_API void ConnectClipboard(IClipboardDisplay* display); // null disconnects

// What the back end serves to other programs, from any thread.
PLATFORM_API std::vector<UINT> GetOwnClipboardFormats();
PLATFORM_API bool ReadOwnClipboard(UINT format, std::string& bytes);
