/*
 * Checks wrappers that present a getter and setter of some object as a capture value. A set value
 * is converted to the setter's type, stored in the object and converted back on reading; without
 * an object, reading gives the default from the info. Notifications come from the object if its
 * events were passed in, and otherwise from the wrapper itself.
 */
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/CaptureParam.h"
#include "foundation/core/Geometry.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::DataModel {
namespace {

enum class EAlign { Left, Center, Right };

// Has no events and no capture methods, so a wrapper around it must do both itself.
struct CThing {
    bool IsOn() const { return on; }
    void SetOn(bool value) { on = value; }
    int GetCount() const { return count; }
    void SetCount(int value) { count = value; }
    float GetGain() const { return gain; }
    void SetGain(float value) { gain = value; }
    EAlign GetAlign() const { return align; }
    void SetAlign(EAlign value) { align = value; }
    const char* GetName() const { return "thing"; }
    Core::C2DSize GetSize() const { return size; }
    void SetSize(const Core::C2DSize& value) { size = value; }

    bool on = false;
    int count = 0;
    float gain = 0;
    EAlign align = EAlign::Left;
    Core::C2DSize size{3, 4};
};

class CaptureValueWrapper : public testing::Test {
protected:
    template <class Get, class Set>
    double SetAndGet(Get get, Set set, double value) {
        // The wrapper is new in each call but thing is shared, so a converted value stays in thing
        // afterwards.
        const auto wrapper = CreateCaptureValueWrapper(&thing, info, get, set);
        wrapper->SetValue(value);
        return wrapper->GetValue();
    }

    CThing thing;
    // The default of 0.25 is never set by a test, so reading it shows that the value came from the
    // info.
    Objects::CParamInfo info{Objects::ParamContinuous, 0, 1, 0.25, "Thing", "", ""};
};

TEST_F(CaptureValueWrapper, ConvertsWithoutClamping) {
    // Anything unequal to zero is true, even NaN, while -0.0 is false. The first element names the
    // pair type, which lets the others be plain braces.
    for (const auto& [value, result] : {std::pair{0.4, 1.0}, {-0.0, 0.0}, {NAN, 1.0}, {-3.0, 1.0}})
        EXPECT_EQ(SetAndGet(&CThing::IsOn, &CThing::SetOn, value), result) << value;
    // Fractions are cut towards zero, values beyond int stop at its limits and NaN becomes 0. A
    // plain cast would be undefined for the last three.
    for (const auto& [value, result] :
         {std::pair{2.9, 2.0}, {-2.9, -2.0}, {1e300, 2147483647.0}, {-INFINITY, -2147483648.0}, {NAN, 0.0}})
        EXPECT_EQ(SetAndGet(&CThing::GetCount, &CThing::SetCount, value), result) << value;
    // The value passes through a float, so it comes back as 0.1f, which is not equal to the double
    // 0.1.
    EXPECT_EQ(SetAndGet(&CThing::GetGain, &CThing::SetGain, 0.1), static_cast<double>(0.1f));
    EXPECT_EQ(SetAndGet(&CThing::GetAlign, &CThing::SetAlign, 2), 2);
    EXPECT_EQ(thing.align, EAlign::Right);
}

TEST_F(CaptureValueWrapper, CanWrapOneFieldOfAStruct) {
    // The setter also needs the getter: it reads the whole size, replaces the width and writes the
    // size back. So {3, 4} becomes {7, 4}, with 7.5 cut to 7 and the height kept.
    const auto width =
        CreateCaptureValueWrapper(&thing, info, MakeFieldGetter(&CThing::GetSize, &Core::C2DSize::width),
                                  MakeFieldSetter(&CThing::GetSize, &CThing::SetSize, &Core::C2DSize::width));
    EXPECT_EQ(width->GetValue(), 3);
    width->SetValue(7.5);
    EXPECT_EQ(thing.size, (Core::C2DSize{7, 4}));
}

TEST_F(CaptureValueWrapper, CanWrapTexts) {
    // The info is a temporary, yet its default text is still needed after Disconnect, so the
    // wrapper must keep its own copy.
    const auto name =
        CreateConstCaptureValueWrapper(&thing, Objects::CStringInfo("Name", "", "nothing"), &CThing::GetName);
    EXPECT_STREQ(name->GetValue(), "thing");
    name->Disconnect();
    EXPECT_STREQ(name->GetValue(), "nothing");
}

TEST_F(CaptureValueWrapper, NotifiesListenersItselfIfTheObjectHasNoEvents) {
    const auto wrapper = CreateCaptureValueWrapper(&thing, info, &CThing::GetGain, &CThing::SetGain);
    CEventLog log;
    log.ListenTo(*wrapper);
    wrapper->SetValue(1);
    // The wrapper doesn't compare values, so an equal one notifies again.
    wrapper->SetValue(1);
    EXPECT_EQ(log.Take(), "vv");
    wrapper->BeginCapture();
    wrapper->BeginCapture();
    wrapper->EndCapture();
    wrapper->EndCapture();
    EXPECT_EQ(log.Take(), "()");
}

TEST_F(CaptureValueWrapper, ForwardsTheEventsOfTheObject) {
    Objects::CCaptureParam param;
    param.GetInfo().SetMax(10);
    const auto wrapper = CreateCaptureValueWrapper(
        &param, info, &Objects::CCaptureParam::GetValue, &Objects::CCaptureParam::SetValue,
        &Objects::CCaptureParam::BeginCapture, &Objects::CCaptureParam::EndCapture,
        {&param.GetValueChangedEvent(), &param.GetBeginCaptureEvent(), &param.GetEndCaptureEvent()});
    CEventLog log;
    log.ListenTo(*wrapper);

    wrapper->BeginCapture();
    wrapper->BeginCapture();
    EXPECT_TRUE(param.IsCaptured());
    EXPECT_TRUE(wrapper->IsCaptured());
    // The parameter clamps 20 to 10 and notifies once, as the second call changes nothing. A
    // wrapper that added its own event would log more than one 'v'.
    wrapper->SetValue(20);
    wrapper->SetValue(20);
    EXPECT_EQ(wrapper->GetValue(), 10);
    EXPECT_EQ(log.Take(), "(v");

    // Disconnects in the middle of a gesture: the captured state is dropped without a ')', and a
    // second call does no harm.
    wrapper->Disconnect();
    wrapper->Disconnect();
    EXPECT_FALSE(wrapper->IsCaptured());
    EXPECT_EQ(log.Take(), "") << "Disconnect notifies no listeners";
    // Neither side reaches the other any more: the log misses this change, and the 5 set next is
    // not stored, so the wrapper reads as 0.25.
    param.SetValue(1);
    wrapper->SetValue(5);
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_EQ(wrapper->GetValue(), 0.25);
    EXPECT_EQ(log.Take(), "v") << "notified by the wrapper's own SetValue";
    // A disconnected wrapper still reports gestures by itself.
    wrapper->BeginCapture();
    EXPECT_EQ(log.Take(), "(");
}

TEST_F(CaptureValueWrapper, ReturnsTheDefaultValueWithoutAnObject) {
    // The cast tells the template the object type, which a bare nullptr can't. The default is
    // returned unconverted; through bool, 0.25 would become 1.
    const auto wrapper =
        CreateCaptureValueWrapper(static_cast<CThing*>(nullptr), info, &CThing::IsOn, &CThing::SetOn);
    wrapper->SetValue(1);
    EXPECT_EQ(wrapper->GetValue(), 0.25);
}

} // namespace
} // namespace Ardel::DataModel
