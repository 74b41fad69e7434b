#include "gui/ModalCall.h"

#include "gui/Menu.h"
#include "gui/dialogs/FileDialog.h"
#include "gui/dialogs/MessageBox.h"
#include "gui/window/Window.h"
#include "platform/display/Headless.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

using namespace platform::headless;

// An editor that goes meanwhile cancels whatever is open over its window, and frees what such a call
// may still use once that has returned.
TEST(ModalCall, IsCancelledWithItsOwner) {
    Start();
    CFrameWindow owner, other;
    owner.CreateNativeWindow(nullptr);
    other.CreateNativeWindow(nullptr);
    IWidget* const content = owner.GetContent();
    const HWND handle = owner.GetHandle();
    CPopupMenu menu;
    menu.AddItem("a");
    CMessageRequest request;
    request.owner = handle;
    request.buttons = {"Yes", "No"};

    const std::pair<const char*, std::function<bool()>> calls[] = {
        {"menu",
         [&] {
             return menu.Show(*content, {100, 100}) == -1;
         }},
        {"message", [&] { return ShowWarningMessage(handle, "text", "caption") != 0; }},
        {"question", [&] { return ShowMessage(request) == -1; }},
        {"file", [&] { return !Dialogs::CFileOpenDialog().Show(content); }},
        {"folder", [&] { return !Dialogs::CFolderSelectDialog().Run(content); }},
    };
    for (const auto& [name, call] : calls) {
        SCOPED_TRACE(name);
        bool freed = false, open = false;
        Then([&] {
            open = CModalCall::IsOpenOver(handle) && !CModalCall::IsOpenOver(other.GetHandle());
            CModalCall::CancelOver(handle);
            CModalCall::RunAfterAll([&] { freed = true; });
        });
        EXPECT_TRUE(call());
        EXPECT_TRUE(open);
        EXPECT_FALSE(freed) << "its caller is still on the stack";
        AdvanceClock(20);
        RunUntilIdle();
        EXPECT_TRUE(freed);
        EXPECT_FALSE(CModalCall::IsOpenOver(handle));
    }
}

} // namespace
} // namespace Ardel::GUI
