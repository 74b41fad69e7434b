// Events: lists of commands that are run when their provider is notified.
#pragma once

#include "foundation/core/Command.h"
#include "foundation/core/Lock.h"

#include <atomic>
#include <list>
#include <unordered_map>

namespace Ardel::Core {

class INotify {
public:
    virtual void Notify() = 0;
    virtual ~INotify() = default;
};

template <class A>
class TIArgNotify {
public:
    virtual void Notify(A argument) = 0;
    virtual ~TIArgNotify() = default;
};

// Providers never own their listeners. The same command may listen several times.
template <class Command>
class TIEventProvider {
public:
    virtual void AddListener(Command& command) = 0;
    virtual void AddListener(Command* command) = 0;
    virtual void RemoveListener(Command* command) = 0; // every entry of it
    // With the destroy flag every entry goes, the command is deleted and the caller's
    // pointer cleared.
    virtual void RemoveListener(Command*& command, bool destroy) = 0;
    virtual ~TIEventProvider() = default;
};

using IEventProvider = TIEventProvider<ICommand>;
template <class A>
using TIArgEventProvider = TIEventProvider<TIArgCommand<A>>;

// The listeners of one provider. A removal during a walk only marks the entry, so that
// positions stay valid; the last walk to end drops the marked ones. The provider holds
// the list by a shared pointer and so does each walk: a listener may destroy the
// provider that is calling it.
template <class Command>
class TListenerList {
public:
    struct Entry {
        Command* command; // null once removed
        bool busy;
    };
    using Position = typename std::list<Entry>::iterator;

    void Add(Command* command) {
        // Behind the last listener the walk is over, also where removed ones still stand: new ones that
        // are reached through those could keep it going for ever.
        while (walks_ > 0 && cursor != entries_.end() && !cursor->command)
            ++cursor;
        const Position added = entries_.insert(entries_.end(), {command, false});
        if (!places_.empty())
            places_.emplace(command, added);
        else if (entries_.size() >= LongList)
            for (auto i = entries_.begin(); i != entries_.end(); ++i)
                if (i->command) places_.emplace(i->command, i);
    }

    void Remove(Command* command, bool firstOnly) {
        if (!command) return;
        if (!places_.empty() && !firstOnly) {
            const auto [first, last] = places_.equal_range(command);
            for (auto i = first; i != last; ++i)
                RemoveAt(i->second);
            places_.erase(first, last);
            return;
        }
        places_.clear();
        for (auto i = entries_.begin(); i != entries_.end();) {
            const auto entry = i++;
            if (entry->command != command) continue;
            RemoveAt(entry);
            if (firstOnly) return;
        }
    }

    void RemoveAll() {
        for (Entry& entry : entries_)
            entry.command = nullptr;
        places_.clear();
        cursor = entries_.end();
        if (walks_ == 0) entries_.clear();
    }

    size_t GetCount() const { return entries_.size(); }
    bool HasListeners() const {
        for (const Entry& entry : entries_)
            if (entry.command) return true;
        return false;
    }

    Position begin() { return entries_.begin(); }
    Position end() { return entries_.end(); }

    // Runs one entry unless its command is running further up the call stack.
    template <class... A>
    static void Run(Entry& entry, A&&... argument) {
        if (entry.busy || !entry.command) return;
        struct CBusy {
            explicit CBusy(bool& busy) : busy(busy) { busy = true; }
            ~CBusy() { busy = false; } // also when the command throws
            bool& busy;
        };
        const CBusy busy(entry.busy);
        entry.command->Execute(std::forward<A>(argument)...);
    }

    class CWalk {
    public:
        explicit CWalk(TListenerList& list) : list_(list) { ++list_.walks_; }
        CWalk(const CWalk&) = delete;
        CWalk& operator=(const CWalk&) = delete;
        ~CWalk() {
            if (--list_.walks_ == 0)
                list_.entries_.remove_if([](const Entry& entry) { return !entry.command; });
        }

    private:
        TListenerList& list_;
    };

private:
    static constexpr size_t LongList = 100;

    void RemoveAt(Position entry) {
        if (cursor == entry) ++cursor;
        entry->command = nullptr;
        if (walks_ == 0) entries_.erase(entry);
    }

    std::list<Entry> entries_;
    std::unordered_multimap<Command*, Position> places_; // of a long list, or empty
    int walks_ = 0;

public:
    // Where the provider's walk stands. All its notifications share it.
    Position cursor = entries_.end();
};

// The event of the framework; it belongs to one thread. A notification within a
// notification finishes the walk for both: every listener is called once.
class CEventProvider : public virtual IEventProvider, public virtual INotify {
public:
    CEventProvider() = default;
    CEventProvider(const CEventProvider&) = delete;
    CEventProvider& operator=(const CEventProvider&) = delete;
    ~CEventProvider() override;

    void AddListener(ICommand& command) override { AddListener(&command); }
    void AddListener(ICommand* command) override;
    void RemoveListener(ICommand* command) override;
    void RemoveListener(ICommand*& command, bool destroy) override;
    void Notify() override;

    // Notifications while disabled are dropped, not kept for later.
    void SetNotificationsEnabled(bool enabled);
    bool AreNotificationsEnabled() const { return enabled_; }
    int GetMissedCount() const { return missed_; }
    bool HasListeners() const { return listeners_ && listeners_->HasListeners(); }

protected:
    size_t GetListenersCount() const { return listeners_ ? listeners_->GetCount() : 0; }

private:
    std::shared_ptr<TListenerList<ICommand>> listeners_; // made for the first listener
    std::atomic<int> missed_ = 0;
    std::atomic<bool> enabled_ = true;
};

// An event whose listeners receive an argument. Each notification walks on its own.
template <class A>
class TArgEventProvider : public virtual TIArgEventProvider<A>, public virtual TIArgNotify<A> {
public:
    using Command = TIArgCommand<A>;

    TArgEventProvider() = default;
    TArgEventProvider(const TArgEventProvider&) = delete;
    TArgEventProvider& operator=(const TArgEventProvider&) = delete;
    ~TArgEventProvider() override {
        if (listeners_) listeners_->RemoveAll();
    }

    void AddListener(Command& command) override { AddListener(&command); }
    void AddListener(Command* command) override {
        if (!listeners_) listeners_ = std::make_shared<TListenerList<Command>>();
        listeners_->Add(command);
    }
    void RemoveListener(Command* command) override {
        if (listeners_) listeners_->Remove(command, false);
    }
    void RemoveListener(Command*& command, bool destroy) override {
        if (!command) return;
        RemoveListener(command);
        if (destroy) delete std::exchange(command, nullptr);
    }
    void Notify(A argument) override {
        const auto listeners = listeners_;
        if (!listeners) return;
        const typename TListenerList<Command>::CWalk walk(*listeners);
        for (auto& entry : *listeners)
            listeners->Run(entry, argument);
    }

private:
    std::shared_ptr<TListenerList<Command>> listeners_;
};

// Makes a command of a member function and lets it listen; the caller removes it again.
template <class C>
ICommand* AddMemberListener(IEventProvider& provider, C* object, void (C::*method)()) {
    auto* command = new TCommand<C>(object, method);
    provider.AddListener(command);
    return command;
}

} // namespace Ardel::Core

namespace Ardel::System {

// The event for values shared by threads: every operation, the listeners' calls
// included, runs under its lock.
class CMTEventProvider : public Core::CEventProvider {
public:
    void AddListener(Core::ICommand& command) override { AddListener(&command); }
    void AddListener(Core::ICommand* command) override;
    void RemoveListener(Core::ICommand* command) override;
    void RemoveListener(Core::ICommand*& command, bool destroy) override;
    void Notify() override;

private:
    // Shared, since a listener may destroy the provider that is calling it.
    std::shared_ptr<CCriticalSection> lock_ = std::make_shared<CCriticalSection>();
};

} // namespace Ardel::System

namespace Ardel::CoreUtilities {

// Lets a command listen for as long as this object lives.
class CCallbackHelper {
public:
    CCallbackHelper(Core::IEventProvider* provider, Core::ICommand* listener)
        : provider_(provider), listener_(listener) {
        provider_->AddListener(listener_);
    }
    CCallbackHelper(const CCallbackHelper&) = delete;
    CCallbackHelper& operator=(const CCallbackHelper&) = delete;
    virtual ~CCallbackHelper() { provider_->RemoveListener(listener_); }

private:
    Core::IEventProvider* provider_;
    Core::ICommand* listener_;
};

} // namespace Ardel::CoreUtilities
