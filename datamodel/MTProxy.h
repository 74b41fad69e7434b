// Proxies whose source belongs to another thread, the owner's. A posted command publishes changes on the
// proxy's own thread, the reader's. Writes run on the owner's thread, and the writer waits for them.
//
// The source may be destroyed, for example with its collection item, and be replaced by another one later.
// Meanwhile the proxy keeps the last value and ignores writes.
#pragma once

#include "datamodel/ObjectProxy.h"
#include "foundation/system/ThreadInvoker.h"

#include <mutex>
#include <optional>

namespace Ardel::DataModel {

// A read-only proxy. If `reader` is null, changes are published when the value or gesture state is read.
template <class Kind>
class TConstObjectMTProxy : public TObjectProxyBase<Kind> {
    using Base = TObjectProxyBase<Kind>;

public:
    using typename Base::Copy;
    using typename Base::T;
    using typename Base::Value;

    TConstObjectMTProxy(TConstObjectOf<Kind>& source, System::IThreadInvoker* reader,
                        System::IThreadInvoker& owner)
        : reader_(reader), owner_(owner) {
        RunOnOwnerOrHere([&] { // the source belongs to the owner's thread
            Connect(source);
            this->value_ = Core::TValueTraits<T>::Copy(source.GetValue());
            this->captured_ = sourceCaptured_.load();
            info_.CopyFrom(source.GetInfo());
        });
    }
    ~TConstObjectMTProxy() override {
        RunOnOwnerOrHere([this] { ReleaseSource(); });
    }

    // Called on the owner's thread, with null before the source is destroyed.
    void SetSource(TConstObjectOf<Kind>* source) {
        Disconnect();
        sourceCaptured_ = false;
        if (source) {
            Connect(*source);
            OnSourceInfoChanged();
            OnSourceValueChanged();
        }
        PostPublish();
    }
    // `updater` calls SetSource when the source is created or destroyed. The proxy keeps it alive, and
    // finally releases it on the owner's thread.
    void SetSourceUpdater(std::shared_ptr<Core::ICommand> updater) { sourceUpdater_ = std::move(updater); }

    const typename Kind::IInfo& GetInfo() const override { return info_; }

    T GetValue() const override {
        if (!reader_) const_cast<TConstObjectMTProxy*>(this)->UpdateValue();
        return Base::GetValue();
    }
    bool IsCaptured() const override {
        if (!reader_) const_cast<TConstObjectMTProxy*>(this)->Publish(sourceCaptured_);
        return Base::IsCaptured();
    }

protected:
    // Waits until the function has run. Returns false if it can't, because the owner's window has been
    // destroyed. If the owner is a CMessageLoop, it must not have been stopped.
    template <class F>
    bool RunOnOwner(F&& function) {
        Core::CFunctionCommand command(std::ref(function));
        return owner_.Send(&command, false);
    }

    // Without its window, the owner's thread no longer uses the source. This thread may then use it.
    template <class F>
    void RunOnOwnerOrHere(F&& function) {
        if (!RunOnOwner(function)) function();
    }

    void ReleaseSource() {
        sourceUpdater_.reset();
        Disconnect();
    }

private:
    void Connect(TConstObjectOf<Kind>& source) {
        source_ = &source;
        source.GetInfo().GetInfoChangedEvent().AddListener(sourceInfoChanged_);
        source.GetBeginCaptureEvent().AddListener(sourceCaptureChanged_);
        source.GetEndCaptureEvent().AddListener(sourceCaptureChanged_);
        source.GetValueChangedEvent().AddListener(sourceValueChanged_);
        sourceCaptured_ = source.IsCaptured();
    }

    void Disconnect() {
        TConstObjectOf<Kind>* const source = std::exchange(source_, nullptr);
        if (!source) return;
        source->GetInfo().GetInfoChangedEvent().RemoveListener(&sourceInfoChanged_);
        source->GetBeginCaptureEvent().RemoveListener(&sourceCaptureChanged_);
        source->GetEndCaptureEvent().RemoveListener(&sourceCaptureChanged_);
        source->GetValueChangedEvent().RemoveListener(&sourceValueChanged_);
    }

    void OnSourceValueChanged() {
        std::optional<Copy> newest(Core::TValueTraits<T>::Copy(source_->GetValue()));
        {
            const std::lock_guard hold(pendingLock_);
            pendingValue_.swap(newest);
        }
        PostPublish();
    }

    void OnSourceInfoChanged() {
        auto newest = std::make_unique<typename Kind::CInfo>(source_->GetInfo());
        {
            const std::lock_guard hold(pendingLock_);
            pendingInfo_.swap(newest);
        }
        PostPublish();
    }

    // IsCaptured is read under the lock, so that a concurrent call cannot store an older state afterwards.
    void OnSourceCaptureChanged() {
        {
            const std::lock_guard hold(pendingLock_);
            sourceCaptured_ = source_->IsCaptured();
        }
        PostPublish();
    }

    // At most one command is queued. It clears isPublishQueued_ before it reads the source's state, so it
    // also publishes changes that were not posted because the flag was still set.
    void PostPublish() {
        if (!reader_ || isPublishQueued_.exchange(true)) return;
        auto* const command = new Core::CFunctionCommand([this, state = this->state_] {
            if (!state->alive) return;
            isPublishQueued_ = false;
            this->Publish(sourceCaptured_);
        });
        if (!reader_->Post(command, true)) isPublishQueued_ = false;
    }

    // Returns whether the value has changed. Also updates the description, which notifies its own listeners.
    bool FetchValue() override {
        std::optional<Copy> newValue;
        std::unique_ptr<typename Kind::CInfo> newInfo;
        {
            const std::lock_guard hold(pendingLock_);
            pendingValue_.swap(newValue);
            pendingInfo_.swap(newInfo);
        }
        const auto state = this->state_; // still exists if a listener destroys the proxy
        if (newInfo) info_.CopyFrom(static_cast<const typename Kind::IInfo&>(*newInfo));
        if (!state->alive) return false; // a listener of the description has destroyed the proxy
        const bool isChange = newValue && Value::Differs(*newValue, this->value_);
        if (isChange) this->value_ = std::move(*newValue);
        return isChange;
    }

    System::IThreadInvoker* const reader_;
    System::IThreadInvoker& owner_;
    TConstObjectOf<Kind>* source_ = nullptr; // used on the owner's thread only
    std::shared_ptr<Core::ICommand> sourceUpdater_;
    typename Kind::CInfo info_;
    std::mutex pendingLock_;
    std::optional<Copy> pendingValue_; // the source's newest value until it is published
    std::unique_ptr<typename Kind::CInfo> pendingInfo_;
    std::atomic<bool> sourceCaptured_ = false;
    std::atomic<bool> isPublishQueued_ = false;
    Core::TCommand<TConstObjectMTProxy> sourceInfoChanged_{this, &TConstObjectMTProxy::OnSourceInfoChanged};
    Core::TCommand<TConstObjectMTProxy> sourceValueChanged_{this, &TConstObjectMTProxy::OnSourceValueChanged};
    Core::TCommand<TConstObjectMTProxy> sourceCaptureChanged_{this,
                                                              &TConstObjectMTProxy::OnSourceCaptureChanged};
};

template <class Kind>
class TObjectMTProxy : public TConstObjectMTProxy<Kind>, public virtual TProxyOf<Kind> {
    using Base = TConstObjectMTProxy<Kind>;

public:
    using typename Base::Copy;
    using typename Base::T;
    using typename Base::Value;

    TObjectMTProxy(TObjectOf<Kind>& source, System::IThreadInvoker* reader, System::IThreadInvoker& owner)
        : Base(source, reader, owner), writableSource_(&source) {}
    ~TObjectMTProxy() override {
        this->RunOnOwnerOrHere([this] {
            if (this->hasOwnGesture_ && writableSource_) writableSource_->EndCapture();
            this->ReleaseSource();
        });
    }

    void SetSource(TObjectOf<Kind>* source) {
        writableSource_ = source;
        Base::SetSource(source);
    }

    // Numbers and texts are read back from the source, which may have adjusted them, and listeners are
    // notified immediately. For functions and properties they are notified when the source's change arrives.
    void SetValue(T value) override {
        Copy newValue = Core::TValueTraits<T>::Copy(value);
        constexpr bool isNumberOrText = Value::IsComparable;
        bool isSourceMissing = false;
        this->RunOnOwner([&] {
            if (writableSource_) writableSource_->SetValue(value);
            // The write itself may have destroyed the source, for example by removing its collection item.
            isSourceMissing = !writableSource_;
            if (isNumberOrText && !isSourceMissing)
                newValue = Core::TValueTraits<T>::Copy(writableSource_->GetValue());
        });
        if (isSourceMissing) return;
        const Copy oldValue = std::exchange(this->value_, std::move(newValue));
        if (isNumberOrText && Value::Differs(oldValue, this->value_)) this->valueChanged_.Notify();
    }
    void BeginCapture() override {
        this->SetCaptured(true, [this] { CallSource(&Core::ICapture::BeginCapture); });
    }
    void EndCapture() override {
        this->SetCaptured(false, [this] { CallSource(&Core::ICapture::EndCapture); });
    }

private:
    void CallSource(void (Core::ICapture::*call)()) {
        this->RunOnOwner([&] {
            if (Core::ICapture* const source = writableSource_) (source->*call)();
        });
    }

    TObjectOf<Kind>* writableSource_; // null while there is no source; used on the owner's thread only
};

} // namespace Ardel::DataModel
