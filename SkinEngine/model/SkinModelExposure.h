// The names that a skin uses: only what it uses is made for it.
#pragma once

#include "foundation/core/Text.h"

#include <boost/unordered_set.hpp>

#include <set>

namespace Ardel::AppEngine {

// What a model registers of an object; the answers of the usage questions.
enum EObjectUse : int {
    UseObject = 1,  // the object under its name
    UseInfo = 2,    // the descriptions of it or of its axes: ".info", ".x_info" ...
    UseDefault = 4, // of a parameter: ".default", ".min", ".max"
    UseMin = 8,
    UseMax = 16,
    UseAll = 31
};

class ISkinModelExposure {
public:
    virtual void AddUsedName(const char* name) = 0; // with "*" for any characters
    virtual void Clear() = 0;
    virtual bool IsNameUsed(const char* name) const = 0;

    // EObjectUse flags; 0 for what is not used at all.
    virtual int GetParamUsage(const char* name) const = 0;
    virtual int GetCurveUsage(const char* name) const = 0;
    virtual int GetSurfaceUsage(const char* name) const = 0;
    virtual int GetStringUsage(const char* name) const = 0;
    virtual int GetCustomPropertyUsage(const char* name) const = 0;
    virtual int GetActionUsage(const char* name) const = 0;

    virtual ~ISkinModelExposure() = default;
};

class CSkinModelExposure final : public ISkinModelExposure {
public:
    void AddUsedName(const char* name) override;
    void Clear() override {
        names_.clear();
        patterns_.clear();
    }
    bool IsNameUsed(const char* name) const override;
    int GetParamUsage(const char* name) const override;
    int GetCurveUsage(const char* name) const override;
    int GetSurfaceUsage(const char* name) const override;
    int GetStringUsage(const char* name) const override { return IsNameUsed(name) ? UseObject : 0; }
    int GetCustomPropertyUsage(const char* name) const override { return GetStringUsage(name); }
    int GetActionUsage(const char* name) const override { return GetStringUsage(name); }

private:
    boost::unordered_set<Core::CCharString, Core::CCharHash, Core::CCharEquals> names_;
    std::set<Core::CCharString> patterns_;
};

} // namespace Ardel::AppEngine
