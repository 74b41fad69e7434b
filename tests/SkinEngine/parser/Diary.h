// A vocabulary whose elements write down what reaches them.
#pragma once

#include "SkinEngine/parser/SkinParser.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

namespace Ardel::AppEngine {

template <class... A>
struct TFunctionHandler;
template <>
struct TFunctionHandler<const CSkinParser::Attributes&> : CSkinParser::StartHandler {
    std::function<bool(const CSkinParser::Attributes&)> function;
    explicit TFunctionHandler(auto f) : function(std::move(f)) {}
    bool Execute(const CSkinParser::Attributes& attributes) override { return function(attributes); }
};
template <>
struct TFunctionHandler<> : CSkinParser::EndHandler {
    std::function<bool()> function;
    explicit TFunctionHandler(auto f) : function(std::move(f)) {}
    bool Execute() override { return function(); }
};

// "<ROW a=1 b=2><TEXT></TEXT></ROW>"
struct CDiary {
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser{log};
    std::string text;

    CDiary() {
        for (const char* name : {"MODEL", "ROW", "TEXT", "KNOB"})
            Register(name);
    }

    void Register(const std::string& name) {
        OnStart(name.c_str(), [this, name](const CSkinParser::Attributes& attributes) {
            text += "<" + name + Print(attributes) + ">";
            return true;
        });
        OnEnd(name.c_str(), [this, name] {
            text += "</" + name + ">";
            return true;
        });
    }
    void OnStart(const char* name, std::function<bool(const CSkinParser::Attributes&)> f) {
        parser.RegisterStartElementHandler(
            name, std::make_unique<TFunctionHandler<const CSkinParser::Attributes&>>(std::move(f)));
    }
    void OnEnd(const char* name, std::function<bool()> f) {
        parser.RegisterEndElementHandler(name, std::make_unique<TFunctionHandler<>>(std::move(f)));
    }

    static std::string Print(const CSkinParser::Attributes& attributes) {
        std::map<std::string, std::string> sorted;
        const auto names = attributes.CreateNamesIterator();
        for (names->First(); !names->IsDone(); names->Next())
            sorted[names->GetCurrent()] = attributes.GetAttribute(names->GetCurrent());
        std::string result;
        for (const auto& [name, value] : sorted)
            result += " " + name + "=" + value;
        return result;
    }

    // What the content of a document brought about; its root is left out.
    std::string Parse(const std::string& content) {
        text.clear();
        log.Clear();
        succeeded = parser.ParseString(("<MODEL>" + content + "</MODEL>").c_str());
        if (text.size() < 15) return text;
        return text.substr(7, text.size() - 15);
    }
    bool succeeded = false;

    // The messages of a type, one a line.
    std::string GetMessages(int type) const {
        std::string messages;
        for (const auto& entry : log.GetEntries())
            if (entry.type == type)
                messages += (messages.empty() ? "" : "\n") + std::string(entry.text.GetString());
        return messages;
    }
    std::string GetErrors() const { return GetMessages(Core::MessageError); }
    std::string GetWarnings() const { return GetMessages(Core::MessageWarning); }
    std::string GetInfo() const { return GetMessages(Core::MessageInformation); }
};

} // namespace Ardel::AppEngine
