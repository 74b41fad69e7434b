// Describes a numeric parameter: its range, default value and unit, how values are written as text, and how
// they are mapped to the positions of a knob or slider.
#pragma once

#include "foundation/core/Ownership.h"
#include "foundation/description/ObjectInfo.h"
#include "foundation/description/OptionalText.h"
#include "foundation/description/PositionMapper.h"
#include "foundation/description/ValueToText.h"

#include <memory>

namespace Ardel::DataModel::Objects {

enum EParamType : int {
    ParamBoolean = 0,
    ParamInteger = 1,
    ParamContinuous = 2,
    ParamBoolean2 = 3 // like ParamBoolean, but changes don't create undo steps
};
constexpr bool HasOnlyWholeNumbers(int type) {
    return type == ParamBoolean || type == ParamInteger || type == ParamBoolean2;
}

class IConstParamInfo : public virtual IConstObjectInfo {
public:
    virtual int GetType() const = 0; // an EParamType; unknown values count as ParamContinuous
    virtual const char* GetUnit() const = 0;
    virtual const IParamValueToText& GetValueToText() const = 0;
    virtual const IParamPositionMapper& GetPositionMapper() const = 0;
    virtual double GetMin() const = 0;
    virtual double GetDefaultValue() const = 0;
    virtual double GetMax() const = 0;
};

class IParamInfo : public virtual IConstParamInfo, public virtual IObjectInfo {
public:
    virtual void SetType(int type) = 0;
    virtual void SetUnit(const char* unit) = 0;
    virtual void SetMin(double min) = 0;
    virtual void SetDefaultValue(double value) = 0;
    virtual void SetMax(double max) = 0;
    virtual void SetValueToText(IParamValueToText* valueToText, bool owned) = 0;
    virtual void CopyFrom(const IConstParamInfo& other) = 0; // notifies listeners once
};

// Setting a number notifies listeners only if the number changes. When the range changes, the default
// position mapper follows it. A copied description has a clone of the original's mapper, which doesn't.
class CParamInfo : public TNamedInfo<COptionalText>, public virtual IParamInfo {
public:
    CParamInfo() : CParamInfo(ParamContinuous, 0, 0, 0, "", "", "") {}
    CParamInfo(int type, double min, double max, double defaultValue, const char* name, const char* unit,
               const char* description, std::unique_ptr<IParamValueToText> valueToText = nullptr,
               std::unique_ptr<IParamPositionMapper> mapper = nullptr);
    CParamInfo(const CParamInfo& other) : CParamInfo(static_cast<const IConstParamInfo&>(other)) {}
    explicit CParamInfo(const IConstParamInfo& other);
    CParamInfo& operator=(const CParamInfo& other) {
        return *this = static_cast<const IConstParamInfo&>(other);
    }
    CParamInfo& operator=(const IConstParamInfo& other) {
        if (this != &other) CopyFrom(other);
        return *this;
    }

    int GetType() const override { return type_; }
    const char* GetUnit() const override { return unit_.GetString(); }
    const IParamValueToText& GetValueToText() const override { return *valueToText_; }
    const IParamPositionMapper& GetPositionMapper() const override { return *mapper_; }
    double GetMin() const override { return min_; }
    double GetDefaultValue() const override { return default_; }
    double GetMax() const override { return max_; }

    void SetType(int type) override;
    void SetUnit(const char* unit) override { Set(unit_, unit); }
    void SetMin(double min) override;
    void SetDefaultValue(double value) override;
    void SetMax(double max) override;
    void SetValueToText(IParamValueToText* valueToText, bool owned) override;
    virtual void SetPositionMapper(IParamPositionMapper* mapper, bool owned);
    void CopyFrom(const IConstParamInfo& other) override;

private:
    int type_;
    COptionalText unit_;
    double min_;
    double max_;
    double default_;
    CLinearPositionMapper linearMapper_;
    Core::TOwnership<const IParamValueToText> valueToText_;
    Core::TOwnership<const IParamPositionMapper> mapper_;
};

} // namespace Ardel::DataModel::Objects
