// Loads and registers a built plug-in as a host would, and creates an effect. The user's registry doesn't
// change, because the tests run with a temporary home folder.
#pragma once

#include "host/AudioFormat.h"
#include "host/AutomationClient.h"
#include "host/Library.h"
#include "host/MemoryStream.h"
#include "host/Player.h"

#include <gtest/gtest.h>

namespace Host {

class BuiltPlugin {
public:
    explicit BuiltPlugin(const std::string& path = CHORUSSTEREO_FILE) {
        std::string error;
        library = Library::Load(path, error);
        if (!library) throw std::runtime_error(error);
        EXPECT_EQ(library->Register(), S_OK);
        const auto effects = library->FindEffects();
        if (effects.size() == 1) classId = effects[0];
        effect = library->CreateEffect(classId);
        if (!effect) throw std::runtime_error("no effect");
    }

    std::string Save(IBaseFilter& filter) const {
        const auto stream = MakeComponent<MemoryStream>();
        EXPECT_EQ(ComPtr<IPersistStream>::From(&filter)->Save(stream.Get(), TRUE), S_OK);
        return stream->GetBytes();
    }
    HRESULT Load(IBaseFilter& filter, std::string bytes) const {
        return ComPtr<IPersistStream>::From(&filter)->Load(
            MakeComponent<MemoryStream>(std::move(bytes)).Get());
    }

    static constexpr DWORD Bypass = 0, Dry = 2, Wet = 3, Delay = 4, Rate = 6;

    std::unique_ptr<Library> library;
    GUID classId = {};
    ComPtr<IBaseFilter> effect;
};

inline CMediaType MakeType(SampleFormat format, int channels, int rateHz = 48000) {
    return MakeMediaType(MakeWaveFormat(format, channels, rateHz));
}

} // namespace Host
