// Adds a module's classes to the registry, where hosts look for them.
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

// Hosts look for filters in a list in the registry. Removing a filter that isn't in the list succeeds, too.
HRESULT RegisterFilter(const AMOVIESETUP_FILTER& setup);
HRESULT UnregisterFilter(const GUID& classId);

// Adds or removes all classes from GetFactoryTemplates, and their entries in the list of filters.
HRESULT AMovieDllRegisterServer2(BOOL add);
