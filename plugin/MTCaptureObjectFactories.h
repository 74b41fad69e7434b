// The non-numeric inputs and outputs of an effect as thread-safe capture objects, one
// collection for each kind.
#pragma once

#include "datamodel/MTCaptureObjectFactory.h"
#include "foundation/containers/Collections.h"

#include <algorithm>

namespace Ardel::Audio::Plugin {

// For outputs. Most values are not copied, so the effect must exist while they are read. An output that lacks
// a value or a change flag is left out, because it could not be updated.
template <class Kind>
class TConstMTCaptureObjectFactories
    : public CoreUtilities::TDynamicCollection<TMTCaptureObjectFactory<Kind>,
                                               DataModel::TConstFactoryOf<Kind>,
                                               Containers::IVector<DataModel::TConstFactoryOf<Kind>>> {
public:
    TConstMTCaptureObjectFactories(const Containers::IConstVector<typename Kind::IInfo>& infos,
                                   const Containers::IConstValueVector<typename Kind::T>& values,
                                   const Containers::IVector<Core::IDirty>& changes, Core::ILock* lock) {
        const int count = std::min({infos.GetCount(), values.GetCount(), changes.GetCount()});
        constexpr bool shrink = true;
        this->store.SetCount(count, shrink);
        for (int i = 0; i < count; ++i) {
            auto& object = this->store[i];
            object.GetInfo().CopyFrom(infos.Get(i));
            object.BorrowValue(values.GetValue(i));
            object.SetLock(lock);
        }
    }
};

// For inputs. They start with their default values.
template <class Kind>
class TMTRefCountCaptureObjectFactories
    : public CoreUtilities::TDynamicCollection<TMTRefCountCaptureObjectFactory<Kind>,
                                               DataModel::TFactoryOf<Kind>,
                                               Containers::IVector<DataModel::TFactoryOf<Kind>>> {
public:
    TMTRefCountCaptureObjectFactories(const Containers::IConstVector<typename Kind::IInfo>& infos,
                                      Core::ILock* lock) {
        constexpr bool shrink = true;
        this->store.SetCount(infos.GetCount(), shrink);
        for (int i = 0; i < infos.GetCount(); ++i) {
            auto& object = this->store[i];
            object.GetInfo().CopyFrom(infos.Get(i));
            object.SetValue(GetDefaultOf(infos.Get(i)));
            object.SetLock(lock);
        }
    }
};

} // namespace Ardel::Audio::Plugin
