// Proxies for objects that belong to another thread. Changes travel as commands posted to
// the reader's thread, merged while they wait; writes run on the owner's thread while the
// writer waits.
#pragma once

#include "datamodel/ObjectProxy.h"
#include "foundation/system/ThreadInvoker.h"

#include <mutex>
#include <optional>

namespace Ardel::DataModel {

// Without a reader's invoker every read publishes first.
template <class Kind>
class TConstObjectMTProxy : public TObjectProxyBase<Kind, TConstObjectOf<Kind>> {
    using Base = TObjectProxyBase<Kind, TConstObjectOf<Kind>>;

public:
    using typename Base::Copy;
    using typename Base::T;
    using typename Base::Value;

    TConstObjectMTProxy(TConstObjectOf<Kind>& source, System::IThreadInvoker* reader,
                        System::IThreadInvoker& owner)
        : Base(source), reader_(reader), owner_(owner) {
        RunOnOwnerOrHere([this] { Connect(); });
    }
    ~TConstObjectMTProxy() override {
        RunOnOwnerOrHere([this] { Disconnect(); });
    }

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

    void OnSourceValueChanged() {
        std::optional<Copy> news(Core::TValueTraits<T>::Copy(this->source_.GetValue()));
        {
            const std::lock_guard hold(pendingLock_);
            pending_.swap(news);
        }
        PostPublish();
    }

private:
    // A thread that has ended takes no calls, and nothing runs there any more.
    template <class F>
    void RunOnOwnerOrHere(F&& function) {
        if (!RunOnOwner(function)) function();
    }

    void Connect() {
        this->source_.GetBeginCaptureEvent().AddListener(sourceCaptureChanged_);
        this->source_.GetEndCaptureEvent().AddListener(sourceCaptureChanged_);
        this->source_.GetValueChangedEvent().AddListener(sourceValueChanged_);
        this->value_ = Core::TValueTraits<T>::Copy(this->source_.GetValue());
        this->captured_ = sourceCaptured_ = this->source_.IsCaptured();
    }

    void Disconnect() {
        this->source_.GetBeginCaptureEvent().RemoveListener(&sourceCaptureChanged_);
        this->source_.GetEndCaptureEvent().RemoveListener(&sourceCaptureChanged_);
        this->source_.GetValueChangedEvent().RemoveListener(&sourceValueChanged_);
    }

    // Read under the lock: of two threads that end up here the later one sees what holds.
    void OnSourceCaptureChanged() {
        {
            const std::lock_guard hold(pendingLock_);
            sourceCaptured_ = this->source_.IsCaptured();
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
        {
            const std::lock_guard hold(pendingLock_);
            pending_.swap(news);
        }
        if (!news || !Value::Differs(*news, this->value_)) return false;
        this->value_ = std::move(*news);
        return true;
    }

    System::IThreadInvoker* const reader_;
    System::IThreadInvoker& owner_;
    std::mutex pendingLock_;
    std::optional<Copy> pending_; // the source's newest value until it is published
    std::atomic<bool> sourceCaptured_ = false;
    std::atomic<bool> posted_ = false;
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
        : Base(source, reader, owner), writable_(source) {}
    ~TObjectMTProxy() override {
        if (this->hasOwnGesture_) this->RunOnOwner([this] { writable_.EndCapture(); });
    }

    // The new value is read back at once. Numbers and texts notify at once too, as what the source has
    // made of them; functions and properties when the source's own change arrives.
    void SetValue(T value) override {
        Copy copy = Core::TValueTraits<T>::Copy(value);
        const Copy old = std::exchange(this->value_, std::move(copy)); // value may be part of it
        this->RunOnOwner([&] {
            writable_.SetValue(value);
            if constexpr (Value::IsComparable)
                this->value_ = Core::TValueTraits<T>::Copy(this->source_.GetValue());
        });
        if constexpr (Value::IsComparable)
            if (Value::Differs(old, this->value_)) this->valueChanged_.Notify();
    }
    void BeginCapture() override {
        this->SetCaptured(true, [this] { this->RunOnOwner([this] { writable_.BeginCapture(); }); });
    }
    void EndCapture() override {
        this->SetCaptured(false, [this] { this->RunOnOwner([this] { writable_.EndCapture(); }); });
    }

private:
    TObjectOf<Kind>& writable_;
};

} // namespace Ardel::DataModel
