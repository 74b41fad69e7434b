// References from an application's actions and widgets to objects of a skin's model, by identifier.
#pragma once

#include "SkinEngine/model/AppModelConnect.h"
#include "SkinEngine/model/ObjectsDictionary.h"
#include "datamodel/CaptureObject.h"
#include "foundation/core/MessageLog.h"

#include <functional>
#include <string>

namespace Ardel::AppEngine {

class IModelReference {
public:
    // Logs an error if the object doesn't exist or has the wrong type. `log` may be null. If the reference
    // has no identifier, nothing happens.
    virtual void Connect(IAppModelConnect& model, Core::IMessageLog* log) = 0;
    virtual void Listen() = 0; // from now on, the reference calls its function when the object changes
    virtual void Disconnect() = 0;
    virtual ~IModelReference() = default;
};

// Can be used like a pointer to the object, which is null while the reference isn't connected.
template <class I>
class TModelReference : public virtual IModelReference {
public:
    explicit TModelReference(const char* id, std::function<void()> onChange = {})
        : id_(id ? id : ""), onChange_(std::move(onChange)) {}
    TModelReference(const TModelReference&) = delete;
    TModelReference& operator=(const TModelReference&) = delete;

    const char* GetId() const { return id_.c_str(); }
    I* Get() const { return object_; }
    I* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

    template <class T>
    void Set(const T& value) const {
        if (object_) object_->SetValue(value);
    }
    // Changes the value like a complete edit by the user. If a listener disconnects the reference, the edit
    // ends immediately.
    template <class T>
    void Edit(const T& value) {
        if (!object_) return;
        captured_ = object_;
        object_->BeginCapture();
        if (object_) object_->SetValue(value);
        EndEdit();
    }

    void Connect(IAppModelConnect& model, Core::IMessageLog* log) override {
        if (id_.empty()) return;
        Runtime::IDynamicObject* const object = model.GetModelObject(id_.c_str());
        object_ = object ? Runtime::Query<I>(*object) : nullptr;
        if (object_ || !log) return;
        const char* const reason = object ? ": this object is of the wrong type." : ObjectIsMissing;
        log->Log(Core::MessageError, (id_ + reason).c_str(), 0);
    }
    void Listen() override {
        if (object_ && onChange_) object_->GetValueChangedEvent().AddListener(listener_);
    }
    void Disconnect() override {
        if (object_ && onChange_) object_->GetValueChangedEvent().RemoveListener(&listener_);
        object_ = nullptr;
        EndEdit();
    }

private:
    void EndEdit() {
        if (Core::ICapture* const captured = std::exchange(captured_, nullptr)) captured->EndCapture();
    }

    const std::string id_;
    const std::function<void()> onChange_;
    Core::CFunctionCommand listener_{[this] { onChange_(); }};
    I* object_ = nullptr;
    Core::ICapture* captured_ = nullptr; // null except during Edit
};

} // namespace Ardel::AppEngine
