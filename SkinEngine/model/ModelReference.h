// The objects of a skin's model that an action or a widget of the application works on, each named by
// an attribute of it.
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
    // An object that is named and not there is reported.
    virtual void Connect(IAppModelConnect& model, Core::IMessageLog* log) = 0;
    virtual void Listen() = 0; // the object's changes run the reference's function from now on
    virtual void Disconnect() = 0;
    virtual ~IModelReference() = default;
};

// Behaves as a pointer to the object; null while there is none.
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

    // Nothing happens where there is no object. An edit is a gesture of its own, in which whoever hears
    // of it may disconnect the reference.
    template <class T>
    void Set(const T& value) const {
        if (object_) object_->SetValue(value);
    }
    template <class T>
    void Edit(const T& value) const {
        if (object_) object_->BeginCapture();
        if (object_) object_->SetValue(value);
        if (object_) object_->EndCapture();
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
    }

private:
    const std::string id_;
    const std::function<void()> onChange_;
    Core::CFunctionCommand listener_{[this] { onChange_(); }};
    I* object_ = nullptr;
};

} // namespace Ardel::AppEngine
