/*
 * Checks that an action runs its command only while enabled, that a capture object answers queries
 * with just the interfaces it was given, and that a model keeps adopted objects until it is
 * destroyed itself. The test commands append to a string owned by the test, so the order of runs
 * and destructions can be read as text.
 */
#include "datamodel/Action.h"
#include "datamodel/CaptureDynamicObject.h"
#include "datamodel/CaptureParam.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

#include <optional>

namespace Ardel::DataModel {
namespace {

// Logs 'x' after each Execute, and '~' when it is destroyed.
class CLoggingCommand : public Core::ICommand {
public:
    explicit CLoggingCommand(std::string& log) : log_(log) {}
    ~CLoggingCommand() override { log_ += '~'; }
    void Execute() override {
        if (onExecute) onExecute();
        // Uses a member after the callback, so a command destroyed inside onExecute would write
        // through a dead object here.
        log_ += 'x';
    }
    std::function<void()> onExecute;

private:
    // Must outlive the command, because the destructor still appends to it.
    std::string& log_;
};

TEST(Action, RunsOnlyWhileEnabled) {
    std::string runs;
    CLoggingCommand command(runs);
    Objects::CAction action(&command, false);
    CEventLog log;
    log.Listen(action.GetEnableChangedEvent(), 'e');
    action.SetEnabled(false);
    action.SetEnabled(false);
    // The first SetEnabled(false) and the later SetEnabled(true) give the two 'e'; the repeated
    // false gives none.
    action.Execute();
    EXPECT_EQ(runs, "");
    action.SetEnabled(true);
    action.Execute();
    EXPECT_EQ(runs, "x");
    EXPECT_EQ(log.Take(), "ee");
    action.Disconnect();
    action.Execute();
    EXPECT_EQ(runs, "x") << "a command that isn't owned isn't destroyed";
}

TEST(Action, OwnedCommandSurvivesItsRun) {
    std::string log;
    auto* command = new CLoggingCommand(log);
    std::optional<Objects::CAction> action(std::in_place, command, true);
    action->SetCommand(command, true);
    EXPECT_EQ(log, "") << "setting the same command again doesn't destroy it";
    // Destroys the action while its own Execute is running. The expected "x~" means the owned
    // command may go only after its run has finished.
    command->onExecute = [&] { action.reset(); }; // for example, an action may load another skin
    action->Execute();
    EXPECT_EQ(log, "x~");
}

TEST(CaptureDynamicObject, ProvidesTheInterfacesOfItsKind) {
    Objects::CCaptureParam param;
    const auto object = CreateCaptureDynamicObject<CParamKind>(&param);
    EXPECT_EQ(Runtime::Query<IConstCaptureParam>(*object), &param);
    EXPECT_EQ(Runtime::Query<Core::IValueChangedEventProvider>(*object), &param);
    EXPECT_EQ(Runtime::Query<ICaptureParam>(*object), nullptr);
    // Passing false leaves ownership with the test, as param is on the stack.
    object->Add<ICaptureParam>(&param, false);
    ICaptureParam* writable = Runtime::Query<ICaptureParam>(*object);
    ASSERT_EQ(writable, &param);
    writable->BeginCapture();
    EXPECT_TRUE(param.IsCaptured());
    EXPECT_EQ(Runtime::Query<IConstCaptureParam>(*CreateCaptureDynamicObject<CParamKind>(nullptr)), nullptr);
}

struct CModel : IObjectOwner {
    void AddOwnedObject(std::unique_ptr<Core::IDestroy> object) override {
        objects.push_back(std::move(object));
    }
    std::vector<std::unique_ptr<Core::IDestroy>> objects;
};

TEST(CaptureDynamicObject, ModelDestroysAdoptedObjects) {
    std::string log;
    {
        // The inner scope ends the model before the log is checked; command is valid only within
        // it.
        CModel model;
        Core::ICommand* command = Adopt<Core::ICommand>(model, std::make_unique<CLoggingCommand>(log));
        command->Execute();
    }
    EXPECT_EQ(log, "x~");
}

} // namespace
} // namespace Ardel::DataModel
