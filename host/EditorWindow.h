// The window in which the host shows a plug-in's editor, which is a property page.
#pragma once

#include "host/Library.h"
#include "platform/com/PropertyPage.h"
#include "platform/display/Headless.h"
#include "platform/streaming/BaseObject.h"
#include "platform/window/Messages.h"

#include <memory>
#include <string>

namespace Host {

class EditorWindow {
public:
    // If the plug-in cannot show an editor, returns null and sets error to one line that says why.
    static std::unique_ptr<EditorWindow> Open(const Library& library, IBaseFilter& effect,
                                              const std::string& title, std::string& error);
    ~EditorWindow();
    EditorWindow(const EditorWindow&) = delete;
    EditorWindow& operator=(const EditorWindow&) = delete;

    HWND GetHandle() const { return frame_; }
    IPropertyPage& GetPage() { return *page_; }
    bool IsOpen() const { return frame_ != nullptr; }
    void Run(); // handles messages until the window is closed

private:
    class Site;
    friend class MessageReader;
    EditorWindow() = default;
    bool Show(IUnknown& effect, const std::string& title, std::string& error);
    void ResizeToPage();
    void Close();
    static LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    ComPtr<IPropertyPage> page_;
    ComPtr<IPropertyPageSite> site_;
    HWND frame_ = nullptr;
    bool isPageActive_ = false;
};

// For programs without a user: prints the texts of dialogs to standard error, and then closes the dialogs.
class MessageReader {
public:
    MessageReader();
    ~MessageReader();
    MessageReader(const MessageReader&) = delete;
    MessageReader& operator=(const MessageReader&) = delete;

private:
    static constexpr UINT intervalMs = 100;
    static void PrintAndCloseDialog(HWND, UINT, UINT_PTR, DWORD);

    const HWND timerWindow_;
};

// First lets the editor update for a moment. The picture has no pixels if the editor is blank.
platform::headless::Picture TakeScreenshot(EditorWindow& editor);

} // namespace Host
