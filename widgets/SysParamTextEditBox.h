// A native box in which the value of a parameter is typed. The parameter gets it with Return or
// when the keyboard goes elsewhere; Escape drops what was typed.
#pragma once

#include "gui/controls/TextEditBoxBase.h"
#include "platform/window/Input.h"
#include "widgets/controls/ParamTextControl.h"

namespace Ardel::DataModel::GUIWidgets {

class CGUISysParamTextEditBox : private Core::THolder<Controls::CParamTextControl>,
                                public GUI::Widgets::CTextEditBoxBase,
                                public virtual Core::TIConnect<ICaptureParam&> {
public:
    explicit CGUISysParamTextEditBox(ICaptureParam& param) : THolder(param), CTextEditBoxBase(held_) {
        SetLiveUpdate(false);
    }
    Controls::CParamTextControl& GetControl() { return held_; }
    void Connect(ICaptureParam& param) override {
        held_.Connect(param);
        BeginAnew();
    }

protected:
    void ProcessNativeEvent(GUI::INativeEvent& event) override {
        if (event.GetMessage() == WM_KEYDOWN && event.GetWParam() == VK_ESCAPE) BeginAnew();
        const Core::CLifeToken life = GetLifeToken();
        CTextEditBoxBase::ProcessNativeEvent(event);
        if (event.GetMessage() == WM_LBUTTONDBLCLK && life.IsAlive()) SelectAll(); // the unit, too
    }
};

} // namespace Ardel::DataModel::GUIWidgets
