// Layout cells that place widgets. The cells of a widget's children are inside the widget's own cell.
#pragma once

#include "gui/layout/GroupLayoutCell.h"
#include "gui/light/LightWidget.h"

namespace Ardel::GUI {

// Unless SetExplicitSize is called, the cell gets the size that its widget has when it is first measured.
class CWidgetLayoutCellBase : public Layout::CGroupLayoutCell {
public:
    // A visible widget is still hidden while its cell or a cell around it isn't displayed.
    void SetVisible(bool visible);
    bool IsVisible() const { return visible_; }
    void SetOpacity(float opacity);
    float GetOpacity() const { return opacity_; }
    float GetContentOpacity() const override { return opacity_ * CGroupLayoutCell::GetContentOpacity(); }
    // The group for the cells of the widgets inside this widget.
    virtual Layout::CGroupLayoutCell& GetContentGroup() { return *this; }

    void SetExplicitSize(const Core::C2DSize& size) override;
    // For wrapped texts, whose height depends on their width. Call UpdateMeasuredSize when the text changes.
    void SetMeasureFunction(std::function<Core::C2DSize(int width)> measure) {
        measure_ = std::move(measure);
    }
    void UpdateMeasuredSize() { SetExplicitSize(measure_(GetSize().width)); }
    void UpdateSize() override;
    bool AdaptToWidth() override;

protected:
    CWidgetLayoutCellBase(IWidgetBase& widget, int horizontalMargin, int verticalMargin, int spacing,
                          int layoutType);
    virtual bool ShouldShowWidget() const { return visible_ && IsDisplayedInTree(); }
    virtual float GetWidgetOpacity() const { return opacity_; }
    void PlaceWidget(const Core::C2DPoint& place);

private:
    void UpdateContent();

    IWidgetBase& widget_;
    std::function<Core::C2DSize(int width)> measure_;
    int measuredWidth_ = 0;
    bool hasExplicitSize_ = false;
    bool visible_;
    float opacity_;
};

class CLightWidgetLayoutCell : public CWidgetLayoutCellBase {
public:
    CLightWidgetLayoutCell(ILightWidget* widget, int horizontalMargin, int verticalMargin, int spacing,
                           int layoutType)
        : CWidgetLayoutCellBase(*widget, horizontalMargin, verticalMargin, spacing, layoutType) {}
    // To be called if the skin sets the widget's width or height. See IsOutsideWidgets.
    void SetSizeIsGiven(bool isWidthGiven, bool isHeightGiven) { isGiven_ = {isWidthGiven, isHeightGiven}; }
    float GetContentOpacity() const override;
    bool IsOutsideWidgets(Core::C2DRectangle area) const override;
    void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) override;

private:
    bool LimitsContent(Layout::EAxis axis) const;

    std::array<bool, 2> isGiven_ = {false, false};
};

// A native widget may have a frame around its client area. The cell's only child is therefore a group that
// fills the client area and contains the cells of the widget's children.
class CWidgetLayoutCell : public CWidgetLayoutCellBase {
public:
    CWidgetLayoutCell(IWidget* widget, int horizontalMargin, int verticalMargin, int spacing, int layoutType);

    Layout::ILayoutOptions* AddChild(ILayoutCell* child, const Layout::CLayoutOptions& options,
                                     bool owned) override {
        return client_.AddChild(child, options, owned);
    }
    Layout::CGroupLayoutCell& GetContentGroup() override { return client_; }
    void RemoveClientChild(ILayoutCell* child) { client_.RemoveChild(child, true); }
    void Clear() override { client_.Clear(); }
    void SetInternalAlignment(const Layout::CInternalAlignment& alignment) override {
        client_.SetInternalAlignment(alignment);
    }
    // To be called if the native widget is inside a light widget. The cell's position is then relative to the
    // light widget, and Layout converts it to the coordinates of the native parent.
    void SetOriginWidget(ILightWidget* widget) { originWidget_ = widget; }

    void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) override;
    bool IsOutsideWidgets(Core::C2DRectangle area) const override;

protected:
    void ComputeContentSize(bool updateChildren) override;
    // Light widgets can't hide, fade or clip a native widget inside them, because its window is drawn
    // separately. Both functions therefore take the light widgets around this widget into account.
    bool ShouldShowWidget() const override;
    float GetWidgetOpacity() const override {
        const float opacityAround = CGroupLayoutCell::GetContentOpacity();
        return opacityAround > 0 ? GetOpacity() * opacityAround : GetOpacity();
    }

private:
    IWidget& widget_;
    ILightWidget* originWidget_ = nullptr;
    Layout::CGroupLayoutCell client_;
};

} // namespace Ardel::GUI
