/*
 * Checks that value holders keep their own copy of what they are given and raise their event at
 * the right times, then does the same for the events of CCapture and CEnable. CCounter listens to
 * an event, and the tests compare the calls it has counted after each group of changes.
 */
#include "foundation/core/Value.h"
#include "foundation/core/Capture.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <thread>

using namespace Ardel::Core;

namespace {

// Listens for as long as it exists, so it must be declared after the object that owns the event.
// The command captures this, so a counter can't be copied or moved to another place and keep
// counting there.
class CCounter {
public:
    explicit CCounter(IEventProvider& event) : event_(event) { event_.AddListener(command_); }
    ~CCounter() { event_.RemoveListener(&command_); }
    // Resets the count, so each check covers just the changes since the previous one.
    int TakeCount() { return std::exchange(calls_, 0); }

private:
    IEventProvider& event_;
    int calls_ = 0;
    CFunctionCommand command_{[this] { ++calls_; }};
};

struct IShape {
    virtual int GetCorners() const = 0;
    // Lets a holder copy a shape through the interface, without knowing its class.
    virtual std::unique_ptr<IShape> Clone() const = 0;
    virtual ~IShape() = default;
};
struct CShape final : IShape {
    explicit CShape(int corners) : corners(corners) {}
    int GetCorners() const override { return corners; }
    std::unique_ptr<IShape> Clone() const override { return std::make_unique<CShape>(*this); }
    int corners;
};

} // namespace

TEST(Value, PlainValuesNotifyOnRealChanges) {
    TValue<double> value(1);
    CCounter changes(value.GetValueChangedEvent());
    value.SetValue(1);
    EXPECT_EQ(changes.TakeCount(), 0);
    value.SetValue(2);
    EXPECT_EQ(changes.TakeCount(), 1);
    value.SetValue(NAN);
    value.SetValue(NAN);
    // NaN is not equal to itself, so each of the two calls counts as a change.
    EXPECT_EQ(changes.TakeCount(), 2);
}

TEST(Value, ListenersReadTheNewValue) {
    TValue<int> value(1);
    int read = 0;
    CFunctionCommand reader([&] { read = value.GetValue(); });
    value.GetValueChangedEvent().AddListener(reader);
    value.SetValue(5);
    // The new value must be stored before the event is raised, or the listener would read 1.
    EXPECT_EQ(read, 5);
}

TEST(Value, TextsAreComparedByTheirCharacters) {
    TValue<const char*> value;
    CCounter changes(value.GetValueChangedEvent());
    EXPECT_EQ(value.GetValue(), nullptr);
    value.SetValue(nullptr);
    EXPECT_EQ(changes.TakeCount(), 0);
    value.SetValue("");
    EXPECT_EQ(changes.TakeCount(), 1);
    EXPECT_STREQ(value.GetValue(), "");
    value.SetValue("text");
    // The same characters at another address are no change. The temporary string is gone after
    // this line, so the holder can't rely on the pointer it was given.
    value.SetValue(std::string("text").c_str());
    EXPECT_EQ(changes.TakeCount(), 1);
    // The argument points into the holder's own text, which must be copied before the old text is
    // freed.
    value.SetValue(value.GetValue() + 1);
    EXPECT_STREQ(value.GetValue(), "ext");
    value.SetValue(nullptr);
    EXPECT_EQ(value.GetValue(), nullptr);
    EXPECT_EQ(changes.TakeCount(), 2);
}

TEST(Value, ObjectsAreClonedAndAlwaysNotify) {
    TValue<const IShape&> value;
    CCounter changes(value.GetValueChangedEvent());
    EXPECT_FALSE(value.HasValue());
    CShape shape(3);
    value.SetValue(shape);
    shape.corners = 4;
    EXPECT_EQ(value.GetValue().GetCorners(), 3);
    // Passes the held object itself, so it must be cloned before the old one is destroyed. It
    // notifies too, as objects are not compared.
    value.SetValue(value.GetValue());
    EXPECT_EQ(value.GetValue().GetCorners(), 3);
    EXPECT_EQ(changes.TakeCount(), 2);
}

TEST(Value, FactoriesReturnCopies) {
    TValueFactory<const char*> text;
    EXPECT_TRUE(text.CreateValue().IsEmpty());
    text.SetValue("old");
    // The result is a separate copy, which keeps "old" after the factory's text has changed.
    const CCharString copy = text.CreateValue();
    text.SetValue("new");
    EXPECT_STREQ(copy.GetString(), "old");

    TValueFactory<const IShape&> shape;
    CCounter changes(shape.GetValueChangedEvent());
    shape.SetValue(CShape(5));
    const auto clone = shape.CreateValue();
    shape.SetValue(CShape(6));
    EXPECT_EQ(clone->GetCorners(), 5);
    EXPECT_EQ(changes.TakeCount(), 2);
}

TEST(ValueThreads, CanBeReadWhileAnotherThreadWrites) {
    TValue<double, Ardel::System::CMTEventProvider> value(0);
    int changes = 0;
    CFunctionCommand counter([&] { ++changes; });
    value.GetValueChangedEvent().AddListener(counter);
    std::thread reader([&] {
        double last = 0;
        // The writer only counts upwards and ends at 1000, so the loop finishes, and a smaller
        // number than before would mean a damaged or outdated read.
        while (last < 1000) {
            const double now = value.GetValue();
            EXPECT_GE(now, last);
            last = now;
        }
    });
    for (int i = 1; i <= 1000; ++i)
        value.SetValue(i);
    reader.join();
    // The listener runs on the writing thread, so a plain int is enough. Each of the 1000 values
    // differs from the one before.
    EXPECT_EQ(changes, 1000);
}

TEST(Capture, NotifiesOnlyWhenItBeginsOrEnds) {
    CCapture capture;
    CCounter begins(capture.GetBeginCaptureEvent()), ends(capture.GetEndCaptureEvent());
    // Ending a capture that never began must not raise the event.
    capture.EndCapture();
    EXPECT_EQ(ends.TakeCount(), 0);
    capture.BeginCapture();
    capture.BeginCapture();
    EXPECT_EQ(begins.TakeCount(), 1);
    EXPECT_TRUE(capture.IsCaptured());
    // Captures are not counted: one end is enough after two begins, and the second end does
    // nothing.
    capture.EndCapture();
    capture.EndCapture();
    EXPECT_EQ(ends.TakeCount(), 1);
    EXPECT_EQ(begins.TakeCount(), 0);
}

TEST(Enable, NotifiesOnChange) {
    CEnable enable;
    CCounter changes(enable.GetEnableChangedEvent());
    // A new CEnable is already enabled, so this is no change.
    enable.SetEnabled(true);
    EXPECT_EQ(changes.TakeCount(), 0);
    enable.SetEnabled(false);
    EXPECT_EQ(changes.TakeCount(), 1);
    EXPECT_FALSE(enable.IsEnabled());
}
