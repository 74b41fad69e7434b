#include "dsp/filter/FilterProperties.h"

#include "dsp/filter/Filter.h"

#include <algorithm>

namespace Ardel::Audio::DSP {

using DataModel::Objects::IDynamicPropertyValue;

namespace {
std::array<int32_t, InputKindsCount> CountInputsByKind(const IFilter& filter) {
    return {filter.GetInputParamsInfo().GetCount(), filter.GetInputStringsInfo().GetCount(),
            filter.GetInputCurvesInfo().GetCount(), filter.GetInputSurfacesInfo().GetCount(),
            filter.GetInputCustomPropertiesInfo().GetCount()};
}

// Creates an item that only the vector owns.
template <class Storage, class T, class Value>
void SetNewItem(IItemVector<T>& items, int32_t index, Value value) {
    auto* const item = new Core::MTRefCountItem<T, Storage>(Storage(std::move(value)));
    items.SetValue(index, item);
    item->Release();
}

template <class Items, class Source>
void CopyItemReferences(Items& items, const Source& source) {
    if (items.GetCount() != source.GetCount()) items.SetCount(source.GetCount());
    for (int32_t i = 0; i < source.GetCount(); ++i)
        items.SetValue(i, source.GetValue(i));
}

template <class Items>
void ReleaseAll(Items& items) {
    for (int32_t i = 0; i < items.GetCount(); ++i)
        items.SetValue(i, nullptr);
}
} // namespace

bool CFilterProperties::HasChanges(int kind) const {
    const auto& flags = GetFlags(kind).store;
    return std::any_of(flags.begin(), flags.end(),
                       [](const Core::CDirty& flag) { return flag.CDirty::IsDirty(); });
}

void CFilterProperties::ResizeToFilter(const IFilter& filter) {
    const auto counts = CountInputsByKind(filter);
    params_.SetCount(counts[InputParams]);
    strings_.SetCount(counts[InputStrings]);
    curves_.SetCount(counts[InputCurves]);
    surfaces_.SetCount(counts[InputSurfaces]);
    customProperties_.SetCount(counts[InputCustomProperties]);
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        CFlags& flags = GetFlags(kind);
        const int32_t old = flags.GetCount();
        flags.store.SetCount(counts[static_cast<size_t>(kind)], KeepMemory);
        for (int32_t i = old; i < flags.GetCount(); ++i)
            flags.At(i).ClearDirty();
    }
}

void CFilterProperties::LoadDefaults(const IFilter& filter) {
    ResizeToFilter(filter);
    for (int32_t i = 0; i < params_.GetCount(); ++i)
        params_.SetValue(i, filter.GetInputParamsInfo().Get(i).GetDefaultValue());
    for (int32_t i = 0; i < strings_.GetCount(); ++i)
        SetNewItem<Core::COwnedText>(strings_, i, filter.GetInputStringsInfo().Get(i).GetDefaultValue());
    for (int32_t i = 0; i < curves_.GetCount(); ++i)
        SetNewItem<Core::OwnedPtr<Math::IFunction>>(
            curves_, i, filter.GetInputCurvesInfo().Get(i).GetDefaultCurve().Clone());
    for (int32_t i = 0; i < surfaces_.GetCount(); ++i)
        SetNewItem<Core::OwnedPtr<Math::IBinaryFunction>>(
            surfaces_, i, filter.GetInputSurfacesInfo().Get(i).GetDefaultSurface().Clone());
    for (int32_t i = 0; i < customProperties_.GetCount(); ++i)
        SetNewItem<Core::OwnedPtr<IDynamicPropertyValue>>(
            customProperties_, i, filter.GetInputCustomPropertiesInfo().Get(i).GetDefaultValue().Clone());
    for (CFlags& flags : changes_) // so that the effect applies all values
        for (Core::CDirty& flag : flags.store)
            flag.SetDirty();
}

void CFilterProperties::Assign(const IConstFilterProperties& source) {
    params_.Assign(source.GetParamsValues());
    CopyItemReferences(strings_, source.GetStringsValues());
    CopyItemReferences(curves_, source.GetCurvesValues());
    CopyItemReferences(surfaces_, source.GetSurfacesValues());
    CopyItemReferences(customProperties_, source.GetCustomPropertiesValues());
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        const auto& from = source.GetChanges(kind);
        CFlags& flags = GetFlags(kind);
        flags.store.SetCount(from.GetCount(), KeepMemory);
        for (int32_t i = 0; i < from.GetCount(); ++i)
            if (from.Get(i).IsDirty())
                flags.At(i).SetDirty();
            else
                flags.At(i).ClearDirty();
    }
}

void CFilterProperties::CopyChanged(const CFilterProperties& source) {
    const auto copy = [&source](auto& to, const auto& from, int kind) {
        for (int32_t i = 0; i < to.GetCount(); ++i)
            if (source.GetFlags(kind).At(i).IsDirty()) to.SetValue(i, from.GetValue(i));
    };
    copy(params_, source.params_, InputParams);
    copy(strings_, source.strings_, InputStrings);
    copy(curves_, source.curves_, InputCurves);
    copy(surfaces_, source.surfaces_, InputSurfaces);
    copy(customProperties_, source.customProperties_, InputCustomProperties);
}

void CFilterProperties::ReleaseItems() {
    ReleaseAll(strings_);
    ReleaseAll(curves_);
    ReleaseAll(surfaces_);
    ReleaseAll(customProperties_);
}

void CFilterProperties::ClearChanges() {
    for (CFlags& flags : changes_)
        for (Core::CDirty& flag : flags.store)
            flag.ClearDirty();
}

void CFilterPropertiesVariations::ResizeToFilter(const IFilter& filter, int32_t rampCount) {
    first_.ResizeToFilter(filter);
    second_.ResizeToFilter(filter);
    ReserveRamps(filter, rampCount);
    FindDiscreteParams(filter);
}

void CFilterPropertiesVariations::ResetToDefaults(const IFilter& filter, int32_t rampCount) {
    start_->LoadDefaults(filter);
    end_->LoadDefaults(filter);
    end_->ClearChanges();
    ReserveRamps(filter, rampCount);
    FindDiscreteParams(filter);
}

// Allocates the memory for all ramps in advance, because processing must not allocate any.
void CFilterPropertiesVariations::ReserveRamps(const IFilter& filter, int32_t rampCount) {
    const auto counts = CountInputsByKind(filter);
    for (size_t kind = 0; kind < ramps_.size(); ++kind) {
        auto& ramps = ramps_[kind].store;
        ramps.SetCount(rampCount, KeepMemory);
        for (CDynamicParamsValues& values : ramps)
            values.SetCount(counts[kind]);
        ramps.SetCount(0, KeepMemory); // there are no ramps yet
    }
}

void CFilterPropertiesVariations::FindDiscreteParams(const IFilter& filter) {
    const auto& params = filter.GetInputParamsInfo();
    isDiscreteParam_.resize(static_cast<size_t>(params.GetCount()));
    for (int32_t i = 0; i < params.GetCount(); ++i)
        isDiscreteParam_[static_cast<size_t>(i)] =
            DataModel::Objects::HasOnlyWholeNumbers(params.Get(i).GetType());
}

void CFilterPropertiesVariations::PrepareRamps(int32_t framesCount, int32_t rampFrames) {
    const double perFrame = framesCount == 0 ? 0 : 1.0 / framesCount;
    // If the ramp is longer than the block, the block contains only this part of a continuous change. For
    // example, if a parameter grows by 8 in 400 frames, it grows by 2 in a block of 100, or 0.02 per frame.
    const double fractionInBlock =
        rampFrames > framesCount ? static_cast<double>(framesCount) / rampFrames : 1;
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        CRampVectors& ramps = GetVariations(kind);
        if (!end_->HasChanges(kind)) {
            ramps.store.SetCount(0, KeepMemory);
            continue;
        }
        const auto& flags = end_->GetChanges(kind);
        ramps.store.SetCount(1, KeepMemory); // a linear ramp consists only of its steps
        CDynamicParamsValues& steps = ramps.At(0);
        steps.SetCount(flags.GetCount());
        for (int32_t i = 0; i < flags.GetCount(); ++i) {
            double change = 0;
            // Texts, curves and so on aren't numbers: if one changes, its ramp fades from 0 to 1.
            if (flags.Get(i).IsDirty())
                change = kind == InputParams ? LimitParamChange(i, fractionInBlock) : 1;
            steps.SetValue(i, change * perFrame);
        }
    }
}

// Replaces the end value of a continuous parameter by the one that it reaches in this block. The rest of the
// change follows in later blocks. Returns how much the parameter changes in this block.
double CFilterPropertiesVariations::LimitParamChange(int32_t param, double fractionInBlock) {
    const double start = start_->GetParamsValues().GetValue(param);
    const double wholeChange = end_->GetParamsValues().GetValue(param) - start;
    if (fractionInBlock == 1 || isDiscreteParam_[static_cast<size_t>(param)]) return wholeChange;
    const double change = wholeChange * fractionInBlock;
    end_->GetParamsValues().SetValue(param, start + change);
    return change;
}

// Adds ramp vectors without changes, until there are enough for curves.
void CFilterPropertiesVariations::AddMissingParamRamps() {
    CRampVectors& ramps = GetVariations(InputParams);
    while (ramps.GetCount() < CurveRampVectors) {
        ramps.store.SetCount(ramps.GetCount() + 1, KeepMemory);
        CDynamicParamsValues& added = ramps.At(ramps.GetCount() - 1);
        for (int32_t i = 0; i < added.GetCount(); ++i)
            added.SetValue(i, 0); // it may contain a value from an earlier block
    }
}

void CFilterPropertiesVariations::SetCurve(int32_t param, double first, double middle, double last,
                                           double length) {
    // The parabola is first + slope * frame + curvature * frame * frame.
    const double slope = -(3 * first + last - 4 * middle) / length;
    const double curvature = 2 * (first + last - 2 * middle) / (length * length);
    // Its first step is slope + curvature, and each step is 2 * curvature greater than the previous one. But
    // effects add this growth before each step, even before the first, so it is subtracted in advance.
    const double stepGrowth = 2 * curvature;
    const double stepBeforeFirst = slope - curvature;
    AddMissingParamRamps();
    CRampVectors& ramps = GetVariations(InputParams);
    ramps.At(0).SetValue(param, stepBeforeFirst);
    ramps.At(1).SetValue(param, stepGrowth);

    start_->GetParamsValues().SetValue(param, first);
    end_->GetParamsValues().SetValue(param, last);
    // The start value is flagged, too, so that the effect jumps to it if the curve does.
    start_->GetChanges(InputParams).Get(param).SetDirty();
    end_->GetChanges(InputParams).Get(param).SetDirty();
}

void CFilterPropertiesVariations::Commit() {
    start_->CopyChanged(*end_);
    std::swap(start_, end_);
    first_.ClearChanges();
    second_.ClearChanges();
    for (CRampVectors& ramps : ramps_)
        ramps.store.SetCount(0, KeepMemory);
}

void CFilterPropertiesVariations::Assign(const IConstFilterPropertiesVariations& source) {
    start_->Assign(source.GetStartValues());
    end_->Assign(source.GetEndValues());
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        const CRampVectors& from = source.GetVariations(kind);
        CRampVectors& ramps = GetVariations(kind);
        ramps.store.SetCount(from.GetCount(), KeepMemory);
        for (int32_t i = 0; i < from.GetCount(); ++i)
            ramps.At(i).Assign(from.At(i));
    }
}

void CFilterPropertiesVariations::ReleaseItems() {
    first_.ReleaseItems();
    second_.ReleaseItems();
}

} // namespace Ardel::Audio::DSP
