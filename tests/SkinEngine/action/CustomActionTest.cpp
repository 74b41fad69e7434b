#include "SkinEngine/action/CustomAction.h"

#include "SkinEngine/model/AppModelConnect.h"
#include "tests/SkinEngine/model/ModelFixture.h"

namespace Ardel::AppEngine {

namespace {

class CCountAction : public CBaseCustomAction {
public:
    explicit CCountAction(const char* param) : param_(param) {}
    bool Connect(IAppModelConnect& model) override {
        Runtime::IDynamicObject* const object = model.GetModelObject(param_.GetString());
        target_ = object ? Runtime::Query<DataModel::ICaptureParam>(*object) : nullptr;
        if (!target_ && log_) log_->Log(Core::MessageError, "nothing to count", 0);
        return target_;
    }
    void Disconnect() override { target_ = nullptr; }
    void Execute() override {
        if (target_) target_->SetValue(target_->GetValue() + 1);
    }

private:
    Core::CCharString param_;
    DataModel::ICaptureParam* target_ = nullptr;
};

class CCountActionFactory : public CBaseCustomActionFactory {
public:
    std::unique_ptr<ICustomAction>
    CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        const char* const param = attributes.GetAttribute("param");
        if (!param) log_->Log(Core::MessageError, "count what?", 0);
        return param ? std::make_unique<CCountAction>(param) : nullptr;
    }
};

} // namespace

class CustomAction : public ModelFixture {
protected:
    // Only the id "count" is marked as used, so no other action is added to the model.
    bool LoadActions(const std::string& content) {
        log.Clear();
        CSkinParser parser(log);
        CSkinModelFactory factory(log, parser, model);
        EXPECT_TRUE(factory.RegisterCustomActionFactory("Count", new CCountActionFactory, true));
        model.GetUsedNames().AddUsedName("count");
        return factory.ParseString(("<MODEL>" + content + "</MODEL>").c_str(), true);
    }
};

TEST_F(CustomAction, CanUseObjectsThatAreDeclaredLater) {
    ASSERT_TRUE(LoadActions("<ACTION id='count' type='Count' param='n' name='Count' enabled='false'/>"
                            "<ACTION id='unused' type='Count' param='n'/><PARAM id='n' max='9'/>"))
        << Complaints();
    EXPECT_FALSE(Exists("unused"));
    auto& action =
        const_cast<DataModel::Objects::IConstAction&>(Get<DataModel::Objects::IConstAction>("count"));
    EXPECT_STREQ(action.GetInfo().GetName(), "Count");
    action.Execute();
    EXPECT_EQ(Value("n"), 0) << "the action is disabled";
    dynamic_cast<Core::IEnable&>(action).SetEnabled(true);
    action.Execute();
    EXPECT_EQ(Value("n"), 1);
    model.DisconnectAll();
    action.Execute();
    EXPECT_EQ(Value("n"), 1);
}

TEST_F(CustomAction, ReportsMissingObjectsAndAttributes) {
    EXPECT_FALSE(LoadActions("<ACTION id='count' type='Count' param='none'/>"));
    EXPECT_EQ(Complaints(), "nothing to count\nFatal error: model parsing failed\n")
        << "only the second pass reports it";
    LoadActions("<ACTION type='Count' param='n'/><ACTION id='x' type='Count'/>");
    EXPECT_EQ(Complaints(),
              "count what?\nCannot create action of type Count: id field is empty.\ncount what?\n");
}

} // namespace Ardel::AppEngine
