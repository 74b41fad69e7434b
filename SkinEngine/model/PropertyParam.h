// Makes properties of widgets, links and other objects available as parameters of the model: "graph.zoom" is
// the zoom of the element with the id "graph". Such a parameter is created only if the file uses its name.
#pragma once

#include "SkinEngine/model/SkinModelFactory.h"
#include "datamodel/CaptureValueWrapper.h"

#include <optional>

namespace Ardel::AppEngine {

struct CPropertyInfo {
    const char* name; // for example "pixel_range" if the parameter is "pad.x_pixel_range" and the prefix "x_"
    DataModel::Objects::EParamType type = DataModel::Objects::ParamContinuous;
    double min = 0;
    double max = 1;
    const char* label = nullptr;          // shown to the user; null: the parameter's full name
    const char* values = nullptr;         // the texts of an enumeration, separated by ";"
    int firstValue = 0;                   // the value that the first text of the enumeration stands for
    std::optional<double> defaultValue{}; // without one, the property's current value is the default
    const char* unit = "";
};

DataModel::Objects::CParamInfo DescribeProperty(const Core::CCharString& name, const CPropertyInfo& property,
                                                double currentValue);

// Returns false only if the name is already taken. The getter and the setter are member functions of the
// object, or functions that take it as an argument: see CreateCaptureValueWrapper.
template <class C, class Get, class Set, class Begin = std::nullptr_t, class End = std::nullptr_t>
bool ExposeProperty(CSkinModelFactory& factory, const Containers::IConstNamedAttributes& attributes,
                    const char* prefix, const CPropertyInfo& property, C& object, Get getter, Set setter,
                    const DataModel::CSourceEvents& source = {}, Begin beginCapture = nullptr,
                    End endCapture = nullptr) {
    const Core::CCharString name = factory.FindUsedProperty(attributes, prefix, property.name);
    if (name.IsEmpty()) return true; // the file doesn't use this property
    const auto info = DescribeProperty(name, property, static_cast<double>(std::invoke(getter, object)));
    return factory.AddProperty(name, DataModel::CreateCaptureValueWrapper(&object, info, getter, setter,
                                                                          beginCapture, endCapture, source));
}

template <class C, class Get>
bool ExposeConstProperty(CSkinModelFactory& factory, const Containers::IConstNamedAttributes& attributes,
                         const char* prefix, const CPropertyInfo& property, C& object, Get getter,
                         const DataModel::CSourceEvents& source = {}) {
    const Core::CCharString name = factory.FindUsedProperty(attributes, prefix, property.name);
    if (name.IsEmpty()) return true; // the file doesn't use this property
    const auto info = DescribeProperty(name, property, static_cast<double>(std::invoke(getter, object)));
    return factory.AddProperty(name,
                               DataModel::CreateConstCaptureValueWrapper(&object, info, getter, source));
}

} // namespace Ardel::AppEngine
