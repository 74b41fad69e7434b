// Presets that are part of a filter's code instead of files.
#pragma once

#include "dsp/filter/ParamsValues.h"
#include "foundation/description/OptionalText.h"

#include <vector>

namespace Ardel::Audio::DSP {

enum ELegacyPresetType : int32_t {
    PlainPreset = 0,
    RandomizingPreset = 1 // gives a random value to each parameter whose value in the preset isn't 0
};

class ILegacyPreset {
public:
    virtual int32_t GetPresetType() const = 0;
    virtual const char* GetName() const = 0;      // may be null
    virtual const char* GetExtraText() const = 0; // may be null
    virtual const IConstParamsValues& GetValues() const = 0;
    virtual ~ILegacyPreset() = default;
};

class CLegacyPreset : public virtual ILegacyPreset {
public:
    CLegacyPreset(int32_t type, const char* name, const IConstParamsValues& values,
                  const char* extraText = nullptr)
        : type_(type), name_(name), extraText_(extraText), values_(values) {}

    int32_t GetPresetType() const override { return type_; }
    const char* GetName() const override { return name_.GetString(); }
    const char* GetExtraText() const override { return extraText_.GetString(); }
    const IConstParamsValues& GetValues() const override { return values_; }

private:
    // Not checked against ELegacyPresetType. A preset with another value is stored, but doesn't
    // count as plain.
    int32_t type_;
    DataModel::COptionalText name_;
    DataModel::COptionalText extraText_;
    // A copy made by the constructor, so the caller's vector may be destroyed afterwards.
    CParamsValues values_;
};

class ILegacyPresets {
public:
    virtual int32_t GetCount() const = 0;
    // Counts only presets of type PlainPreset. The others can still be reached by their index:
    // with the types 0, 1 and 0, GetCount returns 3 and this method 2.
    virtual int32_t GetPlainCount() const = 0;
    virtual const ILegacyPreset& GetPreset(int32_t index) const = 0;
    virtual ~ILegacyPresets() = default;
};

class CLegacyPresets : public virtual ILegacyPresets {
public:
    explicit CLegacyPresets(int32_t count = 0, const CLegacyPreset* presets = nullptr);

    int32_t GetCount() const override { return static_cast<int32_t>(presets_.size()); }
    int32_t GetPlainCount() const override { return plainCount_; }
    // The index isn't checked and must be less than GetCount. The reference leads into presets_,
    // so it must not be used after this object is destroyed.
    const ILegacyPreset& GetPreset(int32_t index) const override {
        return presets_[static_cast<size_t>(index)];
    }

private:
    std::vector<CLegacyPreset> presets_;
    // Stays 0 if the constructor gets no array. A new method that changes presets_ would have to
    // count again.
    int32_t plainCount_ = 0;
};

} // namespace Ardel::Audio::DSP
