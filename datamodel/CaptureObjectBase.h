// Base classes of capture objects that are used by one thread only.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/core/ChainStep.h"

namespace Ardel::DataModel {

// Stores the description, the events and the gesture state. The code that creates an object sets its
// description through the non-const GetInfo, which the interfaces don't offer.
template <class Kind>
class TCaptureObjectBase : public virtual TConstObjectOf<Kind> {
public:
    const typename Kind::IInfo& GetInfo() const override { return info_; }
    typename Kind::CInfo& GetInfo() { return info_; }

    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    Core::IEventProvider& GetBeginCaptureEvent() override { return beginCapture_; }
    Core::IEventProvider& GetEndCaptureEvent() override { return endCapture_; }
    bool IsCaptured() const override { return captured_; }

protected:
    void SetCaptured(bool captured) {
        if (captured == captured_) return;
        captured_ = captured;
        (captured ? beginCapture_ : endCapture_).Notify();
    }

    typename Kind::CInfo info_;
    Core::CChainEvent valueChanged_;
    Core::CChainEvent beginCapture_;
    Core::CChainEvent endCapture_;
    bool captured_ = false;
};

// A wrapper takes its value from other objects. Its owner calls Disconnect before these are destroyed.
template <class T, class IInfo>
class TIConstCaptureObjectWrapper : public virtual TIConstCaptureObject<T, IInfo>,
                                    public virtual Core::IDisconnect {};

template <class T, class IInfo>
class TICaptureObjectWrapper : public virtual TIConstCaptureObjectWrapper<T, IInfo>,
                               public virtual TICaptureObject<T, IInfo> {};

template <class Kind>
using TConstWrapperOf = TIConstCaptureObjectWrapper<typename Kind::T, typename Kind::IInfo>;
template <class Kind>
using TWrapperOf = TICaptureObjectWrapper<typename Kind::T, typename Kind::IInfo>;

} // namespace Ardel::DataModel
