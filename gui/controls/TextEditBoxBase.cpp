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

// The gesture ends, but what was typed and not committed is dropped: who owns the source may be
// half gone.
CTextEditBoxBase::~CTextEditBoxBase() {
    typed_ = false;
    Destroy();
    source_.GetValueChangedEvent().RemoveListener(&sourceChanged_);
}

bool CTextEditBoxBase::Create(IWidget* parent) {
    InitCommonControls();
    if (!CreateNativeControl(clientEdge_ ? WS_EX_CLIENTEDGE : 0, "Edit", nullptr,
                             WS_CHILD | WS_TABSTOP | ES_AUTOHSCROLL, parent))
        return false;
    const HGDIOBJ font = font_ ? font_->GetFontHandle() : GetStockObject(DEFAULT_GUI_FONT);
    SendMessageA(GetHandle(), WM_SETFONT, reinterpret_cast<WPARAM>(font), 0);
    BeginAnew();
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
    updating_ = true;
    SendMessageA(GetHandle(), WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text));
    if (life.IsAlive()) updating_ = false;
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
    if (life.IsAlive() && HasFocus()) SelectAll(); // a value that moves is replaced, not completed
}

// ---- what is typed

void CTextEditBoxBase::BeginTyping() {
    SelectAll();
    isTyping_ = true;
    openedAt_ = platform::GetDisplayTime();
}

// Many double-click where one click is enough: the rest falls into the box, whose text is still to be
// replaced.
bool CTextEditBoxBase::BelongsToOpening() {
    const uint64_t now = platform::GetDisplayTime();
    if (openedAt_ && now - *openedAt_ <= GetDoubleClickTime())
        openedAt_ = now; // another may follow
    else
        openedAt_.reset();
    return openedAt_.has_value();
}

// A text that nobody has touched stays away from its source, which may be a number of which it
// shows a few digits only.
void CTextEditBoxBase::Commit() {
    if (std::exchange(typed_, false)) source_.SetValue(GetText().c_str());
}

void CTextEditBoxBase::EndTyping() {
    const Core::CLifeToken life = GetLifeToken();
    isTyping_ = false;
    Commit();
    if (life.IsAlive()) Invalidate();
}

void CTextEditBoxBase::BeginAnew() {
    isTyping_ = typed_ = false;
    Invalidate();
}

void CTextEditBoxBase::ProcessNativeEvent(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    switch (event.GetMessage()) {
    case WM_NCPAINT:
    case WM_PAINT:
        // What shows it from above follows, be it only the caret that has moved.
        InvalidateAbove({{}, GetSize()});
        break;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!BelongsToOpening()) break;
        event.SetResult(0);
        return;
    case WM_SETFOCUS:
        source_.BeginCapture();
        break;
    case WM_KILLFOCUS:
        EndTyping();
        if (life.IsAlive()) source_.EndCapture();
        break;
    case WM_CHAR:
        if (event.GetWParam() != VK_RETURN && event.GetWParam() != VK_TAB) break;
        event.SetResult(0);
        if (event.GetWParam() == VK_TAB) return;
        EndTyping();
        if (life.IsAlive()) source_.EndCapture();
        if (life.IsAlive()) source_.BeginCapture();
        if (life.IsAlive()) returned_.Notify();
        return;
    case ReflectedMessage + WM_COMMAND:
        if (HIWORD(event.GetWParam()) != EN_UPDATE || updating_) break;
        isTyping_ = typed_ = true;
        if (liveUpdate_) Commit();
        break;
    case ReflectedMessage + WM_CTLCOLOREDIT:
    case ReflectedMessage + WM_CTLCOLORSTATIC:
        OnColors(event);
        return;
    }
    if (life.IsAlive()) CWidget::ProcessNativeEvent(event);
}

void CTextEditBoxBase::OnColors(INativeEvent& event) {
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
