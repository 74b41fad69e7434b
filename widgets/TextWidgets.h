// Texts on a skin that show what the model holds.
#pragma once

#include "graphics/TextDrawer.h"
#include "gui/light/LightWidget.h"
#include "widgets/FineEditDialog.h"
#include "widgets/controls/ParamTextControl.h"

namespace Ardel::DataModel::GUIWidgets {

// The value of a parameter. The mouse goes through it.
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

// Opens a small window in which the text is typed. A right click sets the default text.
class CGUIStringEditableViewer final : public GUI::CLightWidget {
public:
    CGUIStringEditableViewer(ICaptureString& string, bool transparent);

    Controls::CStringControl& GetControl() { return control_; }
    Graphics::CTextDrawer* GetGraphics() override { return &drawer_; }
    GUI::IMouseTarget& GetUserMouseTarget() override { return mouse_; }

    // Over the text. Else on a double-click, at the pointer.
    void SetEditOnClick(bool single) { editOnClick_ = single; }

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
