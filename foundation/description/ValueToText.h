// Values as display texts and back.
#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Event.h"

#include <memory>
#include <vector>

namespace Ardel::DataModel::Objects {

class IConstParamInfo;
class CParamInfo;

class IParamValueToText {
public:
    virtual Core::CCharString ValueToText(double value) const = 0;
    virtual bool TextToValue(const char* text, double& value) const = 0; // value is untouched on failure
    virtual std::unique_ptr<IParamValueToText> Clone() const = 0;
    virtual ~IParamValueToText() = default;
};

// A text template with placeholders ("{value} ms") over a printf number format. Setters
// notify when something changes; a copy starts without listeners.
class CParamValueToText : public virtual IParamValueToText {
public:
    CParamValueToText(const char* numberFormat, bool valueSuffix, const char* textTemplate)
        : settings_{textTemplate, numberFormat, valueSuffix} {}
    CParamValueToText(const CParamValueToText& other) : settings_(other.settings_) {}

    void SetTextTemplate(const char* text);
    void SetNumberFormat(const char* format);
    void SetValueSuffix(bool on);         // engineering letters: 4.7k
    void SetSignificantDigits(int count); // 0 or less: off
    void SetDropTrailingZeros(bool on);
    void SetSpaceAfterValue(bool on);
    const char* GetTextTemplate() const { return settings_.textTemplate.GetString(); }
    const char* GetNumberFormat() const { return settings_.numberFormat.GetString(); }
    bool GetValueSuffix() const { return settings_.valueSuffix; }
    Core::IEventProvider& GetChangedEvent() { return changed_; }

    Core::CCharString ValueToText(double value) const override;
    bool TextToValue(const char* text, double& value) const override;
    std::unique_ptr<IParamValueToText> Clone() const override {
        return std::make_unique<CParamValueToText>(*this);
    }

protected:
    // Appends what a placeholder (braces included) stands for; false when it is unknown.
    virtual bool ExpandPlaceholder(const Core::CCharString& placeholder, double value,
                                   Core::CCharString& text) const;
    Core::CCharString FormatNumber(double value) const;
    void NotifyChanged() { changed_.Notify(); }

private:
    struct Settings {
        Core::CCharString textTemplate;
        Core::CCharString numberFormat;
        bool valueSuffix;
        int significantDigits = -1;
        bool dropTrailingZeros = false;
        bool spaceAfterValue = false;
    };
    template <class T>
    void Change(T& field, const T& value);

    Settings settings_;
    Core::CEventProvider changed_;
};

double RoundToSignificantDigits(double value, int digits);

// A label for each whole value from the first on; the labels come as one text with ';'
// between them.
class CEnumToText : public virtual IParamValueToText {
public:
    CEnumToText(const char* labels, int firstValue) { SetEnumTexts(labels, firstValue); }
    void SetEnumTexts(const char* labels, int firstValue);
    Core::CCharString ValueToText(double value) const override; // the nearest whole value's label
    bool TextToValue(const char* text, double& value) const override;
    std::unique_ptr<IParamValueToText> Clone() const override { return std::make_unique<CEnumToText>(*this); }

private:
    std::vector<Core::CCharString> labels_;
    int first_ = 0;
};

// A template over a whole parameter description: {value} {unit} {min} {max} {default}
// {comment} {name} {text_value}.
class CParamDataToText : public CParamValueToText {
public:
    CParamDataToText(const char* numberFormat, bool valueSuffix, const char* textTemplate);
    CParamDataToText(const CParamDataToText& other);
    ~CParamDataToText() override;
    void SetParamInfo(const IConstParamInfo& info);
    bool TextToValue(const char* text, double& value) const override;
    std::unique_ptr<IParamValueToText> Clone() const override {
        return std::make_unique<CParamDataToText>(*this);
    }

protected:
    bool ExpandPlaceholder(const Core::CCharString& placeholder, double value,
                           Core::CCharString& text) const override;

private:
    std::unique_ptr<CParamInfo> info_;
};

} // namespace Ardel::DataModel::Objects
