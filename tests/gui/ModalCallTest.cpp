#include "gui/ModalCall.h"

#include "gui/Menu.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/window/Window.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

using namespace platform::headless;

class ModalCall : public testing::Test {
protected:
    ModalCall() {
        Start();
        owner_.CreateNativeWindow(nullptr);
        other_.CreateNativeWindow(nullptr);
    }
    ~ModalCall() override { RunUntilIdle(); }
    // Returns the dialog that is open over a window, or null.
    static HWND GetDialog(const CFrameWindow& owner) {
        const HWND dialog = GetLastActivePopup(owner.GetHandle());
        return dialog == owner.GetHandle() ? nullptr : dialog;
    }

    CFrameWindow owner_, other_;
    const CBaseObject effect_; // like the effect that a host has created before it shows an editor
    const int objects_ = CBaseObject::GetObjectCount(); // without any menu or dialog
};

// If an editor is destroyed while its menu is open, its objects are deleted only after the function that
// opened the menu has returned, because that function may still use them.
TEST_F(ModalCall, MenuClosesWhenItsOwnerIsDestroyed) {
    CPopupMenu menu;
    menu.AddItem("a");
    bool freed = false, open = false;
    Then([&] {
        open = CModalCall::IsOpenOver(owner_.GetHandle()) && !CModalCall::IsOpenOver(other_.GetHandle());
        owner_.Destroy();
        CModalCall::RunAfterAll([&] { freed = true; });
    });
    EXPECT_EQ(menu.Show(*owner_.GetContent(), {100, 100}), -1);
    EXPECT_TRUE(open);
    EXPECT_FALSE(freed) << "its caller is still on the stack";
    EXPECT_GT(CBaseObject::GetObjectCount(), objects_) << "the module is in use";
    RunUntilIdle();
    EXPECT_EQ(CBaseObject::GetObjectCount(), objects_);
    EXPECT_TRUE(freed);
}

TEST_F(ModalCall, DialogsCanBeClosedWithoutAnAnswer) {
    const HWND handle = owner_.GetHandle();
    bool answered = false;
    const auto answer = [&](const auto&) { answered = true; };
    CFrameWindow dialog;
    const std::pair<const char*, std::function<void()>> dialogs[] = {
        {"message", [&] { ShowWarningMessage(handle, "text", "caption", [&] { answered = true; }); }},
        {"two messages",
         [&] {
             ShowWarningMessage(handle, "text", "caption", [&] { answered = true; });
             ShowWarningMessage(handle, "text", "caption", [&] { answered = true; });
         }},
        {"file", [&] { Dialogs::CFileOpenDialog().Show(owner_.GetContent(), answer); }},
        {"folder of the window in front", [&] { Dialogs::CFolderSelectDialog().Run(nullptr, answer); }},
        {"window",
         [&] {
             dialog.CreateIn(owner_);
             dialog.ShowModal([&] { answered = true; });
         }},
    };
    for (const auto& [name, show] : dialogs) {
        SCOPED_TRACE(name);
        SetForegroundWindow(handle);
        show();
        RunUntilIdle();
        EXPECT_TRUE(CModalDialogs::AreOpenOver(handle));
        EXPECT_FALSE(CModalDialogs::AreOpenOver(other_.GetHandle()));
        EXPECT_GT(CBaseObject::GetObjectCount(), objects_) << "the module is in use";
        CModalDialogs::CloseOver(handle);
        EXPECT_FALSE(CModalDialogs::AreOpenOver(handle));
        EXPECT_FALSE(GetDialog(owner_));
        RunUntilIdle();
        EXPECT_FALSE(answered);
        EXPECT_TRUE(owner_.IsEnabled());
        EXPECT_EQ(CBaseObject::GetObjectCount(), objects_);
    }
}

// Even if the skin that opened a dialog has been destroyed, the dialog is closed together with the editor.
TEST_F(ModalCall, CloseOverClosesDialogsThatAChildWindowRequested) {
    const auto createIn = [](HWND parent) {
        return CreateWindowExA(0, "Static", "", WS_CHILD, 0, 0, 9, 9, parent, nullptr, nullptr, nullptr);
    };
    const HWND editor = createIn(owner_.GetHandle()), neighbour = createIn(owner_.GetHandle());
    const HWND skin = createIn(editor);
    bool answered = false;
    CFrameWindow dialog;
    dialog.CreateNativeWindow(skin);
    dialog.ShowModal([&] { answered = true; });
    ShowWarningMessage(dialog.GetHandle(), "text", "caption", [&] { answered = true; });
    DestroyWindow(skin);
    CModalDialogs::CloseOver(neighbour);
    EXPECT_TRUE(dialog.IsCreated());
    EXPECT_FALSE(IsWindowEnabled(dialog.GetHandle())) << "its message is there";
    CModalDialogs::CloseOver(editor);
    EXPECT_FALSE(dialog.IsCreated());
    RunUntilIdle();
    EXPECT_FALSE(answered);
}

// The answer to one dialog takes effect immediately, even if a dialog of another window is still open.
TEST_F(ModalCall, DialogsOfTwoWindowsAreIndependent) {
    std::string answers;
    const auto ask = [&](CFrameWindow& owner, char yes) {
        CMessageRequest request;
        request.owner = owner.GetHandle();
        request.buttons = {"Yes", "No"};
        ShowMessage(request, [&answers, yes](int pressed) { answers += pressed == 0 ? yes : '-'; });
    };
    const auto press = [&](const CFrameWindow& owner, int key) {
        SetForegroundWindow(GetDialog(owner));
        TypeKey(key);
        RunUntilIdle();
    };
    ask(owner_, 'a');
    ask(other_, 'b');
    press(owner_, VK_RETURN);
    EXPECT_EQ(answers, "a");
    EXPECT_TRUE(owner_.IsEnabled());
    EXPECT_FALSE(other_.IsEnabled());
    EXPECT_EQ(GetActiveWindow(), owner_.GetHandle());
    ask(owner_, 'c');
    press(other_, VK_ESCAPE);
    EXPECT_EQ(answers, "a-");
    EXPECT_EQ(GetActiveWindow(), other_.GetHandle());
    press(owner_, VK_RETURN);
    EXPECT_EQ(answers, "a-c");
}

// Each message waits until the user has closed the previous one, so that they are read in the right order.
TEST_F(ModalCall, MessagesAppearOneAfterTheOther) {
    std::string read;
    for (const char* const text : {"1", "2", "3"})
        ShowInformationMessage(owner_.GetHandle(), text, "", [&read, text, this] {
            read += text;
            if (read == "1") ShowErrorMessage(owner_.GetHandle(), "4", "", [&read] { read += "4"; });
        });
    for (int i = 0; i < 4; ++i) {
        TypeKey(VK_RETURN);
        RunUntilIdle();
    }
    EXPECT_EQ(read, "1234");
    EXPECT_TRUE(owner_.IsEnabled());
}

// For example, a skin that has failed to load is destroyed before the user has read the error message.
TEST_F(ModalCall, MessagesOutliveTheChildWindowThatRequestedThem) {
    const HWND frame = owner_.GetHandle();
    const HWND child =
        CreateWindowExA(0, "Static", "", WS_CHILD, 0, 0, 9, 9, frame, nullptr, nullptr, nullptr);
    ShowErrorMessage(child, "1", "");
    ShowErrorMessage(child, "2", "");
    DestroyWindow(child);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(GetDialog(owner_));
        EXPECT_FALSE(owner_.IsEnabled());
        TypeKey(VK_RETURN);
        RunUntilIdle();
    }
    EXPECT_FALSE(GetDialog(owner_));
}

} // namespace
} // namespace Ardel::GUI
