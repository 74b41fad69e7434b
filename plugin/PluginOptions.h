#pragma once

namespace Ardel::Audio::Plugin {

// What a build switches on or off. The numbered ones are kept and passed on; nothing here
// reads them.
struct CPluginOptions {
    bool option1 = false;
    bool option2 = true;
    bool savesState = true; // in the host's projects and in preset files
    bool option4 = false;
    bool option5 = false;
};

} // namespace Ardel::Audio::Plugin
