#include "plugingui/DialogContent.h"

#include "datamodel/CaptureValueWrapper.h"
#include "graphics/SharedFont.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::Audio::Plugin {

using namespace DataModel::GUIWidgets;
using GUI::LightWidgets::CGraphicsLightWidget;
using GUI::LightWidgets::CTextLightWidget;
using Layout::CGroupLayoutCell;
using Layout::CLayoutOptions;

namespace {

constexpr int FontHeight = 14;
constexpr int noMargin = 0, noSpacing = 0;

CLayoutOptions WithAlignment(int horizontal) {
    CLayoutOptions options;
    options.SetHorizontalAlignment(horizontal);
    return options;
}

Graphics::CFont MakeFont(ELabelFont kind) {
    constexpr int bold = 700;
    Graphics::CFont font(Graphics::GetDefaultFont());
    font.SetHeight(FontHeight);
    if (kind != LabelNormal) font.SetWeight(bold);
    font.SetItalic(kind == LabelBoldItalic);
    return font;
}

} // namespace

CDialogContent::CDialogContent(int horizontalMargin, int verticalMargin, int spacing)
    : widget_(new CGraphicsLightWidget(
                  new Graphics::CColorDrawer(GUI::GetSystemColor(GUI::SystemBackgroundColor), false), true),
              true),
      root_(std::make_unique<CGroupLayoutCell>(0, 0, horizontalMargin, verticalMargin, spacing,
                                               Layout::LayoutVertical)) {
    root_->SetAutoSize(true);
}

void CDialogContent::UpdateLayout() {
    root_->UpdateSize();
    root_->Layout({}, {});
    widget_.SetSize(root_->GetSize());
}

CDialogContent::CCell& CDialogContent::AddGroup(CCell& cell, int spacing, int layoutType,
                                                int horizontalAlignment) {
    auto* const group = new CGroupLayoutCell(0, 0, 0, 0, spacing, layoutType);
    group->SetAutoSize(true);
    cell.AddChild(group, WithAlignment(horizontalAlignment), true);
    return *group;
}

void CDialogContent::AddSpace(CCell& cell, int width) {
    cell.AddChild(new CGroupLayoutCell(width, 0, 0, 0, 0, Layout::LayoutVertical), {}, true);
}

void CDialogContent::AddLightWidget(CCell& cell, GUI::ILightWidget* widget, int horizontalAlignment) {
    widget_.GetRootLightWidget()->AddChild(widget, true);
    cell.AddChild(
        new GUI::CLightWidgetLayoutCell(widget, noMargin, noMargin, noSpacing, Layout::LayoutVertical),
        WithAlignment(horizontalAlignment), true);
}

void CDialogContent::AddLabel(CCell& cell, const char* text, ELabelFont font, int horizontalAlignment) {
    auto* const label = new CTextLightWidget(true);
    label->GetDrawer().SetFont(MakeFont(font));
    label->GetText().SetValue(text);
    AddLightWidget(cell, label, horizontalAlignment);
}

template <class Widget>
Widget& CDialogContent::AddNativeWidget(CCell& cell, std::unique_ptr<Widget> widget,
                                        const Core::C2DSize& size) {
    Widget& added = *widget;
    if (size.width > 0) added.SetSize(size); // otherwise it has its default size
    added.Create(&widget_);
    constexpr bool ownedByParent = true;
    cell.AddChild(new GUI::CWidgetLayoutCell(&added, noMargin, noMargin, noSpacing, Layout::LayoutVertical),
                  {}, ownedByParent);
    ConnectToSwitch(added);
    nativeWidgets_.push_back(std::move(widget));
    return added;
}

GUI::Widgets::CButton& CDialogContent::AddButton(CCell& cell, const char* text) {
    auto& button = AddNativeWidget(cell, std::make_unique<GUI::Widgets::CButton>(), {});
    button.SetText(text);
    return button;
}

void CDialogContent::AddCheckBox(CCell& cell, ICaptureParam& param) {
    gestures_.push_back(
        &AddNativeWidget(cell, std::make_unique<CGUISysParamCheckBox>(param), {}).GetControl().GetGesture());
}

void CDialogContent::AddToggleButton(CCell& cell, ICaptureParam& param, const char* text) {
    auto button = std::make_unique<CGUISysParamCheckBox>(param);
    button->SetPushLike(true);
    button->SetText(text);
    AddNativeWidget(cell, std::move(button), {60, 25});
}

void CDialogContent::AddEditBox(CCell& cell, ICaptureParam& param, int width) {
    auto box = std::make_unique<CGUISysParamTextEditBox>(param);
    auto& formatter = box->GetControl().GetFormatter();
    formatter.SetNumberFormat("%.0f");
    formatter.SetTextTemplate("{value}");
    gestures_.push_back(&AddNativeWidget(cell, std::move(box), {width, 20}).GetControl().GetGesture());
}

GUI::Widgets::CTextEditBoxBase& CDialogContent::AddTextBox(CCell& cell, DataModel::ICaptureString& text,
                                                           int width) {
    return AddNativeWidget(cell, std::make_unique<GUI::Widgets::CTextEditBoxBase>(text), {width, 20});
}

void CDialogContent::AddList(CCell& cell, ICaptureParam& param, std::vector<const char*> items) {
    auto& list = AddNativeWidget(cell, std::make_unique<CGUISysParamDropDownList>(param), {72, 22});
    list.SetFont(MakeFont(LabelNormal));
    for (const char* const item : items)
        list.AddItem(item);
    list.Invalidate();
    gestures_.push_back(&list.GetControl().GetGesture());
}

void CDialogContent::AddValueField(CCell& cell, ICaptureParam& param) {
    constexpr int width = 70;
    constexpr int dragPixels = 100;
    constexpr bool isTransparent = false;
    auto* const field = new CGUIParamTextControl(param, isTransparent);
    const char* const unit = param.GetInfo().GetUnit();
    auto& formatter = field->GetViewer().GetFormatter();
    formatter.SetTextTemplate(unit && *unit ? "{text_value} {unit}" : "{text_value}");
    formatter.SetValueSuffix(true); // writes 4700 as 4.7k
    auto& drawer = *field->GetGraphics();
    drawer.SetFont(MakeFont(LabelNormal));
    drawer.SetTextFormat({.horizontal = Core::Align::HRight});
    constexpr bool autoWidth = false, autoHeight = true;
    drawer.SetAutoSize(autoWidth, autoHeight);
    constexpr Graphics::CColor nativeDisabledColor = {0x8C, 0x92, 0x98};
    drawer.SetStateTextColor(PushableWidget::kDisabled, nativeDisabledColor);
    field->SetSize({width, field->GetSize().height});
    field->SetDragRange(dragPixels);
    field->SetCursor(GUI::CreateSystemCursor(GUI::SizeVerticalCursor).get()); // stores a clone
    AddLightWidget(cell, field, Core::Align::HCenter);
    ConnectToSwitch(*field);
    gestures_.push_back(&field->GetControl().GetGesture());
}

void CDialogContent::AddUseGlobalSwitch(Core::TIValue<bool>& useGlobal, const char* label) {
    // From 0 to 1, and 0 by default.
    const DataModel::Objects::CParamInfo info(DataModel::Objects::ParamBoolean, 0, 1, 0, "", "", "");
    constexpr auto noGestures = nullptr;
    useGlobalParam_ = DataModel::CreateCaptureValueWrapper(
        &useGlobal, info, &Core::TIValue<bool>::GetValue, &Core::TIValue<bool>::SetValue, noGestures,
        noGestures, {.valueChanged = &useGlobal.GetValueChangedEvent()});
    useGlobalListener_.emplace(&useGlobal.GetValueChangedEvent(), &onUseGlobal_);
    constexpr int spacing = 5;
    CCell& row = AddGroup(GetRoot(), spacing, Layout::LayoutHorizontal);
    AddCheckBox(row, *useGlobalParam_);
    AddLabel(row, label);
    // Set only now. Otherwise, AddCheckBox would let the check box disable itself.
    useGlobal_ = &useGlobal;
}

void CDialogContent::ConnectToSwitch(Core::IEnable& control) {
    if (!useGlobal_) return;
    controlsOfSwitch_.push_back(&control);
    control.SetEnabled(!useGlobal_->GetValue());
}

void CDialogContent::UpdateEnabledControls() {
    for (Core::IEnable* const control : controlsOfSwitch_)
        control->SetEnabled(!useGlobal_->GetValue());
}

} // namespace Ardel::Audio::Plugin
