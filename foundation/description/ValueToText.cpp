#include "foundation/description/ValueToText.h"

#include "foundation/core/StringTokenizer.h"
#include "foundation/core/Text.h"
#include "foundation/description/ParamInfo.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <utility>

namespace Ardel::DataModel::Objects {

using Core::CCharString;

namespace {

// One conversion of a number format: its flags, width, precision and letter as far as
// they suit a double. Formats come from skins, so the rest is skipped and sizes that
// would take huge buffers are cut. The format is moved behind what was read.
std::string ReadConversion(const char*& format) {
    const auto read = [&](const char* set) {
        const size_t length = std::strspn(format, set);
        const std::string text(format, length);
        format += length;
        return text;
    };
    const auto readSize = [&] {
        int size = 0;
        Core::ParseInt(read("0123456789").c_str(), size);
        return std::to_string(std::min(size, 511));
    };

    std::string conversion = "%";
    conversion += read("+- #0").substr(0, 5);
    if (std::strspn(format, "0123456789") > 0) conversion += readSize();
    if (*format == '.') conversion += '.' + (++format, readSize());
    read("+- #.0123456789*'hlLqjzt");
    const char letter = *format;
    if ((letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z')) ++format;
    return conversion + (letter && std::strchr("aAeEfFgG", letter) ? letter : 'f');
}

// The format with its first conversion made safe and no further one.
std::string SafeFormat(const char* format) {
    std::string safe;
    bool converts = false;
    while (*format) {
        if (*format != '%') {
            safe += *format++;
        } else if (format[1] == '%') {
            safe += "%%";
            format += 2;
        } else {
            const std::string conversion = ReadConversion(++format);
            if (!std::exchange(converts, true)) safe += conversion;
        }
    }
    return safe;
}

void DropTrailingZeros(std::string& number) {
    if (number.find_first_of(".,") == std::string::npos) return;
    number.erase(number.find_last_not_of('0') + 1);
    if (number.back() == '.' || number.back() == ',') number.pop_back();
}

// Scales the value into its group of three decades and answers the group's letter.
const char* ScaleToGroup(double& value) {
    static constexpr const char* Letters[] = {"n", "µ", "m", "", "k", "M", "G", "T"};
    const double group = std::trunc(std::trunc(std::log10(value)) / 3);
    if (!(group >= -3 && group <= 4) || group == 0) return "";
    value *= static_cast<float>(std::pow(10, -3 * group));
    return Letters[static_cast<int>(group) + 3];
}

} // namespace

double RoundToSignificantDigits(double value, int digits) {
    if (value < 0) return -RoundToSignificantDigits(-value, digits);
    if (value == 0 || !std::isfinite(value)) return value;
    if (digits < 1) return std::floor(value + 0.5);
    // Powers of ten are exact only from 1 up, so a negative one divides.
    const double decimals = digits - (std::floor(std::log10(value)) + 1);
    const double power = std::pow(10, std::abs(decimals));
    const double scaled = decimals < 0 ? value / power : value * power;
    if (!std::isfinite(scaled)) return value;
    const double rounded = std::floor(scaled + 0.5);
    return decimals < 0 ? rounded * power : rounded / power;
}

template <class T>
void CParamValueToText::Change(T& field, const T& value) {
    if (field == value) return;
    field = value;
    changed_.Notify();
}

void CParamValueToText::SetTextTemplate(const char* text) {
    Change(settings_.textTemplate, CCharString(text));
}
void CParamValueToText::SetNumberFormat(const char* format) {
    Change(settings_.numberFormat, CCharString(format));
}
void CParamValueToText::SetValueSuffix(bool on) { Change(settings_.valueSuffix, on); }
void CParamValueToText::SetSignificantDigits(int count) { Change(settings_.significantDigits, count); }
void CParamValueToText::SetDropTrailingZeros(bool on) { Change(settings_.dropTrailingZeros, on); }
void CParamValueToText::SetSpaceAfterValue(bool on) { Change(settings_.spaceAfterValue, on); }

CCharString CParamValueToText::ValueToText(double value) const {
    CCharString text;
    const char* rest = GetTextTemplate();
    while (const char* open = std::strchr(rest, '{')) {
        text.AppendChars(rest, static_cast<int>(open - rest));
        rest = open;
        if (open[1] == '{') {
            text.Append("{");
            rest += 2;
            continue;
        }
        const char* close = std::strchr(open, '}');
        if (!close) break;
        rest = close + 1;
        CCharString placeholder;
        placeholder.AppendChars(open, static_cast<int>(rest - open));
        if (!ExpandPlaceholder(placeholder, value, text)) text.Append(placeholder);
    }
    text.Append(rest);
    return text;
}

bool CParamValueToText::TextToValue(const char* text, double& value) const {
    return Core::ParseParamValue(text, value, ParamContinuous);
}

bool CParamValueToText::ExpandPlaceholder(const CCharString& placeholder, double value,
                                          CCharString& text) const {
    if (!(placeholder == "{value}")) return false;
    text.Append(FormatNumber(value));
    return true;
}

CCharString CParamValueToText::FormatNumber(double value) const {
    if (settings_.significantDigits > 0) value = RoundToSignificantDigits(value, settings_.significantDigits);
    const char* letter = settings_.valueSuffix ? ScaleToGroup(value) : "";
    std::string number = Core::FormatDouble(SafeFormat(GetNumberFormat()).c_str(), value).GetString();
    if (settings_.dropTrailingZeros) DropTrailingZeros(number);
    if (settings_.spaceAfterValue) number += ' ';
    return (number + letter).c_str();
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
    // Written so that not-a-number fails it.
    if (!(index >= 0 && index < static_cast<double>(labels_.size()))) return "Out Of Bounds";
    return labels_[static_cast<size_t>(index)];
}

bool CEnumToText::TextToValue(const char* text, double& value) const {
    const auto label = std::find(labels_.begin(), labels_.end(), text);
    if (label == labels_.end()) return Core::ParseParamValue(text, value, ParamInteger);
    value = static_cast<double>(first_) + static_cast<double>(label - labels_.begin());
    return true;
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
    return info_->GetValueToText().TextToValue(text, value) ||
           Core::ParseParamValue(text, value, info_->GetType());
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
