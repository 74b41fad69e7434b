// Message logs receive errors and warnings, for example those that are found while a skin is loaded.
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

// Keeps messages in memory. Those whose level is above the filter are neither added nor counted.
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
    // Without repetitions: a fault may be logged each time that the faulty part of a file is used.
    std::vector<Entry> GetDistinctEntries() const;

    // Dump and DumpLast write to standard output, in the form "Error: text".
    void Dump() const;
    void DumpLast() const;
    void DumpLast(int type) const;

private:
    uint32_t filter_ = UINT32_MAX;
    std::vector<Entry> entries_;
};

} // namespace Ardel::CoreUtilities
