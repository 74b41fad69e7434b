// Capture objects are the basic units of the data model: observable values with a description. There are five
// kinds: parameters, strings, curves, surfaces and custom properties.
//
// A gesture is a user's edit from press to release. An object is *captured* between BeginCapture and
// EndCapture, but its value may be set at any time. Listeners are notified after a change, so they read the
// new state. Most objects may only be used by one thread; other threads use proxies (ObjectProxy.h).
#pragma once

#include "foundation/core/Capture.h"
#include "foundation/core/Ownership.h"
#include "foundation/core/Value.h"
#include "foundation/description/CurveInfo.h"
#include "foundation/description/CustomProperty.h"
#include "foundation/description/ParamInfo.h"
#include "foundation/runtime/ObjectFactory.h"

namespace Ardel::DataModel {

template <class T>
class TIConstCaptureValue : public virtual Core::TIConstValue<T>, public virtual Core::IConstCapture {};

template <class T>
class TICaptureValue : public virtual Core::TIValue<T>,
                       public virtual TIConstCaptureValue<T>,
                       public virtual Core::ICapture {};

template <class T, class IInfo>
class TIConstCaptureObject : public virtual TIConstCaptureValue<T> {
public:
    virtual const IInfo& GetInfo() const = 0;
    // Proxies return true while their model is being loaded, enabled or disabled, or is restoring a state.
    // Values that change during this time are not edits. Therefore links that react only to changes (see
    // FollowsChangesOnly) don't write to a proxy while it returns true.
    virtual bool IsRestoring() const { return false; }
};

template <class T, class IInfo>
class TICaptureObject : public virtual TIConstCaptureObject<T, IInfo>, public virtual TICaptureValue<T> {};

// Values that several threads use are read through factories, whose CreateValue returns a copy.
template <class T>
class TIConstCaptureValueFactory : public virtual Core::TIConstValueFactory<T>,
                                   public virtual Core::IConstCapture {};

template <class T>
class TICaptureValueFactory : public virtual Core::TIValueFactory<T>,
                              public virtual TIConstCaptureValueFactory<T>,
                              public virtual Core::ICapture {};

template <class T, class IInfo>
class TIConstCaptureObjectFactory : public virtual TIConstCaptureValueFactory<T> {
public:
    virtual const IInfo& GetInfo() const = 0;
};

template <class T, class IInfo>
class TICaptureObjectFactory : public virtual TIConstCaptureObjectFactory<T, IInfo>,
                               public virtual TICaptureValueFactory<T> {};

// The types for each kind of object, for use in templates. Messages about missing objects use the names.
struct CParamKind {
    using T = double;
    using IInfo = Objects::IConstParamInfo;
    using CInfo = Objects::CParamInfo;
    static constexpr const char* Name = "parameter";
    static constexpr const char* ConstName = "read only parameter";
};
struct CStringKind {
    using T = const char*;
    using IInfo = Objects::IConstStringInfo;
    using CInfo = Objects::CStringInfo;
    static constexpr const char* Name = "string";
    static constexpr const char* ConstName = "read only string";
};
struct CCurveKind {
    using T = const Math::IFunction&;
    using IInfo = Objects::IConstCurveInfo;
    using CInfo = Objects::CCurveInfo;
    static constexpr const char* Name = "curve";
    static constexpr const char* ConstName = "read only curve";
};
struct CSurfaceKind {
    using T = const Math::IBinaryFunction&;
    using IInfo = Objects::IConstSurfaceInfo;
    using CInfo = Objects::CSurfaceInfo;
    static constexpr const char* Name = "surface";
    static constexpr const char* ConstName = "read only surface";
};
struct CCustomPropertyKind {
    using T = const Objects::IDynamicPropertyValue&;
    using IInfo = Objects::IConstCustomPropertyInfo;
    using CInfo = Objects::CCustomPropertyInfo;
    static constexpr const char* Name = "custom property";
    static constexpr const char* ConstName = "read only custom property";
};

// Templates use these functions, since the descriptions have different names for their default values.
namespace Objects {
inline double GetDefaultOf(const IConstParamInfo& info) { return info.GetDefaultValue(); }
inline const char* GetDefaultOf(const IConstStringInfo& info) { return info.GetDefaultValue(); }
inline const Math::IFunction& GetDefaultOf(const IConstCurveInfo& info) { return info.GetDefaultCurve(); }
inline const Math::IBinaryFunction& GetDefaultOf(const IConstSurfaceInfo& info) {
    return info.GetDefaultSurface();
}
inline const IDynamicPropertyValue& GetDefaultOf(const IConstCustomPropertyInfo& info) {
    return info.GetDefaultValue();
}
} // namespace Objects

template <class Kind>
using TConstObjectOf = TIConstCaptureObject<typename Kind::T, typename Kind::IInfo>;
template <class Kind>
using TObjectOf = TICaptureObject<typename Kind::T, typename Kind::IInfo>;
template <class Kind>
using TConstFactoryOf = TIConstCaptureObjectFactory<typename Kind::T, typename Kind::IInfo>;
template <class Kind>
using TFactoryOf = TICaptureObjectFactory<typename Kind::T, typename Kind::IInfo>;

using IConstCaptureParam = TConstObjectOf<CParamKind>;
using ICaptureParam = TObjectOf<CParamKind>;
using IConstCaptureString = TConstObjectOf<CStringKind>;
using ICaptureString = TObjectOf<CStringKind>;
using IConstCaptureCurve = TConstObjectOf<CCurveKind>;
using ICaptureCurve = TObjectOf<CCurveKind>;
using IConstCaptureSurface = TConstObjectOf<CSurfaceKind>;
using ICaptureSurface = TObjectOf<CSurfaceKind>;
using IConstCaptureCustomProperty = TConstObjectOf<CCustomPropertyKind>;
using ICaptureCustomProperty = TObjectOf<CCustomPropertyKind>;

// Links are paused while their model is disabled, and disconnected before the linked objects are destroyed.
class IDisconnectAndPause : public virtual Core::IDisconnect {
public:
    virtual void SetPaused(bool paused) = 0;
    // True if enabling the link changes no value. It then has an effect only when a linked object changes.
    virtual bool FollowsChangesOnly() const { return false; }
    // Ends a gradual movement at its target immediately. Returns false if nothing was moving.
    virtual bool FinishMovement() { return false; }
};

class IReverse {
public:
    virtual void SetReverse(bool reverse) = 0;
    virtual bool IsReverse() const = 0;
    virtual Core::IEventProvider& GetReverseChangedEvent() = 0;
    virtual ~IReverse() = default;
};

} // namespace Ardel::DataModel

// The identifiers with which dynamic objects are asked for these interfaces.
namespace Ardel::Runtime {

template <>
inline constexpr const char* InterfaceId<DataModel::ICaptureParam> = "{0EDF723E-2CF6-4a83-A57A-8BEA35A7C866}";
template <>
inline constexpr const char* InterfaceId<DataModel::IConstCaptureParam> =
    "{99671D9A-E4F3-4fd8-BCCD-6F28E23A6B3F}";
template <>
inline constexpr const char* InterfaceId<DataModel::ICaptureCurve> = "{AED469E0-03FF-49c1-B1C6-EE8EFB1A691B}";
template <>
inline constexpr const char* InterfaceId<DataModel::IConstCaptureCurve> =
    "{AAFF14E1-90D5-4e7b-96A5-FB6FE8A42F04}";
template <>
inline constexpr const char* InterfaceId<DataModel::ICaptureSurface> =
    "{98B642F9-935C-4f63-94FD-66A23E6E11B2}";
template <>
inline constexpr const char* InterfaceId<DataModel::IConstCaptureSurface> =
    "{72BCFC64-1048-4321-BA13-3A56808BD2F3}";
template <>
inline constexpr const char* InterfaceId<DataModel::ICaptureString> =
    "{1D41C51D-D802-4836-BFC9-14D33EDE6974}";
template <>
inline constexpr const char* InterfaceId<DataModel::IConstCaptureString> =
    "{30196F3F-B5D5-4571-930A-83D3F0E32D16}";
template <>
inline constexpr const char* InterfaceId<DataModel::ICaptureCustomProperty> =
    "{D6F430BF-27F2-4412-95D9-BFCACAB3FDDD}";
template <>
inline constexpr const char* InterfaceId<DataModel::IConstCaptureCustomProperty> =
    "{3DBC9638-F75F-40c4-866D-74377031ECC8}";
template <>
inline constexpr const char* InterfaceId<Core::IValueChangedEventProvider> =
    "{DC3A7CEB-F679-4717-9E05-43AA308C0208}";
template <>
inline constexpr const char* InterfaceId<DataModel::Objects::IConstParamInfo> =
    "{DFBF1DCC-A091-49ea-A2A0-6A347FDEB201}";

} // namespace Ardel::Runtime
