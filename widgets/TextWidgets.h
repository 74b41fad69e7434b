// Texts in a skin that show the value of a parameter or a string of the data model.
#pragma once

#include "graphics/TextDrawer.h"
#include "gui/light/LightWidget.h"
#include "widgets/FineEditDialog.h"
#include "widgets/controls/ParamTextControl.h"

namespace Ardel::DataModel::GUIWidgets {

// Shows the value of a parameter. Mouse events go to the widget behind it.
class CGUIParamTextWidget final : public GUI::CLightWidget {
public:
    explicit CGUIParamTextWidget(IConstCaptureParam& param);

    Controls::CParamTextViewer& GetViewer() { return viewer_; }
    Graphics::CTextDrawer* GetGraphics() override { return &drawer_; }

private:
    Controls::CParamTextViewer viewer_;
    Graphics::CTextDrawer drawer_{viewer_};
    CGraphicsConnection connection_{*this};
};

class CGUIStringViewer final : public GUI::CLightWidget {
public:
    CGUIStringViewer(IConstCaptureString& string, bool transparent);

    Controls::CStringViewer& GetViewer() { return viewer_; }
    Graphics::CTextDrawer* GetGraphics() override { return &drawer_; }

private:
    Controls::CStringViewer viewer_;
    Graphics::CTextDrawer drawer_{viewer_};
    CGraphicsConnection connection_{*this};
};

// The user edits the text in a small window, which opens after a click. A right click restores the default.
class CGUIStringEditableViewer final : public GUI::CLightWidget {
public:
    CGUIStringEditableViewer(ICaptureString& string, bool transparent);

    Controls::CStringControl& GetControl() { return control_; }
    Graphics::CTextDrawer* GetGraphics() override { return &drawer_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }

    // With true, a click opens the editor over the text. Otherwise, a double-click opens it at the pointer.
    void SetEditOnClick(bool edit) { editOnClick_ = edit; }

private:
    class CMouseEvents : public GUI::CMouseTarget {
    public:
        explicit CMouseEvents(CGUIStringEditableViewer& widget)
            : CMouseTarget(&widget.CLightWidget::GetUserMouseTarget()), widget_(widget) {}
        void OnLeftClick(const GUI::IMouseEvent& event) override;
        void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
        void OnRightButtonDown(const GUI::IMouseEvent& event) override;

    private:
        void OpenEditor(const GUI::IMouseEvent& event);

        CGUIStringEditableViewer& widget_;
        std::unique_ptr<CGUISysStringFineEditDialog> dialog_;
    };

    Controls::CStringControl control_;
    Graphics::CTextDrawer drawer_{control_};
    CMouseEvents mouse_{*this};
    bool editOnClick_ = true;
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
