// Capture objects as skins find them: by interface, in a dynamic object; and how a model
// takes over the objects that are made for it.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/runtime/DynamicObject.h"

#include <memory>

namespace Ardel::DataModel {

// Holds what every object of the kind offers. The caller adds the rest, such as the
// writable interface, with CDynamicObject::Add.
template <class Kind>
std::unique_ptr<Runtime::CDynamicObject> CreateCaptureDynamicObject(TConstObjectOf<Kind>* object) {
    auto result = std::make_unique<Runtime::CDynamicObject>();
    result->Add<Core::IValueChangedEventProvider>(object, false);
    result->Add<TConstObjectOf<Kind>>(object, false);
    return result;
}

// A model that destroys with itself what it was given.
class IDestroyList {
public:
    virtual void AddOwnedObject(std::unique_ptr<Core::IDestroy> object) = 0;
    virtual ~IDestroyList() = default;
};

// Answers the object, which now belongs to the model.
template <class T>
T* Adopt(IDestroyList& model, std::unique_ptr<T> object) {
    T* const adopted = object.get();
    model.AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<T>>(std::move(object)));
    return adopted;
}

} // namespace Ardel::DataModel
