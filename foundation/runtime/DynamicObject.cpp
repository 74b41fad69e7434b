#include "foundation/runtime/DynamicObject.h"

namespace Ardel::Runtime {

bool CDynamicObject::AddObject(std::unique_ptr<Core::IVoid> holder, const char* interfaceId) {
    return objects_.emplace(interfaceId, std::move(holder)).second;
}

const void* CDynamicObject::QueryInterface(const char* interfaceId) const {
    const auto object = objects_.find(interfaceId);
    return object == objects_.end() ? nullptr : object->second->GetVoid();
}

void* CDynamicObject::QueryInterface(const char* interfaceId) {
    return const_cast<void*>(std::as_const(*this).QueryInterface(interfaceId));
}

} // namespace Ardel::Runtime
