// The classes that a module offers. Hosts call DllGetClassObject to create their objects, and DllCanUnloadNow
// before they unload the module.
#pragma once

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Registration.h"

#include <span>

struct CFactoryTemplate {
    const WCHAR* name;
    const GUID* classId;
    // Returns a new object with one reference, or null. If it sets `result` to a failure, the object is
    // released.
    CUnknown* (*create)(IUnknown* outer, HRESULT* result);
    const AMOVIESETUP_FILTER* setup; // null if the class isn't a filter
};

// Each module that offers classes must define this function. Without a definition, there are no classes. It
// is called whenever the list is needed, but not during static initialisation, so it may use static objects.
std::span<const CFactoryTemplate> GetFactoryTemplates();

extern "C" {
__attribute__((visibility("default"))) HRESULT DllGetClassObject(const GUID& classId, const GUID& wanted,
                                                                 void** object);
__attribute__((visibility("default"))) HRESULT DllCanUnloadNow();
}
