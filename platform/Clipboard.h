// The clipboard: blocks of bytes, one for each format. The display's back end exchanges them with other
// programs.
#pragma once

#include "platform/Types.h"

#include <cstddef>
#include <string>
#include <vector>

using HGLOBAL = struct GlobalBlock*;

constexpr UINT GMEM_MOVEABLE = 2;
constexpr UINT GMEM_ZEROINIT = 0x40; // has no effect: all blocks are filled with zeros
constexpr UINT CF_TEXT = 1;

// Memory blocks for SetClipboardData.
PLATFORM_API HGLOBAL GlobalAlloc(UINT flags, size_t size);
PLATFORM_API void* GlobalLock(HGLOBAL block);
PLATFORM_API BOOL GlobalUnlock(HGLOBAL block);
PLATFORM_API size_t GlobalSize(HGLOBAL block);
PLATFORM_API HGLOBAL GlobalFree(HGLOBAL block); // returns null, which means success

// OpenClipboard fails while another thread has the clipboard open. The calls up to EnumClipboardFormats
// fail unless this thread has opened it.
PLATFORM_API BOOL OpenClipboard(const void* ownerWindow);
PLATFORM_API BOOL CloseClipboard();
PLATFORM_API BOOL EmptyClipboard();
// Returns the block, which now belongs to the clipboard, or null: then the caller must still free it.
PLATFORM_API HGLOBAL SetClipboardData(UINT format, HGLOBAL block);
// The block belongs to the clipboard. Don't use it after the clipboard has been changed or closed.
PLATFORM_API HGLOBAL GetClipboardData(UINT format);
PLATFORM_API UINT EnumClipboardFormats(UINT previous);
PLATFORM_API BOOL IsClipboardFormatAvailable(UINT format);
PLATFORM_API UINT RegisterClipboardFormatA(const char* name);
// Writes at most `size` characters, including the terminating zero. Returns the length without it, or 0 if
// the format has no name.
PLATFORM_API int GetClipboardFormatNameA(UINT format, char* name, int size);

namespace platform {
void WriteClipboardText(const std::string& text); // does nothing while another thread has the clipboard open
}

// Implemented by the display's back end, to give access to the content of other programs. It is called on
// the threads that use the clipboard, but not while they hold the clipboard's lock.
class IClipboardDisplay {
public:
    // True if the current content comes from another program.
    virtual bool IsForeign() = 0;
    virtual std::vector<UINT> GetForeignFormats() = 0;
    virtual bool ReadForeign(UINT format, std::string& bytes) = 0;
    // Called after this process has changed the clipboard, so that other programs get the new content.
    virtual void Claim() = 0;

protected:
    ~IClipboardDisplay() = default;
};
PLATFORM_API void ConnectClipboard(IClipboardDisplay* display); // null disconnects

// Called by the display's back end, on any thread, when another program reads this process's content.
PLATFORM_API std::vector<UINT> GetOwnClipboardFormats();
PLATFORM_API bool ReadOwnClipboard(UINT format, std::string& bytes);
