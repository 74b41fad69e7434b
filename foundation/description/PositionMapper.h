// Converts parameter values to positions of a control, from 0 at the minimum to 1 at the maximum, and back.
// Positions aren't clamped. The values of integer parameters are rounded, and those of boolean parameters are
// replaced by the minimum or the maximum.
#pragma once

#include "foundation/functions/Function.h"

#include <memory>

namespace Ardel::DataModel::Objects {

class IParamPositionMapper {
public:
    virtual double ValueToPosition(double value) const = 0;
    virtual double PositionToValue(double position) const = 0;
    // The new mapper has its own range, so later changes to one don't reach the other.
    virtual std::unique_ptr<IParamPositionMapper> Clone() const = 0;
    virtual ~IParamPositionMapper() = default;
};

// Holds the type and range. Derived classes cache a factor computed from the range, and SetRange
// has them update it.
class CRangeMapper : public virtual IParamPositionMapper {
public:
    CRangeMapper(int type, double min, double max) : type_(type), min_(min), max_(max) {}
    // The factors depend only on the range, so there is nothing to update here.
    void SetType(int type) { type_ = type; }
    // Setting both ends takes two calls, and the range may be reversed in between: going from 0..1
    // to 5..10, SetMin(5) first gives 5..1. The factor is right again after SetMax(10).
    void SetMin(double min) { SetRange(min, max_); }
    void SetMax(double max) { SetRange(min_, max); }
    double GetMin() const { return min_; }
    double GetMax() const { return max_; }

protected:
    double Quantize(double value) const;
    // For an empty range, 1 avoids a division by zero. From -10 to 30 the factor is 1/40, so the
    // value 10 is at 20/40 = 0.5.
    double GetLinearFactor() const { return min_ == max_ ? 1 : 1 / (max_ - min_); }
    // This class's constructor can't reach a derived override, so each derived constructor must
    // set its factor itself.
    virtual void UpdateFactor() = 0; // called when the range has changed

private:
    void SetRange(double min, double max) {
        min_ = min;
        max_ = max;
        UpdateFactor();
    }

    int type_;
    double min_;
    double max_;
};

class CLinearPositionMapper : public CRangeMapper {
public:
    CLinearPositionMapper(int type, double min, double max)
        : CRangeMapper(type, min, max), factor_(GetLinearFactor()) {}
    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;
    std::unique_ptr<IParamPositionMapper> Clone() const override {
        return std::make_unique<CLinearPositionMapper>(*this);
    }

protected:
    void UpdateFactor() override { factor_ = GetLinearFactor(); }

private:
    double factor_;
};

class CLogPositionMapper : public CRangeMapper {
public:
    CLogPositionMapper(int type, double min, double max) : CRangeMapper(type, min, max) {
        CLogPositionMapper::UpdateFactor();
    }
    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;
    std::unique_ptr<IParamPositionMapper> Clone() const override {
        return std::make_unique<CLogPositionMapper>(*this);
    }

protected:
    void UpdateFactor() override;

private:
    double factor_;
};

// `curve` converts positions to fractions of the range (0: minimum, 1: maximum), and `inverse` back.
class CFunctionPositionMapper : public CRangeMapper {
public:
    // Neither function may be null, and they must undo each other. With x squared as the curve and
    // the square root as its inverse on 0..100, the value 25 is the fraction 0.25 and the position
    // 0.5.
    CFunctionPositionMapper(int type, double min, double max, std::unique_ptr<Math::IFunction> curve,
                            std::unique_ptr<Math::IFunction> inverse)
        : CRangeMapper(type, min, max), factor_(GetLinearFactor()), curve_(std::move(curve)),
          inverse_(std::move(inverse)) {}
    // The functions are owned through unique_ptr, so the copy needs clones of them. Clone relies
    // on this constructor.
    CFunctionPositionMapper(const CFunctionPositionMapper& other)
        : CRangeMapper(other), factor_(other.factor_), curve_(other.curve_->Clone()),
          inverse_(other.inverse_->Clone()) {}
    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;
    std::unique_ptr<IParamPositionMapper> Clone() const override {
        return std::make_unique<CFunctionPositionMapper>(*this);
    }

protected:
    void UpdateFactor() override { factor_ = GetLinearFactor(); }

private:
    double factor_;
    std::unique_ptr<Math::IFunction> curve_;
    std::unique_ptr<Math::IFunction> inverse_;
};

} // namespace Ardel::DataModel::Objects
