// Cells that give widgets their places. Each also lays out what is inside its widget.
#pragma once

#include "gui/layout/GroupLayoutCell.h"
#include "gui/light/LightWidget.h"

namespace Ardel::GUI {

// The cell has its widget's size as explicit size until it gets another one.
class CWidgetLayoutCellBase : public Layout::CGroupLayoutCell {
public:
    // The widget is shown while the cell is displayed, too.
    void SetVisible(bool visible);
    bool IsVisible() const { return visible_; }
    void SetOpacity(float opacity);
    float GetOpacity() const { return opacity_; }
    float GetContentOpacity() const override { return opacity_ * CGroupLayoutCell::GetContentOpacity(); }
    // The group that holds the cells of what is in the widget.
    virtual Layout::CGroupLayoutCell& GetContentGroup() { return *this; }

    void SetExplicitSize(const Core::C2DSize& size) override;
    // For a widget that needs another size when it gets another width, as texts in lines do.
    void SetMeasure(std::function<Core::C2DSize(int width)> measure) { measure_ = std::move(measure); }
    void TakeMeasuredSize() { SetExplicitSize(measure_(GetSize().width)); } // when what it shows has changed
    void UpdateSize() override;
    bool FollowWidth() override;

protected:
    CWidgetLayoutCellBase(IWidgetBase& widget, int horizontalMargin, int verticalMargin, int spacing,
                          int layoutType);
    virtual bool IsWidgetWanted() const { return visible_ && IsDisplayedInTree(); }
    virtual float GetWidgetOpacity() const { return opacity_; }
    void PlaceWidget(const Core::C2DPoint& place);

private:
    void UpdateContent();

    IWidgetBase& widget_;
    std::function<Core::C2DSize(int width)> measure_;
    int measuredWidth_ = 0;
    bool explicitSizeGiven_ = false;
    bool visible_;
    float opacity_;
};

class CLightWidgetLayoutCell : public CWidgetLayoutCellBase {
public:
    CLightWidgetLayoutCell(ILightWidget* widget, int horizontalMargin, int verticalMargin, int spacing,
                           int layoutType)
        : CWidgetLayoutCellBase(*widget, horizontalMargin, verticalMargin, spacing, layoutType) {}
    float GetContentOpacity() const override {
        return IsVisible() ? CWidgetLayoutCellBase::GetContentOpacity() : 0;
    }
    void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) override;
};

// A native widget may have a frame. Its children go into a group that fills the client area; the
// cell itself holds nothing but that group.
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
    // For a native widget among light ones: the light widget from which the layout's origins count.
    void SetOriginWidget(IWidgetBase* widget) { originWidget_ = widget; }

    void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) override;

protected:
    void ComputeContentSize(bool updateChildren) override;
    // Its window lies in that of the light widgets around it, which can't hide or fade it themselves.
    bool IsWidgetWanted() const override {
        return CWidgetLayoutCellBase::IsWidgetWanted() && CGroupLayoutCell::GetContentOpacity() > 0;
    }
    float GetWidgetOpacity() const override {
        const float around = CGroupLayoutCell::GetContentOpacity();
        return around > 0 ? GetOpacity() * around : GetOpacity();
    }

private:
    IWidget& widget_;
    IWidgetBase* originWidget_ = nullptr;
    Layout::CGroupLayoutCell client_;
};

} // namespace Ardel::GUI
