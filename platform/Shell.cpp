#include "platform/Shell.h"

#include "platform/InputFile.h"
#include "platform/Utf8.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <dlfcn.h>
#include <fcntl.h>
#include <filesystem>
#include <link.h>
#include <pwd.h>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace {

std::string GetHome() {
    if (const char* home = std::getenv("HOME"); home && *home == '/') return home;
    std::vector<char> buffer(16384);
    passwd entry, *found = nullptr;
    getpwuid_r(getuid(), &entry, buffer.data(), buffer.size(), &found);
    return found && found->pw_dir && *found->pw_dir == '/' ? found->pw_dir : "";
}

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Removes the number at the start of the text, and returns its digits without leading zeros.
std::string_view TakeNumber(std::string_view& text) {
    const size_t leadingZeros = std::min(text.find_first_not_of('0'), text.size());
    text.remove_prefix(leadingZeros);
    const std::string_view digits = text.substr(0, text.find_first_not_of("0123456789"));
    text.remove_prefix(digits.size());
    return digits;
}

// Compares lower-case texts like strcmp, but numbers in them by value. "a1" and "a01" are equal.
int CompareNaturally(std::string_view a, std::string_view b) {
    while (!a.empty() && !b.empty()) {
        if (IsDigit(a[0]) && IsDigit(b[0])) {
            const std::string_view first = TakeNumber(a), second = TakeNumber(b);
            // Without leading zeros, the number with more digits is larger.
            if (first.size() != second.size()) return first.size() < second.size() ? -1 : 1;
            if (first != second) return first < second ? -1 : 1;
        } else {
            if (a[0] != b[0])
                return static_cast<unsigned char>(a[0]) < static_cast<unsigned char>(b[0]) ? -1 : 1;
            a.remove_prefix(1);
            b.remove_prefix(1);
        }
    }
    // The text that has ended comes first: -1 if it is `a`, 1 if it is `b`, and 0 if both have ended.
    return int{b.empty()} - int{a.empty()};
}

std::string GetConfigFolder() {
    // The convention for this variable says that relative paths must be ignored.
    if (const char* folder = std::getenv("XDG_CONFIG_HOME"); folder && *folder == '/') return folder;
    const std::string home = GetHome();
    return home.empty() ? home : home + "/.config";
}

// Returns the text up to the closing quote. A character after a backslash is meant literally.
std::string ReadQuoted(std::string_view text) {
    std::string value;
    for (size_t i = 0; i < text.size() && text[i] != '"'; ++i) {
        if (text[i] == '\\' && i + 1 < text.size()) ++i;
        value += text[i];
    }
    return value;
}

// The user's choice is in a file of shell assignments. Its paths are either absolute or begin with $HOME.
std::string GetDocumentsFolder() {
    const std::string home = GetHome();
    std::ifstream choices = OpenInputFile(GetConfigFolder() + "/user-dirs.dirs");
    constexpr std::string_view assignment = "XDG_DOCUMENTS_DIR=\"", homeVariable = "$HOME";
    std::string chosen;
    for (std::string line; std::getline(choices, line);) {
        line.erase(0, line.find_first_not_of(" \t"));
        if (!line.starts_with(assignment)) continue;
        std::string folder = ReadQuoted(std::string_view(line).substr(assignment.size()));
        if (folder == homeVariable || folder.starts_with("$HOME/"))
            folder.replace(0, homeVariable.size(), home);
        if (folder.starts_with('/')) chosen = folder; // a later line takes precedence
    }
    if (!chosen.empty()) return chosen;
    return home.empty() ? home : home + "/Documents";
}

bool IsUrl(const std::string& text) {
    const size_t colon = text.find(':');
    return colon != text.npos && colon > 1 && std::isalpha(static_cast<unsigned char>(text[0])) &&
           std::all_of(text.begin(), text.begin() + colon,
                       [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; });
}

// Waits for the end of the process, but not longer than `patience`. Returns true if it has failed by then.
bool FailsWithin(std::chrono::milliseconds patience, pid_t process) {
    const auto end = std::chrono::steady_clock::now() + patience;
    int status = 0; // keeps this value, which also means success, while the process is running
    while (waitpid(process, &status, WNOHANG) == 0 && std::chrono::steady_clock::now() < end)
        usleep(10'000); // 10 milliseconds
    return status != 0;
}

// Starts the program, and watches for half a second at most whether it fails. A failure is reported through
// the pipe, not by the exit code, because the host may discard exit codes, or read them before we do.
[[noreturn]] void RunHelperProcess(const char* program, const char* argument, int reportPipe) {
    constexpr std::chrono::milliseconds patience(500);
    constexpr int notStarted = 127; // any exit code except 0 would do
    signal(SIGCHLD, SIG_DFL);       // if the host ignores this signal, waitpid gives no exit code
    const pid_t child = fork();
    if (child == 0) {
        setsid(); // so that signals from the host's terminal don't reach the program
        char* arguments[] = {const_cast<char*>(program), const_cast<char*>(argument), nullptr};
        execvp(program, arguments);
        _exit(notStarted);
    }
    const bool hasFailed = child < 0 || FailsWithin(patience, child); // a failure of fork counts, too
    if (hasFailed) {
        const char anyByte = 0;
        [[maybe_unused]] const ssize_t written = write(reportPipe, &anyByte, 1);
    }
    _exit(0);
}

void WaitForEnd(pid_t process) {
    while (waitpid(process, nullptr, 0) < 0 && errno == EINTR) {
        // A signal has interrupted the call, so it is repeated.
    }
}

// Starts a program through a helper process, so that we needn't wait for the program to end. The helper
// writes a byte to a pipe if the program has failed, and otherwise nothing.
bool StartDetached(const char* program, const char* argument) {
    int report[2];
    // With O_NONBLOCK, `read` doesn't wait if another process still has the other end open.
    if (pipe2(report, O_CLOEXEC | O_NONBLOCK) != 0) return false;
    const pid_t helper = fork();
    if (helper == 0) RunHelperProcess(program, argument, report[1]);
    close(report[1]);
    const bool hasHelper = helper > 0;
    if (hasHelper) WaitForEnd(helper);
    // The helper is no longer running, so if it has written a byte, the pipe already contains it.
    char anyByte;
    const bool hasReportedFailure = read(report[0], &anyByte, 1) == 1;
    close(report[0]);
    return hasHelper && !hasReportedFailure;
}

} // namespace

HRESULT SHGetFolderPath(int folder, std::string& path) {
    switch (folder & ~CSIDL_FLAG_CREATE) {
    case CSIDL_PERSONAL:
        path = GetDocumentsFolder();
        break;
    case CSIDL_APPDATA:
        path = GetConfigFolder();
        break;
    case CSIDL_COMMON_APPDATA:
        path = "/var/lib";
        break;
    case CSIDL_PROGRAM_FILES:
        path = "/usr/lib";
        break;
    default:
        path.clear();
        return E_INVALIDARG;
    }
    while (path.size() > 1 && path.ends_with('/'))
        path.pop_back();
    std::error_code error;
    if (!path.empty() && (folder & CSIDL_FLAG_CREATE)) fs::create_directories(path, error);
    if (!path.empty() && !error) return S_OK;
    path.clear();
    return E_FAIL;
}

bool ComesBefore(const std::string& a, const std::string& b) {
    const int order = CompareNaturally(platform::LowerCase(a), platform::LowerCase(b));
    return order != 0 ? order < 0 : a < b;
}

bool ShellExecute(const std::string& document) {
    // A zero would end the argument too early.
    if (document.empty() || document.find('\0') != document.npos) return false;
    std::string argument = document;
    std::error_code error;
    if (!IsUrl(document)) {
        if (!fs::exists(document, error)) return false;
        // A relative path that begins with "-" would be taken for an option.
        argument = fs::absolute(document, error).string();
        if (error) return false;
    }
    return StartDetached("xdg-open", argument.c_str());
}

std::string GetModuleFileName(const void* address) {
    Dl_info info;
    link_map* module = nullptr;
    if (address && !dladdr1(address, &info, reinterpret_cast<void**>(&module), RTLD_DL_LINKMAP)) return "";
    std::error_code error;
    // The loader's list has an empty name for the running program.
    if (!address || !module || !*module->l_name) return fs::read_symlink("/proc/self/exe", error).string();
    return fs::absolute(module->l_name, error).string();
}

void* LoadLibraryA(const char* fileName) {
    // dlopen would return the running program for an empty name, and could block forever on a pipe.
    std::error_code error;
    if (!fileName || !*fileName || fs::is_other(fileName, error)) return nullptr;
    return dlopen(fileName, RTLD_NOW | RTLD_LOCAL);
}

void* GetProcAddress(void* module, const char* name) {
    return module && name ? dlsym(module, name) : nullptr;
}

BOOL FreeLibrary(void* module) { return module && dlclose(module) == 0; }
