// The values of all inputs of a filter (parameters, texts, curves etc.), and how they change during a block.
//
// Before each block, the caller writes changed values to the end values and sets their change flags. Then it
// calls PrepareRamps, or writes ramps of its own, to describe the way from the start to the end values. After
// the filter has processed the block, Commit makes the end values the next start values.
#pragma once

#include "dsp/filter/ParamsValues.h"
#include "foundation/core/Capture.h"
#include "foundation/core/RefCount.h"
#include "foundation/description/CustomProperty.h"
#include "foundation/functions/Function.h"

#include <array>

namespace Ardel::Audio::DSP {

class IFilter;

enum EInputKind : int { InputParams, InputStrings, InputCurves, InputSurfaces, InputCustomProperties };
constexpr int InputKindsCount = 5;

// Texts, curves and other objects are shared by reference counting. An item may be null.
template <class T>
using IConstItemVector = Containers::IConstValueVector<Core::IRefCountItem<T>*>;
template <class T>
using IItemVector = Containers::IValueVector<Core::IRefCountItem<T>*>;

// Each value has a change flag with the same index. GetParamsValues returns a concrete class, which is faster
// than an interface: effects read all parameters in each block in which one of them changes.
class IConstFilterProperties {
public:
    virtual const CDynamicParamsValues& GetParamsValues() const = 0;
    virtual const IConstItemVector<const char*>& GetStringsValues() const = 0;
    virtual const IConstItemVector<const Math::IFunction&>& GetCurvesValues() const = 0;
    virtual const IConstItemVector<const Math::IBinaryFunction&>& GetSurfacesValues() const = 0;
    virtual const IConstItemVector<const DataModel::Objects::IDynamicPropertyValue&>&
    GetCustomPropertiesValues() const = 0;
    virtual const Containers::IConstVector<Core::IDirty>& GetChanges(int kind) const = 0;
    virtual bool HasChanges(int kind) const = 0;
    virtual ~IConstFilterProperties() = default;
};

class IFilterProperties : public virtual IConstFilterProperties {
public:
    using IConstFilterProperties::GetChanges;
    using IConstFilterProperties::GetCurvesValues;
    using IConstFilterProperties::GetCustomPropertiesValues;
    using IConstFilterProperties::GetParamsValues;
    using IConstFilterProperties::GetStringsValues;
    using IConstFilterProperties::GetSurfacesValues;
    virtual CDynamicParamsValues& GetParamsValues() = 0;
    virtual IItemVector<const char*>& GetStringsValues() = 0;
    virtual IItemVector<const Math::IFunction&>& GetCurvesValues() = 0;
    virtual IItemVector<const Math::IBinaryFunction&>& GetSurfacesValues() = 0;
    virtual IItemVector<const DataModel::Objects::IDynamicPropertyValue&>& GetCustomPropertiesValues() = 0;
    virtual Containers::IVector<Core::IDirty>& GetChanges(int kind) = 0;
};

class CFilterProperties final : public virtual IFilterProperties {
public:
    const CDynamicParamsValues& GetParamsValues() const override { return params_; }
    const IConstItemVector<const char*>& GetStringsValues() const override { return strings_; }
    const IConstItemVector<const Math::IFunction&>& GetCurvesValues() const override { return curves_; }
    const IConstItemVector<const Math::IBinaryFunction&>& GetSurfacesValues() const override {
        return surfaces_;
    }
    const IConstItemVector<const DataModel::Objects::IDynamicPropertyValue&>&
    GetCustomPropertiesValues() const override {
        return customProperties_;
    }
    const Containers::IConstVector<Core::IDirty>& GetChanges(int kind) const override {
        return GetFlags(kind);
    }

    CDynamicParamsValues& GetParamsValues() override { return params_; }
    IItemVector<const char*>& GetStringsValues() override { return strings_; }
    IItemVector<const Math::IFunction&>& GetCurvesValues() override { return curves_; }
    IItemVector<const Math::IBinaryFunction&>& GetSurfacesValues() override { return surfaces_; }
    IItemVector<const DataModel::Objects::IDynamicPropertyValue&>& GetCustomPropertiesValues() override {
        return customProperties_;
    }
    Containers::IVector<Core::IDirty>& GetChanges(int kind) override { return GetFlags(kind); }

    bool HasChanges(int kind) const override;
    void ResizeToFilter(const IFilter& filter);        // new parameter values are undefined
    void LoadDefaults(const IFilter& filter);          // also sets all change flags
    void Assign(const IConstFilterProperties& source); // shares the source's items
    void CopyChanged(const CFilterProperties& source); // copies flagged values, but not the flags
    void ReleaseItems();
    void ClearChanges();

private:
    using CFlags =
        CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty, Containers::IVector<Core::IDirty>>;

    CFlags& GetFlags(int kind) { return changes_[static_cast<size_t>(kind)]; }
    const CFlags& GetFlags(int kind) const { return changes_[static_cast<size_t>(kind)]; }

    CDynamicParamsValues params_;
    Containers::TRefCountItemVector<const char*> strings_;
    Containers::TRefCountItemVector<const Math::IFunction&> curves_;
    Containers::TRefCountItemVector<const Math::IBinaryFunction&> surfaces_;
    Containers::TRefCountItemVector<const DataModel::Objects::IDynamicPropertyValue&> customProperties_;
    std::array<CFlags, InputKindsCount> changes_;
};

// How inputs change during a block. A kind of input without ramp vectors is constant. For parameters, vector
// 0 contains the steps from frame to frame, and vector 1 the changes of these steps. For the other kinds,
// such as texts and curves, vector 0 contains the steps of a crossfade from the start to the end item.
// Integer and boolean parameters have ramps, too, but effects should use only their start and end values.
class IConstFilterPropertiesVariations {
public:
    virtual const CFilterProperties& GetStartValues() const = 0;
    virtual const CFilterProperties& GetEndValues() const = 0;
    virtual const CRampVectors& GetVariations(int kind) const = 0;
    virtual ~IConstFilterPropertiesVariations() = default;
};

constexpr int32_t CurveRampVectors = 2; // SetCurve needs one vector for the steps and one for their growth

// Once it has the size for a filter, it allocates no more memory. Ramp vectors that are removed keep their
// memory and their content. After adding vectors again, overwrite all their values.
class CFilterPropertiesVariations : public virtual IConstFilterPropertiesVariations {
public:
    CFilterPropertiesVariations() = default;
    CFilterPropertiesVariations(const CFilterPropertiesVariations&) = delete;
    CFilterPropertiesVariations& operator=(const CFilterPropertiesVariations&) = delete;

    const CFilterProperties& GetStartValues() const override { return *start_; }
    const CFilterProperties& GetEndValues() const override { return *end_; }
    const CRampVectors& GetVariations(int kind) const override { return ramps_[static_cast<size_t>(kind)]; }
    CFilterProperties& GetStartValues() { return *start_; }
    CFilterProperties& GetEndValues() { return *end_; }
    CRampVectors& GetVariations(int kind) { return ramps_[static_cast<size_t>(kind)]; }

    void ResizeToFilter(const IFilter& filter, int32_t rampCount);
    void ResetToDefaults(const IFilter& filter, int32_t rampCount); // flags all start values as changed
    // Creates linear ramps to the flagged end values for a block of framesCount frames. If rampFrames is
    // greater, continuous parameters need several blocks: their end values are replaced by the values that
    // they reach in this block. All other inputs, such as integers and texts, reach their end values.
    void PrepareRamps(int32_t framesCount, int32_t rampFrames);
    void PrepareRamps(int32_t framesCount) { PrepareRamps(framesCount, framesCount); }
    // Lets a parameter move along a parabola through these values: at the beginning, in the middle and at the
    // end of `length` frames. Call it after PrepareRamps, which would replace the curve, and call
    // TrimVariations afterwards. ResizeToFilter or ResetToDefaults must have been called with
    // CurveRampVectors ramp vectors.
    void SetCurve(int32_t param, double first, double middle, double last, double length);
    void Commit();
    // Copies values, flags and ramps, so that an effect can modify them for an effect inside it. It must flag
    // what it modifies, and call PrepareRamps. Texts, curves and so on are shared until ReleaseItems.
    void Assign(const IConstFilterPropertiesVariations& source);
    void ReleaseItems();

private:
    void ReserveRamps(const IFilter& filter, int32_t rampCount);
    void FindDiscreteParams(const IFilter& filter);
    void AddMissingParamRamps();
    double LimitParamChange(int32_t param, double fractionInBlock);

    CFilterProperties first_;
    CFilterProperties second_;
    CFilterProperties* start_ = &first_;
    CFilterProperties* end_ = &second_;
    std::array<CRampVectors, InputKindsCount> ramps_;
    std::vector<bool> isDiscreteParam_; // for each parameter: whether it is an integer or boolean
};

} // namespace Ardel::Audio::DSP
