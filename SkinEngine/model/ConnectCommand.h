// Connects the elements of a file to the objects that they refer to. This is done at the end of the file, so
// that elements may refer to objects that are declared further down.
#pragma once

#include "SkinEngine/model/SkinModel.h"

#include <functional>

namespace Ardel::AppEngine {

// Finds the object and passes it to `connect`. Until `targetModel` is disconnected, also calls `connect` with
// null if the object is removed, and with the new object if another one gets the same name.
template <class I>
class TConnectCommand final : public Core::TIReturnCommand<bool> {
public:
    using CConnect = std::function<void(I* object)>;

    TConnectCommand(ISkinDynamicObjectsDictionary& objects, ISkinModel& targetModel, const char* id,
                    CConnect connect)
        : objects_(objects), targetModel_(targetModel), id_(id), connect_(std::move(connect)) {}

    bool Execute() override {
        I* const object = objects_.GetObject<I>(id_.GetString());
        if (object) connect_(object);
        KeepConnected();
        return object || objects_.IsExpectedLater(id_.GetString());
    }

private:
    void KeepConnected() {
        auto listener =
            std::make_shared<Core::CFunctionCommand>([&objects = objects_, id = id_, connect = connect_] {
                connect(objects.Find<I>(id.GetString())); // null if the object was removed
            });
        objects_.AddNameListener(id_.GetString(), listener);
        targetModel_.KeepUntilDisconnected(std::move(listener));
    }

    ISkinDynamicObjectsDictionary& objects_;
    ISkinModel& targetModel_;
    const Core::CCharString id_;
    CConnect connect_;
};

} // namespace Ardel::AppEngine
