/*
 * Saves, lists, finds and creates files and folders below a test folder. Put prepares files
 * directly, while Write goes through WriteFileSafely, which is being tested. Listing the folder
 * afterwards shows whether a save left extra files behind. Tests that change limits or environment
 * variables of the process restore them before they end.
 */
#include "foundation/system/Folders.h"

#include "tests/TestFolder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <sys/resource.h>
#include <sys/stat.h>

namespace fs = std::filesystem;
using namespace Ardel::System;

namespace {

class Folders : public testing::Test, protected CTestFolder {
protected:
    void Put(const std::string& name, const std::string& text = "") const { CTestFolder::Write(name, text); }
    bool Write(const std::string& name, const std::string& text) const {
        return WriteFileSafely(At(name).c_str(), text.data(), text.size());
    }
    // A bar follows each name. An existing folder yields at least . and .., so an empty result
    // means that there was no folder to list.
    std::string List(const std::string& name) const {
        std::string names;
        CDirectoryWalker walker(At(name).c_str());
        for (walker.First(); !walker.IsDone(); walker.Next())
            names += std::string(walker.GetCurrent()) + "|";
        return names;
    }
};

} // namespace

TEST_F(Folders, SavingKeepsLinksAndPermissions) {
    EXPECT_TRUE(Write("new", "first"));
    EXPECT_EQ(Read("new"), "first");
    fs::permissions(At("new"), fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read);
    fs::create_symlink("new", At("link"));
    // Saving through a link must change its target and keep the link. If the target is replaced by
    // a new file, that file needs the old permissions, which would otherwise be the default ones.
    EXPECT_TRUE(Write("link", "x"));
    EXPECT_EQ(Read("new"), "x");
    EXPECT_TRUE(fs::is_symlink(At("link")));
    EXPECT_EQ(fs::status(At("new")).permissions(),
              fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read);
    EXPECT_TRUE(Write("new", ""));
    EXPECT_EQ(Read("new"), "");
    EXPECT_EQ(List(""), ".|..|link|new|");
}

TEST_F(Folders, AFailedSaveChangesNothing) {
    Put("old", "precious");
    fs::create_directory(At("sub"));
    EXPECT_FALSE(Write("sub", "text"));
    EXPECT_FALSE(Write("old/file", "text"));
    EXPECT_FALSE(WriteFileSafely(nullptr, "", 0));
    // Opening a pipe for writing normally blocks until somebody reads from it. The save must fail
    // instead of waiting for that.
    ASSERT_EQ(mkfifo(At("pipe").c_str(), 0600), 0);
    EXPECT_FALSE(Write("pipe", "text"));
    fs::remove(At("pipe"));

    // Limiting the size of files has the same effect as a full disk.
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small{100, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    // Only the last of the 101 bytes exceeds the limit. Even so, the incomplete text must not
    // replace the old file, nor may a part of the longer text below appear as a new one.
    const bool tooLong = Write("old", std::string(101, 'x'));
    const bool tooLongAndNew = Write("other", std::string(100000, 'x'));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(tooLong);
    EXPECT_FALSE(tooLongAndNew);
    EXPECT_EQ(Read("old"), "precious");
    EXPECT_EQ(List(""), ".|..|old|sub|");
}

TEST_F(Folders, LeftoversOfInterruptedSavesDoNotPreventSaving) {
    // Only .saving100 is free among these names. A save that counts up from 0 meets a hundred
    // existing files first and must not give up.
    for (int i = 0; i < 150; ++i)
        if (i != 100) Put(".saving" + std::to_string(i));
    Put(".savings");
    fs::last_write_time(At(".savings"), fs::file_time_type::clock::now() - std::chrono::hours(2));
    // After two hours, this counts as left behind and is deleted by the next save, while
    // .saving141 is new and stays.
    fs::last_write_time(At(".saving140"), fs::file_time_type::clock::now() - std::chrono::hours(2));
    EXPECT_TRUE(Write("file", "text"));
    EXPECT_EQ(Read("file"), "text");
    EXPECT_FALSE(fs::exists(At(".saving140")));
    EXPECT_TRUE(fs::exists(At(".savings"))) << "not a leftover of an interrupted save";
    EXPECT_TRUE(fs::exists(At(".saving141"))) << "another process may be writing it";
}

TEST_F(Folders, ListsNamesAlphabetically) {
    for (const char* name : {"b", "A", "a", "C", "\xC3\x9C", "aa", "b10"})
        Put(name);
    fs::create_directory(At("B2"));
    // Case decides only between names that are otherwise equal, so A comes just before a. Digits
    // are compared as numbers: B2 comes before b10, although the character 1 comes before 2.
    EXPECT_EQ(List(""), ".|..|A|a|aa|b|B2|b10|C|\xC3\x9C|");
    EXPECT_EQ(List("missing/"), "");
    EXPECT_EQ(List("b"), "");
}

TEST_F(Folders, FindsPathsIgnoringCase) {
    fs::create_directories(At("Skins/Deep"));
    Put("Skins/Deep/Name.xml");
    Put("Skins/two");
    Put("Skins/TWO");
    const auto find = [&](const std::string& name) {
        return std::string(FindPathIgnoringCase(At(name).c_str()).GetString()).substr(At("").size());
    };
    EXPECT_EQ(find("Skins/Deep/Name.xml"), "Skins/Deep/Name.xml");
    EXPECT_EQ(find("skins\\DEEP\\NAME.XML"), "Skins/Deep/Name.xml");
    EXPECT_EQ(find("skins/two"), "Skins/two");
    // If the search fails, the path comes back unchanged as a whole, so even skins isn't corrected
    // to Skins.
    EXPECT_EQ(find("skins/Two"), "skins/Two") << "two files could be meant";
    EXPECT_EQ(find("skins/missing"), "skins/missing");
    EXPECT_EQ(FindPathIgnoringCase(nullptr), "");
}

TEST_F(Folders, CreatesFolderTrees) {
    EXPECT_TRUE(CreateFolderTree(At("a/b/c/").c_str()));
    EXPECT_TRUE(CreateFolderTree(At("a/b/c").c_str()));
    EXPECT_TRUE(IsDirectory(At("a/b/c").c_str()));
    Put("file");
    EXPECT_TRUE(FileExists(At("file").c_str()));
    EXPECT_FALSE(IsDirectory(At("file").c_str()));
    EXPECT_FALSE(CreateFolderTree(At("file").c_str()));
    EXPECT_FALSE(CreateFolderTree(At("file/below").c_str()));
    EXPECT_FALSE(FileExists(At("missing").c_str()));
    EXPECT_TRUE(Write("missing/too/file", "text"));
    EXPECT_EQ(Read("missing/too/file"), "text");
}

TEST_F(Folders, CreatesTheFolderForSettings) {
    const char* const before = std::getenv("XDG_CONFIG_HOME");
    // This is a copy because setenv may invalidate the string that before points to. At the end,
    // before only tells whether the variable was set at all.
    const std::string old = before ? before : "";
    Ardel::Core::CCharString path;
    setenv("XDG_CONFIG_HOME", At("settings").c_str(), 1);
    EXPECT_EQ(GetUserAppDataFolder(path), 0);
    EXPECT_EQ(path, At("settings").c_str());
    EXPECT_TRUE(IsDirectory(path.GetString()));
    Put("file");
    // A file is in the way, so this folder can't be created. The path is set nevertheless.
    setenv("XDG_CONFIG_HOME", At("file/below").c_str(), 1);
    EXPECT_NE(GetUserAppDataFolder(path), 0);
    EXPECT_EQ(path, At("file/below").c_str()) << "it may be possible to create the folder later";
    before ? setenv("XDG_CONFIG_HOME", old.c_str(), 1) : unsetenv("XDG_CONFIG_HOME");
}
