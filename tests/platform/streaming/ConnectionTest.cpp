/*
 * Tests how pins connect, negotiate a media type, start, stop and describe themselves. Two
 * TestFilters write to one shared log, so its text shows the order of calls across both sides.
 * Most tests connect the output pin of `from` to the input pin of `to` and then inspect the log,
 * the agreed type or the result. Each end has to be disconnected separately, and only while its
 * filter is stopped.
 */
#include "platform/com/TaskMemory.h"
#include "tests/platform/streaming/TestFilter.h"

#include <gtest/gtest.h>

namespace {

struct Connection : testing::Test {
    ~Connection() override {
        // Stopping comes first because Disconnect refuses with VFW_E_NOT_STOPPED while a filter is
        // active, as some tests leave it.
        from->Stop(), to->Stop();
        from->output.Disconnect(), to->input.Disconnect();
    }
    // Without a type, the pins have to find one among those that they offer. The log is cleared so
    // that it holds the calls of this attempt alone.
    HRESULT Connect(const AM_MEDIA_TYPE* type = nullptr) {
        log.clear();
        return from->output.Connect(&to->input, type);
    }
    // Returns the number that MakeType put into the subtype, or 0 without a connection. The tests
    // therefore number their types from 1.
    DWORD GetType() {
        CMediaType type;
        return to->input.ConnectionMediaType(&type) == S_OK ? type.subtype.Data1 : 0;
    }
    // Declared before the filters, so it is destroyed after them; they keep a pointer to it.
    std::string log;
    ComPtr<TestFilter> from = MakeComponent<TestFilter>(log), to = MakeComponent<TestFilter>(log);
};

} // namespace

TEST_F(Connection, CallsThePinsInOrder) {
    const CMediaType type = MakeType(2);
    EXPECT_EQ(Connect(&type), S_OK);
    // The input pin does its whole part, from iCheck to iComplete, between oSet and oComplete.
    EXPECT_EQ(log, "oCheck oSet iCheck iSet iComplete oComplete ");
    EXPECT_EQ(GetType(), 2u);
    EXPECT_EQ(to->input.GetCurrentAllocator(), from->output.GetCurrentAllocator());
    ComPtr<IPin> peer;
    EXPECT_EQ(to->input.ConnectedTo(peer.Out()), S_OK);
    EXPECT_EQ(peer.Get(), &from->output);
    ComPtr<IUnknown> identity, peerIdentity; // programs compare objects by this interface
    EXPECT_EQ(from->output.QueryInterface(IUnknown::iid, identity.OutVoid()), S_OK);
    EXPECT_EQ(peer->QueryInterface(IUnknown::iid, peerIdentity.OutVoid()), S_OK);
    EXPECT_EQ(identity.Get(), peerIdentity.Get());
    EXPECT_EQ(Connect(), VFW_E_ALREADY_CONNECTED);
    EXPECT_EQ(to->input.Disconnect(), S_OK);
    // S_FALSE says that there was nothing to disconnect; it is not an error.
    EXPECT_EQ(to->input.Disconnect(), S_FALSE);
    EXPECT_EQ(to->input.ConnectedTo(peer.Out()), VFW_E_NOT_CONNECTED);
}

TEST_F(Connection, ConnectsAPinToOnlyOneOther) {
    const int count = CBaseObject::GetObjectCount();
    const CMediaType type = MakeType(1);
    EXPECT_EQ(Connect(&type), S_OK);
    auto third = MakeComponent<TestFilter>(log);
    EXPECT_EQ(third->output.Connect(&to->input, &type), VFW_E_ALREADY_CONNECTED);
    ComPtr<IPin> peer;
    EXPECT_EQ(to->input.ConnectedTo(peer.Out()), S_OK);
    EXPECT_EQ(peer.Get(), &from->output) << "the first connection remains";
    // The pointer to the pin would keep its filter alive and spoil the count at the end.
    peer = {};
    from->output.Disconnect(), to->input.Disconnect();
    EXPECT_EQ(from->output.Connect(&third->input, &type), S_OK);
    from->output.Disconnect(), third->input.Disconnect();
    third = {};
    EXPECT_EQ(CBaseObject::GetObjectCount(), count) << "nothing keeps a filter that has been disconnected";
}

TEST_F(Connection, IsUndoneIfAnyStepFails) {
    for (const char* step : {"oCheck", "oSet", "iCheck", "iSet", "iComplete", "oComplete"}) {
        // Both filters get the name, but only one pin in this connection has the matching mark:
        // "iSet" fails in `to`, "oSet" in `from`.
        from->failing = to->failing = step;
        const CMediaType type = MakeType(1);
        EXPECT_EQ(Connect(&type), E_UNEXPECTED) << step;
        EXPECT_FALSE(from->output.IsConnected() || to->input.IsConnected()) << step;
        EXPECT_FALSE(from->output.GetCurrentAllocator()) << step;
        from->failing = to->failing = "";
        // A second attempt succeeds only if the failed one left neither pin half connected.
        EXPECT_EQ(Connect(&type), S_OK) << step;
        from->output.Disconnect(), to->input.Disconnect();
    }
}

TEST_F(Connection, TriesTheInputPinsTypesFirst) {
    from->output.offered = {1, 2};
    // The input pin offers nothing here, so the output pin's first type wins.
    EXPECT_EQ(Connect(), S_OK);
    EXPECT_EQ(GetType(), 1u);
    from->output.Disconnect(), to->input.Disconnect();
    to->input.offered = {9, 3, 1};
    // 9 is refused, and 3 is taken before the output pin's own list, which starts with 1, gets its
    // turn.
    EXPECT_EQ(Connect(), S_OK);
    EXPECT_EQ(GetType(), 3u) << "9 is not accepted";
    from->output.Disconnect(), to->input.Disconnect();
    // This type has no format, so it only narrows the search. Of the offered types 9, 3, 1 and
    // then 1, 2, only the last has the wanted subtype.
    CMediaType open;
    open.majortype = MEDIATYPE_Audio;
    open.subtype = MakeType(2).subtype;
    EXPECT_EQ(Connect(&open), S_OK);
    EXPECT_EQ(GetType(), 2u);
    from->output.Disconnect(), to->input.Disconnect();
    to->input.accepted = {};
    // The error tells a fruitless search from the refusal of one complete type below.
    EXPECT_EQ(Connect(), VFW_E_NO_ACCEPTABLE_TYPES);
    const CMediaType type = MakeType(1);
    EXPECT_EQ(Connect(&type), VFW_E_TYPE_NOT_ACCEPTED);
    EXPECT_EQ(to->input.QueryAccept(&type), S_FALSE);
}

TEST_F(Connection, NeedsAnOutputAnInputAndStoppedFilters) {
    const CMediaType type = MakeType(1);
    EXPECT_EQ(from->output.Connect(&to->output, &type), VFW_E_INVALID_DIRECTION);
    EXPECT_EQ(from->Pause(), S_OK);
    EXPECT_EQ(Connect(&type), VFW_E_NOT_STOPPED);
    from->Stop();
    EXPECT_EQ(Connect(&type), S_OK);
    from->Pause();
    EXPECT_EQ(from->output.Disconnect(), VFW_E_NOT_STOPPED);
}

TEST_F(Connection, StartsAndStopsWithTheFilter) {
    ComPtr<IMediaSample> sample;
    EXPECT_EQ(from->output.Deliver(nullptr), VFW_E_NOT_CONNECTED);
    EXPECT_EQ(from->output.GetDeliveryBuffer(sample.Out(), nullptr, nullptr, 0), VFW_E_NO_ALLOCATOR);
    const CMediaType type = MakeType(1);
    Connect(&type);
    // Connecting chose an allocator, but its buffers become available only when the pin is
    // activated.
    EXPECT_EQ(from->output.GetDeliveryBuffer(sample.Out(), nullptr, nullptr, 0), VFW_E_NOT_COMMITTED);
    log.clear();
    from->failing = "oActive";
    EXPECT_EQ(from->Run(0), E_UNEXPECTED);
    EXPECT_TRUE(from->IsStopped());
    from->failing = "";
    log.clear();
    EXPECT_EQ(from->Run(0), S_OK);
    EXPECT_EQ(from->Pause(), S_OK);
    // Changing from running to paused doesn't activate the pin again. The input pin of `from` is
    // not connected and logs nothing.
    EXPECT_EQ(log, "oActive ");
    EXPECT_EQ(from->output.GetDeliveryBuffer(sample.Out(), nullptr, nullptr, 0), S_OK);
    EXPECT_EQ(from->output.Deliver(sample.Get()), S_OK);
    from->failing = "oInactive";
    // The error is reported, but the filter stops all the same; otherwise it could no longer be
    // disconnected.
    EXPECT_EQ(from->Stop(), E_UNEXPECTED);
    EXPECT_TRUE(from->IsStopped());
    EXPECT_EQ(log, "oActive iReceive oInactive ");
}

TEST_F(Connection, ListsPinsAndTypes) {
    ComPtr<IEnumPins> pins, copy;
    ASSERT_EQ(from->EnumPins(pins.Out()), S_OK);
    IPin* found[3] = {};
    ULONG count = 0;
    // Asking for more than one pin requires a count, since the caller could not tell how many it
    // got.
    EXPECT_EQ(pins->Next(2, found, nullptr), E_INVALIDARG);
    EXPECT_EQ(pins->Skip(1), S_OK);
    EXPECT_EQ(pins->Clone(copy.Out()), S_OK);
    // One of the two pins was skipped, so only one of the three requested is left.
    EXPECT_EQ(pins->Next(3, found, &count), S_FALSE);
    EXPECT_EQ(count, 1u);
    EXPECT_EQ(found[0], &from->output);
    found[0]->Release();
    // The copy started at position 1, like the original; after Reset it begins with the input pin.
    copy->Reset();
    EXPECT_EQ(copy->Next(1, found, nullptr), S_OK);
    EXPECT_EQ(found[0], &from->input);
    found[0]->Release();

    ComPtr<IPin> pin;
    EXPECT_EQ(from->FindPin(u"Output", pin.Out()), S_OK);
    EXPECT_EQ(pin.Get(), &from->output);
    EXPECT_EQ(from->FindPin(u"output", pin.Out()), VFW_E_NOT_FOUND);
    WCHAR* id = nullptr;
    from->input.QueryId(&id);
    EXPECT_EQ(std::u16string(id), u"Input");
    CoTaskMemFree(id);
    PIN_INFO info{};
    // If AddRef returns 2, QueryPinInfo raises the count to 3, and the Release below must return 2
    // again.
    const ULONG references = from->AddRef();
    EXPECT_EQ(from->input.QueryPinInfo(&info), S_OK);
    EXPECT_EQ(std::u16string(info.achName), u"Input");
    EXPECT_EQ(info.dir, PINDIR_INPUT);
    ASSERT_EQ(info.pFilter, from.Get());
    EXPECT_EQ(info.pFilter->Release(), references) << "the caller gets a reference of its own";
    from->Release();

    from->output.offered = {1, 2};
    ComPtr<IEnumMediaTypes> types;
    from->output.EnumMediaTypes(types.Out());
    AM_MEDIA_TYPE* type = nullptr;
    EXPECT_EQ(types->Skip(1), S_OK);
    EXPECT_EQ(types->Next(1, &type, nullptr), S_OK);
    EXPECT_TRUE(MakeType(2) == *type);
    // Frees the format block as well as the structure, both of which belong to the caller.
    DeleteMediaType(type);
    EXPECT_EQ(types->Next(1, &type, nullptr), S_FALSE);
}

TEST_F(Connection, TruncatesLongFilterNames) {
    FILTER_INFO info;
    from->JoinFilterGraph(nullptr, std::u16string(200, u'n').c_str());
    EXPECT_EQ(from->QueryFilterInfo(&info), S_OK);
    // The array has 128 elements, and the last one is needed for the terminating zero.
    EXPECT_EQ(std::u16string(info.achName).size(), 127u);
    EXPECT_EQ(info.pGraph, nullptr);
}
