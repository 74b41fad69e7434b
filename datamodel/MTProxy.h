// Proxies for objects that belong to another thread. Changes travel as commands posted to
// the reader's thread, merged while they wait; writes run on the owner's thread while the
// writer waits.
//
// The source may go, as items of collections do, and another one take its place. Meanwhile the proxy
// keeps the last value and can't be written.
#pragma once

#include "datamodel/ObjectProxy.h"
#include "foundation/system/ThreadInvoker.h"

#include <mutex>
#include <optional>

namespace Ardel::DataModel {

// Without a reader's invoker every read publishes first.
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
        RunOnOwnerOrHere([&] {
            Connect(source);
            this->value_ = Core::TValueTraits<T>::Copy(source.GetValue());
            this->captured_ = sourceCaptured_.load();
            info_.CopyFrom(source.GetInfo());
        });
    }
    ~TConstObjectMTProxy() override {
        RunOnOwnerOrHere([this] { Leave(); });
    }

    // On the owner's thread: null when the source is about to go.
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
    // Kept until the proxy goes, and let go on the owner's thread.
    void SetFollower(std::shared_ptr<Core::ICommand> follower) { follower_ = std::move(follower); }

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
    // Whether the owner's thread took the call; it has run then.
    template <class F>
    bool RunOnOwner(F&& function) {
        Core::CFunctionCommand command(std::ref(function));
        return owner_.Send(&command, false);
    }

    // A thread that has ended takes no calls, and nothing runs there any more.
    template <class F>
    void RunOnOwnerOrHere(F&& function) {
        if (!RunOnOwner(function)) function();
    }

    void Leave() {
        follower_.reset();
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
        std::optional<Copy> news(Core::TValueTraits<T>::Copy(source_->GetValue()));
        {
            const std::lock_guard hold(pendingLock_);
            pending_.swap(news);
        }
        PostPublish();
    }

    void OnSourceInfoChanged() {
        auto news = std::make_unique<typename Kind::CInfo>(source_->GetInfo());
        {
            const std::lock_guard hold(pendingLock_);
            pendingInfo_.swap(news);
        }
        PostPublish();
    }

    // Read under the lock: of two threads that end up here the later one sees what holds.
    void OnSourceCaptureChanged() {
        {
            const std::lock_guard hold(pendingLock_);
            sourceCaptured_ = source_->IsCaptured();
        }
        PostPublish();
    }

    // One command is on its way at most. It takes its mark back before it looks at the
    // source's state, so a change that finds the mark set is always seen.
    void PostPublish() {
        if (!reader_ || posted_.exchange(true)) return;
        auto* const command = new Core::CFunctionCommand([this, state = this->state_] {
            if (!state->alive) return;
            posted_ = false;
            this->Publish(sourceCaptured_);
        });
        if (!reader_->Post(command, true)) posted_ = false;
    }

    bool TakeValue() override {
        std::optional<Copy> news;
        std::unique_ptr<typename Kind::CInfo> info;
        {
            const std::lock_guard hold(pendingLock_);
            pending_.swap(news);
            pendingInfo_.swap(info);
        }
        const auto state = this->state_;
        if (info) info_.CopyFrom(static_cast<const typename Kind::IInfo&>(*info));
        if (!state->alive || !news || !Value::Differs(*news, this->value_)) return false;
        this->value_ = std::move(*news);
        return true;
    }

    System::IThreadInvoker* const reader_;
    System::IThreadInvoker& owner_;
    TConstObjectOf<Kind>* source_ = nullptr; // set on the owner's thread only, as the next
    std::shared_ptr<Core::ICommand> follower_;
    typename Kind::CInfo info_;
    std::mutex pendingLock_;
    std::optional<Copy> pending_; // the source's newest value until it is published
    std::unique_ptr<typename Kind::CInfo> pendingInfo_;
    std::atomic<bool> sourceCaptured_ = false;
    std::atomic<bool> posted_ = false;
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
        : Base(source, reader, owner), writable_(&source) {}
    ~TObjectMTProxy() override {
        this->RunOnOwnerOrHere([this] {
            if (this->hasOwnGesture_ && writable_) writable_->EndCapture();
            this->Leave();
        });
    }

    void SetSource(TObjectOf<Kind>* source) {
        writable_ = source;
        Base::SetSource(source);
    }

    // The new value is read back at once. Numbers and texts notify at once too, as what the source has
    // made of them; functions and properties when the source's own change arrives.
    void SetValue(T value) override {
        Copy copy = Core::TValueTraits<T>::Copy(value);
        Copy old = std::exchange(this->value_, std::move(copy)); // value may be part of it
        bool isAway = false;
        this->RunOnOwner([&] {
            if (writable_) writable_->SetValue(value);
            isAway = !writable_; // also when the value was a count that has made it go
            if constexpr (Value::IsComparable)
                if (writable_) this->value_ = Core::TValueTraits<T>::Copy(writable_->GetValue());
        });
        if (isAway) {
            this->value_ = std::move(old);
            return;
        }
        if constexpr (Value::IsComparable)
            if (Value::Differs(old, this->value_)) this->valueChanged_.Notify();
    }
    void BeginCapture() override {
        this->SetCaptured(true, [this] { Forward(&Core::ICapture::BeginCapture); });
    }
    void EndCapture() override {
        this->SetCaptured(false, [this] { Forward(&Core::ICapture::EndCapture); });
    }

private:
    void Forward(void (Core::ICapture::*call)()) {
        this->RunOnOwner([&] {
            if (Core::ICapture* const source = writable_) (source->*call)();
        });
    }

    TObjectOf<Kind>* writable_; // null while the source is away; set on the owner's thread only
};

} // namespace Ardel::DataModel
