#pragma once

namespace Ardel::Audio::Plugin {

// A sound that can load itself into the plug-in.
class IPreset {
public:
    virtual const char* GetName() const = 0;
    virtual const char* GetPath() const { return ""; } // of its file, where it has one
    virtual bool Load() = 0;                           // false: the plug-in is as it was
    virtual ~IPreset() = default;
};

} // namespace Ardel::Audio::Plugin
