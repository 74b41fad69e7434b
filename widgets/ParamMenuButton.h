// Buttons that open a menu with all positions of a parameter.
#pragma once

#include "datamodel/CaptureParam.h"
#include "gui/Menu.h"
#include "widgets/ActionButton.h"
#include "widgets/controls/ParamControl.h"
#include "widgets/controls/ParamTextControl.h"

namespace Ardel::DataModel::GUIWidgets {

// Execute shows a menu with an item for each position and sets the chosen one within a gesture.
// SetWidget must be called before Execute, which uses the widget at once.
class CDropDownListButtonAction final : public Core::CEnable, public virtual Objects::IConstAction {
public:
    explicit CDropDownListButtonAction(ICaptureParam& param) : control_(param) {}

    void SetWidget(GUI::ILightWidget& widget) { widget_ = &widget; } // the menu opens at its centre
    Controls::CParamControl& GetControl() { return control_; }
    // The viewer converts each value to the text of its menu item. The viewer's formatter can be configured.
    Controls::CParamTextViewer& GetItemTextViewer() { return itemText_; }

    const Objects::IConstActionInfo& GetInfo() const override { return info_; }
    void Execute() override;

private:
    // Execute ensures that count is at least 1. With 5 items, item 1 stands for position 1 / 4 =
    // 0.25.
    void AddItems(GUI::CPopupMenu& menu, int count);

    Objects::CActionInfo info_;
    // A separate parameter, so that going through the values for the item texts doesn't change the
    // real one. AddItems first copies the real parameter's info to it.
    Objects::CCaptureParam itemValue_;
    GUI::ILightWidget* widget_ = nullptr;
    Controls::CParamControl control_;
    // Members are initialised in the order of declaration, so this must come after control_.
    Controls::CInputGesture gesture_{control_.GetGesture()};
    // Must come after itemValue_, whose text it provides.
    Controls::CParamTextViewer itemText_{itemValue_};
};

// Restores the default value after a right click or when the user types "d". CActionButton does the rest.
class CSkinParamDropDownUserControl final : public GUI::CMouseTarget {
public:
    CSkinParamDropDownUserControl(GUI::IMouseTarget& nextMouse, GUI::IKeyboardTarget& nextKeyboard,
                                  Controls::IParamControl& control)
        : CMouseTarget(&nextMouse), keyboard_(nextKeyboard, *this), control_(control) {}
    GUI::IKeyboardTarget& GetKeyboardTarget() { return keyboard_; }
    void OnRightClick(const GUI::IMouseEvent& event) override;

private:
    // Both methods must agree on the keys that reset the value. The next target still receives the
    // "d" after the reset.
    class CKeyHandler : public GUI::CKeyboardTarget {
    public:
        CKeyHandler(GUI::IKeyboardTarget& next, CSkinParamDropDownUserControl& owner)
            : CKeyboardTarget(&next), owner_(owner) {}
        bool AcceptsKey(const GUI::IKeyEvent& event) override;
        void OnKeyDown(const GUI::IKeyEvent& event) override;

    private:
        CSkinParamDropDownUserControl& owner_;
    };

    CKeyHandler keyboard_;
    Controls::IParamControl& control_;
};

// THolder is the first base class because held_ must exist before CActionButton receives it.
class CParamMenuButton : private Core::THolder<CDropDownListButtonAction>, public CActionButton {
public:
    explicit CParamMenuButton(ICaptureParam& param) : THolder(param), CActionButton(held_) {
        // The action is constructed before the button, so it can learn about its widget only here.
        held_.SetWidget(*this);
    }

    CDropDownListButtonAction& GetMenu() { return held_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return input_; }
    GUI::IKeyboardTarget& GetUserKeyboardTarget() override { return input_.GetKeyboardTarget(); }

private:
    // The class names are necessary: without them, the overriding methods above would be called
    // and input_ would get itself as the next target.
    CSkinParamDropDownUserControl input_{CActionButton::GetUserMouseTarget(),
                                         CActionButton::GetUserKeyboardTarget(), held_.GetControl()};
};

using CGUIImageParamDropDownList = TPushableImageWidget<CParamMenuButton>;
using CGUIInvisibleParamDropDownList = TInvisibleWidget<CParamMenuButton>;

} // namespace Ardel::DataModel::GUIWidgets
