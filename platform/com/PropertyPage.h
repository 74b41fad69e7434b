// Interfaces by which a component lists its property pages, and the host shows them.
#pragma once

#include "platform/com/Unknown.h"

using HWND = struct WindowHandle*;
struct MSG;

// A list of class identifiers. The caller frees it with CoTaskMemFree.
struct CAUUID {
    ULONG cElems;
    GUID* pElems;
};

struct ISpecifyPropertyPages : IUnknown {
    static constexpr GUID iid = ToGuid("B196B28B-BAB4-101A-B69C-00AA00341D07");
    virtual HRESULT GetPages(CAUUID* pages) = 0;
};

// The caller frees the texts with CoTaskMemFree.
struct PROPPAGEINFO {
    ULONG cb;
    WCHAR* pszTitle;
    SIZE size;
    WCHAR* pszDocString;
    WCHAR* pszHelpFile;
    DWORD dwHelpContext;
};

constexpr DWORD PROPPAGESTATUS_DIRTY = 1;
constexpr DWORD PROPPAGESTATUS_CLEAN = 4;

struct IPropertyPageSite : IUnknown {
    static constexpr GUID iid = ToGuid("B196B28C-BAB4-101A-B69C-00AA00341D07");
    virtual HRESULT OnStatusChange(DWORD flags) = 0;
    virtual HRESULT GetLocaleID(DWORD* locale) = 0;
    virtual HRESULT GetPageContainer(IUnknown** container) = 0;
    virtual HRESULT TranslateAccelerator(MSG* message) = 0;
};

// Use all pages, and the windows around them, on a single thread that runs a GetMessage loop. If the
// program's main thread has another event loop, for example GTK's, start a separate thread for the pages.
// Otherwise, an open menu would stop the program's event loop, and text that was copied in one of its GTK
// windows couldn't be pasted into an editor.
struct IPropertyPage : IUnknown {
    static constexpr GUID iid = ToGuid("B196B28D-BAB4-101A-B69C-00AA00341D07");
    virtual HRESULT SetPageSite(IPropertyPageSite* site) = 0;
    virtual HRESULT Activate(HWND parent, const RECT* place, BOOL modal) = 0;
    virtual HRESULT Deactivate() = 0;
    virtual HRESULT GetPageInfo(PROPPAGEINFO* info) = 0;
    virtual HRESULT SetObjects(ULONG count, IUnknown** objects) = 0;
    virtual HRESULT Show(UINT command) = 0;
    virtual HRESULT Move(const RECT* place) = 0;
    virtual HRESULT IsPageDirty() = 0;
    virtual HRESULT Apply() = 0;
    virtual HRESULT Help(const WCHAR* folder) = 0;
    virtual HRESULT TranslateAccelerator(MSG* message) = 0;
};
