// What is in a dialog or on one of its pages: labels and native controls in a layout, on the colour of
// the desktop. All of it lives as long as its window.
#pragma once

#include "gui/layout/GroupLayoutCell.h"
#include "gui/layout/TableLayoutCell.h"
#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "widgets/ParamTextControl.h"
#include "widgets/SysParamTextEditBox.h"
#include "widgets/SysParamWidgets.h"

namespace Ardel::Audio::Plugin {

enum ELabelFont { LabelNormal, LabelBold, LabelBoldItalic };

class CDialogContent {
public:
    using CCell = Layout::IGroupLayoutCell;
    using ICaptureParam = DataModel::ICaptureParam;

    CDialogContent(int horizontalMargin, int verticalMargin, int spacing);
    CDialogContent(const CDialogContent&) = delete;
    CDialogContent& operator=(const CDialogContent&) = delete;

    bool Create(GUI::IWidget* parent) { return host_.Create(parent); }
    GUI::CLightWidgetAdapter& GetHost() { return host_; }
    CCell& GetRoot() { return *root_; }
    void Apply(); // the layout; the host takes its size

    // Each puts something new into a cell.
    CCell& AddGroup(CCell& cell, int spacing, int layoutType, int horizontalAlignment = Core::Align::HLeft);
    void AddLabel(CCell& cell, const char* text, ELabelFont font = LabelNormal,
                  int horizontalAlignment = Core::Align::HCenter);
    void AddSpace(CCell& cell, int width = 0);
    GUI::Widgets::CButton& AddButton(CCell& cell, const char* text);
    void AddCheckBox(CCell& cell, ICaptureParam& param);
    // Stays down while on. What it switches is no setting: it has no gesture.
    void AddPushButton(CCell& cell, ICaptureParam& param, const char* text);
    void AddEditBox(CCell& cell, ICaptureParam& param, int width);
    GUI::Widgets::CTextEditBoxBase& AddTextBox(CCell& cell, DataModel::ICaptureString& text, int width);
    void AddList(CCell& cell, ICaptureParam& param, std::vector<const char*> items);
    void AddValueField(CCell& cell, ICaptureParam& param); // turned like a knob

    // The controls that have been added, and the gestures of those on parameters.
    const std::vector<Core::IEnable*>& GetControls() const { return controls_; }
    const std::vector<Core::IConstCapture*>& GetGestures() const { return gestures_; }

private:
    template <class Widget>
    Widget& AddNative(CCell& cell, std::unique_ptr<Widget> widget, const Core::C2DSize& size);
    void AddLight(CCell& cell, GUI::ILightWidget* widget, int horizontalAlignment);

    GUI::CLightWidgetAdapter host_;
    std::vector<std::unique_ptr<GUI::IWidget>> natives_;
    std::unique_ptr<Layout::CGroupLayoutCell> root_; // goes before what it lays out
    std::vector<Core::IEnable*> controls_;
    std::vector<Core::IConstCapture*> gestures_;
};

} // namespace Ardel::Audio::Plugin
