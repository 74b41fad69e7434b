// What the host callback knows of the plug-ins that call it.
#pragma once

#include "pluginhost/vst/VstInterface.h"

namespace Ardel::Audio::VSTHost {

class CVSTPluginAdapter;

namespace AdoptedEffects {

void Add(AEffect& effect, CVSTPluginAdapter& adapter);
void Remove(AEffect& effect);

} // namespace AdoptedEffects

// The plug-in of a shell that is meant while a library's entry point runs on this thread.
class CShellChoice {
public:
    explicit CShellChoice(int32_t id);
    CShellChoice(const CShellChoice&) = delete;
    CShellChoice& operator=(const CShellChoice&) = delete;
    ~CShellChoice();

private:
    const int32_t before_;
};

} // namespace Ardel::Audio::VSTHost
