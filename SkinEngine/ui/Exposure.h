// Properties of built objects as parameters of the model ("id.zoom"), so that a skin can show them,
// link them and drive them. They are made only for names that the skin uses.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "datamodel/CaptureValueWrapper.h"

#include <optional>

namespace Ardel::AppEngine {

struct CPropertyInfo {
    const char* name; // behind the element's id, the dot and the prefix
    DataModel::Objects::EParamType type = DataModel::Objects::ParamContinuous;
    double min = 0;
    double max = 1;
    const char* label = nullptr;          // null: the whole name
    const char* values = nullptr;         // the texts of an enumeration, separated by ";"
    int firstValue = 0;                   // what the first of them stands for
    std::optional<double> defaultValue{}; // otherwise the present one
};

DataModel::Objects::CParamInfo DescribeProperty(const Core::CCharString& name, const CPropertyInfo& property,
                                                double value);

// False only when the name is taken. The getter and the setter are members of the object, or
// functions of it; see CreateCaptureValueWrapper.
template <class C, class Get, class Set, class Begin = std::nullptr_t, class End = std::nullptr_t>
bool ExposeProperty(CSkinUIElementsHandler& handler, const CSkinElement::Attributes& attributes,
                    const char* prefix, const CPropertyInfo& property, C& object, Get getter, Set setter,
                    const DataModel::CSourceEvents& source = {}, Begin begin = nullptr, End end = nullptr) {
    CSkinModelFactory& factory = handler.GetModelFactory();
    const Core::CCharString name = factory.FindUsedProperty(attributes, prefix, property.name);
    if (name.IsEmpty()) return true;
    const auto info = DescribeProperty(name, property, static_cast<double>(std::invoke(getter, object)));
    return factory.AddProperty(
        name, DataModel::CreateCaptureValueWrapper(&object, info, getter, setter, begin, end, source));
}

template <class C, class Get>
bool ExposeConstProperty(CSkinUIElementsHandler& handler, const CSkinElement::Attributes& attributes,
                         const char* prefix, const CPropertyInfo& property, C& object, Get getter,
                         const DataModel::CSourceEvents& source = {}) {
    CSkinModelFactory& factory = handler.GetModelFactory();
    const Core::CCharString name = factory.FindUsedProperty(attributes, prefix, property.name);
    if (name.IsEmpty()) return true;
    const auto info = DescribeProperty(name, property, static_cast<double>(std::invoke(getter, object)));
    return factory.AddProperty(name,
                               DataModel::CreateConstCaptureValueWrapper(&object, info, getter, source));
}

} // namespace Ardel::AppEngine
