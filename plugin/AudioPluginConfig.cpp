#include "plugin/AudioPluginConfig.h"

namespace Ardel::Audio::Plugin {

IStaticSettings& GetAudioPluginConfig(const IPackageInfo* packageInfo) {
    static TAudioPluginConfig<CAudioPluginDllFilePaths> config(packageInfo);
    return config;
}

} // namespace Ardel::Audio::Plugin
