// Where readers of files report what they find.
#pragma once

#include "foundation/core/CharString.h"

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
    // For people: what goes round in circles says the same many times.
    std::vector<Entry> GetDistinctEntries() const;

    // To standard output, as "Error: text".
    void Dump() const;
    void DumpLast() const;
    void DumpLast(int type) const;

private:
    uint32_t filter_ = UINT32_MAX;
    std::vector<Entry> entries_;
};

} // namespace Ardel::CoreUtilities
