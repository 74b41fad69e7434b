// Saves and loads the state of the chorus, as a host does with a song.
#include "tests/dxwrapper/PlayedChorus.h"
#include "tests/plugin/StateText.h"

namespace Ardel::Audio::DX {
namespace {

using Chorus = CPlayedChorus;

struct ChorusState : testing::Test {
    std::string Save() { return Plugin::SaveState(internals); }
    void Load(const std::string& text) { Plugin::LoadState(internals, text); }
    void LoadWithGainSetting(const std::string& setting) {
        Load("<Preset version=\"4\" MIDIInputDefault=\"0\"><MIDIInputSettings settingCount=\"9\">" + setting +
             "</MIDIInputSettings></Preset>");
    }
    double GetGain() { return chorus.filter->GetInputParams().At(Chorus::Gain).GetValue(); }

    Chorus chorus{44100};
    Plugin::CAudioPluginInternals& internals = chorus.filter->GetInternals();
    IMediaParams& params = *chorus.automation.params;
};

TEST_F(ChorusState, ContainsTheDefaultsOfANewInstance) {
    const std::string state = Save();
    for (const char* part :
         {"<Preset version=\"4\" progName=\"Default Settings\" MIDIInputDefault=\"1\" "
          "MIDIOutputDefault=\"1\">",
          "<inputParams count=\"9\" p0=\"0\" p1=\"0\" p2=\"100\" p3=\"50\" p4=\"20\" p5=\"50\" "
          "p6=\"0.40000000596046447754\" p7=\"100\" p8=\"0\" />",
          "<inputStrings /><inputCurves /><inputSurfaces /><inputCustomProperties /><model /></Preset>"})
        EXPECT_NE(state.find(part), std::string::npos) << part << '\n' << state;
}

TEST_F(ChorusState, IsReportedToTheHostAsControlValues) {
    params.SetParam(Chorus::Rate, 0.5);
    EXPECT_NE(Save().find(" p6=\"1.809975"), std::string::npos);
    Load("<Preset version=\"4\"><inputParams count=\"9\" p1=\"-3.3\"/></Preset>");
    EXPECT_FLOAT_EQ(*chorus.automation.Get(Chorus::Gain), 0.4175f);
    EXPECT_FLOAT_EQ(*chorus.automation.Get(Chorus::Rate), 0.23804629f);
    EXPECT_EQ(GetGain(), -3.3);
}

// When the plug-in reports an edit, some hosts write the reported value to the same parameter.
TEST_F(ChorusState, IsRestoredEvenIfTheHostWritesReportedValuesBack) {
    class CHost final : public CUnknown, public IMediaParamsUICallback {
    public:
        explicit CHost(IMediaParams& params) : CUnknown(nullptr), params_(params) {}
        DECLARE_IUNKNOWN
        HRESULT ParamsBeginCapture(DWORD*, DWORD) override { return S_OK; }
        HRESULT ParamsChanged(DWORD* rows, DWORD, MP_DATA* values) override {
            return params_.SetParam(*rows, *values);
        }
        HRESULT ParamsEndCapture(DWORD*, DWORD) override { return S_OK; }

    private:
        IMediaParams& params_;
    };
    const auto host = ComPtr<IMediaParamsSetUICallback>::From(&params);
    host->SetUICallback(MakeComponent<CHost>(params).Get());
    const std::string before = Save();
    internals.GetHistory().StoreState();
    std::string state = before;
    state.replace(state.find("p4=\"20\""), 7, "p4=\"12.5\"");
    Load(state);
    EXPECT_EQ(Save(), state);
    internals.GetHistory().StoreState();
    internals.GetHistory().Undo();
    EXPECT_EQ(Save(), before);
    host->SetUICallback(nullptr);
}

TEST_F(ChorusState, CanBeLoadedDuringAGesture) {
    auto& gain = chorus.filter->GetInputParams().At(Chorus::Gain);
    gain.BeginCapture();
    chorus.automation.TakeEdits();
    Load("<Preset version=\"4\"><inputParams count=\"9\" p1=\"20\"/></Preset>");
    EXPECT_TRUE(gain.IsCaptured());
    gain.EndCapture();
    std::vector<Host::ParamEdit> edits = chorus.automation.TakeEdits();
    std::erase_if(edits, [](const auto& edit) { return edit.index != Chorus::Gain; });
    EXPECT_EQ(edits, (std::vector<Host::ParamEdit>{{Host::ParamEdit::Change, Chorus::Gain, 1},
                                                   {Host::ParamEdit::End, Chorus::Gain, 0}}));
}

TEST_F(ChorusState, AssignsControllersToParameters) {
    LoadWithGainSetting("<setting1 version=\"3\" channel=\"5\" number=\"7\" midiEnabled=\"1\" "
                        "automationEnabled=\"1\" curve=\"Exp2\" min=\"-20\" max=\"20\" type=\"CC\"/>");
    MIDI::CMIDIEvent event;
    Plugin::CMIDICCMessage message;
    const auto send = [&](int status) {
        event.GetData()[0] = static_cast<uint8_t>(status);
        event.GetData()[1] = 0x07;
        event.GetData()[2] = 0x40;
        internals.ApplyMIDIEvent(event, message);
    };
    send(0xB3);
    send(0x94);
    EXPECT_EQ(GetGain(), 0);
    send(0xB4);
    EXPECT_NEAR(GetGain(), -16.30634, 1e-5);
    EXPECT_NEAR(*chorus.automation.Get(Chorus::Gain), 0.503937, 1e-6);

    LoadWithGainSetting("<setting1 version=\"1\" channel=\"2\" number=\"9\" enabled=\"1\" curve=\"exp2\" "
                        "min=\"-20\" max=\"20\"/>");
    EXPECT_NE(Save().find("<setting1"), std::string::npos) << Save();
    EXPECT_NE(Save().find("number=\"9\" midiEnabled=\"1\" automationEnabled=\"1\""), std::string::npos)
        << Save();
}

TEST_F(ChorusState, UndoKeepsChangesThatWereNotStored) {
    auto& inputs = chorus.filter->GetInputParams();
    internals.GetHistory().StoreState();
    inputs.At(Chorus::Gain).SetValue(10);
    internals.GetHistory().StoreState();
    inputs.At(Chorus::Wet).SetValue(80);
    internals.GetHistory().Undo();
    EXPECT_EQ(GetGain(), 0);
    EXPECT_EQ(inputs.At(Chorus::Wet).GetValue(), 80);
}

} // namespace
} // namespace Ardel::Audio::DX
