/*
 * Keeps a parameter's range, texts and converters together and notifies listeners when they
 * change. Changes of type and range are passed on to the built-in linear mapper, which is in use
 * until another mapper is supplied; supplied mappers aren't told. Copying takes clones of both
 * converters, so a copy doesn't depend on the original's lifetime.
 */
#include "foundation/description/ParamInfo.h"

namespace Ardel::DataModel::Objects {

namespace {

// Boolean and integer types get no decimals and other types two: 3 is formatted as 3, and 0.5 as
// 0.50.
std::unique_ptr<IParamValueToText> CreateDefaultValueToText(int type) {
    return std::make_unique<CParamValueToText>(HasOnlyWholeNumbers(type) ? "%.0f" : "%.2f", false, "{value}");
}

} // namespace

CParamInfo::CParamInfo(int type, double min, double max, double defaultValue, const char* name,
                       const char* unit, const char* description,
                       std::unique_ptr<IParamValueToText> valueToText,
                       std::unique_ptr<IParamPositionMapper> mapper)
    : TNamedInfo(name, description), type_(type), unit_(unit), min_(min), max_(max), default_(defaultValue),
      linearMapper_(type, min, max),
      valueToText_(valueToText ? std::move(valueToText) : CreateDefaultValueToText(type)),
      mapper_(&linearMapper_, false) { // false: not owned
    if (mapper) mapper_.Set(std::move(mapper));
}

// Clones are needed because the mapper of `other` may be a member of `other`, which is destroyed
// with it.
CParamInfo::CParamInfo(const IConstParamInfo& other)
    : CParamInfo(other.GetType(), other.GetMin(), other.GetMax(), other.GetDefaultValue(), other.GetName(),
                 other.GetUnit(), other.GetDescription(), other.GetValueToText().Clone(),
                 other.GetPositionMapper().Clone()) {}

void CParamInfo::SetType(int type) {
    if (type == type_) return;
    type_ = type;
    // The text converter stays as it is; passing null to SetValueToText creates the default one
    // for the new type.
    linearMapper_.SetType(type);
    NotifyInfoChanged();
}

void CParamInfo::SetMin(double min) {
    if (min == min_) return;
    min_ = min;
    linearMapper_.SetMin(min);
    NotifyInfoChanged();
}

void CParamInfo::SetMax(double max) {
    if (max == max_) return;
    max_ = max;
    linearMapper_.SetMax(max);
    NotifyInfoChanged();
}

void CParamInfo::SetDefaultValue(double value) {
    if (value == default_) return;
    default_ = value;
    NotifyInfoChanged();
}

void CParamInfo::SetValueToText(IParamValueToText* valueToText, bool owned) {
    if (valueToText)
        valueToText_.Set(valueToText, owned);
    else
        valueToText_.Set(CreateDefaultValueToText(type_));
    NotifyInfoChanged();
}

// Null switches back to the linear mapper, which has followed the range all along; `owned` is then
// ignored.
void CParamInfo::SetPositionMapper(IParamPositionMapper* mapper, bool owned) {
    if (mapper)
        mapper_.Set(mapper, owned);
    else
        mapper_.Set(&linearMapper_, false);
    NotifyInfoChanged();
}

void CParamInfo::CopyFrom(const IConstParamInfo& other) {
    CopyTexts(other);
    default_ = other.GetDefaultValue();
    max_ = other.GetMax();
    min_ = other.GetMin();
    type_ = other.GetType();
    unit_ = other.GetUnit();
    // Built from the new type and range, so it must come after them. A clone is used from here on,
    // but SetPositionMapper(nullptr) can bring this mapper back.
    linearMapper_ = CLinearPositionMapper(type_, min_, max_);
    valueToText_.Set(other.GetValueToText().Clone());
    mapper_.Set(other.GetPositionMapper().Clone());
    NotifyInfoChanged();
}

} // namespace Ardel::DataModel::Objects
