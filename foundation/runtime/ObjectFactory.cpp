#include "foundation/runtime/ObjectFactory.h"

#include <string>
#include <unordered_map>

namespace Ardel::Runtime {

namespace {

class CObjectsFactory final : public IObjectFactory {
public:
    // Created by the first registration, since source files are initialised in an unspecified order.
    static CObjectsFactory& GetInstance() {
        static CObjectsFactory instance;
        return instance;
    }

    void* CreateObject(const char* classId) const override { return CreateObject(classId, classId); }
    void* CreateObject(const char* classId, const char* interfaceId) const override {
        const auto factory = factories_.find(GetKey(classId, interfaceId));
        return factory == factories_.end() ? nullptr : factory->second->CreateObject(classId, interfaceId);
    }
    bool IsRegistered(const char* classId, const char* interfaceId) const {
        return factories_.count(GetKey(classId, interfaceId)) > 0;
    }
    bool Register(const char* classId, const char* interfaceId, const IObjectFactory* factory) {
        return factories_.emplace(GetKey(classId, interfaceId), factory).second;
    }

private:
    static std::string GetKey(const char* classId, const char* interfaceId) {
        return std::string(classId ? classId : "") + '-' + (interfaceId ? interfaceId : "");
    }

    std::unordered_map<std::string, const IObjectFactory*> factories_; // not owned
};

} // namespace

bool IsRegistered(const char* classId, const char* interfaceId) {
    return CObjectsFactory::GetInstance().IsRegistered(classId, interfaceId);
}
void* CreateObject(const char* classId, const char* interfaceId) {
    return CObjectsFactory::GetInstance().CreateObject(classId, interfaceId);
}
bool RegisterFactory(const char* classId, const char* interfaceId, const IObjectFactory* factory) {
    return CObjectsFactory::GetInstance().Register(classId, interfaceId, factory);
}

} // namespace Ardel::Runtime
