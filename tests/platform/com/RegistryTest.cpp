/*
 * Checks a registry that keeps its keys and values as files below the folder named by
 * PLATFORM_REGISTRY. The fixture points this variable to a fresh folder for each test. Set and Get
 * open a key, transfer one value and close the key again, so what Get finds has to come from the
 * stored state and not from an open handle. The other tests look at the files directly, or use the
 * functions for keys themselves.
 */
#include "platform/com/Registry.h"

#include "tests/TestFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <sys/wait.h>
#include <unistd.h>

namespace {

class Registry : public testing::Test {
protected:
    Registry() { setenv("PLATFORM_REGISTRY", folder.path.c_str(), 1); }
    ~Registry() override { unsetenv("PLATFORM_REGISTRY"); }
    // Creates the key and its parents if necessary. The result is that of the first step that
    // failed, and the key is closed even if the value could not be set.
    static LONG Set(const std::string& path, const std::string& name, const std::string& bytes) {
        HKEY key;
        LONG result = RegCreateKeyEx(HKEY_CLASSES_ROOT, path, &key);
        if (result == ERROR_SUCCESS) {
            result = RegSetValueEx(key, name, bytes.data(), static_cast<DWORD>(bytes.size()));
            RegCloseKey(key);
        }
        return result;
    }
    // Returns different texts for a missing key and a missing value, so that a test can tell them
    // apart.
    static std::string Get(const std::string& path, const std::string& name) {
        HKEY key;
        if (RegOpenKeyEx(HKEY_CLASSES_ROOT, path, &key) != ERROR_SUCCESS) return "no key";
        std::string bytes = "no value";
        RegQueryValueEx(key, name, bytes);
        RegCloseKey(key);
        return bytes;
    }
    const CTestFolder folder;
};

} // namespace

TEST_F(Registry, KeepsExactBytes) {
    // The length is given because the text would otherwise end at its first zero.
    const std::string withZero("a\0b\0", 4);
    ASSERT_EQ(Set("Top\\{12}", "", "default"), ERROR_SUCCESS);
    ASSERT_EQ(Set("Top\\{12}", "Description", "text"), ERROR_SUCCESS);
    // The name contains characters that have a meaning in file paths, and must still be found
    // under exactly this name.
    ASSERT_EQ(Set("Top\\{12}", "../=odd%", withZero), ERROR_SUCCESS);
    ASSERT_EQ(Set("Top\\{12}", "Description", "new"), ERROR_SUCCESS);
    EXPECT_EQ(Get("Top\\{12}", ""), "default");
    EXPECT_EQ(Get("Top\\{12}", "Description"), "new");
    EXPECT_EQ(Get("Top\\{12}", "../=odd%"), withZero);
    // Top was created only as the parent of {12}, so it exists but has no default value.
    EXPECT_EQ(Get("Top", ""), "no value");
    EXPECT_EQ(Get("Top\\{13}", ""), "no key");
}

TEST_F(Registry, NeverWritesOutsideItsFolder) {
    ASSERT_EQ(Set("..\\..\\outside/x", "", "1"), ERROR_SUCCESS);
    EXPECT_EQ(Get("..\\..\\outside/x", ""), "1");
    // The backslash separates keys. A key named ".." is stored as "%2E.", and a slash within a
    // name as "%2F", so neither can lead to another folder.
    EXPECT_TRUE(std::filesystem::exists(folder.At("classes/%2E./%2E./outside%2Fx")));
    HKEY key;
    EXPECT_EQ(RegOpenKeyEx(HKEY_CLASSES_ROOT, "", &key), ERROR_FILE_NOT_FOUND);
}

TEST_F(Registry, DeletesKeysWithSubKeysOnlyRecursively) {
    // The keys are created unsorted but listed in order. "=c" resembles the file of a value, which
    // also begins with "=", but must be listed as a key.
    for (const char* path : {"Top\\b", "Top\\a", "Top\\a\\deep\\deeper", "Top\\=c"})
        Set(path, "value", "1");
    HKEY key;
    ASSERT_EQ(RegOpenKeyEx(HKEY_CLASSES_ROOT, "Top", &key), ERROR_SUCCESS);
    std::string names, name, innerName;
    for (DWORD i = 0; RegEnumKeyEx(key, i, name) == ERROR_SUCCESS; ++i) {
        names += name + " ";
        HKEY inner;
        ASSERT_EQ(RegOpenKeyEx(key, name, &inner), ERROR_SUCCESS);
        // Lists direct sub-keys only: "deep" appears below "a", but "deeper" does not.
        for (DWORD j = 0; RegEnumKeyEx(inner, j, innerName) == ERROR_SUCCESS; ++j)
            names += "(" + innerName + ") ";
        RegCloseKey(inner);
    }
    EXPECT_EQ(names, "=c a (deep) b ");
    // A key with sub-keys is refused as a whole, so its values and everything below it must
    // remain.
    EXPECT_EQ(RegDeleteKey(key, "a"), ERROR_ACCESS_DENIED);
    EXPECT_EQ(Get("Top\\a", "value"), "1") << "nothing has been deleted";
    EXPECT_EQ(Get("Top\\a\\deep\\deeper", "value"), "1");
    EXPECT_EQ(RegDeleteKey(key, "b"), ERROR_SUCCESS);
    EXPECT_EQ(RegDeleteKey(key, "b"), ERROR_FILE_NOT_FOUND);
    RegCloseKey(key);
    EXPECT_EQ(DeleteKeyRecursive(HKEY_CLASSES_ROOT, "Top"), ERROR_SUCCESS);
    EXPECT_EQ(Get("Top", ""), "no key");
    EXPECT_EQ(DeleteKeyRecursive(HKEY_CLASSES_ROOT, "Top"), ERROR_FILE_NOT_FOUND);
}

TEST_F(Registry, IsSharedByProcesses) {
    const pid_t child = fork();
    // _exit ends the child at once, so it doesn't run the fixture's destructor or the remaining
    // tests.
    if (child == 0) _exit(Set("Shared", "from", "child") == ERROR_SUCCESS ? 0 : 1);
    int status = 1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(Get("Shared", "from"), "child");
}

TEST_F(Registry, ReportsFailedWrites) {
    ASSERT_EQ(Set("Top", "value", "1"), ERROR_SUCCESS);
    // The variable now names the file of a value. No folder can be created below a file, so the
    // write has to fail.
    setenv("PLATFORM_REGISTRY", folder.At("classes/Top/=value").c_str(), 1);
    EXPECT_EQ(Set("Other", "value", "1"), ERROR_ACCESS_DENIED);
    EXPECT_TRUE(FAILED(HRESULT_FROM_WIN32(ERROR_ACCESS_DENIED)));
}
