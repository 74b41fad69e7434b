// References of a file to objects by name. They are made good when the whole file is read, so
// that a file may name what it declares further down.
#pragma once

#include "SkinEngine/model/SkinModel.h"

#include <functional>

namespace Ardel::AppEngine {

// Looks the object up and hands it to the target. When the object leaves later, the target is
// called once more, with null, unless the target's own model has been disconnected before.
template <class I>
class TConnectCommand final : public Core::TIReturnCommand<bool> {
public:
    using CConnect = std::function<void(I* object)>;

    TConnectCommand(ISkinDynamicObjectsDictionary& objects, ISkinModel& targetModel, const char* id,
                    CConnect connect)
        : objects_(objects), targetModel_(targetModel), id_(id), connect_(std::move(connect)) {}

    bool Execute() override {
        I* const object = objects_.GetObject<I>(id_.GetString());
        if (!object) return false;
        connect_(object);
        auto release =
            std::make_shared<Core::CFunctionCommand>([connect = std::move(connect_)] { connect(nullptr); });
        objects_.AddLeaveCommand(id_.GetString(), release);
        targetModel_.AddConnection(std::move(release));
        return true;
    }

private:
    ISkinDynamicObjectsDictionary& objects_;
    ISkinModel& targetModel_;
    const Core::CCharString id_;
    CConnect connect_;
};

} // namespace Ardel::AppEngine
