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

constexpr LONG narrowestBox = 240;
constexpr int margin = 24, iconSize = 32, gap = 16;
constexpr int buttonHeight = 26, narrowestButton = 88, buttonGap = 6, buttonPadding = 12;
constexpr int titleBarSpace = 130; // for the title bar's buttons; its font may also be wider than ours
constexpr UINT_PTR timeoutTimer = 3;
constexpr int firstButton = 100;
constexpr int noButton = -1;

class Question final : public DialogWindow {
public:
    Question(const std::string& text, const std::string& caption, UINT icon,
             const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then)
        : text_(text), onlyOk_(buttons.empty()), buttons_(onlyOk_ ? std::vector<std::string>{"OK"} : buttons),
          timeoutMs_(timeoutMs), then_(std::move(then)) {
        // MB_ICONERROR is 0x10, MB_ICONQUESTION 0x20 and so on.
        const char* names[] = {nullptr, IDI_HAND, IDI_QUESTION, IDI_EXCLAMATION, IDI_ASTERISK};
        if (icon >> 4 <= 4 && names[icon >> 4]) icon_ = LoadIconA(nullptr, names[icon >> 4]);
        title_ = caption;
    }

    static HWND Open(std::unique_ptr<Question> question, HWND owner) {
        question->CalculateLayout(GetWorkArea(Middle(GetAreaToCenterOver(owner))));
        return DialogWindow::Open(std::move(question), owner);
    }

private:
    // The upper part of the box contains the icon and the text, with at least `margin` on each side. The
    // lower part contains the buttons, with at least `buttonPadding` on each side.
    void CalculateLayout(const RECT& work) {
        const theme::MeasuringContext dc(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)));
        const int iconSpace = icon_ ? iconSize + gap : 0;
        // The icon and the text may take up a little less than half of the screen's width.
        constexpr int reserve = 10;
        const LONG widestText = GetSystemMetrics(SM_CXSCREEN) / 2 - reserve - iconSpace;
        const int highestBox = Height(work) * 3 / 4;
        const int heightWithoutText = 2 * margin + buttonHeight + 2 * buttonPadding;
        const SIZE textSize = MessageText::Measure(text_, widestText, highestBox - heightWithoutText);
        const int left = margin + iconSpace, contentHeight = std::max(iconSize, int(textSize.cy));
        // Centres a text that is lower than the icon.
        const int top = margin + (contentHeight - textSize.cy) / 2;
        textArea_ = {left, top, left + textSize.cx + theme::overhang, top + textSize.cy};
        upperHeight_ = margin + contentHeight + margin;
        size_.cy = upperHeight_ + buttonHeight + 2 * buttonPadding;

        const LONG titleWidth =
            std::min(LONG{theme::TextWidth(dc, title_.c_str())}, widestText) + titleBarSpace;
        const LONG buttonsWidth = MeasureButtons(dc) + 2 * buttonPadding;
        size_.cx = std::max({narrowestBox, titleWidth, textArea_.right + margin, buttonsWidth});
    }

    // Fills buttonWidths_. Returns the width of all buttons, with a gap after each, even after the last one.
    int MeasureButtons(HDC dc) {
        int sum = 0;
        for (const std::string& button : buttons_) {
            constexpr int aroundText = 20;
            const int width = std::max(narrowestButton, theme::TextWidth(dc, button.c_str()) + aroundText);
            buttonWidths_.push_back(width);
            sum += width + buttonGap;
        }
        return sum;
    }

    void CreateControls() override {
        label_ = AddControl("MessageText", text_.c_str(), 0, noId);
        MoveWindow(label_, textArea_.left, textArea_.top, textArea_.right - textArea_.left,
                   textArea_.bottom - textArea_.top, FALSE);
        int x = size_.cx - buttonPadding; // the last button ends here
        for (int width : buttonWidths_)
            x -= width + buttonGap;
        x += buttonGap; // there is no gap after the last button
        for (size_t i = 0; i < buttons_.size(); ++i) {
            HWND button = AddControl("Button", buttons_[i].c_str(),
                                     WS_TABSTOP | (i == 0 ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
                                     firstButton + static_cast<int>(i));
            MoveWindow(button, x, upperHeight_ + buttonPadding, buttonWidths_[i], buttonHeight, FALSE);
            x += buttonWidths_[i] + buttonGap;
        }
        if (timeoutMs_) SetTimer(window_, timeoutTimer, timeoutMs_, nullptr);
    }

    bool PreprocessKey(HWND target, int key) override {
        auto* const message = static_cast<MessageText*>(GetWindowObject(label_));
        if (message && message->ScrollByKey(key)) return true;
        const bool isCopy = key == 'C' && GetKeyState(VK_CONTROL) < 0;
        if (!isCopy) return DialogWindow::PreprocessKey(target, key);
        const std::string line = "---------------------------\r\n";
        std::string all = line + title_ + "\r\n" + line + text_ + "\r\n" + line;
        for (const std::string& button : buttons_) { // without the "&" that marks a mnemonic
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
            theme::Fill(dc, {0, 0, size_.cx, upperHeight_}, theme::paper);
            theme::Fill(dc, {0, upperHeight_, size_.cx, size_.cy}, theme::face);
            if (icon_) DrawIcon(dc, margin, margin, icon_);
            return 1;
        case WM_CTLCOLORSTATIC:
            SetTextColor(dc, theme::text);
            SetBkColor(dc, theme::paper);
            return reinterpret_cast<LRESULT>(GetStockObject(WHITE_BRUSH));
        case WM_MOUSEWHEEL: // scrolls the text even if the pointer is elsewhere in the box
            return SendMessageA(label_, message, wParam, lParam);
        case WM_TIMER:
            if (wParam != timeoutTimer) break;
            Close(noButton);
            return 0;
        case WM_COMMAND: {
            const int id = LOWORD(wParam);
            constexpr int okButton = 0;
            if (id == IDCANCEL)
                Close(onlyOk_ ? okButton : noButton);
            else if (id >= firstButton && HIWORD(wParam) == BN_CLICKED)
                Close(id - firstButton);
            return 0;
        }
        }
        return DialogWindow::OnMessage(message, wParam, lParam);
    }

    void OnClosed(int result) override { then_(result); }

    const std::string text_;
    const bool onlyOk_;
    const std::vector<std::string> buttons_;
    const UINT timeoutMs_;
    const std::function<void(int)> then_;
    HWND label_ = nullptr;
    std::vector<int> buttonWidths_;
    HICON icon_ = nullptr;
    RECT textArea_{};
    LONG upperHeight_ = 0; // the height of the upper part; the buttons are below it
};

} // namespace

HWND Ask(HWND owner, const std::string& text, const std::string& caption, UINT icon,
         const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then) {
    MessageBeep(icon);
    return Question::Open(
        std::make_unique<Question>(text, caption, icon, buttons, timeoutMs, std::move(then)), owner);
}

} // namespace platform
