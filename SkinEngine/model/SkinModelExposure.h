// Records the names that a skin or a model file uses, so that only the objects it needs are created.
#pragma once

#include "foundation/core/Text.h"

#include <set>
#include <unordered_set>

namespace Ardel::AppEngine {

// How a skin uses an object, as bit flags.
enum EObjectUse : int {
    UseObject = 1,
    UseInfo = 2,    // its description, for example as "gain.info"
    UseDefault = 4, // a parameter's default value, as "gain.default"
    UseMin = 8,     // as "gain.min"
    UseMax = 16,    // as "gain.max"
    UseAll = 31
};

class ISkinModelExposure {
public:
    virtual void AddUsedName(const char* name) = 0; // "*" matches any characters
    virtual void Clear() = 0;
    virtual bool IsNameUsed(const char* name) const = 0;

    // Return EObjectUse flags, or 0 if the object isn't used.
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
    std::unordered_set<Core::CCharString, Core::CCharHash, Core::CCharEquals> names_;
    std::set<Core::CCharString> patterns_;
};

} // namespace Ardel::AppEngine
