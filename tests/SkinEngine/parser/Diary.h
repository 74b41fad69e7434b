// Records, in the order of the calls, for which elements the parser has called their handlers.
#pragma once

#include "SkinEngine/parser/SkinParser.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

#include <map>

namespace Ardel::AppEngine {

// The calls are recorded in `text`, for example as "<ROW a=1 b=2><TEXT></TEXT></ROW>".
struct CDiary {
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser{log};
    std::string text;

    CDiary() {
        for (const char* name : {"MODEL", "ROW", "TEXT", "KNOB"})
            Register(name);
    }

    void Register(const std::string& name) {
        parser.RegisterStartElementHandler(name.c_str(),
                                           [this, name](const CSkinParser::Attributes& attributes) {
                                               text += "<" + name + Print(attributes) + ">";
                                               return true;
                                           });
        parser.RegisterEndElementHandler(name.c_str(), [this, name] {
            text += "</" + name + ">";
            return true;
        });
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

    // Parses `content` within a MODEL element, and returns the recorded text without that element.
    std::string Parse(const std::string& content) {
        text.clear();
        log.Clear();
        succeeded = parser.ParseString(("<MODEL>" + content + "</MODEL>").c_str());
        if (text.size() < 15) return text;
        return text.substr(7, text.size() - 15);
    }
    bool succeeded = false;

    // One message per line.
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
