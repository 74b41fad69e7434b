/*
 * Tests the object that lets an effect filter pass position requests on to whatever feeds it. A
 * call enters through an interface of the effect's output pin, goes to the pin connected to the
 * effect's input, and is answered there by SeekingPin. SeekingPin offers only one of the two
 * position interfaces, so the test also covers a request that the upstream side can't serve. Both
 * helpers are aggregated: they share the identity of the pin that owns them.
 */
#include "platform/streaming/PosPassThru.h"

#include "tests/platform/streaming/TestFilter.h"

#include <gtest/gtest.h>

namespace {

// An upstream pin that supports IMediaPosition, but not IMediaSeeking.
struct SeekingPin final : CBaseOutputPin {
    // Answers a fixed duration of 12.5 and remembers one position, which is enough to see that
    // values travel in both directions. References taken through IMediaPosition count for the
    // owning pin.
    struct Part final : CUnknown, IMediaPosition {
        explicit Part(IUnknown* owner) : CUnknown(owner) {}
        DECLARE_IUNKNOWN
        HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
            if (wanted == IMediaPosition::iid) return GetInterface<IMediaPosition>(this, object);
            return CUnknown::NonDelegatingQueryInterface(wanted, object);
        }
        HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
        HRESULT GetTypeInfo(UINT, DWORD, IUnknown**) override { return E_NOTIMPL; }
        HRESULT GetIDsOfNames(const GUID&, WCHAR**, UINT, DWORD, LONG*) override { return E_NOTIMPL; }
        HRESULT Invoke(LONG, const GUID&, DWORD, WORD, void*, void*, void*, UINT*) override {
            return E_NOTIMPL;
        }
        HRESULT get_Duration(REFTIME* time) override { return *time = 12.5, S_OK; }
        HRESULT put_CurrentPosition(REFTIME time) override { return position = time, S_OK; }
        HRESULT get_CurrentPosition(REFTIME* time) override { return *time = position, S_OK; }
        HRESULT get_StopTime(REFTIME*) override { return E_NOTIMPL; }
        HRESULT put_StopTime(REFTIME) override { return E_NOTIMPL; }
        HRESULT get_PrerollTime(REFTIME*) override { return E_NOTIMPL; }
        HRESULT put_PrerollTime(REFTIME) override { return E_NOTIMPL; }
        HRESULT put_Rate(double) override { return E_NOTIMPL; }
        HRESULT get_Rate(double*) override { return E_NOTIMPL; }
        HRESULT CanSeekForward(LONG* can) override { return *can = 1, S_OK; }
        HRESULT CanSeekBackward(LONG*) override { return E_NOTIMPL; }
        double position = 0;
    };
    // The pin keeps the part through its non-delegating IUnknown. A reference through the part's
    // ordinary interfaces would count for the pin itself, which would then keep itself alive.
    explicit SeekingPin(TestFilter& filter)
        : CBaseOutputPin(filter, filter.lock, u"Seeking"),
          part(ComPtr<IUnknown>::Adopt((new Part(static_cast<IPin*>(this)))->GetNonDelegatingUnknown())) {}
    // Hands out the part's interface as the pin's own; other requests take the normal path.
    HRESULT QueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IMediaPosition::iid) return part->QueryInterface(wanted, object);
        return CBaseOutputPin::QueryInterface(wanted, object);
    }
    HRESULT CheckMediaType(const CMediaType&) override { return S_OK; }
    // Connecting calls this, but no sample is delivered here, so the properties stay as they are.
    HRESULT DecideBufferSize(IMemAllocator&, ALLOCATOR_PROPERTIES&) override { return S_OK; }
    ComPtr<IUnknown> part;
};

} // namespace

TEST(PosPassThru, PassesCallsToTheUpstreamPin) {
    std::string log;
    auto upstream = MakeComponent<TestFilter>(log), effect = MakeComponent<TestFilter>(log);
    // The object belongs to the output pin, but is given the input pin to find the upstream side.
    // As with Part, the test holds it by its non-delegating IUnknown.
    const auto part = ComPtr<IUnknown>::Adopt(
        (new CPosPassThru(static_cast<IPin*>(&effect->output), effect->input))->GetNonDelegatingUnknown());
    const auto position = ComPtr<IMediaPosition>::From(part.Get());
    const auto seeking = ComPtr<IMediaSeeking>::From(part.Get());
    ASSERT_TRUE(position && seeking);
    EXPECT_EQ(ComPtr<IPin>::From(position.Get()).Get(), &effect->output) << "a part of the pin";

    double time = 0;
    LONGLONG duration = 0;
    // The upstream pin is looked up on each call, so the same object fails here and works after
    // the connection is made.
    EXPECT_EQ(position->get_Duration(&time), VFW_E_NOT_CONNECTED);
    SeekingPin pin(*upstream);
    const CMediaType type = MakeType(1);
    ASSERT_EQ(pin.Connect(&effect->input, &type), S_OK);
    EXPECT_EQ(position->get_Duration(&time), S_OK);
    EXPECT_EQ(time, 12.5);
    EXPECT_EQ(position->put_CurrentPosition(3), S_OK);
    EXPECT_EQ(position->get_CurrentPosition(&time), S_OK);
    // The value went upstream, was stored there and came back.
    EXPECT_EQ(time, 3);
    EXPECT_EQ(seeking->GetDuration(&duration), E_NOTIMPL) << "not offered upstream";
    EXPECT_EQ(position->GetTypeInfoCount(nullptr), E_NOTIMPL);
    // The pin is a local variable, so the effect's input must let go of it before the function
    // ends.
    pin.Disconnect(), effect->input.Disconnect();
}
