// A view of one widget that may be larger. Bars, wheel and keys scroll it.
#pragma once

#include "foundation/core/Ownership.h"
#include "gui/Targets.h"
#include "gui/widget/Widget.h"

namespace Ardel::GUI::Widgets {

class CScrollablePane : public CWidget {
public:
    CScrollablePane();
    ~CScrollablePane() override;

    void SetContent(IWidget* content, bool owned);

    // Bars also come and go with the need for them.
    void SetVerticalScrollBar(bool shown);
    void SetHorizontalScrollBar(bool shown);
    bool HasVerticalScrollBar() const;
    bool HasHorizontalScrollBar() const;

    void SetLineStepX(int pixels);
    void SetLineStepY(int pixels);
    void ScrollHorizontally(int lines);
    void ScrollVertically(int lines);
    void ScrollVerticalPage(bool down); // as many lines as the page has pixels
    void UpdateScrollRanges();

    bool Create(IWidget* parent) override;
    Graphics::I2DGraphics* GetGraphics() override { return &background_; }
    IMouseTarget* GetMouseTarget() override { return &mouseTarget_; }
    IKeyboardTarget* GetKeyboardTarget() override { return &keyboardTarget_; }

protected:
    void ProcessNativeEvent(INativeEvent& event) override;

private:
    class CPaneMouseTarget : public CMouseTarget {
    public:
        explicit CPaneMouseTarget(CScrollablePane& pane)
            : CMouseTarget(pane.CWidget::GetMouseTarget()), pane_(pane) {}
        void OnMouseWheel(const IMouseWheelEvent& event) override;

    private:
        CScrollablePane& pane_;
    };
    class CPaneKeyboardTarget : public CKeyboardTarget {
    public:
        explicit CPaneKeyboardTarget(CScrollablePane& pane)
            : CKeyboardTarget(pane.CWidget::GetKeyboardTarget()), pane_(pane) {}
        void OnKeyDown(const IKeyEvent& event) override;
        bool AcceptsKey(const IKeyEvent& event) override;

    private:
        CScrollablePane& pane_;
    };

    // The bars are SB_HORZ and SB_VERT.
    void UpdateBars();
    void ScrollTo(int bar, int position);
    void ScrollLines(int bar, int lines);
    void OnScrollRequest(int bar, int request);
    void OnFocusInside(HWND window);
    void FollowBar(int bar);

    CPaneMouseTarget mouseTarget_{*this};
    CPaneKeyboardTarget keyboardTarget_{*this};
    Graphics::CColorDrawer background_;
    Core::C2DSize contentSize_; // as the bars know it
    int lineSteps_[2] = {1, 1};
    int scrolled_[2] = {0, 0}; // how far the content has moved
    Core::TOwnership<IWidget> content_;
    Core::TCommand<CScrollablePane> update_{this, &CScrollablePane::UpdateScrollRanges};
};

} // namespace Ardel::GUI::Widgets
