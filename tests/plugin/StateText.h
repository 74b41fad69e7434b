// Saves and loads the state of an instance as XML text, in the format of preset files.
#pragma once

#include "foundation/serialization/XmlDataObject.h"
#include "plugin/AudioPluginInternals.h"

#include <gtest/gtest.h>

#include <string>

namespace Ardel::Audio::Plugin {

inline std::string SaveState(const CAudioPluginInternals& internals) {
    Serialization::CXmlDataObject state("Preset");
    Core::CCharString text;
    EXPECT_TRUE(internals.SaveState(state) && state.WriteToString(text));
    return text.GetString();
}

inline void LoadState(CAudioPluginInternals& internals, const std::string& text) {
    Serialization::CXmlDataObject state("Preset");
    ASSERT_TRUE(state.ReadFromString(text.c_str(), static_cast<int>(text.size())));
    EXPECT_TRUE(internals.LoadState(state));
}

} // namespace Ardel::Audio::Plugin
