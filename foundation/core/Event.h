// Events: an event provider has a list of listeners, which are commands, and runs them when it is notified.
#pragma once

#include "foundation/core/Command.h"
#include "foundation/core/Lock.h"

#include <algorithm>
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

// An event. It doesn't own its listeners. A command that is added several times is also called several times.
template <class Command>
class TIEventProvider {
public:
    virtual void AddListener(Command& command) = 0;
    virtual void AddListener(Command* command) = 0;
    virtual void RemoveListener(Command* command) = 0; // however often it was added
    // If `destroy` is set, this also deletes the command and sets the caller's pointer to null. Otherwise, a
    // CEventProvider removes the command only once if it was added several times.
    virtual void RemoveListener(Command*& command, bool destroy) = 0;
    virtual ~TIEventProvider() = default;
};

using IEventProvider = TIEventProvider<ICommand>;
template <class A>
using TIArgEventProvider = TIEventProvider<TIArgCommand<A>>;

// The listeners of one provider. A listener may add and remove listeners while it is called: until all
// notifications are over, removed entries stay in the list without a command, so that positions remain valid.
// A listener may even destroy the provider, so each notification shares ownership of the list.
template <class Command>
class TListenerList {
public:
    struct Entry {
        Command* command; // null if the listener was removed
        bool isRunning;
    };
    using Position = typename std::list<Entry>::iterator;

    void Add(Command* command) {
        // If the last listener adds another one, CEventProvider::Notify must not call it: this could go on
        // forever. Once `next` is the end of the list, Notify stops, even if an entry is appended. So `next`
        // must skip removed entries before the new one is inserted.
        const bool isNotifying = iterations_ > 0;
        while (isNotifying && next != entries_.end() && !next->command)
            ++next;
        const Position added = entries_.insert(entries_.end(), {.command = command, .isRunning = false});
        const bool needsIndex = entries_.size() >= IndexedListSize;
        if (HasIndex())
            positionsByCommand_.emplace(command, added);
        else if (needsIndex)
            for (auto i = entries_.begin(); i != entries_.end(); ++i)
                if (i->command) positionsByCommand_.emplace(i->command, i);
    }

    void Remove(Command* command, bool firstOnly) {
        if (!command) return;
        if (firstOnly)
            RemoveFirst(command);
        else
            RemoveEach(command);
    }

    void RemoveAll() {
        for (Entry& entry : entries_)
            entry.command = nullptr;
        positionsByCommand_.clear();
        next = entries_.end();
        if (iterations_ == 0) entries_.clear();
    }

    size_t GetCount() const { return entries_.size(); }
    bool HasListeners() const {
        for (const Entry& entry : entries_)
            if (entry.command) return true;
        return false;
    }

    Position begin() { return entries_.begin(); }
    Position end() { return entries_.end(); }

    // Calls a listener, unless it is already running: it may have caused this notification itself.
    template <class... A>
    static void Run(Entry& entry, A&&... argument) {
        if (entry.isRunning || !entry.command) return;
        struct CRunning {
            explicit CRunning(bool& flag) : flag(flag) { flag = true; }
            ~CRunning() { flag = false; } // also after an exception
            bool& flag;
        };
        const CRunning running(entry.isRunning);
        entry.command->Execute(std::forward<A>(argument)...);
    }

    // Exists during each notification. The last one to end deletes the entries of removed listeners.
    class CIteration {
    public:
        explicit CIteration(TListenerList& list) : list_(list) { ++list_.iterations_; }
        CIteration(const CIteration&) = delete;
        CIteration& operator=(const CIteration&) = delete;
        ~CIteration() {
            if (--list_.iterations_ == 0)
                list_.entries_.remove_if([](const Entry& entry) { return !entry.command; });
        }

    private:
        TListenerList& list_;
    };

private:
    static constexpr size_t IndexedListSize = 100; // shorter lists are searched

    bool HasIndex() const { return !positionsByCommand_.empty(); }
    void RemoveFirst(Command* command) {
        positionsByCommand_.clear(); // a position may become invalid; the next Add indexes a long list again
        const auto entry = std::find_if(entries_.begin(), entries_.end(),
                                        [command](const Entry& e) { return e.command == command; });
        if (entry != entries_.end()) RemoveAt(entry);
    }
    void RemoveEach(Command* command) {
        if (HasIndex()) {
            const auto [first, last] = positionsByCommand_.equal_range(command);
            for (auto i = first; i != last; ++i)
                RemoveAt(i->second); // changes entries_, but not the index
            positionsByCommand_.erase(first, last);
            return;
        }
        for (auto i = entries_.begin(); i != entries_.end();) {
            const auto entry = i++;
            if (entry->command == command) RemoveAt(entry);
        }
    }
    void RemoveAt(Position entry) {
        if (next == entry) ++next;
        entry->command = nullptr;
        if (iterations_ == 0) entries_.erase(entry);
    }

    std::list<Entry> entries_;
    std::unordered_multimap<Command*, Position> positionsByCommand_; // empty if the list has to be searched
    int iterations_ = 0;

public:
    // The next listener for CEventProvider::Notify to call, shared by nested notifications.
    Position next = entries_.end();
};

// The usual event, for a single thread. If a listener notifies it again, this inner notification calls all
// listeners that aren't running. The outer one then ends, so that the rest aren't called twice.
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

    // While notifications are disabled, Notify only counts them. They are not made up for later.
    void SetNotificationsEnabled(bool enabled);
    bool AreNotificationsEnabled() const { return enabled_; }
    int GetMissedCount() const { return missed_; } // since notifications were disabled
    bool HasListeners() const { return listeners_ && listeners_->HasListeners(); }

protected:
    size_t GetListenersCount() const { return listeners_ ? listeners_->GetCount() : 0; }

private:
    std::shared_ptr<TListenerList<ICommand>> listeners_; // null until a listener is added
    std::atomic<int> missed_ = 0;
    std::atomic<bool> enabled_ = true;
};

// An event whose listeners receive an argument. Unlike with CEventProvider, a notification within another one
// doesn't end the outer one: the remaining listeners are called twice, once with each argument.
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
        const typename TListenerList<Command>::CIteration iteration(*listeners);
        for (auto& entry : *listeners)
            listeners->Run(entry, argument);
    }

private:
    std::shared_ptr<TListenerList<Command>> listeners_;
};

// Adds a listener that calls a member function. The caller must remove it with
// RemoveListener(command, true), which also deletes it.
template <class C>
ICommand* AddMemberListener(IEventProvider& provider, C* object, void (C::*method)()) {
    auto* command = new TCommand<C>(object, method);
    provider.AddListener(command);
    return command;
}

} // namespace Ardel::Core

namespace Ardel::System {

// An event that several threads may use. Notify holds the lock while it calls the listeners: after
// RemoveListener, a listener is no longer running on another thread and can be destroyed.
class CMTEventProvider : public Core::CEventProvider {
public:
    void AddListener(Core::ICommand& command) override { AddListener(&command); }
    void AddListener(Core::ICommand* command) override;
    void RemoveListener(Core::ICommand* command) override;
    void RemoveListener(Core::ICommand*& command, bool destroy) override;
    void Notify() override;

private:
    // Shared with Notify, which still holds the lock if a listener destroys this object.
    std::shared_ptr<CCriticalSection> lock_ = std::make_shared<CCriticalSection>();
};

} // namespace Ardel::System

namespace Ardel::CoreUtilities {

// Adds a listener to an event, and removes it when this object is destroyed.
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
