/*
 * Tests the allocator that hands out media samples from a fixed set of buffers. Its life runs from
 * SetProperties through Commit and GetBuffer to Decommit, and the tests check what each state
 * permits. Samples that are still held matter throughout: they keep memory and allocator alive,
 * block a change of properties and make other callers wait for a buffer. Pool wraps an allocator
 * and keeps the result of its latest request.
 */
#include "platform/streaming/MemAllocator.h"

#include "platform/com/ComPtr.h"
#include "platform/streaming/Results.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

struct Pool {
    // A refusal is kept in `result` instead of stopping the test, so bad properties can be checked
    // in one line.
    Pool(LONG count, LONG size, LONG align = 1, LONG prefix = 0) {
        const ALLOCATOR_PROPERTIES request = {count, size, align, prefix};
        result = allocator->SetProperties(&request, &actual);
    }
    // Returns null on failure and leaves the reason in `result`. It blocks while the allocator is
    // committed and all buffers are in use.
    ComPtr<IMediaSample> Get() {
        ComPtr<IMediaSample> sample;
        result = allocator->GetBuffer(sample.Out(), nullptr, nullptr, 0);
        return sample;
    }
    // Adopt takes over the reference that the new object starts with, without adding another.
    ComPtr<IMemAllocator> allocator = ComPtr<IMemAllocator>::Adopt(new CMemAllocator);
    ALLOCATOR_PROPERTIES actual = {};
    HRESULT result;
};

} // namespace

TEST(MemAllocator, RoundsBufferSizesUpToTheAlignment) {
    Pool pool(3, 100, 64, 8);
    EXPECT_EQ(pool.result, S_OK);
    EXPECT_EQ(pool.actual.cbBuffer, 120); // with the prefix of 8 bytes, twice the alignment
    EXPECT_EQ(pool.Get().Get(), nullptr);
    EXPECT_EQ(pool.result, VFW_E_NOT_COMMITTED);
    ASSERT_EQ(pool.allocator->Commit(), S_OK);
    // Holding the samples forces three different buffers; a released one could simply be handed
    // out again.
    std::vector<ComPtr<IMediaSample>> samples;
    for (int i = 0; i < 3; ++i) {
        samples.push_back(pool.Get());
        BYTE* data = nullptr;
        samples.back()->GetPointer(&data);
        // The prefix, not the data, starts at a multiple of 64, so the data begins 8 bytes after
        // one.
        EXPECT_EQ((reinterpret_cast<uintptr_t>(data) - 8) % 64, 0u);
        std::memset(data - 8, i,
                    8 + samples.back()->GetSize()); // the sanitizer reports bytes outside the buffer
    }
}

TEST(MemAllocator, RefusesBadProperties) {
    EXPECT_EQ(Pool(1, 10, 3).result, VFW_E_BADALIGN);
    EXPECT_EQ(Pool(0, 10).result, E_INVALIDARG);
    EXPECT_EQ(Pool(1, -1).result, E_INVALIDARG);
    // 65536 buffers of 65536 bytes need 2^32 bytes, which overflows 32 bits.
    EXPECT_EQ(Pool(0x10000, 0x10000).result, E_INVALIDARG);
    ComPtr<IMemAllocator> unset = ComPtr<IMemAllocator>::Adopt(new CMemAllocator);
    EXPECT_EQ(unset->Commit(), VFW_E_SIZENOTSET);
}

TEST(MemAllocator, KeepsItsMemoryUntilAllSamplesAreReleased) {
    Pool pool(2, 16);
    const ALLOCATOR_PROPERTIES other = {1, 32, 1, 0};
    ALLOCATOR_PROPERTIES actual;
    pool.allocator->Commit();
    EXPECT_EQ(pool.allocator->SetProperties(&other, &actual), VFW_E_ALREADY_COMMITTED);
    auto sample = pool.Get();
    BYTE* data = nullptr;
    sample->GetPointer(&data);
    pool.allocator->Decommit();
    // The held sample's memory must survive Decommit, so this write has to stay valid.
    data[0] = 7;
    EXPECT_EQ(pool.allocator->SetProperties(&other, &actual), VFW_E_BUFFERS_OUTSTANDING);
    pool.allocator->Commit(); // continues to use the same buffers
    EXPECT_EQ(data[0], 7);
    // The first of the two buffers is still held, so this takes the second and returns it at once.
    EXPECT_TRUE(pool.Get());
    pool.allocator->Decommit();
    sample = {};
    EXPECT_EQ(pool.allocator->SetProperties(&other, &actual), S_OK);

    pool.allocator->Commit();
    sample = pool.Get();
    pool.allocator->Decommit();
    pool.allocator = {}; // the sample keeps the allocator alive
    sample->GetPointer(&data);
    // Byte 31 exists only if the new size of 32 bytes replaced the old 16.
    data[31] = 1;
}

TEST(MemAllocator, ResetsSamplesThatItReuses) {
    // With a single buffer, the second request must reuse the first one's sample.
    Pool pool(1, 16);
    pool.allocator->Commit();
    auto sample = pool.Get();
    REFERENCE_TIME start = 5, end = 9;
    EXPECT_EQ(sample->GetTime(&start, &end), VFW_E_SAMPLE_TIME_NOT_SET);
    sample->SetTime(&start, nullptr);
    EXPECT_EQ(sample->GetTime(&start, &end), VFW_S_NO_STOP_TIME);
    EXPECT_EQ(start, 5);
    sample->SetTime(&start, &end);
    EXPECT_EQ(sample->GetTime(&start, &end), S_OK);
    sample->SetDiscontinuity(TRUE), sample->SetSyncPoint(TRUE), sample->SetPreroll(TRUE);
    EXPECT_EQ(sample->IsDiscontinuity(), S_OK);
    // The buffer holds 16 bytes, so 17 is one too many.
    EXPECT_EQ(sample->SetActualDataLength(17), VFW_E_BUFFER_OVERFLOW);
    EXPECT_EQ(sample->SetActualDataLength(3), S_OK);
    EXPECT_EQ(sample->GetActualDataLength(), 3);
    sample = {};
    sample = pool.Get();
    // The length returns to the full buffer size, not to the 3 bytes set before.
    EXPECT_EQ(sample->GetActualDataLength(), 16);
    EXPECT_EQ(sample->GetTime(&start, &end), VFW_E_SAMPLE_TIME_NOT_SET);
    EXPECT_EQ(sample->IsDiscontinuity(), S_FALSE);
    EXPECT_EQ(sample->IsSyncPoint(), S_FALSE);
    EXPECT_EQ(sample->IsPreroll(), S_FALSE);
}

TEST(MemAllocatorThreads, WaitsForAFreeBufferOrDecommit) {
    Pool pool(1, sizeof(int));
    pool.allocator->Commit();
    int sum = 0; // needs no lock: only the thread that has the single buffer changes it
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t) {
        threads.emplace_back([&] {
            for (int i = 0; i < 500; ++i) {
                ComPtr<IMediaSample> sample;
                if (pool.allocator->GetBuffer(sample.Out(), nullptr, nullptr, 0) == S_OK) ++sum;
            }
        });
    }
    for (auto& thread : threads)
        thread.join();
    // Four threads make 500 requests each. A request that failed instead of waiting would be
    // missing from the sum.
    EXPECT_EQ(sum, 2000);

    // Keeps the only buffer in use, so the thread below can't get one.
    const auto held = pool.Get();
    HRESULT result = S_OK;
    std::thread waiting([&] {
        ComPtr<IMediaSample> sample;
        result = pool.allocator->GetBuffer(sample.Out(), nullptr, nullptr, 0);
    });
    // The thread may already be waiting or may not have called GetBuffer yet. The result is the
    // same, so the test needs no delay.
    pool.allocator->Decommit();
    waiting.join();
    EXPECT_EQ(result, VFW_E_NOT_COMMITTED);
}
