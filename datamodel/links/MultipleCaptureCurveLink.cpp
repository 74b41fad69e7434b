#include "datamodel/links/MultipleCaptureCurveLink.h"

namespace Ardel::DataModel::Objects {

namespace {

// Spends the steps that it takes to combine the curves. Returns false and records a refusal if too few are
// left or if the result would be too large.
template <class Sources>
bool SpendStepsToCombine(const Sources& sources, Core::CChainStep& step) {
    Math::CNesting nesting;
    for (const auto& [place, item] : sources) {
        const Math::CNesting part = Math::GetNesting(item.source->GetValue());
        if (!step.Spend(part.count)) return false; // Spend has recorded the refusal itself
        nesting.Add(part);
    }
    const bool isSmallEnough =
        nesting.depth <= Serialization::MaxObjectDepth && nesting.count <= Math::CNesting::MaxCount;
    if (!isSmallEnough) Core::CChainStep::RecordRefusal();
    return isSmallEnough;
}

} // namespace

CMultipleCaptureCurveLink::CMultipleCaptureCurveLink()
    : operation_(std::make_unique<Math::TFunctionsOperation<Math::FunctionsLibrary::Sum>>()) {}

void CMultipleCaptureCurveLink::SetOperation(const Math::CFunctionsAggregate& operation) {
    operation_ = operation.CreateEmpty();
    OnSettingChanged();
}

void CMultipleCaptureCurveLink::ForwardValue(Source* changed) {
    Core::CChainStep step;
    // If a curve is both source and destination, each result contains the previous one, and could grow
    // forever.
    if (!SpendStepsToCombine(sources_, step)) return;
    const auto combined = operation_->CreateEmpty();
    combined->SetCount(static_cast<int32_t>(sources_.size()));
    int32_t index = 0;
    for (const auto& [place, item] : sources_)
        combined->SetFunction(index++, item.source->GetValue().Clone());
    WriteDestinations([&](ICaptureCurve& curve) {
        const bool hasJustChanged = &curve == changed; // it is also a source, and keeps its new value
        if (!hasJustChanged) curve.SetValue(*combined);
    });
}

} // namespace Ardel::DataModel::Objects
