// References of a file to objects by name. They are made good when the whole file is read, so
// that a file may name what it declares further down.
#pragma once

#include "SkinEngine/model/SkinModel.h"

#include <functional>

namespace Ardel::AppEngine {

// Looks the object up and hands it to the target. When it leaves later, the target gets null, and when
// another one comes under that name, that one: until the target's own model is disconnected.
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
        auto follower = std::make_shared<Core::CFunctionCommand>(
            [&objects = objects_, id = id_, connect = std::move(connect_)] {
                connect(objects.GetObject<I>(id.GetString(), false));
            });
        objects_.AddFollower(id_.GetString(), follower);
        targetModel_.AddConnection(std::move(follower));
        return object != nullptr;
    }

private:
    ISkinDynamicObjectsDictionary& objects_;
    ISkinModel& targetModel_;
    const Core::CCharString id_;
    CConnect connect_;
};

} // namespace Ardel::AppEngine
