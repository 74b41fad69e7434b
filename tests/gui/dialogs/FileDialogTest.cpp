/*
 * Opens file and folder dialogs, answers them by keyboard and compares the returned paths with
 * those of a test folder. The keys are typed before the dialog opens and wait for it, so each
 * answer must be prepared before GetAnswer is called. Confirming gives a path, and Escape gives an
 * empty optional.
 */
#include "gui/dialogs/FileDialog.h"

#include "gui/window/Window.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

using namespace Ardel::GUI;
using namespace Ardel::GUI::Dialogs;
using namespace platform::headless;

namespace {

class FileDialog : public testing::Test {
protected:
    FileDialog() {
        Start();
        owner_.Create(nullptr);
        files_.Write("a.preset", "x");
        files_.Write("inner/b.txt", "x");
    }
    static void Type(const char* text) {
        TypeText(text);
        TypeKey(VK_RETURN);
    }

    template <class Dialog>
    static std::optional<std::string> GetAnswer(const Dialog& dialog, IWidget* owner) {
        // The initial "none" differs from the expected results, so a callback that never runs
        // isn't mistaken for a cancelled dialog.
        std::optional<std::string> answer = "none";
        const auto take = [&answer](const auto& path) { answer = path; };
        if constexpr (std::is_same_v<Dialog, CFolderSelectDialog>)
            dialog.Run(owner, take);
        else
            dialog.Show(owner, take);
        RunUntilIdle();
        return answer;
    }

    CFrameWindow owner_;
    const CTestFolder files_;
    const std::string folder_ = files_.path.string();
};

TEST_F(FileDialog, ReturnsThePathOfAFile) {
    CFileOpenDialog open;
    open.SetTitle("Load");
    // The two extra slashes must not appear in the returned path.
    open.SetInitialFolder((folder_ + "//").c_str());
    open.AddFilter("Presets", "*.preset");
    open.AddFilter("Texts", "*.txt");
    Type("a.preset");
    EXPECT_EQ(GetAnswer(open, owner_.GetContent()), folder_ + "/a.preset");
    TypeKey(VK_ESCAPE);
    EXPECT_EQ(GetAnswer(open, nullptr), std::nullopt);

    CFileSaveDialog save;
    save.SetInitialFolder(folder_.c_str());
    save.SetDefaultExtension("preset");
    // The typed name has no extension, so the default one is added.
    Type("new");
    EXPECT_EQ(GetAnswer(save, nullptr), folder_ + "/new.preset");
}

TEST_F(FileDialog, ReturnsThePathOfAFolder) {
    CFolderSelectDialog select;
    select.SetStartFolder((folder_ + "/inner").c_str());
    TypeKey(VK_TAB);
    TypeKey(VK_RETURN);
    EXPECT_EQ(GetAnswer(select, owner_.GetContent()), folder_ + "/inner");
    TypeKey(VK_ESCAPE);
    EXPECT_EQ(GetAnswer(select, nullptr), std::nullopt);

    // Three names of 120 characters and their slashes add 363 characters, more than the 260 of
    // MAX_PATH.
    const std::string name(120, 'n'), deep = folder_ + "/" + name + "/" + name + "/" + name;
    std::filesystem::create_directories(deep);
    select.SetStartFolder(deep.c_str());
    TypeKey(VK_TAB);
    TypeKey(VK_RETURN);
    EXPECT_EQ(GetAnswer(select, nullptr), deep);
}

} // namespace
