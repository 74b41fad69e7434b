// Runs the program plughost with command lines like a user's.
#include "host/Options.h"
#include "host/WaveFile.h"
#include "tests/Await.h"
#include "tests/TestFolder.h"
#include "tests/platform/XServer.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <sndfile.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;
using namespace Host;

namespace {

// Gives each test a new folder with "in.wav": 9600 frames at 48000 Hz, so 0.2 s, in which all
// samples of both channels are 0.5. The folder is a base class and therefore exists before the
// constructor writes to it.
class Plughost : public testing::Test, protected CTestFolder {
protected:
    Plughost() {
        const auto writer = WaveWriter::Create(At("in.wav"), SampleFormat::Float32, 2, 48000);
        const std::vector<float> samples(2 * frames, 0.5f);
        writer->Write(reinterpret_cast<const BYTE*>(samples.data()), samples.size() * 4);
        writer->Finish();
    }

    // Returns the exit status and stores everything that the program prints in `text`. "F/" in the arguments
    // is replaced with the path of the test's folder.
    int Call(std::string arguments) {
        // The space belongs to the pattern, so an "F/" inside a longer path isn't touched. "
        // F/home" becomes a space, the folder's path and "/home".
        for (size_t at; (at = arguments.find(" F/")) != arguments.npos;)
            arguments.replace(at, 2, " " + path.string());
        // Errors go to the same pipe as normal output. This redirection comes last, so if the
        // arguments redirect the output, the errors follow it.
        const std::string command = "'" PLUGHOST_FILE "' " + arguments + " 2>&1";
        FILE* const program = popen(command.c_str(), "r");
        text.clear();
        // Everything is read before pclose, because a program that fills the pipe would otherwise
        // wait forever. An int can tell EOF from the byte 0xFF.
        for (int c; (c = std::fgetc(program)) != EOF;)
            text += static_cast<char>(c);
        const int status = pclose(program);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    std::vector<float> Read(const std::string& name) {
        std::vector<float> samples(4 * frames);
        // Read counts frames, and a stereo frame has two floats. At most twice the length of
        // "in.wav" is read, which leaves room to notice an effect's tail.
        samples.resize(2 * WaveReader::Open(At(name))->Read(samples.data(), 2 * frames));
        return samples;
    }

    static constexpr size_t frames = 9600;
    // The data folder lies in the test's folder too, so the user's own settings neither influence
    // a test nor get changed.
    const std::string stereo = "'" CHORUSSTEREO_FILE "' --data F/home ";
    std::string text;
};

// The server wants a key that exists only in ".Xauthority" in HOME, while --data names a different
// folder. Without XAUTHORITY, the program has to find the key through HOME.
void ShowEditorWithTheKeyInTheUsersHome() {
    const CTestFolder home;
    // This key is valid for every computer and display.
    const std::string key("\xFF\xFF\0\0\0\0\0\x12MIT-MAGIC-COOKIE-1\0\x10", 28);
    // The last byte before the key is its length, 0x10, so exactly 16 characters must follow.
    home.Write(".Xauthority", key + "0123456789abcdef");
    const XServer server("1280x960x24", home.At(".Xauthority").c_str());
    setenv("HOME", home.path.c_str(), 1);
    unsetenv("XAUTHORITY");
    // Without the search for leaks: the X libraries free their memory only when the display is closed.
    const std::string command =
        "ASAN_OPTIONS=detect_leaks=0 '" PLUGHOST_FILE "' '" CHORUSSTEREO_FILE "' --editor --data '" +
        home.At("data") + "' & timeout 60 xdotool search --sync --name ChorusStereo windowkill; wait $!";
    // The status is that of "wait $!", so of the program and not of xdotool. With --sync, xdotool
    // waits until the window exists, and the timeout ends this if it never appears.
    EXPECT_EQ(std::system(command.c_str()), 0);
}

// A temporary folder with an empty sound file, in which the commands of a test run.
struct CSoundFolder : CTestFolder {
    CSoundFolder() {
        fs::current_path(path);
        setenv("ASAN_OPTIONS", "detect_leaks=0", 1); // the X libraries free their memory very late
        CreateInput();
    }
    // Finishing at once gives a valid file without any frames, so playback takes hardly any time
    // once the editor is closed.
    static void CreateInput() { WaveWriter::Create("in.wav", SampleFormat::Float32, 2, 48000)->Finish(); }
};
const std::string program = "'" PLUGHOST_FILE "' '" CHORUSSTEREO_FILE "' --data home ";

// While the editor is open, the input or the folder for the state is deleted.
void LoseFilesWhileTheEditorIsOpen() {
    const CSoundFolder folder;
    mkfifo("pipe", S_IRWXU);
    // Opening for both directions doesn't wait for a partner. Because a reader exists all the
    // time, the program can write without waiting, and the bytes stay in the pipe after it has
    // ended. O_NONBLOCK lets the read below fail instead of hanging if nothing came.
    const int pipe = open("pipe", O_RDWR | O_NONBLOCK); // keeps what the program writes
    const struct {
        std::string state, deleted;
    } cases[] = {{"state", "in.wav"}, {"pipe", "in.wav"}, {"folder/state", "folder"}};
    for (const auto& [state, deleted] : cases) {
        fs::create_directory("folder");
        CSoundFolder::CreateInput(); // the previous case may have deleted it
        // The "&&" fixes the order: the window is there before anything is deleted, and it is
        // closed only after that.
        const std::string command = program + "in.wav out.wav --editor --save-state " + state +
                                    " & timeout 60 xdotool search --sync --name ChorusStereo && rm -r " +
                                    deleted + " && xdotool search --name ChorusStereo windowkill; wait $!";
        // Even with a lost file the program must end by itself with its status for errors, not
        // crash.
        EXPECT_EQ(WEXITSTATUS(std::system(command.c_str())), 2) << state;
    }
    EXPECT_TRUE(fs::exists("state")) << "the settings made in the editor must not be lost";
    char byte;
    EXPECT_EQ(read(pipe, &byte, 1), 1) << "nor if they are sent to another program";
    // The third case counts here: "in.wav" is still there and only the folder for the state is
    // gone.
    EXPECT_TRUE(fs::exists("out.wav")) << "the sound must not be lost if the settings cannot be saved";
    close(pipe);
}

// The state is saved before and after playback. Each time, a new file replaces the old one.
void SaveTheStateThroughALink() {
    const CSoundFolder folder;
    // /dev/stdout is a link that leads to "state" through the shell's redirection. The envelope
    // sets Dry to 0 as soon as playback begins, so a 0 in the file can only come from the save
    // after playback.
    const std::string command = program + "in.wav out.wav --envelope Dry:linear:0:0:0:0 --editor "
                                          "--save-state /dev/stdout > state & timeout 60 xdotool search "
                                          "--sync --name ChorusStereo windowkill; wait $!";
    EXPECT_EQ(std::system(command.c_str()), 0);
    // The current value stands at the end of a line. The status of the pipe is that of grep, so 0
    // means found.
    const std::string findPlayedDry = program + "--load-state state --list | grep -q '^Dry .* 0$'";
    EXPECT_EQ(std::system(findPlayedDry.c_str()), 0);
}

// The user turns a knob and opens something, and then the program gets a signal.
void EndWhileTheEditorIsOpen() {
    const CSoundFolder folder;
    // The coordinates are relative to the window that xdotool found, "%1", and depend on the
    // layout of the editor.
    const std::string openPresets = "mousemove --window %1 380 27 click 1 ";
    const std::string chooseLoad = "sleep 0.5 mousemove_relative 30 44 click 1 ";
    // The 7 is typed without Enter, so the signal comes while the number is still being entered.
    const std::string typeDepth = "mousemove --window %1 181 336 click 1 sleep 0.5 key 7 ";
    // The signal has to work with nothing open, with the presets open, with what is opened from
    // there, and during typing, since each of these may handle events in its own way.
    for (const std::string& opened : {std::string(), openPresets, openPresets + chooseLoad, typeDepth}) {
        // Because of the "&", the shell starts the program with SIGINT ignored. So this signal has no effect.
        const std::string command = program +
                                    "in.wav out.wav --editor --save-state state & timeout 60 xdotool search "
                                    "--sync --onlyvisible --name '^ChorusStereo$' sleep 1 mousemove --window "
                                    "%1 80 265 click 4 sleep 0.5 " +
                                    opened + "sleep 0.5; kill -INT $!; sleep 0.5; kill -HUP $!; wait $!";
        // For a program ended by a signal, the shell reports 128 plus the signal's number, here
        // 128 + 1 = 129.
        EXPECT_EQ(WEXITSTATUS(std::system(command.c_str())), 128 + SIGHUP) << opened;
        // Playback would start only after the editor is closed normally, so there must be no sound
        // file.
        EXPECT_FALSE(fs::exists("out.wav")) << opened;
        // Button 4 is one step of the mouse wheel upwards. At (80, 265) it turns Rate to 0.434,
        // and this change must be in the saved state.
        const std::string findTurnedRate = program + "--load-state state --list | grep -q '^Rate .* 0.434'";
        EXPECT_EQ(std::system(findTurnedRate.c_str()), 0) << opened;
        // Otherwise the next round could succeed with the state of this one.
        fs::remove("state");
    }
}

} // namespace

TEST(PlughostOnScreen, SavesTheStateIfASignalClosesTheEditor) {
    RunOnXServer(EndWhileTheEditorIsOpen, "1280x960x24");
}

TEST(PlughostOnScreen, KeepsTheRestIfAFileIsLost) { RunOnXServer(LoseFilesWhileTheEditorIsOpen); }

TEST(PlughostOnScreen, SavesTheFinalStateThroughALink) { RunOnXServer(SaveTheStateThroughALink); }

TEST(PlughostOnScreen, FindsTheKeyToTheDisplayDespiteAnotherHome) {
    RunOnXServer(ShowEditorWithTheKeyInTheUsersHome);
}

TEST_F(Plughost, PrintsItsUsage) {
    for (const std::string option : {"--help", "-h"}) {
        EXPECT_EQ(Call(option), 0);
        EXPECT_EQ(text, usage);
        // Each write to /dev/full fails for lack of space, so the program must notice that its
        // output was lost.
        EXPECT_EQ(Call(option + " > /dev/full"), 2) << "it is not printed to standard output";
    }
    EXPECT_EQ(Call(""), 2) << "a missing plug-in is an error";
    EXPECT_EQ(text, usage);
}

TEST_F(Plughost, ListsAndSetsParametersInTheirUnits) {
    EXPECT_EQ(Call(stereo + "--set Delay=12.5 --list --save-state F/state"), 0) << text;
    // The last column is the value after --set, the one before it remains 20.
    EXPECT_NE(text.find("Delay      ms     0 to 30        20        12.5\n"), text.npos) << text;
    EXPECT_NE(text.find("Bypass "), text.npos);
    EXPECT_EQ(Call(stereo + "--load-state F/state --list --save-state F/again"), 0) << text;
    EXPECT_NE(text.find(" 12.5\n"), text.npos) << text;
    // Loading a state and saving it again must neither lose nor add anything.
    EXPECT_EQ(fs::file_size(At("state")), fs::file_size(At("again")));
    for (const std::string number : {"+3", "-3", "−3"}) { // the last one has the manual's long minus
        EXPECT_EQ(Call(stereo + "--set Gain=" + number + " --list"), 0) << text;
        // The plus sign isn't printed, and both kinds of minus give the same number.
        EXPECT_NE(text.find(number == "+3" ? " 3\n" : " -3\n"), text.npos) << text;
    }
}

TEST_F(Plughost, PlaysWithAutomationInEveryFormat) {
    for (const std::string format : {"float", "16", "8"}) {
        // The envelope raises Dry from 0 to 1 in 0.1 s, which is 4800 frames. The input is 0.5
        // throughout and Wet is 0, so frame 2400 must be 0.25, and from 4800 on all are 0.5.
        // Blocks of 100 frames must not show as steps.
        EXPECT_EQ(
            Call(stereo +
                 "F/in.wav F/out.wav --set Wet=0 --envelope Dry:linear:0:0.1:0:1 --block 100 --format " +
                 format),
            0)
            << text;
        EXPECT_EQ(text, "");
        const auto output = Read("out.wav");
        ASSERT_GT(output.size(), 2 * frames) << "the effect's tail is missing";
        // Only the left channel is compared. One step of 8 bits is 1/128, or about 0.008, hence
        // the larger tolerance for this format.
        for (size_t i = 0; i < frames; ++i)
            ASSERT_NEAR(output[2 * i], 0.5 * std::min(static_cast<double>(i) / 4800, 1.0),
                        format == "8" ? 0.02 : 1e-3)
                << i;
    }
}

TEST_F(Plughost, ReportsClippedSamples) {
    // The gain lifts 0.5 above full scale in all 9600 * 2 = 19200 samples. With Wet at 0 the tail
    // is silent and adds none to this number.
    const std::string call = stereo + "F/in.wav F/out.wav --set Wet=0 --set Gain=12 ";
    EXPECT_EQ(Call(call), 0);
    EXPECT_EQ(text, "") << "floats are never clipped";
    for (const std::string format : {"16", "8"}) {
        EXPECT_EQ(Call(call + "--format " + format), 0);
        EXPECT_NE(text.find("/out.wav: samples that are probably clipped: 19200;"), text.npos) << text;
        EXPECT_NE(text.find("lower Gain"), text.npos) << text;
    }
    // Now the input is too loud, although the output isn't.
    ASSERT_EQ(Call(call), 0);
    // The floats in "out.wav" are above 1, and the lower gain brings them back into range. So the
    // message must name the input and not the output.
    EXPECT_EQ(Call(stereo + "F/out.wav F/again.wav --set Wet=0 --set Gain=-12 --format 16"), 0);
    EXPECT_NE(text.find("/out.wav: clipped samples: 19200;"), text.npos) << text;
    EXPECT_EQ(text.find("again.wav"), text.npos) << text;
}

TEST_F(Plughost, LeavesNoFileBehindIfASignalEndsIt) {
    // The header of an AU file whose length is unknown: 32-bit floats at 48000 Hz in two channels.
    Write("long.au", std::string(".snd\0\0\0\x18\xFF\xFF\xFF\xFF\0\0\0\6\0\0\xBB\x80\0\0\0\2", 24));
    // 1 GiB at 8 bytes per frame is over 46 minutes of sound, so the program is still busy when
    // the signal arrives.
    fs::resize_file(At("long.au"), 1 << 30); // silence, which needs no space on the disk
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        // Started directly and not by Call, so that the signal reaches the program itself and
        // waitpid can tell how it ended.
        const pid_t program = fork();
        if (program == 0) {
            std::signal(signal, SIG_DFL); // it may be ignored, for example in "nohup ./test"
            execl(PLUGHOST_FILE, "plughost", CHORUSSTEREO_FILE, "--data", At("home").c_str(),
                  At("long.au").c_str(), At("out.wav").c_str(), nullptr);
            // Reached only if execl fails. _exit keeps the child from running the exit handlers of
            // the test program, of which it is a copy.
            _exit(EXIT_FAILURE);
        }
        std::error_code missing; // for which the size is the greatest possible one
        // Adding 1 to the greatest size gives 0, so a missing file counts as empty and the loop
        // goes on waiting.
        const auto hasWritten = [&] { return fs::file_size(At(".saving0"), missing) + 1 > 10000; };
        EXPECT_TRUE(Await(hasWritten));
        kill(program, signal);
        int status = 0;
        waitpid(program, &status, 0);
        // The program must clean up and then die of the signal itself. A normal exit would hide
        // from a calling shell that it was interrupted.
        EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == signal) << status;
        EXPECT_FALSE(fs::exists(At(".saving0")) || fs::exists(At("out.wav")));
    }
}

TEST_F(Plughost, PlaysMidi) {
    // The state assigns a controller to "Dry", the third parameter.
    ASSERT_EQ(Call(stereo + "--set Wet=0 --save-state F/state"), 0);
    std::ifstream file(At("state"), std::ios::binary);
    std::string state((std::istreambuf_iterator<char>(file)), {});
    // The default assignment is switched off, because the state is to use the setting inserted
    // below.
    const std::string isDefault = "MIDIInputDefault=\"1\"";
    state.replace(state.find(isDefault), isDefault.size(), "MIDIInputDefault=\"0\"");
    // Controller 20 is 0x14 in the event below. Its range of 0 to 100 covers the whole parameter,
    // so the value 0 turns Dry off.
    state.insert(state.find("<inputParams"),
                 "<MIDIInputSettings><setting2 version=\"3\" channel=\"1\" number=\"20\" midiEnabled=\"1\" "
                 "min=\"0\" max=\"100\"/></MIDIInputSettings>");
    // The text follows a header of 28 bytes, whose last four hold the length of the text. The
    // insertion made it longer, so the number must be written again or the state would be cut off.
    const auto length = static_cast<ULONG>(state.size() - 28);
    state.replace(24, 4, reinterpret_cast<const char*>(&length), 4);
    Write("state", state);
    // At 0.1 s, controller 0x14 on the first channel gets the value 0.
    Write("events", "0.1 B0 14 00\n");
    ASSERT_EQ(Call(stereo + "F/in.wav F/out.wav --block 480 --load-state F/state --midi F/events"), 0)
        << text;
    const auto output = Read("out.wav");
    ASSERT_GE(output.size(), 2 * frames);
    // The event belongs to frame 0.1 * 48000 = 4800, which is also the start of a block of 480.
    // Frame 4799 must still be untouched. The second check is 600 frames after the event, so a
    // short fade is allowed.
    EXPECT_NEAR(output[2 * 4799], 0.5, 1e-3);
    EXPECT_NEAR(output[2 * 5400], 0, 1e-3);
}

TEST_F(Plughost, SavesNoScreenshotIfTheSkinCannotBeLoaded) {
    // The plug-in looks for its skins in a folder beside it that is named after its file. The link
    // gives it a name and a place where the test can supply a skin.
    fs::create_symlink(CHORUSSTEREO_FILE, At("Chorus.so"));
    const fs::path skins = path / "Chorus data" / "Skins";
    fs::create_directories(skins);
    // Both skins are the same except for the missing font, so the second run shows that only the
    // font prevented the screenshot.
    for (const bool fails : {true, false}) {
        // The stream is closed at the end of this statement, so the skin is complete before the
        // program reads it.
        std::ofstream(skins / "default.xml")
            << "<SKIN width='40' height='30'>" << (fails ? "<LOAD_FONT file='none.otf'/></SKIN>" : "</SKIN>");
        EXPECT_EQ(Call(At("Chorus.so") + " --data F/home --editor --screenshot F/editor.png"), fails ? 1 : 0)
            << text;
        EXPECT_EQ(fs::exists(At("editor.png")), !fails);
    }
}

TEST_F(Plughost, PlaysATruncatedFileButNotADamagedOne) {
    SF_INFO info = {};
    info.samplerate = 48000;
    info.channels = 2;
    info.format = SF_FORMAT_FLAC | SF_FORMAT_PCM_16;
    SNDFILE* const file = sf_open(At("whole").c_str(), SFM_WRITE, &info);
    // The changing values keep FLAC from shrinking the sound to almost nothing, so half of the
    // file holds a good part of the frames. The largest product, 99999 * 9973, still fits into an
    // int.
    for (int i = 0; i < 100000; ++i) {
        const short noise[] = {static_cast<short>(i * 7919 % 1000), static_cast<short>(i * 9973 % 1000)};
        sf_writef_short(file, noise, 1);
    }
    sf_close(file);
    std::string bytes = CTestFolder::Read("whole");
    Write("short", bytes.substr(0, bytes.size() / 2));
    // A single wrong bit in the middle is enough, since each FLAC frame has a checksum.
    bytes[bytes.size() / 2] ^= 1;
    Write("damaged", bytes);

    EXPECT_EQ(Call(stereo + "F/short F/out.wav"), 0) << text;
    // As floats, 100000 bytes are only 12500 stereo frames, so this leaves much room below the
    // half that should be readable.
    EXPECT_GT(fs::file_size(At("out.wav")), 100000u);
    // Without this, the check after the next call would find the file of this one.
    fs::remove(At("out.wav"));
    // A failed run must leave an older state as it is, and this text would show any change.
    Write("state", "of the last success");
    EXPECT_EQ(Call(stereo + "F/damaged F/out.wav --save-state F/state"), 2);
    EXPECT_NE(text.find("damaged: the file is damaged\n"), text.npos) << text;
    EXPECT_FALSE(fs::exists(At("out.wav")));
    EXPECT_EQ(CTestFolder::Read("state"), "of the last success");
}

TEST_F(Plughost, ChecksAllFilesBeforeTheEditorOpens) {
    Write("text", "old");
    // An editor that opened too early would leave "editor.png" behind, and a state saved too early
    // would overwrite "text".
    const std::string screenshot = " --editor --screenshot F/editor.png --save-state F/text";
    // Each case has one unusable file: a missing input, an input that isn't sound, an output in a
    // missing folder, a folder as output, a MIDI file without events, and a state in a missing
    // folder.
    for (const std::string files :
         {"F/none.wav F/out.wav", "F/text F/out.wav", "F/in.wav F/none/out.wav", "F/in.wav F/home",
          "F/in.wav F/out.wav --midi F/text", "--save-state F/none/state"}) {
        EXPECT_EQ(Call(stereo + screenshot + " " + files), 2) << files;
        EXPECT_FALSE(fs::exists(At("editor.png"))) << files;
    }
    // The files themselves are fine here, but the mono effect can't take two channels. This must
    // be noticed before the editor opens as well.
    EXPECT_EQ(Call("'" CHORUSMONO_FILE "' --data F/home F/in.wav F/out.wav" + screenshot), 2);
    // The count also finds leftovers such as a temporary file for the output.
    EXPECT_EQ(std::distance(fs::directory_iterator(path), {}), 3) << "only in.wav, text and home";
    EXPECT_EQ(CTestFolder::Read("text"), "old");
}

TEST_F(Plughost, ReadsTheStandardInputOnlyOnce) {
    // "-" stands for the standard input. A second pass over it would begin at its end, so an
    // output of full length shows that one pass was enough.
    EXPECT_EQ(Call(stereo + "- F/out.wav < F/in.wav"), 0) << text;
    EXPECT_GE(Read("out.wav").size(), 2 * frames);
}

TEST_F(Plughost, ReportsEachErrorInOneLine) {
    Write("text", "no sound");
    // Each message must contain `reason`, the part that tells the user what to correct. /dev/zero
    // never ends, so that case would hang without a limit on the size of a state.
    const struct {
        std::string arguments;
        int status;
        const char* reason;
    } cases[] = {
        {"F/none.so --list", 2, "none.so"},
        {"F/text --list", 2, "text"},
        {stereo + "--set Dealy=3", 2, "Dealy"},
        {stereo + "--set Delay=31", 2, "0 to 30"},
        {stereo + "--set Delay=3x", 2, "3x"},
        {stereo + "--envelope Dray:linear:0:1:0:1", 2, "Dray"},
        {stereo + "--block 0", 2, "--block"},
        {stereo + "--program 99", 2, "--program"},
        {stereo + "--load-state F/none", 2, "none"},
        {stereo + "--load-state F/text", 2, "text"},
        {stereo + "--load-state /dev/zero", 2, "too large"},
        {stereo + "--load-state F/home", 2, "home: cannot be read"},
        {stereo + "--midi F/none", 2, "--midi"},
        {stereo + "--save-state F/none/state", 2, "none/state"},
        {stereo + "F/text F/out.wav", 2, "text"},
        {stereo + "'' F/out.wav", 2, "empty"},
        {stereo + "F/in.wav F/none/out.wav", 2, "none/out.wav"},
        {stereo + "F/in.wav F/out.wav --midi F/text", 2, "text"},
        {"'" CHORUSMONO_FILE "' --data F/home F/in.wav F/out.wav", 2,
         "2 channels at 48000 Hz; use a mono file"},
        {"'" CHORUSMONO_FILE "' --data F/text --list", 2, "text: not a folder"},
        {"'" CHORUSMONO_FILE "' --data F/text/home --list", 2, "home: the folder cannot be created"},
        {stereo + "--format 24", 2, "use float, 16 or 8"},
        {stereo + "--editor --screenshot /nowhere/editor.png", 2, "/nowhere/editor.png"},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Call(test.arguments), test.status) << test.arguments;
        EXPECT_NE(text.find(test.reason), text.npos) << text;
        // The first line break must be the last character, so there is exactly one line. An empty
        // text would pass too, because 0 - 1 equals npos, but the check before rules it out.
        EXPECT_EQ(text.find('\n'), text.size() - 1) << text;
    }
    // Checked once after all cases, since none of them may leave an output file.
    EXPECT_FALSE(fs::exists(At("out.wav")));
}
