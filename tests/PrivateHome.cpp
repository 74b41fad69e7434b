// Gives the test program its own home folder, because the plug-in reads and writes presets and settings in
// the user's.
#include "tests/TestFolder.h"

#include <cstdlib>

namespace {

struct PrivateHome {
    PrivateHome() {
        setenv("HOME", folder.path.c_str(), 1);
        setenv("XDG_CONFIG_HOME", folder.At("config").c_str(), 1);
    }
    const CTestFolder folder;
} const home;

} // namespace
