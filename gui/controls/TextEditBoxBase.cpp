#include "gui/controls/TextEditBoxBase.h"

#include "gui/window/WindowLayer.h"
#include "platform/controls/Controls.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/Input.h"
#include "platform/window/SystemClass.h"

namespace Ardel::GUI::Widgets {

CTextEditBoxBase::CTextEditBoxBase(CTextSource& source)
    : source_(source), textColor_(GetSystemColor(SystemTextColor)),
      backgroundColor_(GetSystemColor(SystemBackgroundColor)),
      textBackgroundColor_(GetSystemColor(SystemBackgroundColor)) {
    SetCursor(CreateSystemCursor(IBeamCursor).get());
    SetSize({75, 23});
    source_.GetValueChangedEvent().AddListener(sourceChanged_);
}

// Typed text that was not yet written to the source is discarded, because the source's owner may already be
// partly destroyed. The gesture is still ended.
CTextEditBoxBase::~CTextEditBoxBase() {
    hasUncommittedText_ = false;
    Destroy();
    source_.GetValueChangedEvent().RemoveListener(&sourceChanged_);
}

bool CTextEditBoxBase::Create(IWidget* parent) {
    InitCommonControls();
    if (!CreateNativeControl(hasClientEdge_ ? WS_EX_CLIENTEDGE : NoExtendedStyle, "Edit", NoText,
                             WS_CHILD | WS_TABSTOP | ES_AUTOHSCROLL, parent))
        return false;
    const HGDIOBJ font = font_ ? font_->GetFontHandle() : GetStockObject(DEFAULT_GUI_FONT);
    SendMessageA(GetHandle(), WM_SETFONT, reinterpret_cast<WPARAM>(font), 0);
    DiscardTypedText(); // shows the source's text
    return true;
}

// ---- what it shows

void CTextEditBoxBase::SetTextColor(const Graphics::CColor& color) {
    if (color == textColor_) return;
    textColor_ = color;
    Invalidate();
}

void CTextEditBoxBase::SetBackgroundColor(const Graphics::CColor& color) {
    if (color == backgroundColor_) return;
    backgroundColor_ = color;
    background_.reset();
    Invalidate();
}

void CTextEditBoxBase::SetTextBackgroundColor(const Graphics::CColor& color) {
    if (color == textBackgroundColor_) return;
    textBackgroundColor_ = color;
    Invalidate();
}

void CTextEditBoxBase::SetFont(const Graphics::IFont& font) {
    std::unique_ptr<Graphics::IFont> copy = font.Clone();
    SendMessageA(GetHandle(), WM_SETFONT, reinterpret_cast<WPARAM>(copy->GetFontHandle()), 0);
    font_ = std::move(copy);
}

void CTextEditBoxBase::SetPasswordChar(char character) {
    SendMessageA(GetHandle(), EM_SETPASSWORDCHAR, static_cast<unsigned char>(character), 0);
}
void CTextEditBoxBase::SetEditable(bool editable) { SendMessageA(GetHandle(), EM_SETREADONLY, !editable, 0); }
void CTextEditBoxBase::SetLowerCase(bool on) { SetStyleBits(GetHandle(), ES_LOWERCASE, on); }
void CTextEditBoxBase::SetUpperCase(bool on) { SetStyleBits(GetHandle(), ES_UPPERCASE, on); }

void CTextEditBoxBase::SetText(const char* text) {
    const Core::CLifeToken life = GetLifeToken();
    isSettingText_ = true;
    SendMessageA(GetHandle(), WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text));
    if (life.IsAlive()) isSettingText_ = false;
}
std::string CTextEditBoxBase::GetText() const { return GetWindowTextString(GetHandle()); }

void CTextEditBoxBase::SelectAll() {
    SendMessageA(GetHandle(), EM_SETSEL, 0, static_cast<LPARAM>(GetText().size()));
}

void CTextEditBoxBase::Invalidate() {
    CWidget::Invalidate();
    if (!IsCreated() || isTyping_) return;
    const std::string text = source_.GetValue() ? source_.GetValue() : "";
    if (GetText() == text) return;
    const Core::CLifeToken life = GetLifeToken();
    SetText(text.c_str());
    if (life.IsAlive() && HasFocus()) SelectAll(); // so that typing replaces the new text
}

// ---- what is typed

void CTextEditBoxBase::BeginTyping() {
    SelectAll();
    isTyping_ = true;
    lastOpeningClick_ = platform::GetDisplayTime();
}

// Many users double-click to open the box, though one click is enough. The second click then hits the new
// box. It must be ignored: it would deselect the text, which typing should replace.
bool CTextEditBoxBase::IsPartOfOpeningClick() {
    const uint64_t now = platform::GetDisplayTime();
    if (lastOpeningClick_ && now - *lastOpeningClick_ <= GetDoubleClickTime())
        lastOpeningClick_ = now; // yet another click may follow
    else
        lastOpeningClick_.reset();
    return lastOpeningClick_.has_value();
}

// Writes the text to the source only if the user has changed it: the source may be a number that the text
// shows with fewer digits.
void CTextEditBoxBase::Commit() {
    if (std::exchange(hasUncommittedText_, false)) source_.SetValue(GetText().c_str());
}

void CTextEditBoxBase::EndTyping() {
    const Core::CLifeToken life = GetLifeToken();
    isTyping_ = false;
    Commit();
    if (life.IsAlive()) Invalidate();
}

void CTextEditBoxBase::DiscardTypedText() {
    isTyping_ = hasUncommittedText_ = false;
    Invalidate();
}

// Completes the current edit. The box keeps the focus, so another edit begins.
void CTextEditBoxBase::OnReturnKey() {
    const Core::CLifeToken life = GetLifeToken(); // each step calls listeners, which may destroy the box
    EndTyping();
    if (life.IsAlive()) source_.EndCapture();
    if (life.IsAlive()) source_.BeginCapture();
    if (life.IsAlive()) returnPressed_.Notify();
}

void CTextEditBoxBase::ProcessNativeEvent(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    // After `break`, CWidget also processes the message, unless the box has been destroyed. After `return`,
    // it doesn't.
    switch (event.GetMessage()) {
    case WM_NCPAINT:
    case WM_PAINT:
        // Transparent widgets in front of the box must be redrawn as well, even if only the caret has moved.
        InvalidateTransparentAbove({{}, GetSize()});
        break;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!IsPartOfOpeningClick()) break;
        event.SetResult(0);
        return;
    case WM_SETFOCUS:
        source_.BeginCapture(); // all changes until EndCapture count as one edit
        break;
    case WM_KILLFOCUS:
        EndTyping();
        if (life.IsAlive()) source_.EndCapture();
        break;
    case WM_CHAR: {
        const bool isReturn = event.GetWParam() == VK_RETURN, isTab = event.GetWParam() == VK_TAB;
        if (!isReturn && !isTab) break;
        event.SetResult(0);
        if (isReturn) OnReturnKey();
        return;
    }
    case ReflectedMessage + WM_COMMAND:
        if (HIWORD(event.GetWParam()) != EN_UPDATE || isSettingText_) break;
        isTyping_ = hasUncommittedText_ = true;
        if (liveUpdate_) Commit();
        break;
    case ReflectedMessage + WM_CTLCOLOREDIT:
    case ReflectedMessage + WM_CTLCOLORSTATIC:
        SetControlColors(event);
        return;
    }
    if (life.IsAlive()) CWidget::ProcessNativeEvent(event);
}

void CTextEditBoxBase::SetControlColors(INativeEvent& event) {
    if (const HDC dc = reinterpret_cast<HDC>(event.GetWParam())) {
        ::SetTextColor(dc, textColor_.GetColorRef());
        SetBkColor(dc, textBackgroundColor_.GetColorRef());
    }
    if (!background_)
        background_ =
            std::make_unique<Graphics::CSharedGDIHandle>(CreateSolidBrush(backgroundColor_.GetColorRef()));
    event.SetResult(reinterpret_cast<LRESULT>(background_->handle));
}

} // namespace Ardel::GUI::Widgets
