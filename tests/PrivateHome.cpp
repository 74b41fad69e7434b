// The plug-in looks for presets and settings in the person's folders: the tests get their own.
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
