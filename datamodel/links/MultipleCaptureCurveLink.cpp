#include "datamodel/links/MultipleCaptureCurveLink.h"

namespace Ardel::DataModel::Objects {

CMultipleCaptureCurveLink::CMultipleCaptureCurveLink()
    : operation_(std::make_unique<Math::TFunctionsOperation<Math::FunctionsLibrary::Sum>>()) {}

void CMultipleCaptureCurveLink::SetOperation(const Math::CFunctionsAggregate& operation) {
    operation_ = operation.CreateEmpty();
    OnSettingChanged();
}

void CMultipleCaptureCurveLink::ForwardValue(Source* changed) {
    // If a curve is both source and destination, each result contains the previous one. Hence the limits.
    Math::CNesting nesting;
    Core::CChainStep step;
    for (const auto& [place, item] : sources_) {
        const Math::CNesting part = Math::GetNesting(item.source->GetValue());
        if (!step.Spend(part.count)) return; // Spend has recorded the refusal itself
        nesting.Add(part);
    }
    if (nesting.depth > Serialization::MaxObjectDepth || nesting.count > Math::CNesting::MaxCount)
        return Core::CChainStep::RecordRefusal();
    const auto combined = operation_->CreateEmpty();
    combined->SetCount(static_cast<int32_t>(sources_.size()));
    int32_t index = 0;
    for (const auto& [place, item] : sources_)
        combined->SetFunction(index++, item.source->GetValue().Clone());
    WriteDestinations([&](ICaptureCurve& curve) {
        if (&curve != changed) curve.SetValue(*combined);
    });
}

} // namespace Ardel::DataModel::Objects
