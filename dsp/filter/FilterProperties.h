// The values of all inputs of a filter, and how they move during a block.
//
// A block runs like this: whoever changes an input writes it into the end values and sets
// its change flag; PrepareRamps, or a writer's own ramps, tell the way from start to end;
// the filter reads all three; Commit makes the end the next start.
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

// All but numbers are shared by reference counting; an item may be null.
template <class T>
using IConstItemVector = Containers::IConstValueVector<Core::IRefCountItem<T>*>;
template <class T>
using IItemVector = Containers::IValueVector<Core::IRefCountItem<T>*>;

// Change flag i of a kind belongs to value i of that kind. Effects read all numbers of every block in
// which one moves, hence their own class.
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
    const Containers::IConstVector<Core::IDirty>& GetChanges(int kind) const override { return Flags(kind); }

    CDynamicParamsValues& GetParamsValues() override { return params_; }
    IItemVector<const char*>& GetStringsValues() override { return strings_; }
    IItemVector<const Math::IFunction&>& GetCurvesValues() override { return curves_; }
    IItemVector<const Math::IBinaryFunction&>& GetSurfacesValues() override { return surfaces_; }
    IItemVector<const DataModel::Objects::IDynamicPropertyValue&>& GetCustomPropertiesValues() override {
        return customProperties_;
    }
    Containers::IVector<Core::IDirty>& GetChanges(int kind) override { return Flags(kind); }

    bool HasChanges(int kind) const override;
    void ResizeToFilter(const IFilter& filter);        // new parameter values are undefined
    void LoadDefaults(const IFilter& filter);          // sets every change flag
    void Assign(const IConstFilterProperties& source); // shares the source's items
    void CopyChanged(const CFilterProperties& source); // the flagged values only, without their flags
    void ReleaseItems();
    void ClearChanges();

private:
    using CFlags =
        CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty, Containers::IVector<Core::IDirty>>;

    CFlags& Flags(int kind) { return changes_[static_cast<size_t>(kind)]; }
    const CFlags& Flags(int kind) const { return changes_[static_cast<size_t>(kind)]; }

    CDynamicParamsValues params_;
    Containers::TRefCountItemVector<const char*> strings_;
    Containers::TRefCountItemVector<const Math::IFunction&> curves_;
    Containers::TRefCountItemVector<const Math::IBinaryFunction&> surfaces_;
    Containers::TRefCountItemVector<const DataModel::Objects::IDynamicPropertyValue&> customProperties_;
    std::array<CFlags, InputKindsCount> changes_;
};

// A kind without ramp vectors does not move during the block. For parameters they are steps
// and second differences; for the other kinds the steps of a blend from the start item to
// the end item. Whole numbers and switches have steps too, which lead through what lies between: an
// effect takes its choices from the start and end values.
class IConstFilterPropertiesVariations {
public:
    virtual const CFilterProperties& GetStartValues() const = 0;
    virtual const CFilterProperties& GetEndValues() const = 0;
    virtual const CRampVectors& GetVariations(int kind) const = 0;
    virtual ~IConstFilterPropertiesVariations() = default;
};

// Sized once for a filter, it does not allocate again. Ramp vectors keep their storage, and
// with it old content, when their number shrinks: after raising it, write every entry.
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
    void ResetToDefaults(const IFilter& filter, int32_t rampCount); // flags every start value as changed
    // Straight ones to the flagged end values. Where parameters have more frames for their way than
    // the block, their end values become the points that they reach; whole numbers and switches go
    // all of it at once.
    void PrepareRamps(int32_t framesCount, int32_t wayFrames);
    void PrepareRamps(int32_t framesCount) { PrepareRamps(framesCount, framesCount); }
    void Commit();
    // For an effect that hands its changes, altered, to effects within it: it flags what it alters, too, and
    // prepares the ramps anew. Shares the source's items until ReleaseItems.
    void Assign(const IConstFilterPropertiesVariations& source);
    void ReleaseItems();

private:
    void ReserveRamps(const IFilter& filter, int32_t rampCount);

    CFilterProperties first_;
    CFilterProperties second_;
    CFilterProperties* start_ = &first_;
    CFilterProperties* end_ = &second_;
    std::array<CRampVectors, InputKindsCount> ramps_;
    std::vector<bool> areChoices_; // of the parameters
};

} // namespace Ardel::Audio::DSP
