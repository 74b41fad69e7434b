// A fixed number of buffers for two connected filters. If all are in use, GetBuffer waits for one.
#pragma once

#include "platform/streaming/BaseObject.h"
#include "platform/streaming/MediaSample.h"

#include <condition_variable>
#include <memory>
#include <vector>

class CMemAllocator : public CUnknown, public IMemAllocator {
public:
    CMemAllocator() : CUnknown(nullptr) {}
    ~CMemAllocator() override;
    DECLARE_IUNKNOWN

    HRESULT SetProperties(const ALLOCATOR_PROPERTIES* request, ALLOCATOR_PROPERTIES* actual) override;
    HRESULT GetProperties(ALLOCATOR_PROPERTIES* properties) override;
    HRESULT Commit() override;
    HRESULT Decommit() override;
    HRESULT GetBuffer(IMediaSample** sample, const REFERENCE_TIME* start, const REFERENCE_TIME* end,
                      DWORD flags) override;
    HRESULT ReleaseBuffer(IMediaSample* sample) override;

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override;
    virtual std::unique_ptr<CMediaSample> CreateSample(BYTE* data, LONG size);

private:
    bool AllocateBuffers(); // returns false if there isn't enough memory
    void FreeBuffers();

    std::mutex lock_;
    std::condition_variable changed_;
    ALLOCATOR_PROPERTIES properties_ = {0, 0, 1, 0};
    bool committed_ = false;
    // After Decommit, these are cleared as soon as no sample is in use any more.
    std::vector<std::unique_ptr<CMediaSample>> samples_;
    std::vector<CMediaSample*> unused_;
    BYTE* memory_ = nullptr;
};
