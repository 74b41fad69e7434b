// Where readers of files report what they find.
#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Event.h"

#include <cstdint>
#include <vector>

namespace Ardel::Core {

enum EMessageType : int { MessageError = 0, MessageWarning = 1, MessageInformation = 2 };

class IMessageLog {
public:
    virtual void Log(int type, const char* text, uint32_t level) = 0;
    virtual ~IMessageLog() = default;
};

} // namespace Ardel::Core

namespace Ardel::CoreUtilities {

// Keeps the messages whose level is not above its filter, and counts by the same rule.
class CMemMessageLog : public virtual Core::IMessageLog {
public:
    struct Entry {
        int type;
        Core::CCharString text;
        uint32_t level;
    };

    void Log(int type, const char* text, uint32_t level) override;
    void Remove(int type);
    void Clear() { entries_.clear(); }
    int GetCount(int type) const;
    int GetCount() const;
    void SetLevelFilter(uint32_t level) { filter_ = level; }
    const std::vector<Entry>& GetEntries() const { return entries_; }

    // To standard output, as "Error: text".
    void Dump() const;
    void DumpLast() const;
    void DumpLast(int type) const;

private:
    uint32_t filter_ = UINT32_MAX;
    std::vector<Entry> entries_;
};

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
