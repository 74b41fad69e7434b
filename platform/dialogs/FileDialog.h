// The dialogs that ask for a file or a folder. Paths are native.
#pragma once

#include "platform/window/Messages.h"

constexpr DWORD OFN_HIDEREADONLY = 0x0004;  // there is nothing to hide
constexpr DWORD OFN_FILEMUSTEXIST = 0x1000; // a save dialog ignores it

struct OPENFILENAMEA {
    DWORD lStructSize;
    HWND hwndOwner;
    HINSTANCE hInstance;
    const char* lpstrFilter; // pairs of description and patterns ("*.a;*.b"), each with its end zero; one
                             // more ends them
    char* lpstrCustomFilter;
    DWORD nMaxCustFilter;
    DWORD nFilterIndex; // from 1
    char* lpstrFile;    // preset with a file, or with a folder and "\."; then the chosen path
    DWORD nMaxFile;
    char* lpstrFileTitle; // the chosen name without its folder
    DWORD nMaxFileTitle;
    const char* lpstrInitialDir;
    const char* lpstrTitle;
    DWORD Flags;
    WORD nFileOffset;
    WORD nFileExtension;
    const char* lpstrDefExt;
    LPARAM lCustData;
    void* lpfnHook;
    const char* lpTemplateName;
};

constexpr DWORD CDERR_STRUCTSIZE = 0x0001;
constexpr DWORD FNERR_BUFFERTOOSMALL = 0x3003;

PLATFORM_API BOOL GetOpenFileNameA(OPENFILENAMEA* request);
PLATFORM_API BOOL GetSaveFileNameA(OPENFILENAMEA* request);
// Why the last of them failed on this thread; 0 when it was cancelled.
PLATFORM_API DWORD CommDlgExtendedError();

// ---- folders

constexpr size_t MAX_PATH = 4096; // bytes, with the zero at the end

struct ITEMIDLIST; // a chosen folder; freed with CoTaskMemFree

using BFFCALLBACK = int (*)(HWND dialog, UINT message, LPARAM lParam, LPARAM data);
constexpr UINT BFFM_INITIALIZED = 1;
constexpr UINT BFFM_SETSELECTIONA = 0x466; // wParam TRUE: lParam is a path
constexpr UINT BIF_RETURNONLYFSDIRS = 0x01;
constexpr UINT BIF_NEWDIALOGSTYLE = 0x40;

struct BROWSEINFOA {
    HWND hwndOwner;
    const ITEMIDLIST* pidlRoot;
    char* pszDisplayName; // MAX_PATH bytes: the folder's name
    const char* lpszTitle;
    UINT ulFlags;
    BFFCALLBACK lpfn;
    LPARAM lParam;
    int iImage;
};

PLATFORM_API ITEMIDLIST* SHBrowseForFolderA(BROWSEINFOA* request); // null: cancelled
// The path must have room for MAX_PATH bytes; FALSE when it doesn't fit.
PLATFORM_API BOOL SHGetPathFromIDListA(const ITEMIDLIST* folder, char* path);
