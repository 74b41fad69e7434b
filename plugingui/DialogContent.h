// The content of a dialog or of one of its pages: labels and native controls, which a layout arranges.
#pragma once

#include "foundation/core/Value.h"
#include "gui/layout/GroupLayoutCell.h"
#include "gui/layout/TableLayoutCell.h"
#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "widgets/ParamTextControl.h"
#include "widgets/SysParamTextEditBox.h"
#include "widgets/SysParamWidgets.h"

#include <optional>

namespace Ardel::Audio::Plugin {

enum ELabelFont { LabelNormal, LabelBold, LabelBoldItalic };

class CDialogContent {
public:
    using CCell = Layout::IGroupLayoutCell;
    using ICaptureParam = DataModel::ICaptureParam;

    CDialogContent(int horizontalMargin, int verticalMargin, int spacing);
    CDialogContent(const CDialogContent&) = delete;
    CDialogContent& operator=(const CDialogContent&) = delete;

    bool Create(GUI::IWidget* parent) { return widget_.Create(parent); }
    GUI::CLightWidgetAdapter& GetWidget() { return widget_; }
    CCell& GetRoot() { return *root_; }
    void UpdateLayout(); // must be called after controls have been added

    CCell& AddGroup(CCell& cell, int spacing, int layoutType, int horizontalAlignment = Core::Align::HLeft);
    void AddLabel(CCell& cell, const char* text, ELabelFont font = LabelNormal,
                  int horizontalAlignment = Core::Align::HCenter);
    void AddSpace(CCell& cell, int width = 0);
    GUI::Widgets::CButton& AddButton(CCell& cell, const char* text);
    void AddCheckBox(CCell& cell, ICaptureParam& param);
    // For switches that are not settings, such as "Learn": GetGestures doesn't contain the button's gesture.
    void AddToggleButton(CCell& cell, ICaptureParam& param, const char* text);
    void AddEditBox(CCell& cell, ICaptureParam& param, int width);
    GUI::Widgets::CTextEditBoxBase& AddTextBox(CCell& cell, DataModel::ICaptureString& text, int width);
    void AddList(CCell& cell, ICaptureParam& param, std::vector<const char*> items);
    void AddValueField(CCell& cell, ICaptureParam& param); // a number that the user changes by dragging it
    // Adds a check box to the root cell. While it is checked, all controls that are added later are disabled.
    void AddUseGlobalSwitch(Core::TIValue<bool>& useGlobal, const char* label);

    const std::vector<Core::IConstCapture*>& GetGestures() const { return gestures_; }

private:
    template <class Widget>
    Widget& AddNativeWidget(CCell& cell, std::unique_ptr<Widget> widget, const Core::C2DSize& size);
    void AddLightWidget(CCell& cell, GUI::ILightWidget* widget, int horizontalAlignment);
    void ConnectToSwitch(Core::IEnable& control); // has no effect if there is no "use global" switch
    void UpdateEnabledControls();

    std::unique_ptr<ICaptureParam> useGlobalParam_; // the value of the check box
    GUI::CLightWidgetAdapter widget_;
    std::vector<std::unique_ptr<GUI::IWidget>> nativeWidgets_;
    std::unique_ptr<Layout::CGroupLayoutCell> root_; // must be destroyed before the widgets
    std::vector<Core::IConstCapture*> gestures_;

    Core::TIValue<bool>* useGlobal_ = nullptr;
    std::vector<Core::IEnable*> controlsOfSwitch_;
    Core::TCommand<CDialogContent> onUseGlobal_{this, &CDialogContent::UpdateEnabledControls};
    std::optional<CoreUtilities::CCallbackHelper> useGlobalListener_;
};

} // namespace Ardel::Audio::Plugin
