// A native text box for the value of a parameter. The typed value is applied when the user presses Return or
// the box loses the focus. Escape discards it.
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
        DiscardTypedText();
    }

protected:
    void ProcessNativeEvent(GUI::INativeEvent& event) override {
        if (event.GetMessage() == WM_KEYDOWN && event.GetWParam() == VK_ESCAPE) DiscardTypedText();
        const Core::CLifeToken life = GetLifeToken();
        CTextEditBoxBase::ProcessNativeEvent(event);
        if (event.GetMessage() == WM_LBUTTONDBLCLK && life.IsAlive()) SelectAll(); // not only one word
    }
};

} // namespace Ardel::DataModel::GUIWidgets
