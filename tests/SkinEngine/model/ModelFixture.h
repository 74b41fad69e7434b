// A fixture that loads a data model from XML text, and gives access to its objects by their ids.
#pragma once

#include "SkinEngine/model/SkinModelFactory.h"
#include "foundation/serialization/XmlDataObject.h"
#include "tests/foundation/system/ManualThread.h"

#include <gtest/gtest.h>

#include <string>

namespace Ardel::AppEngine {

class ModelFixture : public testing::Test {
protected:
    // `content` is the text between <MODEL> and </MODEL>. With `onlyUsed`, objects are created only if
    // another element uses them, or if they are persistent or exposed.
    bool Load(const std::string& content, bool onlyUsed = false, const char* attributes = "") {
        CSkinParser parser(log);
        CSkinModelFactory factory(log, parser, model);
        return factory.ParseString((std::string("<MODEL ") + attributes + ">" + content + "</MODEL>").c_str(),
                                   onlyUsed);
    }

    bool Exists(const char* id) { return model.GetObjects().FindObject(id) != nullptr; }
    template <class I>
    I& Get(const char* id) {
        I* const object = model.GetObjects().Find<I>(id);
        if (!object) throw std::runtime_error(std::string("no ") + KindName<I> + " " + id);
        return *object;
    }
    double Value(const char* id) { return Get<DataModel::IConstCaptureParam>(id).GetValue(); }
    void Set(const char* id, double value) { Get<DataModel::ICaptureParam>(id).SetValue(value); }
    std::string Text(const char* id) { return Get<DataModel::IConstCaptureString>(id).GetValue(); }

    std::string Save() {
        Serialization::CXmlDataObject xml("Model");
        EXPECT_TRUE(model.SerializeTo(xml));
        Core::CCharString text;
        xml.WriteToString(text);
        return text.GetString();
    }
    bool Restore(const std::string& text) {
        Serialization::CXmlDataObject xml("Model");
        EXPECT_TRUE(xml.ReadFromString(text.c_str(), static_cast<int>(text.size())));
        return model.DeSerializeFrom(xml);
    }

    // The errors and warnings, one per line.
    std::string Complaints() {
        std::string text;
        for (const auto& entry : log.GetEntries())
            if (entry.type != Core::MessageInformation) text += entry.text.GetString() + std::string("\n");
        return text;
    }

    System::CManualTimer timer;
    System::CManualInvoker invoker;
    CoreUtilities::CMemMessageLog log;
    CSkinModel model{&timer, &invoker, &log};
};

} // namespace Ardel::AppEngine
