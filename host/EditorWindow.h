// The window in which a host shows the property page of a plug-in, as its property frame does.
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
    // Null, with the reason as one line of text, when the plug-in shows no page.
    static std::unique_ptr<EditorWindow> Open(const Library& library, IBaseFilter& effect,
                                              const std::string& title, std::string& error);
    ~EditorWindow(); // takes the page out in the reverse order
    EditorWindow(const EditorWindow&) = delete;
    EditorWindow& operator=(const EditorWindow&) = delete;

    HWND GetHandle() const { return frame_; }
    IPropertyPage& GetPage() { return *page_; }
    bool IsOpen() const { return frame_ != nullptr; }
    void Run(); // until the person closes the window

private:
    class Site;
    friend class MessageReader;
    EditorWindow() = default;
    bool Show(IUnknown& effect, const std::string& title, std::string& error);
    void FollowPageSize();
    void Close();
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    ComPtr<IPropertyPage> page_;
    ComPtr<IPropertyPageSite> site_;
    HWND frame_ = nullptr;
    bool active_ = false;
};

// Where nobody sits at a screen: prints what dialogs say and closes them.
class MessageReader {
public:
    MessageReader();
    ~MessageReader();
    MessageReader(const MessageReader&) = delete;
    MessageReader& operator=(const MessageReader&) = delete;

private:
    static constexpr UINT intervalMs = 100;
    static void Look(HWND, UINT, UINT_PTR, DWORD);

    const HWND window_; // has the timer
};

// A page has some time to settle. Empty where it shows nothing.
platform::headless::Picture TakeScreenshot(EditorWindow& editor);

} // namespace Host
