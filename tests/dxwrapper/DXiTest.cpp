// Tests the filter as a soft synth. The host provides musical time and MIDI events.
#include "dxwrapper/DXPlug.h"

#include "dsp/PluginDefinition.h"
#include "dsp/chorus/StereoChorus.h"
#include "dxwrapper/HostCalls.h"
#include "host/AudioFormat.h"
#include "host/MfxContext.h"
#include "host/Player.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <future>

namespace Ardel::Audio::DX {
namespace {

using Host::MfxContext;
using Host::MfxDataQueue;
using Host::MfxEventQueue;
using Host::MfxSetup;

constexpr int Delay = 4; // the parameter's index
constexpr BYTE Controller = 20;

class Synth : public testing::Test {
protected:
    Synth() {
        Plugin::IMIDICCSetting& setting = filter->GetInternals().GetMIDIController().inputs.At(Delay);
        setting.SetMIDIEnabled(true);
        setting.SetChannel(3);
        setting.SetNumber(Controller);
        player.emplace(Host::SourceSetup{.types = {Host::MakeMediaType(
                                             Host::MakeWaveFormat(Host::SampleFormat::Float32, 2, 48000))}},
                       filter.Get(), Host::SinkSetup{});
        EXPECT_EQ(player->Connect(), S_OK);
        EXPECT_EQ(player->Run(), S_OK);
    }
    ~Synth() override { player->Stop(); }

    static ComPtr<CDXPlug> MakeFilter() {
        static const AMOVIESETUP_FILTER setup = {&Plugin::GetFilterClassId(), u"Test", 0, 0, nullptr};
        Plugin::CAudioPluginDefinition definition;
        definition.effect = Plugin::CreateFilter();
        definition.effect->Initialize(44100, {});
        return ComPtr<CDXPlug>::Adopt(new CDXPlug(nullptr, setup, GUID{}, true, std::move(definition)));
    }
    void Push(int frames) {
        const std::vector<BYTE> data(static_cast<size_t>(frames) * 8);
        EXPECT_EQ(player->GetSource().Push({.data = data}), S_OK);
    }
    void SendEvent(LONG ticks, BYTE value) {
        MfxEvent event = {};
        event.ticks = ticks;
        event.channel = 2;
        event.kind = MFX_CONTROLLER;
        event.controller = Controller;
        event.value = value;
        EXPECT_EQ(synth->OnEvents(0, 0, 0, ComPtr<MfxEventQueue>::Adopt(new MfxEventQueue({event})).Get()),
                  S_OK);
    }
    double GetDelay() { return filter->GetInputParams().At(Delay).GetValue(); }

    const ComPtr<CDXPlug> filter = MakeFilter();
    const ComPtr<IMfxSoftSynth> synth = ComPtr<IMfxSoftSynth>::From(static_cast<IBaseFilter*>(filter.Get()));
    std::optional<Host::Player> player;
};

// At 120 beats per minute, a tick lasts 25 frames. So each buffer of 480 frames lasts 19.2 ticks.
TEST_F(Synth, ControllersWaitForTheirBuffer) {
    for (const bool converter : {true, false}) {
        const auto context = MakeComponent<MfxContext>(MfxSetup{.offerTimeConverter = converter});
        ASSERT_EQ(synth->Connect(context.Get()), S_OK);
        ASSERT_EQ(synth->OnStart(960), S_OK);
        const double before = GetDelay();
        SendEvent(960 + 4000, 127); // far ahead: must not delay the others
        SendEvent(960 + 20, 0);     // due in the second buffer
        SendEvent(0, 127);          // already past, so it is ignored
        Push(480);
        EXPECT_EQ(GetDelay(), before);
        Push(480);
        EXPECT_EQ(GetDelay(), 0);
        // When the host jumps back by 3960 ticks, the first event becomes due in the next buffer.
        ASSERT_EQ(synth->OnLoop(960 + 3960, 960), S_OK);
        Push(480);
        EXPECT_EQ(GetDelay(), 30);
    }
}

// At 120 beats per minute, the two controllers are due in the third and fourth buffer.
TEST_F(Synth, ControllersFollowTheTempo) {
    const struct {
        MfxSetup newTime;
        std::vector<double> delays; // after each buffer
    } cases[] = {{{.tempos = {{0, 12000}}}, {20, 20, 0, 30}},
                 {{.tempos = {{0, 6000}}}, {20, 20, 20, 20, 0, 0, 30}},
                 {{.tempos = {{0, 24000}}}, {20, 30}},
                 {{.tempos = {{0, 120000}}}, {20, 30}}, // both are overdue
                 {{.offerTempoMap = false, .offerTimeConverter = false}, {20, 20, 0, 30}}};
    for (const auto& test : cases) {
        ASSERT_EQ(synth->Connect(MakeComponent<MfxContext>(MfxSetup{}).Get()), S_OK);
        ASSERT_EQ(synth->OnStart(0), S_OK);
        filter->GetInputParams().At(Delay).SetValue(20);
        SendEvent(60, 127);
        SendEvent(40, 0);
        std::vector<double> delays;
        while (delays.size() < test.delays.size()) {
            Push(480);
            delays.push_back(GetDelay());
            ASSERT_EQ(synth->Connect(MakeComponent<MfxContext>(test.newTime).Get()), S_OK);
        }
        EXPECT_EQ(delays, test.delays);
    }
}

// While the host converts ticks, another of its threads may wait for a plug-in.
TEST_F(Synth, LetsTheHostConvertTicksOnlyWithoutALock) {
    struct CHost final : CUnknown, IMfxTimeConverter {
        CHost() : CUnknown(nullptr) {}
        DECLARE_IUNKNOWN
        HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
            if (wanted == IMfxTimeConverter::iid) return GetInterface<IMfxTimeConverter>(this, object);
            return CUnknown::NonDelegatingQueryInterface(wanted, object);
        }
        HRESULT Convert(const MfxTime*, MfxTime* target) override {
            target->samples = 0;
            if (onConvert) onConvert();
            return S_OK;
        }
        std::function<void()> onConvert;
    };
    const auto host = MakeComponent<CHost>();
    ASSERT_EQ(synth->Connect(static_cast<IMfxTimeConverter*>(host.Get())), S_OK);
    SendEvent(0, 127);
    bool wasCalled = false;
    host->onConvert = [&] { wasCalled = true; };
    {
        // Another instance, which holds a lock, delivers the buffer.
        const CHostCallQueue callsOfOtherInstance;
        Push(480);
    }
    EXPECT_FALSE(wasCalled);
    EXPECT_EQ(GetDelay(), 30) << "the controller is due at the time that was converted earlier";

    host->onConvert = {};
    SendEvent(0, 127);
    std::future<HRESULT> stopping;
    bool hasStopped = false;
    host->onConvert = [&] {
        stopping = std::async(std::launch::async, [&] { return filter->Stop(); });
        hasStopped = stopping.wait_for(std::chrono::seconds(20)) == std::future_status::ready;
    };
    Push(480);
    EXPECT_TRUE(hasStopped);
    host->onConvert = {};
}

TEST_F(Synth, WithoutMusicalTimeEventsApplyToTheNextBuffer) {
    Push(480);
    SendEvent(5000, 127);
    EXPECT_EQ(GetDelay(), 20);
    Push(480);
    EXPECT_EQ(GetDelay(), 30);
}

TEST_F(Synth, DataAppliesImmediatelyButOnlyOnItsChannel) {
    const auto send = [&](BYTE status, BYTE value) {
        const MfxData data = {0, status, Controller, value, 0};
        return synth->OnData(0, ComPtr<MfxDataQueue>::Adopt(new MfxDataQueue({data})).Get());
    };
    EXPECT_EQ(send(0xB1, 127), S_OK);
    EXPECT_EQ(GetDelay(), 20);
    EXPECT_EQ(send(0xB2, 127), S_OK);
    EXPECT_EQ(GetDelay(), 30);
    EXPECT_EQ(filter->GetInternals().GetMIDIController().lastMessage.GetChannel(), 3);
    EXPECT_EQ(synth->OnData(0, nullptr), E_POINTER);
    EXPECT_EQ(synth->Connect(nullptr), E_POINTER);
}

TEST_F(Synth, ProvidesTheSongPositionToTheEffect) {
    const DSP::ITransportInfo& transport = filter->GetTransportInfo();
    EXPECT_EQ(transport.GetTempo(), 0);
    EXPECT_EQ(transport.GetTimeSignatureDenominator(), 0);
    EXPECT_TRUE(transport.IsPlaying());
    for (const bool converter : {true, false}) {
        // Two bars of 4/4, then three bars of 6/8. The song starts in bar 3, in the middle of the second
        // eighth note. The last tempo and meter begin later.
        const auto context =
            MakeComponent<MfxContext>(MfxSetup{.tempos = {{0, 12000}, {1920, 6000}, {16320, 9000}},
                                               .meters = {{0, {4, 2}}, {7680, {6, 3}}, {16320, {3, 2}}},
                                               .offerTimeConverter = converter});
        ASSERT_EQ(synth->Connect(context.Get()), S_OK);
        ASSERT_EQ(synth->OnStart(7680 + 480 + 240), S_OK);
        EXPECT_EQ(transport.GetTempo(), 60);
        EXPECT_EQ(transport.GetTimeSignatureNumerator(), 6);
        EXPECT_EQ(transport.GetTimeSignatureDenominator(), 8);
        EXPECT_EQ(transport.GetQuarterNotePosition(), 8.75);
        EXPECT_EQ(transport.GetBarStart(), 8);
        EXPECT_NEAR(transport.GetSecondsPosition(), 7.75, 1e-9);
        EXPECT_EQ(transport.GetSamplePosition(), 372000);
        Push(480);
        EXPECT_EQ(transport.GetSamplePosition(), 372480);
        synth->OnLoop(0, 960);
        synth->OnLoop(0, 960);
        EXPECT_EQ(transport.GetSamplePosition(), 372480 - 48000);
    }
}

TEST_F(Synth, UsesTheInterfacesThatTheHostOffers) {
    const DSP::ITransportInfo& transport = filter->GetTransportInfo();
    ASSERT_EQ(synth->Connect(MakeComponent<MfxContext>(MfxSetup{.offerCallback = false}).Get()), S_OK);
    EXPECT_EQ(transport.GetTempo(), 120);
    EXPECT_EQ(transport.GetTimeSignatureNumerator(), 4);
    ASSERT_EQ(synth->Connect(MakeComponent<MfxContext>(MfxSetup{.offerTempoMap = false}).Get()), S_OK);
    EXPECT_EQ(transport.GetTempo(), 0);
    EXPECT_EQ(transport.GetTimeSignatureNumerator(), 4);
    ASSERT_EQ(synth->Connect(MakeComponent<MfxContext>(MfxSetup{.offerMeterMap = false}).Get()), S_OK);
    EXPECT_EQ(transport.GetTempo(), 120);
    EXPECT_EQ(transport.GetTimeSignatureNumerator(), 0);
}

TEST_F(Synth, ProvidesTheHostsCallbackWhileConnected) {
    const auto port = ComPtr<IMfxInputPort>::From(synth.Get());
    ComPtr<IMfxInputCallback> callback;
    EXPECT_EQ(port->GetCallback(callback.Out()), S_FALSE);
    EXPECT_FALSE(callback);
    const auto context = MakeComponent<MfxContext>(MfxSetup{});
    ASSERT_EQ(synth->Connect(context.Get()), S_OK);
    EXPECT_EQ(port->GetCallback(callback.Out()), S_OK);
    EXPECT_TRUE(callback);
    EXPECT_EQ(synth->Disconnect(), S_OK);
    EXPECT_EQ(port->GetCallback(callback.Out()), S_FALSE);
}

} // namespace
} // namespace Ardel::Audio::DX
