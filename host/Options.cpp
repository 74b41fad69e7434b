#include "host/Options.h"

#include "host/Numbers.h"

namespace Host {

const char usage[] = R"(plughost PLUGIN.so [INPUT.wav OUTPUT.wav]
  --list                  print the parameters: name, unit, range, default, current value
  --set NAME=VALUE        set a parameter in its unit before streaming ("Delay=12.5")
  --envelope NAME:CURVE:T0:T1:V0:V1
                          automate a parameter: from and to in seconds and in control values
                          from 0 to 1; curves: jump, linear, square, invsquare, sine
  --midi FILE             controller events, one a line: seconds, then hexadecimal bytes
  --format float|16|8     what is streamed (float)
  --block N               frames in a buffer (512)
  --load-state FILE       take the plug-in's state from a file, byte for byte
  --save-state FILE       store it at the end
  --program N             load a factory preset
  --data DIR              the home of settings and documents
  --editor                show the plug-in's editor
  --screenshot FILE.png   with --editor: store its picture and go
)";

namespace {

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

bool ParseAssignment(const std::string& text, Options& options) {
    const size_t equals = text.find('=');
    if (equals == text.npos || equals == 0) return false;
    options.assignments.push_back({text.substr(0, equals), text.substr(equals + 1)});
    return true;
}

bool ParseEnvelope(const std::string& whole, Options& options) {
    std::string text = whole;
    // From the end, since a name may contain a colon.
    std::string fields[5];
    for (int i = 4; i >= 0; --i) {
        const size_t colon = text.rfind(':');
        if (colon == text.npos) return false;
        fields[i] = text.substr(colon + 1);
        text.erase(colon);
    }
    const auto curve = ParseCurve(fields[0]);
    std::optional<double> numbers[4];
    for (int i = 0; i < 4; ++i)
        numbers[i] = ParseNumber(fields[i + 1]);
    if (text.empty() || !curve || !numbers[0] || !numbers[1] || !numbers[2] || !numbers[3]) return false;
    const auto isControlValue = [](double value) { return value >= 0 && value <= 1; };
    // Beyond some thousand years the host's time has no numbers.
    if (*numbers[0] < 0 || *numbers[1] < *numbers[0] || *numbers[1] > 1e11 || !isControlValue(*numbers[2]) ||
        !isControlValue(*numbers[3]))
        return false;
    options.envelopes.push_back({text, *curve, *numbers[0], *numbers[1], static_cast<float>(*numbers[2]),
                                 static_cast<float>(*numbers[3])});
    return true;
}

bool ParseFormat(const std::string& text, Options& options) {
    if (text == "float") return options.format = SampleFormat::Float32, true;
    if (text == "16") return options.format = SampleFormat::Pcm16, true;
    if (text == "8") return options.format = SampleFormat::Pcm8, true;
    return false;
}

bool ParseBlock(const std::string& text, Options& options) {
    const auto frames = ParseInteger(text);
    if (!frames || *frames < 1 || *frames > 1 << 20) return false;
    options.blockFrames = *frames;
    return true;
}

bool ParseProgram(const std::string& text, Options& options) {
    options.program = ParseInteger(text);
    return options.program && *options.program >= 0;
}

template <std::string Options::*TEXT>
bool ParseText(const std::string& text, Options& options) {
    options.*TEXT = text;
    return !text.empty();
}

struct ValueOption {
    const char* name;
    bool (*parse)(const std::string& text, Options& options);
};
constexpr ValueOption valueOptions[] = {
    {"--set", ParseAssignment},
    {"--envelope", ParseEnvelope},
    {"--midi", ParseText<&Options::midiFile>},
    {"--format", ParseFormat},
    {"--block", ParseBlock},
    {"--load-state", ParseText<&Options::loadState>},
    {"--save-state", ParseText<&Options::saveState>},
    {"--program", ParseProgram},
    {"--data", ParseText<&Options::dataFolder>},
    {"--screenshot", ParseText<&Options::screenshot>},
};

const ValueOption* FindValueOption(const std::string& name) {
    for (auto& option : valueOptions)
        if (name == option.name) return &option;
    return nullptr;
}

} // namespace

std::optional<Options> ParseOptions(std::span<const char* const> arguments, std::string& error) {
    Options options;
    std::vector<std::string> files;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string argument = arguments[i];
        if (argument == "--list") {
            options.list = true;
        } else if (argument == "--editor") {
            options.editor = true;
        } else if (const ValueOption* option = FindValueOption(argument)) {
            if (i + 1 == arguments.size()) return error = argument + ": a value is missing", std::nullopt;
            const std::string value = arguments[++i];
            if (!option->parse(value, options))
                return error = argument + ": \"" + value + "\" is no value for it", std::nullopt;
        } else if (argument.starts_with("--")) {
            return error = argument + ": unknown option", std::nullopt;
        } else {
            files.push_back(argument);
        }
    }
    if (files.empty()) return error = "no plug-in is named", std::nullopt;
    if (files.size() != 1 && files.size() != 3)
        return error = "a plug-in takes an input and an output file, or none", std::nullopt;
    if (!options.screenshot.empty() && !options.editor)
        return error = "--screenshot: only with --editor", std::nullopt;
    if (!options.midiFile.empty() && files.size() == 1)
        return error = "--midi: only with an input to play", std::nullopt;
    options.plugin = files[0];
    if (files.size() == 3) options.input = files[1], options.output = files[2];
    return options;
}

} // namespace Host
