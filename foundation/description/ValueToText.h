// Converts parameter values to texts for display, and the user's typed texts back to values.
#pragma once

#include "foundation/core/CharString.h"
#include "foundation/core/Event.h"

#include <memory>
#include <string>
#include <vector>

namespace Ardel::DataModel::Objects {

class IConstParamInfo;
class CParamInfo;

class IParamValueToText {
public:
    virtual Core::CCharString ValueToText(double value) const = 0;
    virtual bool TextToValue(const char* text, double& value) const = 0; // if it fails, `value` is unchanged
    virtual std::unique_ptr<IParamValueToText> Clone() const = 0;
    // Like TextToValue, but only accepts the texts of single values, such as "Off" and "On".
    virtual bool FindLabel(const char* /*text*/, double& /*value*/) const { return false; }
    virtual ~IParamValueToText() = default;
};

// Uses a template such as "{value} ms" for the text, and a printf format for the number in it. Setters notify
// listeners if something changes. Listeners aren't copied.
class CParamValueToText : public virtual IParamValueToText {
public:
    CParamValueToText(const char* numberFormat, bool valueSuffix, const char* textTemplate)
        : settings_{textTemplate, numberFormat, valueSuffix} {}
    CParamValueToText(const CParamValueToText& other) : settings_(other.settings_) {}

    void SetTextTemplate(const char* text);
    void SetNumberFormat(const char* format);
    void SetValueSuffix(bool isEnabled);  // writes 4700 as 4.7k, for example
    void SetSignificantDigits(int count); // 0 or less: no rounding
    void SetDropTrailingZeros(bool isEnabled);
    void SetSpaceAfterValue(bool isEnabled);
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
    // Appends the text that replaces a placeholder such as "{value}". Returns false for an unknown one.
    virtual bool ExpandPlaceholder(const Core::CCharString& placeholder, double value,
                                   Core::CCharString& text) const;
    Core::CCharString FormatNumber(double value) const;
    std::string ReplacePrefixIfUsed(const std::string& text) const; // "4.7e3" for "4.7k"; see SetValueSuffix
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
    void SetIfChanged(T& field, const T& value);

    Settings settings_;
    Core::CEventProvider changed_;
};

double RoundToSignificantDigits(double value, int digits);

// Converts whole numbers to labels, beginning with the label of `firstValue`. The labels are separated by
// semicolons: with "Off;On" and 0, for example, the text for 1 is "On".
class CEnumToText : public virtual IParamValueToText {
public:
    CEnumToText(const char* labels, int firstValue) { SetEnumTexts(labels, firstValue); }
    void SetEnumTexts(const char* labels, int firstValue);
    Core::CCharString ValueToText(double value) const override;
    bool FindLabel(const char* text, double& value) const override;
    bool TextToValue(const char* text, double& value) const override; // also accepts a number
    std::unique_ptr<IParamValueToText> Clone() const override { return std::make_unique<CEnumToText>(*this); }

private:
    std::vector<Core::CCharString> labels_;
    int first_ = 0;
};

// Its template can also contain the other parts of a parameter's description: {unit}, {min}, {max},
// {default}, {name}, {comment} (the description text) and {text_value} (the parameter's own text for the
// value).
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
    bool ReadText(const char* text, double& value) const;

    std::unique_ptr<CParamInfo> info_;
};

} // namespace Ardel::DataModel::Objects
