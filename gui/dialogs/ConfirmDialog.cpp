#include "gui/dialogs/ConfirmDialog.h"

#include "gui/layout/WidgetLayoutCell.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::GUI {

CConfirmDialog::CConfirmDialog() : CWidgetEventsTarget(CWindow::GetEventsTarget()) {
    ok_.SetText("Ok");
    ok_.GetClickEvent().AddListener(onOk_);
    cancel_.SetText("Cancel");
    cancel_.GetClickEvent().AddListener(onCancel_);
    GetDefaultButtonManager().Register(&ok_);
    GetDefaultButtonManager().Register(&cancel_);
    SetCloseOnEscape(true);
}

CConfirmDialog::~CConfirmDialog() {
    Destroy();
    GetDefaultButtonManager().SetDefault(nullptr);
    GetDefaultButtonManager().Clear();
}

void CConfirmDialog::RunDialog(std::function<void(bool)> then) {
    confirmed_ = false;
    ShowModal([this, life = GetLifeToken(), then = std::move(then)] { then(life.IsAlive() && confirmed_); });
}

void CConfirmDialog::CloseDialog(bool confirmed) {
    confirmed_ = confirmed;
    ReadControls();
    Destroy();
}

bool CConfirmDialog::CreateButtons() {
    if (!ok_.Create(GetContent()) || !cancel_.Create(GetContent())) return false;
    GetDefaultButtonManager().SetDefault(&ok_);
    return true;
}

void CConfirmDialog::LayOutWithButtons(Layout::ILayoutCell& content, int horizontalMargin, int verticalMargin,
                                       int spacing) {
    using namespace Layout;
    constexpr int buttonSpacing = 10, noMargin = 0, noSpacing = 0;
    constexpr bool notOwned = false; // the cells are only needed during this call
    CWidgetLayoutCell dialog(GetContent(), horizontalMargin, verticalMargin, spacing, LayoutVertical);
    CGroupLayoutCell buttons({}, noMargin, noMargin, buttonSpacing, LayoutHorizontal);
    CWidgetLayoutCell ok(&ok_, noMargin, noMargin, noSpacing, LayoutVertical);
    CWidgetLayoutCell cancel(&cancel_, noMargin, noMargin, noSpacing, LayoutVertical);
    CLayoutOptions rightAligned;
    rightAligned.SetHorizontalAlignment(Core::Align::HRight);
    dialog.AddChild(&content, {}, notOwned);
    dialog.AddChild(&buttons, rightAligned, notOwned);
    buttons.AddChild(&ok, {}, notOwned);
    buttons.AddChild(&cancel, {}, notOwned);
    dialog.SetAutoSize(true);
    dialog.LayoutAt({});
    PreventResizing(GetHandle());
}

} // namespace Ardel::GUI
