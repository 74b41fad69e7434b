#include "foundation/description/ParamInfo.h"

#include "foundation/functions/ConstantFunction.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Ardel;
using namespace Ardel::DataModel::Objects;

namespace {

class CPower final : public Math::CConstantFunction {
public:
    explicit CPower(double exponent) : exponent_(exponent) {}
    double Evaluate(double x) const override { return std::pow(x, exponent_); }
    std::unique_ptr<Math::IFunction> Clone() const override { return std::make_unique<CPower>(exponent_); }

private:
    double exponent_;
};

} // namespace

TEST(PositionMapper, SnapsInBothDirections) {
    const CLinearPositionMapper steps(ParamInteger, 0, 4);
    EXPECT_EQ(steps.PositionToValue(0.6), 2);
    EXPECT_EQ(steps.ValueToPosition(2.4), 0.5);
    const CLinearPositionMapper onOff(ParamBoolean, 0, 1);
    EXPECT_EQ(onOff.ValueToPosition(0.5), 0);
    EXPECT_EQ(onOff.PositionToValue(0.51), 1);
    const CLinearPositionMapper continuous(ParamContinuous, 10, 20);
    EXPECT_DOUBLE_EQ(continuous.ValueToPosition(25), 1.5); // positions are not clamped
    EXPECT_EQ(CLinearPositionMapper(ParamContinuous, 3, 3).ValueToPosition(5), 2);
}

TEST(PositionMapper, MapsLogarithmically) {
    CLogPositionMapper mapper(ParamContinuous, 20, 2000);
    mapper.SetMax(20000);
    EXPECT_NEAR(mapper.ValueToPosition(632.46), 0.5, 1e-5);
    EXPECT_NEAR(mapper.PositionToValue(0.5), 632.46, 0.01);
    mapper.SetMin(0);
    EXPECT_EQ(mapper.ValueToPosition(19999), 0);
    EXPECT_EQ(mapper.ValueToPosition(20000), 1);
}

TEST(PositionMapper, MapsThroughACurveAndItsInverse) {
    std::unique_ptr<IParamPositionMapper> clone;
    {
        const CFunctionPositionMapper mapper(ParamContinuous, 10, 110, std::make_unique<CPower>(2),
                                             std::make_unique<CPower>(0.5));
        clone = mapper.Clone();
    }
    EXPECT_DOUBLE_EQ(clone->PositionToValue(0.5), 35);
    EXPECT_DOUBLE_EQ(clone->ValueToPosition(35), 0.5);
}

TEST(ParamInfo, DefaultFormatDependsOnTheType) {
    const struct {
        int type;
        const char* expected;
    } cases[] = {{0, "3"}, {1, "3"}, {2, "2.60"}, {3, "3"}, {-1, "2.60"}, {9, "2.60"}};
    for (const auto& c : cases) {
        const CParamInfo info(c.type, 0, 10, 0, "", "", "");
        EXPECT_STREQ(info.GetValueToText().ValueToText(2.6).GetString(), c.expected) << c.type;
    }
}

TEST(ParamInfo, OwnMapperFollowsTheRangeAndACopiedOneDoesNot) {
    CParamInfo info(ParamContinuous, 0, 10, 0, "", "", "");
    info.SetMax(20);
    EXPECT_EQ(info.GetPositionMapper().ValueToPosition(10), 0.5);
    info.SetType(ParamInteger);
    EXPECT_EQ(info.GetPositionMapper().PositionToValue(0.49), 10);

    CParamInfo copy(info);
    copy.SetMax(40);
    EXPECT_EQ(copy.GetPositionMapper().ValueToPosition(10), 0.5);
    copy.SetPositionMapper(nullptr, false);
    EXPECT_EQ(copy.GetPositionMapper().ValueToPosition(10), 0.25);
}

TEST(ParamInfo, NumberSettersNotifyOfChangesAndTextSettersAlways) {
    CParamInfo info(ParamContinuous, 0, 10, 5, "Gain", nullptr, nullptr);
    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    info.GetInfoChangedEvent().AddListener(count);

    info.SetType(ParamContinuous);
    info.SetMin(0);
    info.SetMax(10);
    info.SetDefaultValue(5);
    EXPECT_EQ(changes, 0);
    info.SetName(info.GetName());
    info.SetUnit(nullptr);
    info.SetDescription("");
    EXPECT_EQ(changes, 3);
    EXPECT_STREQ(info.GetName(), "Gain");
    EXPECT_EQ(info.GetUnit(), nullptr);
    EXPECT_STREQ(info.GetDescription(), "");

    info.SetMin(std::nan(""));
    info.SetMin(std::nan(""));
    EXPECT_EQ(changes, 5);

    info.CopyFrom(
        CParamInfo(ParamInteger, 1, 3, 2, "Shape", "", "", std::make_unique<CEnumToText>("a;b;c", 1)));
    EXPECT_EQ(changes, 6);
    EXPECT_STREQ(info.GetValueToText().ValueToText(info.GetDefaultValue()).GetString(), "b");
    EXPECT_EQ(info.GetPositionMapper().ValueToPosition(2), 0.5);
}
