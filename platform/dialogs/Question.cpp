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

class Question final : public ModalDialog {
public:
    Question(const std::string& text, const std::string& caption, UINT icon,
             const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then)
        : text(text), onlyOk(buttons.empty()), buttons(onlyOk ? std::vector<std::string>{"OK"} : buttons),
          timeoutMs(timeoutMs), then(std::move(then)) {
        const char* names[] = {nullptr, IDI_HAND, IDI_QUESTION, IDI_EXCLAMATION, IDI_ASTERISK};
        if (icon >> 4 <= 4 && names[icon >> 4]) picture = LoadIconA(nullptr, names[icon >> 4]);
        title = caption;
    }

    static HWND Show(std::unique_ptr<Question> question, HWND owner) {
        question->Measure(GetWorkArea(Middle(PartBelow(owner))));
        return ModalDialog::Show(std::move(question), owner);
    }

private:
    void Measure(const RECT& work) {
        HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
        const LONG widestText = GetSystemMetrics(SM_CXSCREEN) / 2 - 10 - (picture ? iconSize + gap : 0);
        const int around = 2 * margin + buttonHeight + 2 * stripPadding;
        const SIZE needed = MessageText::Measure(text, widestText, Height(work) * 3 / 4 - around);
        int row = 0;
        for (const std::string& button : buttons) {
            widths.push_back(std::max(narrowestButton, theme::TextWidth(dc, button.c_str()) + 20));
            row += widths.back() + buttonGap;
        }
        const LONG head = std::min(LONG{theme::TextWidth(dc, title.c_str())}, widestText) + aroundCaption;
        DeleteDC(dc);
        const int left = margin + (picture ? iconSize + gap : 0), height = std::max(iconSize, int(needed.cy));
        // A short text lies beside the middle of the icon.
        const int top = margin + (height - needed.cy) / 2;
        textArea = {left, top, left + needed.cx + 1, top + needed.cy};
        size.cx = std::max({LONG{240}, head, textArea.right + margin, LONG{row + 2 * stripPadding}});
        strip = margin + height + margin;
        size.cy = strip + buttonHeight + 2 * stripPadding;
    }

    void Build() override {
        label = Add("MessageText", text.c_str(), 0, -1);
        MoveWindow(label, textArea.left, textArea.top, textArea.right - textArea.left,
                   textArea.bottom - textArea.top, FALSE);
        int x = size.cx - stripPadding;
        for (int width : widths)
            x -= width + buttonGap;
        x += buttonGap;
        for (size_t i = 0; i < buttons.size(); ++i) {
            HWND button =
                Add("Button", buttons[i].c_str(), WS_TABSTOP | (i == 0 ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
                    firstButton + static_cast<int>(i));
            MoveWindow(button, x, strip + stripPadding, widths[i], buttonHeight, FALSE);
            x += widths[i] + buttonGap;
        }
        if (timeoutMs) SetTimer(window, timeoutTimer, timeoutMs, nullptr);
    }

    bool TakesKey(int key) override {
        auto* const message = static_cast<MessageText*>(GetWindowObject(label));
        if (message && message->ScrollByKey(key)) return true;
        if (key != 'C' || GetKeyState(VK_CONTROL) >= 0) return false;
        const std::string line = "---------------------------\r\n";
        std::string all = line + title + "\r\n" + line + text + "\r\n" + line;
        for (const std::string& button : buttons) {
            std::copy_if(button.begin(), button.end(), std::back_inserter(all),
                         [](char c) { return c != '&'; });
            all += "   ";
        }
        WriteClipboardText(all + "\r\n" + line);
        return true;
    }

    std::optional<LRESULT> OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const auto dc = reinterpret_cast<HDC>(wParam);
        switch (message) {
        case WM_ERASEBKGND:
            theme::Fill(dc, {0, 0, size.cx, strip}, theme::paper);
            theme::Fill(dc, {0, strip, size.cx, size.cy}, theme::face);
            if (picture) DrawIcon(dc, margin, margin, picture);
            return 1;
        case WM_CTLCOLORSTATIC:
            SetTextColor(dc, theme::text);
            SetBkColor(dc, theme::paper);
            return reinterpret_cast<LRESULT>(GetStockObject(WHITE_BRUSH));
        case WM_MOUSEWHEEL: // from beside the text
            return SendMessageA(label, message, wParam, lParam);
        case WM_TIMER:
            if (wParam != timeoutTimer) break;
            End(-1);
            return 0;
        case WM_COMMAND: {
            const int id = LOWORD(wParam);
            if (id == IDCANCEL)
                End(onlyOk ? 0 : -1);
            else if (id >= firstButton && HIWORD(wParam) == BN_CLICKED)
                End(id - firstButton);
            return 0;
        }
        }
        return std::nullopt;
    }

    void OnEnd(int result) override { then(result); }

    const std::string text;
    const bool onlyOk;
    const std::vector<std::string> buttons;
    const UINT timeoutMs;
    const std::function<void(int)> then;
    HWND label = nullptr;
    std::vector<int> widths;
    HICON picture = nullptr;
    RECT textArea{};
    LONG strip = 0; // where the row of buttons begins
};

} // namespace

HWND Ask(HWND owner, const std::string& text, const std::string& caption, UINT icon,
         const std::vector<std::string>& buttons, UINT timeoutMs, std::function<void(int)> then) {
    MessageBeep(icon);
    return Question::Show(
        std::make_unique<Question>(text, caption, icon, buttons, timeoutMs, std::move(then)), owner);
}

} // namespace platform
