// Objects of one model in another. There they are known by the name of their model, a dot and
// their own identifier; a model without a name adds none.
#pragma once

#include "SkinEngine/model/SkinModel.h"
#include "foundation/runtime/NamedObjectsFactory.h"

namespace Ardel::AppEngine {

// Both take the exposed objects of the source; with a set of used names, only those in it.
// False when a name is taken; the other objects are there all the same. The source and the used
// names must outlive their use, not so the objects: what leaves, as items of collections do, is let go
// and found again.
//
// For models of one thread:
bool ImportExposedObjects(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames);
// For a source that lives on another thread:
bool CreateMTProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* usedNames);

// Takes back what was imported.
void RemoveModelObjects(ISkinModel& target, ISkinModel& source);

// Serves the strings of a model to code on another thread; nothing else is handed out.
class CAppNamedObjectsMTProxyFactory : public virtual Runtime::INamedObjectsFactory {
public:
    // The invoker is that of the user's thread, if it has one.
    CAppNamedObjectsMTProxyFactory(ISkinModel& model, System::IThreadInvoker* userInvoker)
        : model_(model), userInvoker_(userInvoker) {}

    void* CreateObject(const char* name, const char* interfaceId) override;

private:
    template <class Proxy, class I>
    I* CreateString(const char* name);

    ISkinModel& model_;
    System::IThreadInvoker* userInvoker_;
};

} // namespace Ardel::AppEngine
