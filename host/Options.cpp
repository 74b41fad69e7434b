/*
 * Translates the command line into an Options object. ParseOptions goes through the arguments
 * once: it handles the plain switches itself, finds the options with a value in the table
 * valueOptions, and collects the rest as file names. The parser in a table row checks the value
 * and stores it, and its false becomes an InputError with the row's advice. Rules that concern
 * several arguments are tested after the loop, because the arguments may come in any order.
 */
#include "host/Options.h"

#include "host/InputError.h"
#include "host/Numbers.h"

namespace Host {

// This text repeats defaults, curve names and limits that the code defines elsewhere, such as the
// block of 512 samples, so both must be changed together.
const char usage[] = R"(Usage: plughost PLUGIN.so [INPUT.wav OUTPUT.wav] [OPTION...]

Loads an audio plug-in, sends the sound of INPUT.wav through it and writes the result to OUTPUT.wav.
The output is always a WAV file, whatever its name is. If the file already exists, it is replaced.
The output may be longer than the input, so that the effect can fade out.
Without these two files, the program only does what the options say.

The options take effect in this order, however you arrange them:
  --data DIR              use DIR as the home folder, for the plug-in's settings and documents
  --load-state FILE       restore the plug-in's state from a file written by --save-state
  --program N             load factory preset N; the first one is 0
  --set NAME=VALUE        set a parameter, in the unit that --list shows: --set Delay=12.5
  --envelope NAME:CURVE:START:END:FROM:TO
                          change a parameter during playback: --envelope Dry:linear:0:2.5:0:1
                          moves Dry from its lowest value (0) to its highest (1) in the first
                          2.5 seconds; CURVE is jump, linear, square, invsquare or sine
  --list                  print each parameter's name, unit, range, default and current value
  --editor                show the plug-in's editor and wait until its window is closed;
                          after Ctrl+C, --save-state still takes effect, but no sound is processed
  --screenshot FILE.png   with --editor: save a picture of the editor instead of showing it
  --midi FILE             send MIDI messages to the plug-in during playback; each line of FILE has
                          a time in seconds and one message in hexadecimal: 1.5 B0 07 40;
                          MIDI Learn can't receive them, because the editor is closed by then
  --format float|16|8     process and write the sound as floats (the default) or in 16 or 8 bits
  --block N               process N samples of each channel at a time; the default is 512;
                          with large blocks, the times of MIDI messages become inexact
  --save-state FILE       save the plug-in's state

  -h, --help              print this text

The exit status is 0 on success, 2 if an argument or a file is wrong, and 1 after any other failure.
)";

namespace {

// The comparison is exact, so "Linear" gives nothing.
std::optional<MP_CURVE_TYPE> ParseCurve(const std::string& name) {
    static constexpr std::pair<const char*, MP_CURVE_TYPE> curves[] = {{"jump", MP_CURVE_JUMP},
                                                                       {"linear", MP_CURVE_LINEAR},
                                                                       {"square", MP_CURVE_SQUARE},
                                                                       {"invsquare", MP_CURVE_INVSQUARE},
                                                                       {"sine", MP_CURVE_SINE}};
    for (auto& [known, curve] : curves)
        if (name == known) return curve;
    return {};
}

// Splits at the first equals sign: "A=B=1" becomes the name "A" and the value "B=1". An empty name
// is refused, an empty value is not. Each call appends, so repeated assignments keep their order.
bool ParseAssignment(const std::string& text, Options& options) {
    const size_t equals = text.find('=');
    if (equals == text.npos || equals == 0) return false;
    options.assignments.push_back({text.substr(0, equals), text.substr(equals + 1)});
    return true;
}

// Appends an envelope only after all its fields have been checked, so a refused text leaves the
// list unchanged.
bool ParseEnvelope(const std::string& text, Options& options) {
    std::string name = text;
    // Split off from the end, because a parameter's name may contain colons.
    std::string fields[5]; // curve, start time, end time, first value, last value
    // For "Dry:linear:0:2.5:0:1", the first pass moves "1" to fields[4] and the last moves
    // "linear" to fields[0], which leaves "Dry". "A:B:jump:0:0:1:1" leaves "A:B". With fewer than
    // five colons, a pass finds none and the text is refused.
    for (int i = 4; i >= 0; --i) {
        const size_t colon = name.rfind(':');
        if (colon == name.npos) return false;
        fields[i] = name.substr(colon + 1);
        name.erase(colon);
    }
    const auto& [curveText, startText, endText, fromText, toText] = fields;
    const auto curve = ParseCurve(curveText);
    const auto start = ParseNumber(startText), end = ParseNumber(endText);
    const auto from = ParseNumber(fromText), to = ParseNumber(toText);
    if (name.empty() || !curve || !start || !end || !from || !to) return false;
    // REFERENCE_TIME counts units of 100 nanoseconds in 64 bits: 1e11 seconds are 1e18 units,
    // below the limit of about 9.2e18.
    constexpr double maxSeconds = 1e11; // much later times would overflow REFERENCE_TIME
    // Equal times are allowed. The two values may be in either order, so an envelope can also
    // fall.
    const bool isInOrder = 0 <= *start && *start <= *end && *end <= maxSeconds;
    const auto isControlValue = [](double value) { return value >= 0 && value <= 1; };
    if (!isInOrder || !isControlValue(*from) || !isControlValue(*to)) return false;
    options.envelopes.push_back(
        {name, *curve, *start, *end, static_cast<float>(*from), static_cast<float>(*to)});
    return true;
}

bool ParseFormat(const std::string& text, Options& options) {
    if (text == "float") return options.format = SampleFormat::Float32, true;
    if (text == "16") return options.format = SampleFormat::Pcm16, true;
    if (text == "8") return options.format = SampleFormat::Pcm8, true;
    return false;
}

// The upper limit, 1 << 20, is 1048576, which the advice in valueOptions spells out. Text that
// isn't a whole number, such as "512.5", is refused because ParseInteger must use up all of it.
bool ParseBlock(const std::string& text, Options& options) {
    const auto frames = ParseInteger(text);
    if (!frames || *frames < 1 || *frames > 1 << 20) return false;
    options.blockFrames = *frames;
    return true;
}

// The number is stored before it is tested. A negative one still doesn't reach the caller of
// ParseOptions, which throws when this returns false.
bool ParseProgram(const std::string& text, Options& options) {
    options.program = ParseInteger(text);
    return options.program && *options.program >= 0;
}

// The member is a template argument, so each instance is an ordinary function that fits the
// pointer in ValueOption. Empty text is refused, because ParseOptions takes an empty screenshot or
// midiFile to mean that the option wasn't given.
template <std::string Options::*TEXT>
bool ParseText(const std::string& text, Options& options) {
    options.*TEXT = text;
    return !text.empty();
}

struct ValueOption {
    const char* name;
    const char* validValues; // for error messages
    bool (*parse)(const std::string& text, Options& options);
};
// A new option with a value needs a row here and an entry in the usage text; the loop in
// ParseOptions finds it by its name.
constexpr ValueOption valueOptions[] = {
    {"--set", "NAME=VALUE", ParseAssignment},
    {"--envelope", "NAME:CURVE:START:END:FROM:TO, which --help explains", ParseEnvelope},
    {"--midi", "a file name", ParseText<&Options::midiFile>},
    {"--format", "float, 16 or 8", ParseFormat},
    {"--block", "a whole number from 1 to 1048576", ParseBlock},
    {"--load-state", "a file name", ParseText<&Options::loadState>},
    {"--save-state", "a file name", ParseText<&Options::saveState>},
    {"--program", "0 or a higher whole number", ParseProgram},
    {"--data", "the name of a folder", ParseText<&Options::dataFolder>},
    {"--screenshot", "a file name", ParseText<&Options::screenshot>},
};

// The result points into the constant table, so it stays valid. Null means that the name isn't an
// option with a value.
const ValueOption* FindValueOption(const std::string& name) {
    for (auto& option : valueOptions)
        if (name == option.name) return &option;
    return nullptr;
}

} // namespace

// If an option is repeated, the last value wins, except for --set and --envelope, which add up.
Options ParseOptions(std::span<const char* const> arguments) {
    Options options;
    std::vector<std::string> files;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string argument = arguments[i];
        // Returns at once, so that help needs no plug-in and later arguments aren't examined. An
        // error in an earlier argument is still thrown first.
        if (argument == "--help" || argument == "-h") {
            options.help = true;
            return options;
        }
        if (argument == "--list") {
            options.list = true;
        } else if (argument == "--editor") {
            options.editor = true;
        } else if (const ValueOption* option = FindValueOption(argument)) {
            const std::string advice = std::string("; use ") + option->validValues;
            // The value is taken as it is, even if it looks like an option: "--midi --help" names
            // a file called "--help".
            ++i; // the next argument is the option's value
            if (i == arguments.size()) throw InputError(argument + ": a value is missing" + advice);
            const std::string value = arguments[i];
            if (!option->parse(value, options))
                throw InputError(argument + ": \"" + value + "\" is not a valid value" + advice);
        } else if (argument.starts_with("--")) {
            throw InputError(argument + ": unknown option; --help lists all options");
        } else if (argument.empty()) {
            throw InputError(
                "the name of a file is empty; if it comes from a variable, check that it is set");
        } else {
            files.push_back(argument);
        }
    }
    if (files.empty()) throw InputError("no plug-in given; --help explains the arguments");
    // Two names would be a plug-in and an input without an output.
    if (files.size() != 1 && files.size() != 3)
        throw InputError("after the plug-in, give one input file and one output file, or neither");
    if (!options.screenshot.empty() && !options.editor)
        throw InputError("--screenshot can only be used with --editor");
    if (!options.midiFile.empty() && files.size() == 1)
        throw InputError("--midi can only be used with an input file");
    options.plugin = files[0];
    if (files.size() == 3) {
        options.input = files[1];
        options.output = files[2];
        if (options.output == "-") throw InputError("-: the sound can only be written to a file");
    }
    return options;
}

} // namespace Host
