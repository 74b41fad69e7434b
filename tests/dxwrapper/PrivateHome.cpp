// The plug-in looks for presets and settings in the person's folders: the tests get their own.
#include <cstdlib>
#include <filesystem>
#include <random>
#include <string>

namespace {

struct PrivateHome {
    PrivateHome() {
        std::filesystem::create_directories(path);
        setenv("HOME", path.c_str(), 1);
        setenv("XDG_CONFIG_HOME", (path / "config").c_str(), 1);
    }
    ~PrivateHome() { std::filesystem::remove_all(path); }

    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("dxwrapper home " + std::to_string(std::random_device()()));
} const home;

} // namespace
