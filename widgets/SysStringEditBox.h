// A native text box that shows and changes a string of the data model.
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
        DiscardTypedText();
    }
};

} // namespace Ardel::DataModel::GUIWidgets
