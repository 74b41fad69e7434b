// The system clipboard. It may only be used on one thread.
#pragma once

#include "foundation/containers/Containers.h"

#include <memory>

namespace Ardel::System {

class IConstBuffer {
public:
    virtual const void* GetData() const = 0;
    virtual int GetSize() const = 0;
    virtual ~IConstBuffer() = default;
};

class IClipboard {
public:
    virtual bool Clear() = 0;
    virtual bool SetData(const void* data, int size, const char* formatName) = 0;
    virtual bool IsFormatAvailable(const char* formatName) = 0;
    // Null if there is no such data. The data is valid only while the clipboard is open, so keep a formats
    // iterator until you have read it.
    virtual std::unique_ptr<IConstBuffer> GetData(const char* formatName) = 0;
    // The clipboard stays open until the iterator is destroyed. Null if the clipboard can't be opened.
    virtual std::unique_ptr<Containers::IConstValueIterator<const char*>> CreateFormatsIterator() = 0;
    virtual ~IClipboard() = default;
};

class CClipboard : public virtual IClipboard {
public:
    static CClipboard& GetInstance();

    bool Clear() override;
    bool SetData(const void* data, int size, const char* formatName) override;
    bool IsFormatAvailable(const char* formatName) override;
    std::unique_ptr<IConstBuffer> GetData(const char* formatName) override;
    std::unique_ptr<Containers::IConstValueIterator<const char*>> CreateFormatsIterator() override;

private:
    class COpen;
    class CWin32ClipboardFormatsIter;

    int openCount_ = 0;
};

} // namespace Ardel::System
