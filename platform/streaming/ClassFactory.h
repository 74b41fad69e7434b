// The classes that a module offers, and the two functions through which hosts reach them.
#pragma once

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/Registration.h"

#include <span>

struct CFactoryTemplate {
    const WCHAR* name;
    const GUID* classId;
    // Answers a new object with its first reference, or null; may report a failure as
    // well, which ends the object.
    CUnknown* (*create)(IUnknown* outer, HRESULT* result);
    const AMOVIESETUP_FILTER* setup; // null for a class that is no filter
};

// Defined by each module that offers classes; a program that defines none has none.
// Asked for at each use, so that it may be built from other static objects.
std::span<const CFactoryTemplate> GetFactoryTemplates();

extern "C" {
__attribute__((visibility("default"))) HRESULT DllGetClassObject(const GUID& classId, const GUID& wanted,
                                                                 void** object);
__attribute__((visibility("default"))) HRESULT DllCanUnloadNow();
}
