// plughost: loads a plug-in, sends a sound file through it, shows its editor and saves its state.
#include "dxwrapper/DXCustomData.h"
#include "host/AutomationClient.h"
#include "host/EditorWindow.h"
#include "host/FileContent.h"
#include "host/InputError.h"
#include "host/Library.h"
#include "host/MemoryStream.h"
#include "host/MfxContext.h"
#include "host/MidiFile.h"
#include "host/Numbers.h"
#include "host/Options.h"
#include "host/Player.h"
#include "host/PrivateRegistry.h"
#include "host/WaveFile.h"
#include "platform/ReplacementFile.h"
#include "platform/display/Headless.h"
#include "platform/streaming/FilterPresets.h"

#include <atomic>
#include <clocale>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <iterator>
#include <unistd.h>

using namespace Host;
using Ardel::Audio::DX::IDXCustomData;

namespace {

// Exit statuses, which the usage text explains.
constexpr int pluginFailed = 1;
constexpr int wrongInput = 2;

// Ends the program with the status `wrongInput` unless the condition is true.
void Require(bool condition, const std::string& reason) {
    if (!condition) throw InputError(reason);
}

// Ends the program with the status `pluginFailed` unless the condition is true.
void RequireOfPlugin(bool condition, const std::string& reason) {
    if (!condition) throw std::runtime_error(reason);
}

std::string ToText(double value) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::general, 7).ptr};
}

template <class I>
ComPtr<I> RequireInterface(IBaseFilter& effect, const char* reasonIfMissing) {
    auto found = ComPtr<I>::From(&effect);
    RequireOfPlugin(static_cast<bool>(found), reasonIfMissing);
    return found;
}

// Uses an interface of our own plug-ins, because IMediaParams offers only values from 0 to 1, without units.
auto& GetParameters(IBaseFilter& effect) {
    constexpr char reason[] = "the plug-in does not describe its parameters, as --list and --set require";
    const auto data = RequireInterface<IDXCustomData>(effect, reason);
    auto* const connections = data->GetGUIConnections();
    RequireOfPlugin(connections && connections->inputParams, reason);
    return *connections->inputParams;
}

void PrintParameters(IBaseFilter& effect) {
    auto& parameters = GetParameters(effect);
    std::printf("%-10s %-6s %-14s %-9s %s\n", "name", "unit", "range", "default", "value");
    for (int i = 0; i < parameters.GetCount(); ++i) {
        const auto& info = parameters.Get(i).GetInfo();
        const char* const unit = info.GetUnit();
        std::printf("%-10s %-6s %-14s %-9s %s\n", info.GetName(), unit ? unit : "",
                    (ToText(info.GetMin()) + " to " + ToText(info.GetMax())).c_str(),
                    ToText(info.GetDefaultValue()).c_str(), ToText(parameters.Get(i).GetValue()).c_str());
    }
    Require(std::fflush(stdout) == 0, "the parameters cannot be printed");
}

constexpr char noSuchParameter[] = ": the plug-in has no such parameter; --list prints the names";

void SetParameter(IBaseFilter& effect, const Assignment& assignment) {
    auto& parameters = GetParameters(effect);
    for (int i = 0; i < parameters.GetCount(); ++i) {
        auto& parameter = parameters.Get(i);
        const auto& info = parameter.GetInfo();
        if (assignment.name != info.GetName()) continue;
        const auto value = ParseNumber(assignment.value);
        Require(value && *value >= info.GetMin() && *value <= info.GetMax(),
                assignment.name + ": \"" + assignment.value + "\" is not a number from " +
                    ToText(info.GetMin()) + " to " + ToText(info.GetMax()));
        parameter.BeginCapture();
        parameter.SetValue(*value);
        parameter.EndCapture();
        return;
    }
    throw InputError(assignment.name + noSuchParameter);
}

void AddEnvelope(AutomationClient& automation, const EnvelopeOption& envelope) {
    const auto index = automation.Find(envelope.name);
    Require(index.has_value(), envelope.name + noSuchParameter);
    constexpr double unitsPerSecond = 1e7; // of REFERENCE_TIME
    const auto toTime = [](double seconds) {
        return static_cast<REFERENCE_TIME>(seconds * unitsPerSecond + 0.5); // rounded
    };
    RequireOfPlugin(SUCCEEDED(automation.AddSegment(*index, envelope.curve, toTime(envelope.startSeconds),
                                                    toTime(envelope.endSeconds), envelope.from, envelope.to)),
                    envelope.name + ": the plug-in does not accept the envelope");
}

void LoadProgram(IBaseFilter& effect, int program) {
    const auto presets = RequireInterface<IStaticFilterPreset>(effect, "the plug-in has no presets");
    LONG count = 0;
    presets->GetPresetCount(&count);
    const std::string number = std::to_string(program);
    Require(program < count, "--program: there is no preset " + number + "; the plug-in has " +
                                 std::to_string(count) + " factory presets, numbered from 0");
    Require(SUCCEEDED(presets->LoadPreset(program)), "--program: preset " + number + " cannot be loaded");
}

constexpr char noState[] = "the plug-in does not support saving and loading its state";

void LoadState(IBaseFilter& effect, const std::string& path) {
    const auto state = RequireInterface<IPersistStream>(effect, noState);
    const auto stream = MakeComponent<MemoryStream>(ReadFile(path));
    Require(SUCCEEDED(state->Load(stream.Get())), path + ": not a saved state of this plug-in");
}

std::string GetState(IBaseFilter& effect) {
    const auto state = RequireInterface<IPersistStream>(effect, noState);
    const auto stream = MakeComponent<MemoryStream>();
    constexpr BOOL clearDirty = TRUE;
    RequireOfPlugin(SUCCEEDED(state->Save(stream.Get(), clearDirty)), "the plug-in could not save its state");
    return stream->GetBytes();
}

void WriteState(const std::string& bytes, const std::string& path) {
    Require(ReplacementFile(path).Finish(bytes.data(), bytes.size()), path + ": cannot be written");
}

// Returns the path that a link leads to. Other paths are returned unchanged, and so are links to pipes and
// missing files.
std::string FollowLink(const std::string& path) {
    std::error_code error;
    if (!std::filesystem::is_symlink(path, error)) return path;
    const auto target = std::filesystem::canonical(path, error);
    return error ? path : target.string();
}

// The last signal that was postponed, or 0.
std::atomic<int> postponedSignal = 0;
// Set when the editor opens. StopPostponingSignals resets it, normally when the user's settings are saved.
std::atomic<bool> postponesSignals = false;
// Deleted if a signal ends the program. May be null.
std::atomic<const char*> temporaryFile = nullptr;

void EndProgram(int signal) {
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

// Called when a signal asks the program to end, for example after Ctrl+C or because the terminal has been
// closed.
void HandleEndingSignal(int signal) {
    if (postponesSignals) {
        // A closed terminal may send several signals immediately after each other. But if the editor has
        // stopped responding, the user must still be able to end the program by pressing Ctrl+C again.
        constexpr time_t patienceSeconds = 5;
        static std::atomic<time_t> firstTime = 0;
        const time_t now = std::time(nullptr);
        // firstTime is set before postponedSignal. Otherwise, a second signal that interrupts this function
        // between the two lines would find firstTime = 0, and end the program immediately.
        if (!postponedSignal) firstTime = now;
        postponedSignal = signal;
        const bool mayStillRespond = now - firstTime <= patienceSeconds;
        if (mayStillRespond) return; // the program ends after the editor has closed
    }
    if (const char* const file = temporaryFile) unlink(file);
    EndProgram(signal);
}

// Called each time it is needed, because a plug-in's library may have installed a handler of its own.
void InstallSignalHandler() {
    for (const int signal : {SIGHUP, SIGINT, SIGTERM}) {
        struct sigaction current = {};
        sigaction(signal, nullptr, &current);
        const bool isIgnored = current.sa_handler == SIG_IGN; // for example because of nohup
        if (!isIgnored) std::signal(signal, HandleEndingSignal);
    }
}

// From now on, signals end the program immediately. So does one that has been postponed.
void StopPostponingSignals() {
    postponesSignals = false;
    if (postponedSignal) EndProgram(postponedSignal);
}

void CloseEditorAfterSignal(HWND window, UINT, UINT_PTR, DWORD) {
    if (postponedSignal) PostMessageA(window, WM_CLOSE, 0, 0);
}

std::unique_ptr<EditorWindow> OpenEditor(const Library& library, IBaseFilter& effect,
                                         const Options& options) {
    std::string error;
    const std::string title = std::filesystem::path(options.plugin).stem();
    auto editor = EditorWindow::Open(library, effect, title, error);
    RequireOfPlugin(editor != nullptr, error);
    return editor;
}

// Returns when the window has been closed.
void ShowEditor(const Library& library, IBaseFilter& effect, const Options& options) {
    const auto editor = OpenEditor(library, effect, options);
    // Signal handlers can't close windows, so a timer does.
    constexpr UINT_PTR timer = 1;
    constexpr UINT intervalMs = 100;
    SetTimer(editor->GetHandle(), timer, intervalMs, CloseEditorAfterSignal);
    postponesSignals = true;
    InstallSignalHandler();
    editor->Run();
}

void SaveScreenshot(const Library& library, IBaseFilter& effect, const Options& options) {
    platform::headless::Start();
    const MessageReader reader; // closes dialogs that nobody would see
    const auto editor = OpenEditor(library, effect, options);
    const platform::headless::Picture picture = TakeScreenshot(*editor);
    RequireOfPlugin(!picture.pixels.empty(), "the plug-in's editor is empty, so no picture was saved");
    Require(SavePng(picture, options.screenshot), options.screenshot + ": cannot be written");
}

// Sends MIDI messages to the plug-in, each just before the buffer during which it is due.
class MidiPlayer {
public:
    MidiPlayer(IBaseFilter& effect, std::vector<MidiMessage> messages, int rateHz)
        : synth_(RequireInterface<IMfxSoftSynth>(effect, "--midi: the plug-in does not accept MIDI")),
          messages_(std::move(messages)), rateHz_(rateHz) {
        synth_->Connect(MakeComponent<MfxContext>(MfxSetup{.rateHz = rateHz}).Get());
        synth_->OnStart(0);
    }
    ~MidiPlayer() { synth_->Disconnect(); }
    MidiPlayer(const MidiPlayer&) = delete;
    MidiPlayer& operator=(const MidiPlayer&) = delete;

    // Sends the messages for the next buffer, which contains `frames` frames.
    void SendNext(size_t frames) {
        constexpr double ticksPerSecond = 1920; // MfxSetup's default tempo: 2 beats of 960 ticks
        endFrame_ += static_cast<int64_t>(frames);
        const double endSeconds = static_cast<double>(endFrame_) / rateHz_;
        std::vector<MfxData> due;
        for (; next_ < messages_.size() && messages_[next_].seconds < endSeconds; ++next_) {
            const MidiMessage& message = messages_[next_];
            due.push_back({.ticks = static_cast<LONG>(message.seconds * ticksPerSecond),
                           .status = message.bytes[0],
                           .data1 = message.bytes[1],
                           .data2 = message.bytes[2],
                           .padding = 0});
        }
        constexpr LONG unused = 0;
        if (!due.empty()) synth_->OnData(unused, MakeComponent<MfxDataQueue>(std::move(due)).Get());
    }

private:
    const ComPtr<IMfxSoftSynth> synth_;
    const std::vector<MidiMessage> messages_;
    const int rateHz_;
    size_t next_ = 0;
    int64_t endFrame_ = 0; // where the latest buffer ends
};

void CheckInputFormat(IBaseFilter& effect, const Options& options, int channels, int rateHz) {
    ComPtr<IPin> input;
    effect.FindPin(u"Input", input.Out());
    Require(static_cast<bool>(input), "the plug-in has no input for sound");
    const auto accepts = [&](int channelCount) {
        const CMediaType type = MakeMediaType(MakeWaveFormat(options.format, channelCount, rateHz));
        return input->QueryAccept(&type) == S_OK;
    };
    if (accepts(channels)) return;
    const char* const advice = accepts(2)   ? "; use a stereo file or another plug-in"
                               : accepts(1) ? "; use a mono file or another plug-in"
                                            : "";
    throw InputError(options.input + ": the plug-in does not accept sound with " + std::to_string(channels) +
                     (channels == 1 ? " channel" : " channels") + " at " + std::to_string(rateHz) + " Hz" +
                     advice);
}

std::unique_ptr<WaveReader> OpenInput(IBaseFilter& effect, const Options& options) {
    auto reader = WaveReader::Open(options.input);
    CheckInputFormat(effect, options, reader->GetChannels(), reader->GetRateHz());
    return reader;
}

// Returns false if the path is empty, and for pipes and terminals, which can be read or written only once.
// The path "-" stands for the standard input, which may be a pipe or a terminal.
bool CanBeOpenedAgain(const std::string& path) {
    std::error_code error;
    const bool isSpecial = std::filesystem::is_other(path, error);
    return !path.empty() && path != "-" && !isSpecial;
}

// Reports errors that would otherwise appear only after the user has closed the editor. The files are closed
// again, because the user may replace them while the editor is open.
void CheckFilesAndDisplay(IBaseFilter& effect, const Options& options) {
    if (CanBeOpenedAgain(options.input)) OpenInput(effect, options);
    if (CanBeOpenedAgain(options.midiFile)) ReadMidiFile(options.midiFile);
    for (const std::string& path : {options.output, options.saveState, options.screenshot})
        if (CanBeOpenedAgain(path))
            Require(ReplacementFile(path).Get() != nullptr, path + ": cannot be written");
    if (options.editor && options.screenshot.empty())
        Require(!platform::headless::IsActive(),
                "--editor: there is no display; add --screenshot FILE.png to save a picture instead");
}

// While this object exists, a signal that ends the program, for example after Ctrl+C, deletes the file first.
class DeletionOnSignal {
public:
    explicit DeletionOnSignal(std::string path) : path_(std::move(path)) {
        temporaryFile = path_.c_str();
        InstallSignalHandler();
    }
    ~DeletionOnSignal() { temporaryFile = nullptr; }
    DeletionOnSignal(const DeletionOnSignal&) = delete;
    DeletionOnSignal& operator=(const DeletionOnSignal&) = delete;

private:
    const std::string path_;
};

void ReportClipping(const std::string& path, const char* label, int64_t samples, const char* advice) {
    if (samples > 0)
        std::fprintf(stderr, "plughost: %s: %s: %lld; %s\n", path.c_str(), label,
                     static_cast<long long>(samples), advice);
}

// Sends sound through the effect. `read` fills a block and returns the number of frames in it; 0 is the end.
// `write` gets the effect's output. If it returns false, the sound ends early.
void Stream(IBaseFilter& effect, const WAVEFORMATEX& format, int blockFrames,
            const std::function<size_t(BYTE* block)>& read,
            const std::function<bool(std::span<const BYTE> output)>& write) {
    const CMediaType type = MakeMediaType(format);
    std::vector<BYTE> block(static_cast<size_t>(blockFrames) * format.nBlockAlign);
    // After player.Start, the streaming thread calls sendNextBlock for each block, and passes the effect's
    // output to receiveOutput.
    bool canWrite = true;
    const auto receiveOutput = [&](std::span<const BYTE> output) { canWrite = canWrite && write(output); };
    bool isFirstBlock = true;
    const auto sendNextBlock = [&](SourceFilter& source) {
        const size_t frames = canWrite ? read(block.data()) : 0;
        if (frames == 0) return S_FALSE; // ends the stream
        SourceBuffer buffer{.data = {block.data(), frames * format.nBlockAlign}};
        if (std::exchange(isFirstBlock, false)) {
            buffer.start = 0;
            buffer.discontinuity = true;
        }
        return source.Push(buffer);
    };
    Player player({.types = {type}, .bufferBytes = static_cast<LONG>(block.size())}, &effect,
                  {.types = {type}, .onData = receiveOutput});
    RequireOfPlugin(SUCCEEDED(player.Connect()) && SUCCEEDED(player.Pause()) && SUCCEEDED(player.Run()),
                    "the plug-in could not start processing sound");
    player.Start(sendNextBlock);
    const HRESULT result = player.Finish();
    player.Stop();
    RequireOfPlugin(SUCCEEDED(result), "the plug-in failed while processing sound");
}

void ProcessSoundFile(IBaseFilter& effect, const Options& options) {
    StopPostponingSignals();
    const auto reader = OpenInput(effect, options);
    const int channels = reader->GetChannels();
    const int rateHz = reader->GetRateHz();
    std::unique_ptr<MidiPlayer> midi;
    if (!options.midiFile.empty())
        midi = std::make_unique<MidiPlayer>(effect, ReadMidiFile(options.midiFile), rateHz);
    const auto writer =
        WaveWriter::Create(options.output, options.format, channels, rateHz, reader->GetMaxFrames());
    const DeletionOnSignal deletion(writer->GetTemporaryPath());

    const auto read = [&](BYTE* block) {
        const size_t frames = reader->Read(options.format, block, static_cast<size_t>(options.blockFrames));
        if (midi) midi->SendNext(frames);
        return frames;
    };
    int64_t samplesAtLimit = 0;
    const auto write = [&](std::span<const BYTE> output) {
        samplesAtLimit += CountSamplesAtLimit(output, options.format);
        return writer->Write(output.data(), output.size()); // Finish reports a failure
    };
    Stream(effect, MakeWaveFormat(options.format, channels, rateHz), options.blockFrames, read, write);

    // An existing output file is replaced only by Finish, so it survives these failures.
    Require(!reader->IsDamaged(), options.input + ": the file is damaged");
    writer->Finish();
    // A lower Gain wouldn't help here: these samples are clipped before they reach the plug-in.
    ReportClipping(options.input, "clipped samples", reader->GetClippedSamples(), "use the default format");
    // In the output, a sample may also be exactly at the limit without being clipped.
    ReportClipping(options.output, "samples that are probably clipped", samplesAtLimit,
                   "lower Gain or use the default format");
}

// The settings that the user has made in the editor are saved first, because a signal ends the program
// immediately during playback. After successful playback, Run saves the final state.
void SaveStateAndProcessSoundFile(IBaseFilter& effect, const Options& options) {
    const std::string state = GetState(effect);
    // An empty state isn't worth saving first: if playback fails, an existing file stays as it was.
    if (state.empty()) return ProcessSoundFile(effect, options);
    // A pipe can be written only once, so it gets the state after playback, or as soon as playback fails. If
    // a file can't be written now, the program tries again at that point.
    const bool canBeSavedTwice = CanBeOpenedAgain(options.saveState);
    const bool isSaved =
        canBeSavedTwice && ReplacementFile(options.saveState).Finish(state.data(), state.size());
    try {
        ProcessSoundFile(effect, options);
    } catch (...) {
        if (!isSaved) WriteState(state, options.saveState);
        throw;
    }
}

void UseHomeFolder(const std::string& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    const auto path = std::filesystem::canonical(folder, error);
    Require(!error, folder + ": the folder cannot be created");
    Require(std::filesystem::is_directory(path), folder + ": not a folder");
    // Without XAUTHORITY, the X library would look in the new home folder for the key to the user's display.
    const char* const home = std::getenv("HOME");
    constexpr int keep = 0, overwrite = 1; // if the variable is already set
    if (home) setenv("XAUTHORITY", (std::filesystem::path(home) / ".Xauthority").c_str(), keep);
    setenv("HOME", path.c_str(), overwrite);
    setenv("XDG_CONFIG_HOME", (path / ".config").c_str(), overwrite);
}

void PrintUsage() {
    const bool isPrinted = std::fputs(usage, stdout) >= 0 && std::fflush(stdout) == 0;
    Require(isPrinted, "the usage text cannot be printed");
}

ComPtr<IBaseFilter> CreateEffect(const Library& library) {
    RequireOfPlugin(SUCCEEDED(library.Register()), "the plug-in could not register itself");
    const auto effects = library.FindEffects();
    auto effect = effects.empty() ? ComPtr<IBaseFilter>() : library.CreateEffect(effects[0]);
    RequireOfPlugin(static_cast<bool>(effect), "the plug-in could not create an audio effect");
    return effect;
}

// The usage text documents the order of these steps.
void Run(Options options) {
    // The state may be saved twice. After the first time, /dev/stdout would lead to the file that was
    // replaced.
    options.saveState = FollowLink(options.saveState);
    if (!options.dataFolder.empty()) UseHomeFolder(options.dataFolder);
    const PrivateRegistry registry;
    std::string error;
    const auto library = Library::Load(options.plugin, error);
    Require(library != nullptr, error);
    const auto effect = CreateEffect(*library);

    AutomationClient automation(effect.Get());
    if (!options.loadState.empty()) LoadState(*effect, options.loadState);
    if (options.program) LoadProgram(*effect, *options.program);
    for (const Assignment& assignment : options.assignments)
        SetParameter(*effect, assignment);
    for (const EnvelopeOption& envelope : options.envelopes)
        AddEnvelope(automation, envelope);
    if (options.list) PrintParameters(*effect);
    CheckFilesAndDisplay(*effect, options);
    const bool takesScreenshot = !options.screenshot.empty(); // instead of showing the editor to the user
    if (takesScreenshot)
        SaveScreenshot(*library, *effect, options);
    else if (options.editor)
        ShowEditor(*library, *effect, options);

    const bool savesState = !options.saveState.empty();
    const bool wasInterrupted = postponedSignal != 0; // for example by Ctrl+C while the editor was open
    if (!options.input.empty() && !wasInterrupted) {
        const bool savesUsersWork = savesState && options.editor && !takesScreenshot;
        if (savesUsersWork)
            SaveStateAndProcessSoundFile(*effect, options);
        else
            ProcessSoundFile(*effect, options);
    }
    // The state is saved even if SaveStateAndProcessSoundFile has already done so, because MIDI messages and
    // envelopes may have changed parameters during playback.
    if (savesState) WriteState(GetState(*effect), options.saveState);
}

} // namespace

int main(int count, char** arguments) {
    // Typing into the editor's text fields uses the input method of the user's locale. LC_ALL would also
    // change how numbers are read and written.
    std::setlocale(LC_CTYPE, "");
    if (count < 2) {
        std::fputs(usage, stderr);
        return wrongInput;
    }
    const auto fail = [](int status, const std::exception& error) {
        std::fprintf(stderr, "plughost: %s\n", error.what());
        return status;
    };
    try {
        const Options options = ParseOptions({arguments + 1, static_cast<size_t>(count - 1)});
        if (options.help)
            PrintUsage();
        else
            Run(options);
        // The shell then knows that the program was interrupted, and doesn't continue with a script's next
        // command.
        if (postponedSignal) EndProgram(postponedSignal);
        return EXIT_SUCCESS;
    } catch (const InputError& error) {
        return fail(wrongInput, error);
    } catch (const std::exception& error) {
        return fail(pluginFailed, error);
    }
}
