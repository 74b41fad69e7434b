// How the classes of a module and its filters are entered into the registry.
#pragma once

#include "platform/Types.h"

struct AMOVIESETUP_MEDIATYPE {
    const GUID* clsMajorType;
    const GUID* clsMinorType;
};

struct AMOVIESETUP_PIN {
    const WCHAR* strName;
    BOOL bRendered;
    BOOL bOutput;
    BOOL bZero;
    BOOL bMany;
    const GUID* clsConnectsToFilter;
    const WCHAR* strConnectsToPin;
    UINT nMediaTypes;
    const AMOVIESETUP_MEDIATYPE* lpMediaType;
};

struct AMOVIESETUP_FILTER {
    const GUID* clsID;
    const WCHAR* strName;
    DWORD dwMerit;
    UINT nPins;
    const AMOVIESETUP_PIN* lpPin;
};

// Enters or removes one filter in the list through which hosts find filters. Removing
// what is not there succeeds.
HRESULT RegisterFilter(const AMOVIESETUP_FILTER& setup);
HRESULT UnregisterFilter(const GUID& classId);

// Enters or removes every class of the module's table, and the filters among them.
HRESULT AMovieDllRegisterServer2(BOOL add);
