// A stress test. It simulates a host that plays tracks with both plug-ins, and edits, automates, saves,
// damages and deletes them on several threads at the same time. Like many hosts, it locks its project for
// most commands of the user, and whenever a plug-in reports an edit.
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
#include "tests/Await.h"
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
// The automation and the editors pick a parameter from 0 to rows - 1, that is 0 to 8.
constexpr DWORD rows = 9;

// Set by main and polled by the loops of all the other threads.
std::atomic<bool> stop = false;

// Unlike assert, this also works in builds that define NDEBUG. It ends the whole process from
// whichever thread calls it.
void Require(bool condition, const char* reason) {
    if (condition) return;
    std::fprintf(stderr, "hostile_host: %s\n", reason);
    std::abort();
}

// Records what a thread is doing. If the thread hangs for a minute, the program reports this and aborts.
class Progress {
public:
    explicit Progress(const char* name) : name_(name) {}
    // Stores just the pointer, which the main thread may read much later, so pass string literals.
    void Begin(const char* action) { action_ = action, ++steps_; }
    // Called by the main thread about once a second. This is why seen_ and secondsWithout_, which
    // nothing else uses, need not be atomic.
    void Check() {
        if (ended_) return;
        const long steps = steps_;
        // Any new step resets the count. If steps_ stays at 12, the count goes 1, 2, 3 and so on,
        // and the 60th such check in a row aborts.
        secondsWithout_ = steps == seen_ ? secondsWithout_ + 1 : 0;
        seen_ = steps;
        if (secondsWithout_ < 60) return;
        std::fprintf(stderr, "hostile_host: %s hangs in \"%s\"\n", name_, action_.load());
        std::abort();
    }
    void End() { ended_ = true; }
    bool HasEnded() const { return ended_; }
    long GetSteps() const { return steps_; }

private:
    const char* const name_;
    std::atomic<const char*> action_ = "the beginning";
    std::atomic<long> steps_ = 0;
    std::atomic<bool> ended_ = false;
    long seen_ = 0;
    int secondsWithout_ = 0;
};

using ProjectLock = std::recursive_mutex;

// Plays the host's side of an edit. If a plug-in holds a lock of its own during these calls while
// another thread has the project's lock and waits for the plug-in, both hang, and Progress reports
// it.
class EditListener final : public CUnknown, public IMediaParamsUICallback {
public:
    explicit EditListener(ProjectLock& project) : CUnknown(nullptr), project_(project) {}
    DECLARE_IUNKNOWN

    HRESULT ParamsBeginCapture(DWORD*, DWORD) override { return OnEdit(); }
    HRESULT ParamsChanged(DWORD*, DWORD, MP_DATA*) override { return OnEdit(); }
    HRESULT ParamsEndCapture(DWORD*, DWORD) override { return OnEdit(); }

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IMediaParamsUICallback::iid) return GetInterface<IMediaParamsUICallback>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }

private:
    // Taking the lock is the whole point; there is nothing to do under it. The mutex is recursive,
    // because a command in Track::DoSomething may cause an edit on the thread that already holds
    // it.
    HRESULT OnEdit() {
        const std::lock_guard hold(project_);
        return S_OK;
    }

    ProjectLock& project_;
};

// Gives the automation and editor threads access to the current track. They may still use its parameters
// after the track has been deleted.
class CurrentParams {
public:
    // After the swap, the old reference is in the parameter, which is destroyed after the guard.
    // So if this was the last reference, the filter is destroyed without lock_ being held.
    void Set(ComPtr<IMediaParams> params) {
        const std::lock_guard hold(lock_);
        std::swap(params_, params);
    }
    // Returns a reference of the caller's own, which stays valid when another thread calls Set
    // right afterwards.
    ComPtr<IMediaParams> Get() {
        const std::lock_guard hold(lock_);
        return params_;
    }

private:
    std::mutex lock_;
    ComPtr<IMediaParams> params_;
};

void Automate(CurrentParams& track, unsigned seed, Progress& progress) {
    Random random(seed);
    while (!stop) {
        const auto params = track.Get();
        if (!params) {
            std::this_thread::yield();
            continue;
        }
        // One reference serves for 50 calls, so the track is often replaced or deleted in the
        // middle of them.
        for (int i = 0; i < 50; ++i) {
            const DWORD row = random() % rows;
            // A value from 0 to 1 in steps of 0.001: a remainder of 250 gives 0.25.
            const MP_DATA value = static_cast<MP_DATA>(random() % 1001) / 1000;
            // In units of 100 ns, the segment starts within the first second and lasts less than
            // 0.2 seconds. It may also be empty.
            const auto start = static_cast<REFERENCE_TIME>(random() % 10000000);
            const REFERENCE_TIME end = start + static_cast<REFERENCE_TIME>(random() % 2000000);
            // The curve types are single bits, so this gives 1, 2, 4, 8 or 16.
            const auto curve = static_cast<MP_CURVE_TYPE>(1 << random() % 5);
            MP_ENVELOPE_SEGMENT segment = {start, end, value, 1 - value, curve, 0};
            MP_DATA read = 0;
            progress.Begin("automation");
            switch (random() % 8) {
            case 0:
                // One time in four, this clears the range for all parameters instead of one.
                params->FlushEnvelope(random() % 4 ? row : DWORD_ALLPARAMS, start, end);
                break;
            case 1:
                params->AddEnvelope(row, 1, &segment);
                break;
            case 2:
                // This has to hold at any moment, even while other threads set values, add
                // envelopes or load a damaged state.
                Require(params->GetParam(row, &read) == S_OK && read >= 0 && read <= 1,
                        "a value is beyond 0 to 1");
                break;
            case 3:
                // This may be the last reference to the filter, which is then destroyed on this thread.
                ComPtr<IBaseFilter>::From(params.Get());
                break;
            // Four of the eight numbers end up here, so half of the calls set a value.
            default:
                params->SetParam(row, value);
            }
        }
    }
}

void Edit(CurrentParams& track, unsigned seed, Progress& progress) {
    Random random(seed);
    while (!stop) {
        // The temporary reference keeps the filter alive until the query has returned one of its
        // own.
        const auto editor = ComPtr<IMediaParamsUICallback>::From(track.Get().Get());
        if (!editor) {
            std::this_thread::yield();
            continue;
        }
        DWORD row = random() % rows;
        // A complete gesture counts as one step: begin, ten changes, end. The loop does not look
        // at stop inside it, so a capture that has begun is also ended.
        progress.Begin("an edit");
        editor->ParamsBeginCapture(&row, 1);
        for (int i = 0; i < 10; ++i) {
            MP_DATA value = static_cast<MP_DATA>(random() % 1001) / 1000;
            editor->ParamsChanged(&row, 1, &value);
        }
        editor->ParamsEndCapture(&row, 1);
    }
}

// Works on its own copy, so the caller's good state survives. It makes one to eight changes, since
// i starts at 0 to 7 and 0 still counts, but stops early if nothing is left to damage.
std::string Damage(std::string state, Random& random) {
    for (int i = random() % 8; i >= 0 && !state.empty(); --i) {
        const size_t at = random() % state.size();
        // Limits the piece to what follows the position. With 1000 bytes, a position of 950 and a
        // draw of 120, the length is 50.
        const size_t length = std::min<size_t>(random() % 200, state.size() - at);
        switch (random() % 4) {
        case 0:
            state[at] = static_cast<char>(random());
            break;
        case 1:
            state.erase(at, length);
            break;
        case 2:
            // Repeats a piece from elsewhere in the state. The substring is a copy, so the
            // insertion cannot disturb its source.
            state.insert(at, state.substr(random() % state.size(), length));
            break;
        default:
            // Cutting off the end is rarer than the other kinds, one change in sixteen, because it
            // takes away what later changes could damage. Otherwise this step does nothing.
            if (random() % 4 == 0) state.resize(at);
        }
    }
    return state;
}

// Assigns MIDI controllers to "Delay" and "Depth", so that the streaming thread edits parameters, too.
std::string AssignControllers(std::string state) {
    const std::string isDefault = "MIDIInputDefault=\"1\"";
    const size_t at = state.find(isDefault);
    const size_t params = state.find("<inputParams");
    // Both positions are used without further checks, so a changed format of the state must end
    // the test here.
    Require(at != state.npos && params != state.npos, "the state is not what it was");
    // The insertion comes first, yet the position of the flag remains right as long as the flag
    // precedes the parameters in the text. The replacement below has the same length and moves
    // nothing.
    state.insert(
        params,
        "<MIDIInputSettings>"
        "<setting4 version=\"3\" channel=\"1\" number=\"20\" midiEnabled=\"1\" min=\"0\" max=\"30\"/>"
        "<setting5 version=\"3\" channel=\"1\" number=\"21\" midiEnabled=\"1\" min=\"0\" max=\"100\"/>"
        "</MIDIInputSettings>");
    state.replace(at, isDefault.size(), "MIDIInputDefault=\"0\"");
    // The four bytes at offset 24 hold the number of bytes that follow them, so they must be
    // updated after the insertion. A state of 1028 bytes gets 1000.
    const auto length = static_cast<ULONG>(state.size() - 28);
    return state.replace(24, 4, reinterpret_cast<const char*>(&length), 4);
}

// Loads a copy of the plug-in with a model that connects two parameters: when one of them changes, the thread
// of the models edits the other.
std::unique_ptr<Library> LoadWithModel(const fs::path& plugin, const fs::path& folder) {
    // The plug-in's data folder is named after its file: "X.so" belongs with "X data". Both are
    // copied side by side, so the model is added to the copy and the built plug-in stays as it is.
    const fs::path data = folder / (plugin.stem().string() + " data");
    fs::copy(plugin, folder);
    fs::copy(plugin.parent_path() / data.filename(), data, fs::copy_options::recursive);
    fs::create_directories(data / "Model");
    // The temporary stream is closed at the end of this statement, so the model is complete on
    // disk before the library is loaded.
    std::ofstream(data / "Model" / "model.model")
        << R"(<MODEL><PARAM_CONNECTION id1="dsp.input2" id2="dsp.input3"/></MODEL>)";
    std::string error;
    auto library = Library::Load(folder / plugin.filename(), error);
    Require(library && library->Register() == S_OK, "a plug-in cannot be loaded");
    return library;
}

// One filter in a running player. The thread that creates a track also gives it commands and
// deletes it, while the player's thread pushes sound through it. Members are declared in the order
// in which the constructor needs them: the effect before its interfaces and the player.
class Track {
public:
    Track(const Library& library, int channels, ProjectLock& project, Random& random)
        : project_(project), random_(random), channels_(channels),
          effect_(library.CreateEffect(library.FindEffects().at(0))),
          state_(ComPtr<IPersistStream>::From(effect_.Get())),
          synth_(ComPtr<IMfxSoftSynth>::From(effect_.Get())),
          player_({.types = {MakeMediaType(MakeWaveFormat(GetFormat(), channels, 48000))}}, effect_.Get(),
                  {.onData = [this](std::span<const BYTE> data) { CheckSound(data); }}) {
        ComPtr<IMediaParamsSetUICallback>::From(effect_.Get())
            ->SetUICallback(MakeComponent<EditListener>(project).Get());
        // Sends the new filter's own state back to it with the controllers added. The result is
        // also the first good state that DoSomething loads or damages.
        saved_ = AssignControllers(Save());
        Require(Load(saved_) == S_OK, "a good state is refused");
        synth_->Connect(MakeComponent<MfxContext>(MfxSetup{}).Get());
        Require(player_.Connect() == S_OK && player_.Run() == S_OK, "a track cannot be played");
        // Comes last, so that sound is pushed once the filter is connected and running.
        Start();
    }
    ~Track() {
        {
            // Stops the filter as a user's command would, under the lock. The block ends before
            // player_.Stop(), because waiting with the lock held could hang.
            const std::lock_guard hold(project_);
            effect_->Stop();
        }
        // Must precede the wait below: from now on, the callback in Start returns S_FALSE instead
        // of asking for another round.
        isEnding_ = true;
        player_.Stop(); // waits for the streaming thread, which may need the project's lock
        synth_->Disconnect();
    }
    // The callbacks of the player hold a pointer to this object, so it must stay where it is.
    Track(const Track&) = delete;
    Track& operator=(const Track&) = delete;

    // The reference shares ownership of the filter, so it may outlive the track.
    ComPtr<IMediaParams> GetParams() const { return ComPtr<IMediaParams>::From(effect_.Get()); }

    // Performs one random action out of twelve numbers and returns its name when it is done.
    // PlayTracks then records that name as a step.
    const char* DoSomething() {
        const unsigned action = random_() % 12;
        // The flush is the one action that runs without the project's lock, so it can meet an edit
        // that is being reported.
        if (action == 0) {
            player_.GetSource().GetOutput().DeliverBeginFlush();
            player_.GetSource().GetOutput().DeliverEndFlush();
            return "flush";
        }
        // Held until the function returns. Edits reported by other threads wait meanwhile; those
        // on this thread get through, as the lock is recursive.
        const std::lock_guard hold(project_);
        switch (action) {
        case 1:
            effect_->Pause();
            return "pause";
        case 2:
            effect_->Stop();
            return "stop";
        case 3:
            // Whatever an earlier damaged state has left in the filter, it must still be able to
            // save.
            saved_ = Save();
            return "save";
        case 4:
            // The result does not matter. The filter may refuse the state or accept parts of it,
            // but it must survive, and saved_ stays undamaged.
            Load(Damage(saved_, random_));
            return "load what is damaged";
        case 5:
            Load(saved_);
            return "load";
        case 6: {
            LONG count = 0;
            const auto presets = ComPtr<IStaticFilterPreset>::From(effect_.Get());
            // If the call fails, count remains 0 and no preset is loaded.
            presets->GetPresetCount(&count);
            for (LONG i = 0; i < count; ++i)
                presets->LoadPreset(i);
            return "presets";
        }
        case 7:
            synth_->OnStart(static_cast<LONG>(random_() % 10000));
            return "start of the song";
        case 8:
        case 9: {
            // From 0 to 19 events, so an empty list occurs as well. Their times are random and not
            // sorted.
            std::vector<MfxEvent> events(random_() % 20);
            for (MfxEvent& event : events) {
                event.ticks = static_cast<LONG>(random_() % 10000);
                event.kind = MFX_CONTROLLER;
                // 20 or 21, the controllers that AssignControllers has connected to parameters.
                // Other numbers would not reach them.
                event.controller = static_cast<BYTE>(20 + random_() % 2);
                event.value = static_cast<BYTE>(random_() % 128);
            }
            synth_->OnEvents(0, 0, 0, MakeComponent<MfxEventQueue>(std::move(events)).Get());
            return "MIDI";
        }
        default:
            // Two of the twelve numbers lead here, so that a filter that was paused or stopped
            // soon runs again.
            effect_->Run(0);
            return "run";
        }
    }

private:
    // Called while player_ is being initialized, and remembers the choice for Start and
    // CheckSound. Call it once per track: a second call would change format_, but not the type
    // that the player was given.
    SampleFormat GetFormat() {
        return format_ =
                   std::array{SampleFormat::Float32, SampleFormat::Pcm16, SampleFormat::Pcm8}[random_() % 3];
    }
    // Prepares 512 frames of a sine and pushes pieces of them again and again. For 16-bit stereo,
    // these are 1024 samples in 2048 bytes.
    void Start() {
        const auto samples = std::make_shared<std::vector<float>>(512 * static_cast<size_t>(channels_));
        for (size_t i = 0; i < samples->size(); ++i)
            (*samples)[i] = std::sin(static_cast<float>(i) / 10);
        const size_t frameBytes = MakeWaveFormat(format_, channels_, 48000).nBlockAlign;
        const auto bytes = std::make_shared<std::vector<BYTE>>(512 * frameBytes);
        ToBytes(samples->data(), samples->size(), format_, bytes->data());
        // The callback shares ownership of the bytes, which it needs long after this function has
        // returned. The float samples are no longer needed then.
        player_.Start([this, bytes, frameBytes, i = 0u](SourceFilter& source) mutable {
            // The sizes run 32, 63, 94 and so on, always from 1 to 512, so a piece is neither
            // empty nor longer than the buffer. As 31 is odd, each size occurs once in 512 calls.
            const size_t frames = ++i * 31 % 512 + 1;
            source.Push({.data = std::span(*bytes).first(frames * frameBytes)});
            std::this_thread::yield();
            return isEnding_ ? S_FALSE : S_OK; // even if a flush or a stop has made Push fail
        });
    }
    // Integer samples cannot leave their range, so just the float format is checked.
    void CheckSound(std::span<const BYTE> data) const {
        if (format_ != SampleFormat::Float32) return;
        for (size_t i = 0; i + 4 <= data.size(); i += 4) {
            float sample;
            std::memcpy(&sample, data.data() + i, 4);
            // The limit is far above the input's peak of 1, so loud settings pass and a runaway
            // feedback does not. NaN fails too, as any comparison with it is false.
            Require(std::fabs(sample) < 100, "the sound is broken");
        }
    }
    std::string Save() {
        const auto stream = MakeComponent<MemoryStream>();
        Require(state_->Save(stream.Get(), TRUE) == S_OK, "the state cannot be saved");
        return stream->GetBytes();
    }
    // Returns the result instead of requiring success, because damaged states come through here as
    // well.
    HRESULT Load(const std::string& bytes) { return state_->Load(MakeComponent<MemoryStream>(bytes).Get()); }

    ProjectLock& project_;
    // Belongs to PlayTracks, so the sequence continues from one track to the next instead of
    // starting again.
    Random& random_;
    const int channels_;
    // Must be declared before player_. GetFormat sets it during the initialization of player_, and
    // a later default value would overwrite the choice.
    SampleFormat format_ = SampleFormat::Float32;
    // Written by the thread that deletes the track and read by the streaming thread.
    std::atomic<bool> isEnding_ = false;
    ComPtr<IBaseFilter> effect_;
    const ComPtr<IPersistStream> state_;
    const ComPtr<IMfxSoftSynth> synth_;
    Player player_;
    std::string saved_;
};

// Creates a track, shares its parameters, performs up to 39 actions and deletes it, until stop is
// set.
void PlayTracks(const Library& library, int channels, ProjectLock& project, CurrentParams& handle,
                unsigned seed, Progress& progress) {
    Random random(seed);
    while (!stop) {
        progress.Begin("a new track");
        auto track = std::make_unique<Track>(library, channels, project, random);
        handle.Set(track->GetParams());
        for (int i = random() % 40; i > 0 && !stop; --i)
            progress.Begin(track->DoSomething());
        progress.Begin("the end of a track");
        // Half of the time, the handle keeps its reference, so automation and edits go on with a
        // filter whose track is gone, until the next track replaces it.
        if (random() % 2) handle.Set({});
        track.reset();
    }
    // The handles in main live on after the threads, so a reference left here would keep the
    // library from being unloaded.
    handle.Set({});
}

} // namespace

int main(int count, char** arguments) {
    const int seconds = count > 1 ? std::atoi(arguments[1]) : 5;
    const unsigned seed = count > 2 ? static_cast<unsigned>(std::atol(arguments[2])) : std::random_device()();
    // Printed and flushed at once, because abort need not write out what is still buffered. The
    // seed repeats the random choices, though not the timing of the threads.
    std::printf("hostile_host: seed %u\n", seed);
    std::fflush(stdout);

    // The order of these declarations counts. The libraries are registered and copied while the
    // registry and the folder exist, and are destroyed before them.
    const PrivateRegistry registry;
    const CTestFolder folder;
    const std::unique_ptr<Library> libraries[] = {LoadWithModel(CHORUSSTEREO_FILE, folder.path),
                                                  LoadWithModel(CHORUSMONO_FILE, folder.path)};

    ProjectLock project;
    // Declared after the libraries, so any reference in here is released before the code of the
    // plug-ins goes away.
    CurrentParams handles[2];
    Progress progress[] = {Progress("the stereo track"),     Progress("the mono track"),
                           Progress("automation of stereo"), Progress("automation of mono"),
                           Progress("the stereo editor"),    Progress("the mono editor")};
    std::vector<std::thread> threads;
    for (unsigned i = 0; i < std::size(progress); ++i)
        threads.emplace_back([&, i] {
            // Even numbers work on the stereo track and odd ones on the mono track, in the order
            // of the names above. Thread 3, for example, automates the mono track with seed + 3.
            CurrentParams& handle = handles[i % 2];
            if (i < 2)
                PlayTracks(*libraries[i], i == 0 ? 2 : 1, project, handle, seed + i, progress[i]);
            else
                (i < 4 ? Automate : Edit)(handle, seed + i, progress[i]);
            progress[i].End();
        });
    // Goes on after stop is set until all threads have ended, so a hang while they finish is
    // noticed, too. With 5 seconds, stop becomes true in the sixth round.
    for (int i = 0; !std::all_of(std::begin(progress), std::end(progress),
                                 [](const Progress& thread) { return thread.HasEnded(); });
         ++i) {
        stop = i >= seconds;
        std::this_thread::sleep_for(1s);
        for (Progress& thread : progress)
            thread.Check();
    }
    // Returns soon, as each thread has already called End, its last action.
    for (std::thread& thread : threads)
        thread.join();
    for (const auto& library : libraries) {
        // Waits, because the last edits may still be on their way to the host.
        const bool canUnload = Await([&] { return library->CanUnload(); });
        Require(canUnload, "the objects of a deleted track still exist");
    }
    // The actions include the creation and the deletion of tracks, and an edit is a whole gesture.
    // The calls of the automation are not counted here.
    std::printf("hostile_host: %ld actions, %ld edits\n", progress[0].GetSteps() + progress[1].GetSteps(),
                progress[4].GetSteps() + progress[5].GetSteps());
}
