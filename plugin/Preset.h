#pragma once

namespace Ardel::Audio::Plugin {

// A sound that can load itself into the plug-in.
class IPreset {
public:
    virtual const char* GetName() const = 0;
    virtual const char* GetPath() const { return ""; } // empty if the preset has no file
    virtual bool Load() = 0;                           // if it fails, the plug-in's state doesn't change
    virtual ~IPreset() = default;
};

} // namespace Ardel::Audio::Plugin
