// Makes objects of one model, the source, available in another, the target. There the object "gain" of the
// model "shared" is named "shared.gain". If the source has no name, its objects keep their own.
#pragma once

#include "SkinEngine/model/SkinModel.h"
#include "foundation/runtime/NamedObjectsFactory.h"

namespace Ardel::AppEngine {

// The next two functions make the exposed objects of the source available in the target. If `usedNames` isn't
// null, objects whose names it doesn't contain are left out. If a name is already taken in the target, the
// functions return false, but still add the other objects. `source` and `usedNames` must exist until the
// target is disconnected. Until then, the source may still add and remove objects.

// To be used if both models belong to the same thread.
bool ImportExposedObjects(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames);
// To be used if the source belongs to another thread.
bool CreateMTProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames);

// Removes objects that were added by ImportExposedObjects.
void RemoveModelObjects(ISkinModel& target, ISkinModel& source);

// Creates proxies through which another thread can use the strings of a model, but no other objects.
class CAppNamedObjectsMTProxyFactory : public virtual Runtime::INamedObjectsFactory {
public:
    // `reader` belongs to the thread that will use the proxies. May be null, see TConstObjectMTProxy.
    CAppNamedObjectsMTProxyFactory(ISkinModel& model, System::IThreadInvoker* reader)
        : model_(model), reader_(reader) {}

    void* CreateObject(const char* name, const char* interfaceId) override;

private:
    template <class Proxy, class I>
    I* CreateString(const char* name);

    ISkinModel& model_;
    System::IThreadInvoker* reader_;
};

} // namespace Ardel::AppEngine
