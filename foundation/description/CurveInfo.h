// Descriptions of curves (functions of one variable) and surfaces (functions of two variables).
#pragma once

#include "foundation/description/ParamInfo.h"
#include "foundation/functions/Function.h"

#include <array>
#include <memory>

namespace Ardel::DataModel::Objects {

class IConstCurveInfo : public virtual IConstObjectInfo {
public:
    virtual const IConstParamInfo& GetXParamInfo() const = 0;
    // Lets callers change the axis in place; in TAxesInfo such a change also notifies the
    // listeners of the whole description.
    virtual IParamInfo& GetXParamInfo() = 0;
    virtual const IConstParamInfo& GetYParamInfo() const = 0;
    virtual IParamInfo& GetYParamInfo() = 0;
    virtual const Math::IFunction& GetDefaultCurve() const = 0;
};

class IConstSurfaceInfo : public virtual IConstObjectInfo {
public:
    virtual const IConstParamInfo& GetXParamInfo() const = 0;
    virtual IParamInfo& GetXParamInfo() = 0;
    virtual const IConstParamInfo& GetYParamInfo() const = 0;
    virtual IParamInfo& GetYParamInfo() = 0;
    virtual const IConstParamInfo& GetZParamInfo() const = 0;
    virtual IParamInfo& GetZParamInfo() = 0;
    virtual const Math::IBinaryFunction& GetDefaultSurface() const = 0;
};

// The common base of CCurveInfo and CSurfaceInfo. I is the interface, F the type of the default function.
template <class I, class F, int axes>
class TAxesInfo : public TNamedInfo<COptionalText>, public virtual I {
public:
    // axisChanged_ holds a pointer to its own object, so copying it member by member would tie the
    // copy to the original. The derived classes build a new object and copy the contents instead.
    TAxesInfo(const TAxesInfo&) = delete;
    TAxesInfo& operator=(const TAxesInfo&) = delete;

    const IConstParamInfo& GetXParamInfo() const override { return axes_[0]; }
    IParamInfo& GetXParamInfo() override { return axes_[0]; }
    const IConstParamInfo& GetYParamInfo() const override { return axes_[1]; }
    IParamInfo& GetYParamInfo() override { return axes_[1]; }

    // Copies into the existing axis rather than replacing it, so the registration of axisChanged_
    // on it survives.
    void SetXParamInfo(const IConstParamInfo& info) { axes_[0].CopyFrom(info); }
    void SetYParamInfo(const IConstParamInfo& info) { axes_[1].CopyFrom(info); }

protected:
    TAxesInfo(const char* name, const char* description);
    ~TAxesInfo() override;

    // A reference to the fallback is valid only until the next axis change, which destroys it.
    const F& GetDefault() const;
    // Adds or removes axisChanged_ on each axis. Calls must alternate, starting with true in the
    // constructor and ending with false in the destructor.
    void ListenToAxes(bool isListening);
    void OnAxisChanged();

    // x, y and, for surfaces, z. The last one describes the function's result, the others its
    // arguments.
    std::array<CParamInfo, axes> axes_;
    std::unique_ptr<F> default_;          // may be null
    // Mutable because GetDefault, which is const, creates it on first use.
    mutable std::unique_ptr<F> fallback_; // used instead: a constant, the last axis's default value

private:
    Core::TCommand<TAxesInfo> axisChanged_{this, &TAxesInfo::OnAxisChanged};
};

class CCurveInfo : public TAxesInfo<IConstCurveInfo, Math::IFunction, 2> {
public:
    explicit CCurveInfo(const char* name = nullptr, const char* description = nullptr);
    CCurveInfo(const char* name, const char* description, const IConstParamInfo& x, const IConstParamInfo& y,
               const Math::IFunction* defaultCurve);
    // Keeps a missing default curve missing, unlike the constructor below, which clones whatever
    // GetDefaultCurve returns.
    CCurveInfo(const CCurveInfo& other);
    explicit CCurveInfo(const IConstCurveInfo& other);
    CCurveInfo& operator=(const CCurveInfo& other) {
        if (this != &other) CopyFrom(other);
        return *this;
    }

    const Math::IFunction& GetDefaultCurve() const override { return GetDefault(); }
    // Leaves a stored default curve behind in any case, because a fallback of `other` is cloned as
    // well.
    void CopyFrom(const IConstCurveInfo& other); // notifies listeners once
};

class CSurfaceInfo : public TAxesInfo<IConstSurfaceInfo, Math::IBinaryFunction, 3> {
public:
    explicit CSurfaceInfo(const char* name = nullptr, const char* description = nullptr);
    CSurfaceInfo(const char* name, const char* description, const IConstParamInfo& x,
                 const IConstParamInfo& y, const IConstParamInfo& z);
    // Unlike CopyFrom, both copying constructors take over the default surface.
    CSurfaceInfo(const CSurfaceInfo& other);
    explicit CSurfaceInfo(const IConstSurfaceInfo& other);
    CSurfaceInfo& operator=(const CSurfaceInfo& other) {
        if (this != &other) CopyFrom(other);
        return *this;
    }

    const IConstParamInfo& GetZParamInfo() const override { return axes_[2]; }
    IParamInfo& GetZParamInfo() override { return axes_[2]; }
    const Math::IBinaryFunction& GetDefaultSurface() const override { return GetDefault(); }

    void SetZParamInfo(const IConstParamInfo& info) { axes_[2].CopyFrom(info); }
    // Notifies listeners once. The default surface isn't copied.
    void CopyFrom(const IConstSurfaceInfo& other);
};

} // namespace Ardel::DataModel::Objects
