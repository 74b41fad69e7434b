// Creates parameters from properties of model objects, so that skins can show and change these like any other
// parameter, for example "link.mode" or "curve.paused".
#pragma once

#include "datamodel/CaptureValueWrapper.h"
#include "foundation/containers/Containers.h"
#include "foundation/system/ThreadInvoker.h"

namespace Ardel::DataModel {

using CConstPropertyParam = std::unique_ptr<TConstWrapperOf<CParamKind>>;
using CPropertyParam = std::unique_ptr<TWrapperOf<CParamKind>>;

// `labels` contains the texts for false and true, for example "running;paused".
Objects::CParamInfo CreateSwitchInfo(const char* name, const char* labels, bool value);
Objects::CParamInfo CreateCountInfo(const char* name, int min, int max, int count);

template <class Link>
CPropertyParam CreateModeParam(Link& link, const char* name) {
    return CreateCaptureValueWrapper(&link, CreateSwitchInfo(name, "normal;diff", link.IsRelative()),
                                     &Link::IsRelative, &Link::SetRelative);
}

template <class Recorder>
CPropertyParam CreatePausedParam(Recorder& recorder, const char* name) {
    return CreateCaptureValueWrapper(&recorder, CreateSwitchInfo(name, "running;paused", recorder.IsPaused()),
                                     &Recorder::IsPaused, &Recorder::SetPaused);
}

CPropertyParam CreateEnabledParam(Core::IEnable& object, const char* name);
CPropertyParam CreateReverseParam(IReverse& object, const char* name);
CPropertyParam CreateRefreshTimeParam(System::IRefreshTime& object, const char* name);

// The number of items in a collection. `min` and `max` are the parameter's range, `count` its default value.
CPropertyParam CreateCountParam(Containers::ICount& collection, Core::IEventProvider& changed,
                                const char* name, int min, int max, int count);
CConstPropertyParam CreateConstCountParam(Containers::IConstCount& collection, Core::IEventProvider& changed,
                                          const char* name);

CConstPropertyParam CreateAliveParam(Core::IConstEnable& model); // 1 while the model is enabled

} // namespace Ardel::DataModel
