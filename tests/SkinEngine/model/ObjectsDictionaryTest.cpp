#include "SkinEngine/model/ObjectsDictionary.h"

#include "datamodel/CaptureDynamicObject.h"
#include "datamodel/CaptureParam.h"

#include <gtest/gtest.h>

namespace Ardel::AppEngine {
namespace {

using DataModel::CParamKind;

struct CCountedObject : Runtime::CDynamicObject {
    explicit CCountedObject(int& deleted) : deleted(deleted) {}
    ~CCountedObject() override { ++deleted; }
    int& deleted;
};

struct ObjectsDictionary : testing::Test {
    CoreUtilities::CMemMessageLog log;
    CDynamicObjectsDictionary objects{&log};
    int deleted = 0;
    std::vector<std::string> events;

    std::string LastMessage() { return log.GetEntries().back().text.GetString(); }
};

TEST_F(ObjectsDictionary, KeepsTheFirstOfTwoObjectsWithTheSameName) {
    auto* const first = new CCountedObject(deleted);
    EXPECT_TRUE(objects.AddObject("gain", first, true));
    EXPECT_TRUE(objects.AddObject("Gain", new CCountedObject(deleted), true));
    EXPECT_FALSE(objects.AddObject("gain", new CCountedObject(deleted), true));
    EXPECT_EQ(deleted, 1);
    EXPECT_EQ(objects.FindObject("gain"), first);
    EXPECT_EQ(LastMessage(), "'gain' : this object identifier already exists, use another identifier.");
    objects.RemoveAll();
    EXPECT_EQ(deleted, 3);
}

TEST_F(ObjectsDictionary, VisitsTheNewestObjectFirst) {
    std::vector<std::string> expected;
    for (int i = 0; i < 50; ++i) { // so many that a hash map would mix them up
        const std::string name = "object" + std::to_string(i);
        objects.AddObject(name.c_str(), new CCountedObject(deleted), true);
        expected.insert(expected.begin(), name);
    }
    objects.ForEach([&](const char* id, Runtime::IDynamicObject&) { events.push_back(id); });
    EXPECT_EQ(events, expected);
}

TEST_F(ObjectsDictionary, NotifiesWhenObjectsAreAddedOrRemoved) {
    objects.AddObject("a", new CCountedObject(deleted), true);
    struct CListener : Core::TIArgCommand<ISkinDynamicObjectsDictionary::Entry&> {
        explicit CListener(ObjectsDictionary& test) : test(test) {}
        void Execute(ISkinDynamicObjectsDictionary::Entry& entry) override {
            test.events.push_back(entry.id);
            EXPECT_EQ(test.objects.FindObject(entry.id), entry.object);
        }
        ObjectsDictionary& test;
    } listener(*this);
    objects.GetObjectRemovedEvent().AddListener(listener);
    const auto alive = std::make_shared<Core::CFunctionCommand>(
        [this] { events.push_back(objects.FindObject("a") ? "come" : "gone"); });
    objects.AddNameListener("a", alive);
    objects.AddNameListener("a", std::make_shared<Core::CFunctionCommand>([] { ADD_FAILURE(); }));

    const auto detached = objects.DetachObject("a");
    EXPECT_TRUE(detached.IsOwned());
    EXPECT_EQ(deleted, 0);
    EXPECT_EQ(events, (std::vector<std::string>{"a", "gone"}));
    EXPECT_FALSE(objects.FindObject("a"));
    EXPECT_FALSE(objects.DetachObject("a"));
    EXPECT_FALSE(objects.DetachObject(nullptr));
    objects.AddObject("a", new CCountedObject(deleted), true);
    EXPECT_EQ(events.back(), "come");
}

TEST_F(ObjectsDictionary, FindsObjectsByTheInterfacesTheyWereAddedWith) {
    using namespace DataModel;
    Objects::CCaptureParam param;
    objects.AddObject("shown", CreateCaptureDynamicObject<CParamKind>(&param).release(), true);
    auto writable = CreateCaptureDynamicObject<CParamKind>(&param);
    writable->Add<ICaptureParam>(&param, false);
    objects.AddObject("turned", writable.release(), true);

    EXPECT_EQ(objects.GetObject<IConstCaptureParam>("shown"), &param);
    EXPECT_EQ(objects.GetObject<IConstCaptureParam>("turned"), &param);
    EXPECT_EQ(objects.GetObject<ICaptureParam>("turned"), &param);
    EXPECT_EQ(log.GetCount(), 0);
    EXPECT_FALSE(objects.Find<ICaptureParam>("shown"));
    EXPECT_EQ(log.GetCount(), 0);
    EXPECT_FALSE(objects.GetObject<ICaptureParam>("shown"));
    EXPECT_EQ(LastMessage(), "shown: Unknown parameter identifier (wrong object type).");
    EXPECT_FALSE(objects.GetObject<IConstCollection>("shown"));
    EXPECT_EQ(LastMessage(), "shown: Unknown read only collection identifier (wrong object type).");
    EXPECT_FALSE(objects.GetObject<ICaptureParam>("nope"));
    EXPECT_EQ(LastMessage(), "nope: Unknown identifier (object does not exist).");
}

TEST_F(ObjectsDictionary, ReportsObjectsThatAreStillMissingAfterAChange) {
    using namespace DataModel;
    Objects::CCaptureParam param;
    CoreUtilities::CMemMessageLog inner;
    const auto change = [&] {
        for (const char* const id : {"late", "shown", "nope"})
            EXPECT_FALSE(objects.GetObject<ICaptureParam>(id));
    };
    const auto outerChange = [&] {
        objects.RunAndReportMissing(change, inner);
        objects.AddObject("shown", CreateCaptureDynamicObject<CParamKind>(&param).release(), true);
        auto writable = CreateCaptureDynamicObject<CParamKind>(&param);
        writable->Add<ICaptureParam>(&param, false);
        objects.AddObject("late", writable.release(), true);
        EXPECT_EQ(log.GetCount(), 0);
    };
    objects.RunAndReportMissing(outerChange, log);
    EXPECT_EQ(inner.GetCount(), 0);
    ASSERT_EQ(log.GetCount(), 2);
    EXPECT_STREQ(log.GetEntries()[0].text.GetString(),
                 "shown: Unknown parameter identifier (wrong object type).");
    EXPECT_EQ(LastMessage(), "nope: Unknown identifier (object does not exist).");
}

TEST_F(ObjectsDictionary, ReportsMissingObjectsOfAPartialChangeLater) {
    using DataModel::ICaptureParam;
    const auto lookUpMissingObject = [&] { EXPECT_FALSE(objects.GetObject<ICaptureParam>("nope")); };
    objects.RunAndPostponeReports([] {});
    EXPECT_FALSE(objects.MustReportPostponed());
    objects.RunAndPostponeReports(lookUpMissingObject);
    EXPECT_TRUE(objects.MustReportPostponed());
    EXPECT_EQ(log.GetCount(), 0);
    objects.RunAndReportMissing(
        [&] {
            objects.RunAndPostponeReports(lookUpMissingObject);
            EXPECT_FALSE(objects.MustReportPostponed())
                << "the surrounding RunAndReportMissing reports the missing object";
        },
        log);
    EXPECT_EQ(log.GetCount(), 2);
    objects.RunAndReportMissing([] {}, log);
    EXPECT_EQ(log.GetCount(), 2);

    EXPECT_THROW(objects.RunAndReportMissing([] { throw std::bad_alloc(); }, log), std::bad_alloc);
    lookUpMissingObject();
    EXPECT_EQ(log.GetCount(), 3) << "the failed change has ended, so messages are logged immediately again";
}

} // namespace
} // namespace Ardel::AppEngine
