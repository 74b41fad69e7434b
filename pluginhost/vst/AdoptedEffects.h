// Lets HostCallback find out which plug-in is calling.
#pragma once

#include "pluginhost/vst/VstInterface.h"

namespace Ardel::Audio::VSTHost {

class CVSTPluginAdapter;

namespace AdoptedEffects {

void Add(AEffect& effect, CVSTPluginAdapter& adapter);
void Remove(AEffect& effect);

} // namespace AdoptedEffects

// Selects a plug-in of a shell library. While this object exists, HostCallback returns the identifier when
// the library's entry point asks for it on the same thread.
class CScopedShellId {
public:
    explicit CScopedShellId(int32_t id);
    CScopedShellId(const CScopedShellId&) = delete;
    CScopedShellId& operator=(const CScopedShellId&) = delete;
    ~CScopedShellId();

private:
    const int32_t previous_;
};

} // namespace Ardel::Audio::VSTHost
