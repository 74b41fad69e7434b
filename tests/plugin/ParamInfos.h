/*
 * Builds a collection in which all parameters have the same description, for tests that need a
 * certain number of parameters but no differences between them.
 */
#pragma once

#include "foundation/containers/Collections.h"
#include "foundation/description/ParamInfo.h"

namespace Ardel::Audio::Plugin {

using CParamInfos =
    CoreUtilities::TCollection<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo,
                               Containers::IConstVector<DataModel::Objects::IConstParamInfo>>;

inline CParamInfos MakeParamInfos(int count, const DataModel::Objects::CParamInfo& info) {
    CParamInfos infos(count);
    for (int i = 0; i < count; ++i)
        infos.At(i) = info;
    return infos;
}

} // namespace Ardel::Audio::Plugin
