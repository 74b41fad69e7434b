// Makes capture objects available to skins, and lets skin models own objects.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/runtime/DynamicObject.h"

#include <memory>

namespace Ardel::DataModel {

// The result contains the interfaces that every capture object has. The caller adds others, for example the
// writable one, with CDynamicObject::Add.
template <class Kind>
std::unique_ptr<Runtime::CDynamicObject> CreateCaptureDynamicObject(TConstObjectOf<Kind>* object) {
    auto result = std::make_unique<Runtime::CDynamicObject>();
    result->Add<Core::IValueChangedEventProvider>(object, false);
    result->Add<TConstObjectOf<Kind>>(object, false);
    return result;
}

// Implemented by skin models, which destroy these objects when they are cleared or destroyed themselves.
class IObjectOwner {
public:
    virtual void AddOwnedObject(std::unique_ptr<Core::IDestroy> object) = 0;
    virtual ~IObjectOwner() = default;
};

template <class T>
T* Adopt(IObjectOwner& model, std::unique_ptr<T> object) {
    T* const adopted = object.get();
    model.AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<T>>(std::move(object)));
    return adopted;
}

} // namespace Ardel::DataModel
