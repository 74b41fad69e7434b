#include "foundation/description/ValueToText.h"

#include "foundation/core/StringTokenizer.h"
#include "foundation/core/Text.h"
#include "foundation/description/ParamInfo.h"
#include "platform/Utf8.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <utility>

namespace Ardel::DataModel::Objects {

using Core::CCharString;

namespace {

// Returns the accepted characters at the beginning of `text`, and moves `text` after them.
std::string TakeCharacters(const char*& text, const char* accepted) {
    const char* const start = text;
    text += std::strspn(text, accepted);
    return {start, text};
}

// Returns the width or precision at the beginning of `format`, and moves `format` after it. Sizes are limited
// to avoid huge buffers.
std::string TakeSize(const char*& format) {
    constexpr int maxSize = 511;
    int size = 0;
    Core::ParseInt(TakeCharacters(format, "0123456789").c_str(), size);
    return std::to_string(std::min(size, maxSize));
}

// Reads a conversion such as "%.2f", and moves `format` after it. Formats come from skins, so the result is
// made safe for a double: "%5.1ld" becomes "%5.1f".
std::string TakeConversion(const char*& format) {
    ++format; // the "%"
    constexpr size_t maxFlags = 5;
    std::string conversion = '%' + TakeCharacters(format, "+- #0").substr(0, maxFlags);
    const bool hasWidth = std::strspn(format, "0123456789") > 0;
    if (hasWidth) conversion += TakeSize(format);
    const bool hasPrecision = *format == '.';
    if (hasPrecision) {
        ++format;
        conversion += '.' + TakeSize(format);
    }
    format += std::strspn(format, "+- #.0123456789*'hlLqjzt"); // drops, for example, "l" and misplaced flags
    const char letter = *format;
    const bool isLetter = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
    if (isLetter) ++format;
    const bool isForDouble = isLetter && std::strchr("aAeEfFgG", letter);
    return conversion + (isForDouble ? letter : 'f');
}

// Makes the first conversion safe for a double and removes the others, for which there is no value.
std::string MakeFormatSafe(const char* format) {
    std::string safe;
    bool hasConversion = false;
    while (*format) {
        if (*format != '%') {
            safe += *format++;
        } else if (format[1] == '%') {
            safe += "%%";
            format += 2;
        } else {
            const std::string conversion = TakeConversion(format); // moves `format` after it
            if (!hasConversion) safe += conversion;
            hasConversion = true;
        }
    }
    return safe;
}

void DropTrailingZeros(std::string& number) {
    if (number.find_first_of(".,") == std::string::npos) return;
    number.erase(number.find_last_not_of('0') + 1);
    if (number.back() == '.' || number.back() == ',') number.pop_back();
}

// From 1000^-3 to 1000^4.
constexpr const char* Prefixes[] = {"n", "µ", "m", "", "k", "M", "G", "T"};
constexpr int NoPrefixIndex = 3; // Prefixes[3] is ""

struct ScaledNumber {
    double value;
    const char* prefix;
};

// For example, 4700 becomes 4.7 with the prefix "k".
ScaledNumber ScaleToPrefix(double value) {
    const double powerOf1000 = std::trunc(std::trunc(std::log10(value)) / 3);
    const bool hasPrefix = powerOf1000 >= -3 && powerOf1000 <= 4; // also false for 0 and negative values
    if (!hasPrefix || powerOf1000 == 0) return {.value = value, .prefix = ""};
    return {.value = value * static_cast<float>(std::pow(10, -3 * powerOf1000)),
            .prefix = Prefixes[static_cast<int>(powerOf1000) + NoPrefixIndex]};
}

// Changes "4.7k" to "4.7e3". A text that isn't a number with a prefix is returned unchanged.
std::string ReplacePrefix(const std::string& text) {
    double number;
    const auto length = static_cast<size_t>(Core::ParseDouble(text.c_str(), number));
    const size_t start = text.find_first_not_of(' ', length);
    const bool isNumber = length > 0;
    const bool hasMoreText = start != text.npos;
    if (!isNumber || !hasMoreText) return text;
    const std::string typed = text.substr(start);
    // "K" is accepted as well as "k".
    const auto prefix = std::find(std::begin(Prefixes), std::end(Prefixes), typed == "K" ? "k" : typed);
    if (prefix == std::end(Prefixes)) return text;
    const auto powerOf1000 = prefix - Prefixes - NoPrefixIndex;
    return text.substr(0, length) + 'e' + std::to_string(3 * powerOf1000);
}

bool AreEqualExceptForCase(const CCharString& a, const char* b) {
    return platform::LowerCase(a.GetString()) == platform::LowerCase(b);
}

// Also removes the spaces before the unit.
std::string RemoveUnit(std::string text, const CCharString& unit) {
    if (text.ends_with(unit.GetString())) text.erase(text.size() - static_cast<size_t>(unit.GetLength()));
    text.erase(text.find_last_not_of(' ') + 1);
    return text;
}

// Some skins write the unit into the template: it is "Hz" in "{value} Hz". A number, for example that of
// "{name} 2", is returned only together with the space before it. Otherwise, RemoveUnit would change a typed
// 72 to 7.
const char* GetUnitInTemplate(const char* textTemplate) {
    const char* const lastBrace = std::strrchr(textTemplate, '}');
    const char* const end = lastBrace ? lastBrace + 1 : textTemplate;
    const char* const unit = end + std::strspn(end, " ");
    double number;
    if (!Core::TextToNumber(unit, number)) return unit;
    const bool hasSpace = unit != end;
    return hasSpace ? end : "";
}

} // namespace

double RoundToSignificantDigits(double value, int digits) {
    if (value < 0) return -RoundToSignificantDigits(-value, digits);
    if (value == 0 || !std::isfinite(value)) return value;
    const auto roundToWhole = [](double number) { return std::floor(number + 0.5); };
    if (digits < 1) return roundToWhole(value);
    const double digitsBeforePoint = std::floor(std::log10(value)) + 1; // 3 for 123, and -1 for 0.012
    const double decimals = digits - digitsBeforePoint;                 // -2 rounds to hundreds
    // Negative powers of ten aren't exact, so both cases use a positive one.
    if (decimals < 0) {
        const double step = std::pow(10, -decimals); // 1234 with 2 digits becomes 12 steps of 100
        return roundToWhole(value / step) * step;
    }
    const double stepsPerUnit = std::pow(10, decimals); // 0.1234 with 2 digits becomes 12 steps of 1/100
    const double steps = value * stepsPerUnit;
    if (!std::isfinite(steps)) return value; // `value` is tiny, or `digits` is huge
    return roundToWhole(steps) / stepsPerUnit;
}

template <class T>
void CParamValueToText::SetIfChanged(T& field, const T& value) {
    if (field == value) return;
    field = value;
    changed_.Notify();
}

void CParamValueToText::SetTextTemplate(const char* text) {
    SetIfChanged(settings_.textTemplate, CCharString(text));
}
void CParamValueToText::SetNumberFormat(const char* format) {
    SetIfChanged(settings_.numberFormat, CCharString(format));
}
void CParamValueToText::SetValueSuffix(bool isEnabled) { SetIfChanged(settings_.valueSuffix, isEnabled); }
void CParamValueToText::SetSignificantDigits(int count) { SetIfChanged(settings_.significantDigits, count); }
void CParamValueToText::SetDropTrailingZeros(bool isEnabled) {
    SetIfChanged(settings_.dropTrailingZeros, isEnabled);
}
void CParamValueToText::SetSpaceAfterValue(bool isEnabled) {
    SetIfChanged(settings_.spaceAfterValue, isEnabled);
}

CCharString CParamValueToText::ValueToText(double value) const {
    CCharString text;
    const char* rest = GetTextTemplate();
    while (const char* open = std::strchr(rest, '{')) {
        text.AppendChars(rest, static_cast<int>(open - rest));
        rest = open;
        const bool isEscaped = open[1] == '{'; // "{{" stands for a single brace
        if (isEscaped) {
            text.Append("{");
            rest += 2;
            continue;
        }
        const char* close = std::strchr(open, '}');
        if (!close) break; // the brace and the text after it are appended unchanged
        rest = close + 1;
        CCharString placeholder;
        placeholder.AppendChars(open, static_cast<int>(rest - open));
        if (!ExpandPlaceholder(placeholder, value, text)) text.Append(placeholder);
    }
    text.Append(rest);
    return text;
}

bool CParamValueToText::TextToValue(const char* text, double& value) const {
    return Core::ParseParamValue(ReplacePrefixIfUsed(text).c_str(), value, ParamContinuous);
}

std::string CParamValueToText::ReplacePrefixIfUsed(const std::string& text) const {
    return settings_.valueSuffix ? ReplacePrefix(text) : text;
}

bool CParamValueToText::ExpandPlaceholder(const CCharString& placeholder, double value,
                                          CCharString& text) const {
    if (!(placeholder == "{value}")) return false;
    text.Append(FormatNumber(value));
    return true;
}

CCharString CParamValueToText::FormatNumber(double value) const {
    if (settings_.significantDigits > 0) value = RoundToSignificantDigits(value, settings_.significantDigits);
    const ScaledNumber scaled =
        settings_.valueSuffix ? ScaleToPrefix(value) : ScaledNumber{.value = value, .prefix = ""};
    const std::string format = MakeFormatSafe(GetNumberFormat());
    const auto toText = [&](double x) {
        return std::string(Core::FormatDouble(format.c_str(), x).GetString());
    };
    std::string number = toText(scaled.value);
    const bool isNegativeZero = number == toText(-0.0); // for example -0.04 with one decimal
    if (isNegativeZero) number = toText(0);
    if (settings_.dropTrailingZeros) DropTrailingZeros(number);
    if (settings_.spaceAfterValue) number += ' ';
    return (number + scaled.prefix).c_str();
}

void CEnumToText::SetEnumTexts(const char* labels, int firstValue) {
    labels_.clear();
    first_ = firstValue;
    const CCharString source(labels);
    Core::CStringTokenizer label(source, ';');
    for (label.First(); !label.IsAtEnd(); label.Next())
        labels_.push_back(label.GetToken());
}

CCharString CEnumToText::ValueToText(double value) const {
    const double index = std::round(value) - first_;
    // Written with "!", the condition is also true if `value` is NaN (not a number).
    if (!(index >= 0 && index < static_cast<double>(labels_.size()))) return "Out Of Bounds";
    return labels_[static_cast<size_t>(index)];
}

bool CEnumToText::FindLabel(const char* text, double& value) const {
    auto label = std::find(labels_.begin(), labels_.end(), text);
    if (label == labels_.end()) // no label is exactly the same
        label = std::find_if(labels_.begin(), labels_.end(), [text](const CCharString& candidate) {
            return AreEqualExceptForCase(candidate, text);
        });
    if (label == labels_.end()) return false;
    value = static_cast<double>(first_) + static_cast<double>(label - labels_.begin());
    return true;
}

bool CEnumToText::TextToValue(const char* text, double& value) const {
    return FindLabel(text, value) || Core::ParseParamValue(text, value, ParamInteger);
}

CParamDataToText::CParamDataToText(const char* numberFormat, bool valueSuffix, const char* textTemplate)
    : CParamValueToText(numberFormat, valueSuffix, textTemplate), info_(std::make_unique<CParamInfo>()) {}

CParamDataToText::CParamDataToText(const CParamDataToText& other)
    : CParamValueToText(other), info_(std::make_unique<CParamInfo>(*other.info_)) {}

CParamDataToText::~CParamDataToText() = default;

void CParamDataToText::SetParamInfo(const IConstParamInfo& info) {
    info_->CopyFrom(info);
    NotifyChanged();
}

bool CParamDataToText::TextToValue(const char* text, double& value) const {
    // The text may be copied from the manual, which prints a longer minus than keyboards have.
    CCharString withPlainMinus(text);
    withPlainMinus.Replace("\u2212", "-");
    return ReadText(text, value) || ReadText(withPlainMinus.GetString(), value);
}

bool CParamDataToText::ReadText(const char* text, double& value) const {
    const IParamValueToText& texts = info_->GetValueToText();
    if (texts.FindLabel(text, value)) return true; // before the unit is removed: a label may end like it
    std::string content = text;
    for (const char* const unit : {GetUnitInTemplate(GetTextTemplate()), info_->GetUnit()})
        content = RemoveUnit(content, unit);
    content = ReplacePrefixIfUsed(content);
    return texts.TextToValue(content.c_str(), value) ||
           Core::ParseParamValue(content.c_str(), value, info_->GetType());
}

bool CParamDataToText::ExpandPlaceholder(const CCharString& placeholder, double value,
                                         CCharString& text) const {
    if (placeholder == "{text_value}")
        text.Append(info_->GetValueToText().ValueToText(value));
    else if (placeholder == "{unit}")
        text.Append(info_->GetUnit());
    else if (placeholder == "{name}")
        text.Append(info_->GetName());
    else if (placeholder == "{comment}")
        text.Append(info_->GetDescription());
    else if (placeholder == "{min}")
        text.Append(FormatNumber(info_->GetMin()));
    else if (placeholder == "{max}")
        text.Append(FormatNumber(info_->GetMax()));
    else if (placeholder == "{default}")
        text.Append(FormatNumber(info_->GetDefaultValue()));
    else
        return CParamValueToText::ExpandPlaceholder(placeholder, value, text);
    return true;
}

} // namespace Ardel::DataModel::Objects
