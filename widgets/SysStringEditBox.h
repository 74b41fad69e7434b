// A native box in which a text of the model is typed.
#pragma once

#include "gui/controls/TextEditBoxBase.h"
#include "widgets/controls/StringControl.h"

namespace Ardel::DataModel::GUIWidgets {

class CGUISysStringEditBox : private Core::THolder<Controls::CStringControl>,
                             public GUI::Widgets::CTextEditBoxBase,
                             public virtual Core::TIConnect<ICaptureString&> {
public:
    explicit CGUISysStringEditBox(ICaptureString& string) : THolder(string), CTextEditBoxBase(held_) {}
    Controls::CStringControl& GetControl() { return held_; }
    void Connect(ICaptureString& string) override {
        held_.Connect(string);
        BeginAnew();
    }
};

} // namespace Ardel::DataModel::GUIWidgets
