#include "platform/dialogs/Question.h"

#include "platform/Clipboard.h"
#include "platform/Rect.h"
#include "platform/controls/Controls.h"
#include "platform/controls/Theme.h"
#include "platform/dialogs/DialogWindow.h"
#include "platform/dialogs/MessageText.h"
#include "platform/drawing/Icons.h"
#include "platform/window/Input.h"
#include "platform/window/System.h"

#include <algorithm>

namespace platform {
namespace {

constexpr int margin = 24, iconSize = 32, gap = 16;
constexpr int buttonHeight = 26, narrowestButton = 88, buttonGap = 6, stripPadding = 12;
constexpr int aroundCaption = 130; // the buttons of a frame; its letters may be bolder than ours
constexpr UINT_PTR timeoutTimer = 3;
constexpr int firstButton = 100;

class Question final : public DialogWindow {
public:
    Question(const std::string& text, const std::string& caption, UINT icon,
             const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then)
        : text_(text), onlyOk_(buttons.empty()), buttons_(onlyOk_ ? std::vector<std::string>{"OK"} : buttons),
          timeoutMs_(timeoutMs), then(std::move(then)) {
        const char* names[] = {nullptr, IDI_HAND, IDI_QUESTION, IDI_EXCLAMATION, IDI_ASTERISK};
        if (icon >> 4 <= 4 && names[icon >> 4]) picture_ = LoadIconA(nullptr, names[icon >> 4]);
        title_ = caption;
    }

    static HWND Show(std::unique_ptr<Question> question, HWND owner) {
        question->Measure(GetWorkArea(Middle(PartBelow(owner))));
        return DialogWindow::Show(std::move(question), owner);
    }

private:
    void Measure(const RECT& work) {
        HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
        const LONG widestText = GetSystemMetrics(SM_CXSCREEN) / 2 - 10 - (picture_ ? iconSize + gap : 0);
        const int around = 2 * margin + buttonHeight + 2 * stripPadding;
        const SIZE needed = MessageText::Measure(text_, widestText, Height(work) * 3 / 4 - around);
        int row = 0;
        for (const std::string& button : buttons_) {
            widths_.push_back(std::max(narrowestButton, theme::TextWidth(dc, button.c_str()) + 20));
            row += widths_.back() + buttonGap;
        }
        const LONG head = std::min(LONG{theme::TextWidth(dc, title_.c_str())}, widestText) + aroundCaption;
        DeleteDC(dc);
        const int left = margin + (picture_ ? iconSize + gap : 0),
                  height = std::max(iconSize, int(needed.cy));
        // A short text lies beside the middle of the icon.
        const int top = margin + (height - needed.cy) / 2;
        textArea_ = {left, top, left + needed.cx + 1, top + needed.cy};
        size_.cx = std::max({LONG{240}, head, textArea_.right + margin, LONG{row + 2 * stripPadding}});
        strip_ = margin + height + margin;
        size_.cy = strip_ + buttonHeight + 2 * stripPadding;
    }

    void Build() override {
        label_ = Add("MessageText", text_.c_str(), 0, -1);
        MoveWindow(label_, textArea_.left, textArea_.top, textArea_.right - textArea_.left,
                   textArea_.bottom - textArea_.top, FALSE);
        int x = size_.cx - stripPadding;
        for (int width : widths_)
            x -= width + buttonGap;
        x += buttonGap;
        for (size_t i = 0; i < buttons_.size(); ++i) {
            HWND button =
                Add("Button", buttons_[i].c_str(), WS_TABSTOP | (i == 0 ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
                    firstButton + static_cast<int>(i));
            MoveWindow(button, x, strip_ + stripPadding, widths_[i], buttonHeight, FALSE);
            x += widths_[i] + buttonGap;
        }
        if (timeoutMs_) SetTimer(window_, timeoutTimer, timeoutMs_, nullptr);
    }

    bool TakesKey(HWND target, int key) override {
        auto* const message = static_cast<MessageText*>(GetWindowObject(label_));
        if (message && message->ScrollByKey(key)) return true;
        if (key != 'C' || GetKeyState(VK_CONTROL) >= 0) return DialogWindow::TakesKey(target, key);
        const std::string line = "---------------------------\r\n";
        std::string all = line + title_ + "\r\n" + line + text_ + "\r\n" + line;
        for (const std::string& button : buttons_) {
            std::copy_if(button.begin(), button.end(), std::back_inserter(all),
                         [](char c) { return c != '&'; });
            all += "   ";
        }
        WriteClipboardText(all + "\r\n" + line);
        return true;
    }

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const auto dc = reinterpret_cast<HDC>(wParam);
        switch (message) {
        case WM_ERASEBKGND:
            theme::Fill(dc, {0, 0, size_.cx, strip_}, theme::paper);
            theme::Fill(dc, {0, strip_, size_.cx, size_.cy}, theme::face);
            if (picture_) DrawIcon(dc, margin, margin, picture_);
            return 1;
        case WM_CTLCOLORSTATIC:
            SetTextColor(dc, theme::text);
            SetBkColor(dc, theme::paper);
            return reinterpret_cast<LRESULT>(GetStockObject(WHITE_BRUSH));
        case WM_MOUSEWHEEL: // from beside the text
            return SendMessageA(label_, message, wParam, lParam);
        case WM_TIMER:
            if (wParam != timeoutTimer) break;
            End(-1);
            return 0;
        case WM_COMMAND: {
            const int id = LOWORD(wParam);
            if (id == IDCANCEL)
                End(onlyOk_ ? 0 : -1);
            else if (id >= firstButton && HIWORD(wParam) == BN_CLICKED)
                End(id - firstButton);
            return 0;
        }
        }
        return DialogWindow::OnMessage(message, wParam, lParam);
    }

    void OnEnd(int result) override { then(result); }

    const std::string text_;
    const bool onlyOk_;
    const std::vector<std::string> buttons_;
    const UINT timeoutMs_;
    const std::function<void(int)> then;
    HWND label_ = nullptr;
    std::vector<int> widths_;
    HICON picture_ = nullptr;
    RECT textArea_{};
    LONG strip_ = 0; // where the row of buttons begins
};

} // namespace

HWND Ask(HWND owner, const std::string& text, const std::string& caption, UINT icon,
         const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then) {
    MessageBeep(icon);
    return Question::Show(
        std::make_unique<Question>(text, caption, icon, buttons, timeoutMs, std::move(then)), owner);
}

} // namespace platform
