// A host that does everything at once and at the worst time: it plays tracks with both plug-ins,
// edits, automates, stores, damages and deletes them from several threads. As many hosts do, it
// takes its project's lock for whatever the person does and in each call that it gets.
//
//   hostile_host [SECONDS [SEED]]
#include "host/AudioFormat.h"
#include "host/Library.h"
#include "host/MemoryStream.h"
#include "host/MfxContext.h"
#include "host/Player.h"
#include "host/PrivateRegistry.h"
#include "platform/streaming/FilterPresets.h"
#include "platform/streaming/MediaParams.h"
#include "tests/TestFolder.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <thread>

namespace fs = std::filesystem;
using namespace Host;
using namespace std::chrono_literals;

namespace {

using Random = std::mt19937;
constexpr DWORD rows = 9;

std::atomic<bool> stop = false;

void Require(bool condition, const char* reason) {
    if (condition) return;
    std::fprintf(stderr, "hostile_host: %s\n", reason);
    std::abort();
}

// What each thread is at, so that one that hangs can be named.
class Progress {
public:
    explicit Progress(const char* name) : m_name(name) {}
    void Begin(const char* action) { m_action = action, ++m_steps; }
    void Check() {
        if (m_ended) return;
        const long steps = m_steps;
        m_secondsWithout = steps == m_seen ? m_secondsWithout + 1 : 0;
        m_seen = steps;
        if (m_secondsWithout < 60) return;
        std::fprintf(stderr, "hostile_host: %s hangs in \"%s\"\n", m_name, m_action.load());
        std::abort();
    }
    void End() { m_ended = true; }
    bool HasEnded() const { return m_ended; }
    long GetSteps() const { return m_steps; }

private:
    const char* const m_name;
    std::atomic<const char*> m_action = "the beginning";
    std::atomic<long> m_steps = 0;
    std::atomic<bool> m_ended = false;
    long m_seen = 0;
    int m_secondsWithout = 0;
};

// The lock of a host's project.
using ProjectLock = std::recursive_mutex;

class EditListener final : public CUnknown, public IMediaParamsUICallback {
public:
    explicit EditListener(ProjectLock& project) : CUnknown(nullptr), m_project(project) {}
    DECLARE_IUNKNOWN

    HRESULT ParamsBeginCapture(DWORD*, DWORD) override { return Hear(); }
    HRESULT ParamsChanged(DWORD*, DWORD, MP_DATA*) override { return Hear(); }
    HRESULT ParamsEndCapture(DWORD*, DWORD) override { return Hear(); }

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IMediaParamsUICallback::iid) return GetInterface<IMediaParamsUICallback>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }

private:
    HRESULT Hear() {
        const std::lock_guard hold(m_project);
        return S_OK;
    }

    ProjectLock& m_project;
};

// What the automation's and the editor's thread hold of the present track, which may be gone
// before they let go of it.
class Handle {
public:
    void Set(ComPtr<IMediaParams> params) {
        const std::lock_guard hold(m_lock);
        std::swap(m_params, params);
    }
    ComPtr<IMediaParams> Get() {
        const std::lock_guard hold(m_lock);
        return m_params;
    }

private:
    std::mutex m_lock;
    ComPtr<IMediaParams> m_params;
};

void Automate(Handle& track, unsigned seed, Progress& progress) {
    Random random(seed);
    while (!stop) {
        const auto params = track.Get();
        if (!params) {
            std::this_thread::yield();
            continue;
        }
        for (int i = 0; i < 50; ++i) {
            const DWORD row = random() % rows;
            const MP_DATA value = static_cast<MP_DATA>(random() % 1001) / 1000;
            const auto start = static_cast<REFERENCE_TIME>(random() % 10000000);
            const REFERENCE_TIME end = start + static_cast<REFERENCE_TIME>(random() % 2000000);
            const auto curve = static_cast<MP_CURVE_TYPE>(1 << random() % 5);
            MP_ENVELOPE_SEGMENT segment = {start, end, value, 1 - value, curve, 0};
            MP_DATA read = 0;
            progress.Begin("automation");
            switch (random() % 8) {
            case 0:
                params->FlushEnvelope(random() % 4 ? row : DWORD_ALLPARAMS, start, end);
                break;
            case 1:
                params->AddEnvelope(row, 1, &segment);
                break;
            case 2:
                Require(params->GetParam(row, &read) == S_OK && read >= 0 && read <= 1,
                        "a value is beyond 0 to 1");
                break;
            case 3:
                // The filter may end with this reference, on this thread.
                ComPtr<IBaseFilter>::From(params.Get());
                break;
            default:
                params->SetParam(row, value);
            }
        }
    }
}

void Edit(Handle& track, unsigned seed, Progress& progress) {
    Random random(seed);
    while (!stop) {
        const auto editor = ComPtr<IMediaParamsUICallback>::From(track.Get().Get());
        if (!editor) {
            std::this_thread::yield();
            continue;
        }
        DWORD row = random() % rows;
        progress.Begin("an edit");
        editor->ParamsBeginCapture(&row, 1);
        for (int i = 0; i < 10; ++i) {
            MP_DATA value = static_cast<MP_DATA>(random() % 1001) / 1000;
            editor->ParamsChanged(&row, 1, &value);
        }
        editor->ParamsEndCapture(&row, 1);
    }
}

std::string Damage(std::string state, Random& random) {
    for (int i = random() % 8; i >= 0 && !state.empty(); --i) {
        const size_t at = random() % state.size();
        const size_t length = std::min<size_t>(random() % 200, state.size() - at);
        switch (random() % 4) {
        case 0:
            state[at] = static_cast<char>(random());
            break;
        case 1:
            state.erase(at, length);
            break;
        case 2:
            state.insert(at, state.substr(random() % state.size(), length));
            break;
        default:
            if (random() % 4 == 0) state.resize(at);
        }
    }
    return state;
}

// Controller 20 moves "Delay", 21 "Depth": then the streaming thread makes edits, too.
std::string AssignControllers(std::string state) {
    const std::string isDefault = "MIDIInputDefault=\"1\"";
    const size_t at = state.find(isDefault);
    const size_t params = state.find("<inputParams");
    Require(at != state.npos && params != state.npos, "the state is not what it was");
    state.insert(
        params,
        "<MIDIInputSettings>"
        "<setting4 version=\"3\" channel=\"1\" number=\"20\" midiEnabled=\"1\" min=\"0\" max=\"30\"/>"
        "<setting5 version=\"3\" channel=\"1\" number=\"21\" midiEnabled=\"1\" min=\"0\" max=\"100\"/>"
        "</MIDIInputSettings>");
    state.replace(at, isDefault.size(), "MIDIInputDefault=\"0\"");
    const auto length = static_cast<ULONG>(state.size() - 28);
    return state.replace(24, 4, reinterpret_cast<const char*>(&length), 4);
}

// A copy of the plug-in whose model edits one parameter when another changes, on its own thread.
std::unique_ptr<Library> LoadWithModel(const fs::path& plugin, const fs::path& folder) {
    const fs::path data = folder / (plugin.stem().string() + " data");
    fs::copy(plugin, folder);
    fs::copy(plugin.parent_path() / data.filename(), data, fs::copy_options::recursive);
    fs::create_directories(data / "Model");
    std::ofstream(data / "Model" / "model.model")
        << R"(<MODEL><PARAM_CONNECTION id1="dsp.input2" id2="dsp.input3"/></MODEL>)";
    std::string error;
    auto library = Library::Load(folder / plugin.filename(), error);
    Require(library && library->Register() == S_OK, "a plug-in cannot be loaded");
    return library;
}

class Track {
public:
    Track(const Library& library, int channels, ProjectLock& project, Random& random)
        : m_project(project), m_random(random), m_channels(channels),
          m_effect(library.CreateEffect(library.FindEffects().at(0))),
          m_state(ComPtr<IPersistStream>::From(m_effect.Get())),
          m_synth(ComPtr<IMfxSoftSynth>::From(m_effect.Get())),
          m_player({.types = {MakeMediaType(MakeWaveFormat(GetFormat(), channels, 48000))}}, m_effect.Get(),
                   {.onData = [this](std::span<const BYTE> data) { Hear(data); }}) {
        ComPtr<IMediaParamsSetUICallback>::From(m_effect.Get())
            ->SetUICallback(MakeComponent<EditListener>(project).Get());
        m_saved = AssignControllers(Save());
        Require(Load(m_saved) == S_OK, "a good state is refused");
        m_synth->Connect(MakeComponent<MfxContext>(MfxSetup{}).Get());
        Require(m_player.Connect() == S_OK && m_player.Run() == S_OK, "a track cannot be played");
        Start();
    }
    ~Track() {
        {
            const std::lock_guard hold(m_project);
            m_effect->Stop();
        }
        m_isEnding = true;
        m_player.Stop(); // waits for the streaming thread, hence without the lock
        m_synth->Disconnect();
    }
    Track(const Track&) = delete;
    Track& operator=(const Track&) = delete;

    ComPtr<IMediaParams> GetParams() const { return ComPtr<IMediaParams>::From(m_effect.Get()); }

    const char* DoSomething() {
        const unsigned action = m_random() % 12;
        if (action == 0) {
            m_player.GetSource().GetOutput().DeliverBeginFlush();
            m_player.GetSource().GetOutput().DeliverEndFlush();
            return "flush";
        }
        const std::lock_guard hold(m_project);
        switch (action) {
        case 1:
            m_effect->Pause();
            return "pause";
        case 2:
            m_effect->Stop();
            return "stop";
        case 3:
            m_saved = Save();
            return "save";
        case 4:
            Load(Damage(m_saved, m_random));
            return "load what is damaged";
        case 5:
            Load(m_saved);
            return "load";
        case 6: {
            LONG count = 0;
            const auto presets = ComPtr<IStaticFilterPreset>::From(m_effect.Get());
            presets->GetPresetCount(&count);
            for (LONG i = 0; i < count; ++i)
                presets->LoadPreset(i);
            return "presets";
        }
        case 7:
            m_synth->OnStart(static_cast<LONG>(m_random() % 10000));
            return "start of the song";
        case 8:
        case 9: {
            std::vector<MfxEvent> events(m_random() % 20);
            for (MfxEvent& event : events) {
                event.ticks = static_cast<LONG>(m_random() % 10000);
                event.kind = MFX_CONTROLLER;
                event.controller = static_cast<BYTE>(20 + m_random() % 2);
                event.value = static_cast<BYTE>(m_random() % 128);
            }
            m_synth->OnEvents(0, 0, 0, MakeComponent<MfxEventQueue>(std::move(events)).Get());
            return "MIDI";
        }
        default:
            m_effect->Run(0);
            return "run";
        }
    }

private:
    SampleFormat GetFormat() {
        return m_format =
                   std::array{SampleFormat::Float32, SampleFormat::Pcm16, SampleFormat::Pcm8}[m_random() % 3];
    }
    void Start() {
        const auto samples = std::make_shared<std::vector<float>>(512 * static_cast<size_t>(m_channels));
        for (size_t i = 0; i < samples->size(); ++i)
            (*samples)[i] = std::sin(static_cast<float>(i) / 10);
        const size_t frameBytes = MakeWaveFormat(m_format, m_channels, 48000).nBlockAlign;
        const auto bytes = std::make_shared<std::vector<BYTE>>(512 * frameBytes);
        ToBytes(samples->data(), samples->size(), m_format, bytes->data());
        m_player.Start([this, bytes, frameBytes, i = 0u](SourceFilter& source) mutable {
            const size_t frames = ++i * 31 % 512 + 1;
            source.Push({.data = std::span(*bytes).first(frames * frameBytes)});
            std::this_thread::yield();
            return m_isEnding ? S_FALSE : S_OK; // what a flush or a stop cuts off is lost
        });
    }
    void Hear(std::span<const BYTE> data) const {
        if (m_format != SampleFormat::Float32) return;
        for (size_t i = 0; i + 4 <= data.size(); i += 4) {
            float sample;
            std::memcpy(&sample, data.data() + i, 4);
            Require(std::fabs(sample) < 100, "the sound is broken");
        }
    }
    std::string Save() {
        const auto stream = MakeComponent<MemoryStream>();
        Require(m_state->Save(stream.Get(), TRUE) == S_OK, "the state cannot be saved");
        return stream->GetBytes();
    }
    HRESULT Load(const std::string& bytes) { return m_state->Load(MakeComponent<MemoryStream>(bytes).Get()); }

    ProjectLock& m_project;
    Random& m_random;
    const int m_channels;
    SampleFormat m_format = SampleFormat::Float32;
    std::atomic<bool> m_isEnding = false;
    ComPtr<IBaseFilter> m_effect;
    const ComPtr<IPersistStream> m_state;
    const ComPtr<IMfxSoftSynth> m_synth;
    Player m_player;
    std::string m_saved;
};

void PlayTracks(const Library& library, int channels, ProjectLock& project, Handle& handle, unsigned seed,
                Progress& progress) {
    Random random(seed);
    while (!stop) {
        progress.Begin("a new track");
        auto track = std::make_unique<Track>(library, channels, project, random);
        handle.Set(track->GetParams());
        for (int i = random() % 40; i > 0 && !stop; --i)
            progress.Begin(track->DoSomething());
        progress.Begin("the end of a track");
        if (random() % 2) handle.Set({});
        track.reset();
    }
    handle.Set({});
}

} // namespace

int main(int count, char** arguments) {
    const int seconds = count > 1 ? std::atoi(arguments[1]) : 5;
    const unsigned seed = count > 2 ? static_cast<unsigned>(std::atol(arguments[2])) : std::random_device()();
    std::printf("hostile_host: seed %u\n", seed);
    std::fflush(stdout);

    const PrivateRegistry registry;
    const CTestFolder folder;
    const std::unique_ptr<Library> libraries[] = {LoadWithModel(CHORUSSTEREO_FILE, folder.path),
                                                  LoadWithModel(CHORUSMONO_FILE, folder.path)};

    ProjectLock project;
    Handle handles[2];
    Progress progress[] = {Progress("the stereo track"),     Progress("the mono track"),
                           Progress("automation of stereo"), Progress("automation of mono"),
                           Progress("the stereo editor"),    Progress("the mono editor")};
    std::vector<std::thread> threads;
    for (unsigned i = 0; i < std::size(progress); ++i)
        threads.emplace_back([&, i] {
            Handle& handle = handles[i % 2];
            if (i < 2)
                PlayTracks(*libraries[i], i == 0 ? 2 : 1, project, handle, seed + i, progress[i]);
            else
                (i < 4 ? Automate : Edit)(handle, seed + i, progress[i]);
            progress[i].End();
        });
    for (int i = 0; !std::all_of(std::begin(progress), std::end(progress),
                                 [](const Progress& thread) { return thread.HasEnded(); });
         ++i) {
        stop = i >= seconds;
        std::this_thread::sleep_for(1s);
        for (Progress& thread : progress)
            thread.Check();
    }
    for (std::thread& thread : threads)
        thread.join();
    for (const auto& library : libraries) {
        for (int i = 0; i < 500 && !library->CanUnload(); ++i) // edits may still be on their way
            std::this_thread::sleep_for(10ms);
        Require(library->CanUnload(), "something of a deleted track is left");
    }
    std::printf("hostile_host: %ld actions, %ld edits\n", progress[0].GetSteps() + progress[1].GetSteps(),
                progress[4].GetSteps() + progress[5].GetSteps());
}
