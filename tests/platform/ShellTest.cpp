/*
 * Checks how the platform layer finds standard folders, opens documents with xdg-open and finds
 * the file that contains an address. The fixture directs HOME to a temporary folder, so that
 * settings, created folders and a fake xdg-open script stay in there. Tests change the environment
 * through Set, which records the old values, and the destructor restores them. Some tests also
 * change the current folder or the handling of SIGCHLD, which belong to the whole process, and so
 * put them back themselves.
 */
#include "platform/Shell.h"

#include "tests/Await.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <sys/wait.h>
#include <thread>

namespace fs = std::filesystem;

namespace {

// Gives each test its own home folder. The order of the members matters: home is taken from
// folder, and both exist before the constructor calls Set.
class Shell : public testing::Test {
protected:
    Shell() {
        Set("HOME", home);
        unsetenv("XDG_CONFIG_HOME");
    }
    ~Shell() override {
        for (; !old.empty(); old.pop_back()) { // newest first, since a variable may have been set twice
            const auto& [name, value] = old.back();
            // Set stores an empty string for a variable that did not exist, so an empty value
            // means that the variable is removed.
            value.empty() ? unsetenv(name) : setenv(name, value.c_str(), 1);
        }
    }
    void Set(const char* name, const std::string& value) {
        const char* before = std::getenv(name);
        old.emplace_back(name, before ? before : "");
        setenv(name, value.c_str(), 1);
    }
    static std::string Folder(int folder) {
        // The path starts with a text that is not empty, so the check below also notices a failed
        // call that leaves the path untouched.
        std::string path = "unset";
        const HRESULT result = SHGetFolderPath(folder, path);
        EXPECT_EQ(SUCCEEDED(result), !path.empty());
        return path;
    }

    const CTestFolder folder;
    const std::string home = folder.path;
    std::vector<std::pair<const char*, std::string>> old;
};

} // namespace

TEST_F(Shell, FindsAndCreatesFolders) {
    // Without CSIDL_FLAG_CREATE, the path is returned even though the folder does not exist, and
    // nothing is created.
    EXPECT_EQ(Folder(CSIDL_APPDATA), home + "/.config");
    EXPECT_FALSE(fs::exists(home + "/.config"));
    EXPECT_EQ(Folder(CSIDL_PERSONAL | CSIDL_FLAG_CREATE), home + "/Documents");
    EXPECT_TRUE(fs::is_directory(home + "/Documents"));
    EXPECT_EQ(Folder(CSIDL_COMMON_APPDATA), "/var/lib");
    EXPECT_EQ(Folder(12345), "");

    Set("XDG_CONFIG_HOME", home + "/settings/");
    // The final slash is dropped. The folder must be created here, because the next statement
    // writes a file into it.
    EXPECT_EQ(Folder(CSIDL_APPDATA | CSIDL_FLAG_CREATE), home + "/settings");
    std::ofstream(home + "/settings/user-dirs.dirs") << "# XDG_DOCUMENTS_DIR=\"/no\"\n"
                                                        "XDG_DOCUMENTS_DIR=\"$HOME/My \\\"Papers\\\"/\"\n"
                                                        "XDG_MUSIC_DIR=\"$HOME/Music\"\n";
    // The line that is commented out is ignored, $HOME is expanded, \" becomes a plain quote and
    // the final slash is removed.
    EXPECT_EQ(Folder(CSIDL_PERSONAL), home + "/My \"Papers\"");
    std::ofstream(home + "/settings/user-dirs.dirs") << "XDG_DOCUMENTS_DIR=\"$HOME\"\n";
    EXPECT_EQ(Folder(CSIDL_PERSONAL), home);
    // A folder can't be created below a regular file, so the call fails and the path is empty.
    Set("XDG_CONFIG_HOME", home + "/settings/user-dirs.dirs/below a file");
    EXPECT_EQ(Folder(CSIDL_APPDATA | CSIDL_FLAG_CREATE), "");
}

TEST_F(Shell, PassesTheDocumentToTheOpenerAsOneArgument) {
    // The script writes the number of its arguments and the first of them. It renames the finished
    // file, so that a test which waits for "opened" can't read half of it.
    std::ofstream(home + "/xdg-open") << "#!/bin/sh\nprintf '%s|%s' \"$#\" \"$1\" > \"$HOME/part\"\n"
                                         "mv \"$HOME/part\" \"$HOME/opened\"\n";
    Set("PATH", home);
    EXPECT_FALSE(ShellExecute("http://there.is/no/opener")) << "not executable yet";
    // The script needs the system folders to find mv. The home folder comes first, so that the
    // fake xdg-open is used instead of an installed one.
    Set("PATH", home + ":/usr/bin:/bin");
    fs::permissions(home + "/xdg-open", fs::perms::owner_all);
    const auto opened = [&](const std::string& document) -> std::string {
        // Removes the result of the previous call, which would otherwise end the wait too early.
        fs::remove(home + "/opened");
        if (!ShellExecute(document)) return "refused";
        EXPECT_TRUE(Await([&] { return fs::exists(home + "/opened"); }));
        std::string text;
        std::getline(std::ifstream(home + "/opened"), text);
        return text;
    };
    // Characters that are special to a shell must arrive unchanged, and the 1 shows that the blank
    // didn't split the address.
    EXPECT_EQ(opened("https://example.org/?a=$(id)&b='; ls"), "1|https://example.org/?a=$(id)&b='; ls");
    EXPECT_EQ(opened("mailto:somebody@example.org"), "1|mailto:somebody@example.org");
    // A document that begins with a dash could be taken for an option, so it is refused, even if
    // it has a colon like an address.
    EXPECT_EQ(opened("--help"), "refused");
    EXPECT_EQ(opened("-x:y"), "refused");
    const fs::path before = fs::current_path();
    fs::current_path(home);
    std::ofstream("--help me") << "text";
    // A file with such a name does exist here. It is passed with its absolute path, which begins
    // with a slash and not with a dash.
    EXPECT_EQ(opened("--help me"), "1|" + fs::current_path().string() + "/--help me");
    fs::current_path(before);
}

// xdg-open exits with an error if the desktop has no program for the document. ShellExecute must notice that
// even if the host ignores SIGCHLD or waits for all child processes itself.
TEST_F(Shell, ReportsWhenADocumentCannotBeOpened) {
    Set("PATH", home + ":/usr/bin:/bin");
    const auto open = [&](const std::string& opener) {
        std::ofstream(home + "/xdg-open") << "#!/bin/sh\n" << opener;
        fs::permissions(home + "/xdg-open", fs::perms::owner_all);
        return ShellExecute(home);
    };
    const auto check = [&] {
        EXPECT_FALSE(open("exit 3"));
        EXPECT_TRUE(open("true"));
        const auto start = std::chrono::steady_clock::now();
        // An opener that keeps running counts as success, and the call must return long before the
        // 3 seconds are over.
        EXPECT_TRUE(open("exec sleep 3"));
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
        // waitpid returns -1 if there is no child at all, and 0 if one is still running. So even
        // the sleeping opener must not remain a child of the test.
        EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1) << "a process is left";
    };
    check();
    // While SIGCHLD is ignored, the system removes ended children itself, and waitpid can't
    // deliver their exit status.
    const auto before = signal(SIGCHLD, SIG_IGN);
    check();
    signal(SIGCHLD, before);
    std::atomic<bool> ends = false;
    // This thread competes for the exit status of every child, as a host might do. It yields when
    // there is no child to wait for.
    std::thread collector([&] {
        while (!ends)
            if (waitpid(-1, nullptr, 0) < 0) std::this_thread::yield();
    });
    check();
    ends = true;
    collector.join();
}

TEST_F(Shell, FindsTheFileOfAModule) {
    const auto program = fs::read_symlink("/proc/self/exe").string();
    EXPECT_EQ(GetModuleFileName(nullptr), program);
    // A static variable lies in the program's file. The stack belongs to no file, hence the empty
    // result below.
    static int here;
    EXPECT_EQ(GetModuleFileName(&here), program);
    EXPECT_EQ(fs::path(GetModuleFileName(reinterpret_cast<void*>(&SHGetFolderPath))).filename(),
              "libplatform.so");
    int onStack;
    EXPECT_EQ(GetModuleFileName(&onStack), "");

    // Plug-ins register this path. It must be absolute, even if the file was loaded by a relative path.
    const auto getLoadedFile = [](const char* name) {
        return fs::path(GetModuleFileName(GetProcAddress(LoadLibraryA(name), "cos"))).lexically_normal();
    };
    // A copy under a new name is a library that has not been loaded yet, so it can be loaded by a
    // relative path.
    fs::copy_file(getLoadedFile("libm.so.6"), folder.At("copy.so"));
    const fs::path before = fs::current_path();
    fs::current_path(home);
    EXPECT_EQ(getLoadedFile("./copy.so"), fs::current_path() / "copy.so");
    fs::current_path(before);
}
