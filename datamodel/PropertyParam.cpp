#include "datamodel/PropertyParam.h"

#include <algorithm>
#include <cstdint>

namespace Ardel::DataModel {

using Objects::CParamInfo;

CParamInfo CreateSwitchInfo(const char* name, const char* labels, bool value) {
    return CParamInfo(Objects::ParamBoolean, 0, 1, value, name, "", "",
                      std::make_unique<Objects::CEnumToText>(labels, 0));
}

CParamInfo CreateCountInfo(const char* name, int min, int max, int count) {
    return CParamInfo(Objects::ParamInteger, min, max, std::min(std::max(count, min), max), name, "", "");
}

CPropertyParam CreateEnabledParam(Core::IEnable& object, const char* name) {
    return CreateCaptureValueWrapper(&object, CreateSwitchInfo(name, "disabled;enabled", object.IsEnabled()),
                                     &Core::IEnable::IsEnabled, &Core::IEnable::SetEnabled, nullptr, nullptr,
                                     {.valueChanged = &object.GetEnableChangedEvent()});
}

CPropertyParam CreateReverseParam(IReverse& object, const char* name) {
    return CreateCaptureValueWrapper(&object, CreateSwitchInfo(name, "normal;reverse", object.IsReverse()),
                                     &IReverse::IsReverse, &IReverse::SetReverse, nullptr, nullptr,
                                     {.valueChanged = &object.GetReverseChangedEvent()});
}

CPropertyParam CreateRefreshTimeParam(System::IRefreshTime& object, const char* name) {
    const CParamInfo info(Objects::ParamInteger, 0, 1000000, object.GetRefreshTime(), name, "ms", "");
    return CreateCaptureValueWrapper(&object, info, &System::IRefreshTime::GetRefreshTime,
                                     &System::IRefreshTime::SetRefreshTime);
}

CPropertyParam CreateCountParam(Containers::ICount& collection, Core::IEventProvider& changed,
                                const char* name, int min, int max, int count) {
    return CreateCaptureValueWrapper(&collection, CreateCountInfo(name, min, max, count),
                                     &Containers::ICount::GetCount, &Containers::ICount::SetCount, nullptr,
                                     nullptr, {.valueChanged = &changed});
}

CConstPropertyParam CreateConstCountParam(Containers::IConstCount& collection, Core::IEventProvider& changed,
                                          const char* name) {
    return CreateConstCaptureValueWrapper(&collection,
                                          CreateCountInfo(name, 0, INT32_MAX, collection.GetCount()),
                                          &Containers::IConstCount::GetCount, {.valueChanged = &changed});
}

CConstPropertyParam CreateAliveParam(Core::IConstEnable& model) {
    return CreateConstCaptureValueWrapper(&model, CreateSwitchInfo("alive", "asleep;alive", false),
                                          &Core::IConstEnable::IsEnabled,
                                          {.valueChanged = &model.GetEnableChangedEvent()});
}

} // namespace Ardel::DataModel
