#pragma once

namespace Ardel::Audio::Plugin {

// Features that a product switches on or off. The numbered options have no effect at present.
struct CPluginOptions {
    bool option1 = false;
    bool option2 = true;
    bool savesState = true; // in the host's projects and in preset files
    bool option4 = false;
    bool option5 = false;
};

} // namespace Ardel::Audio::Plugin
