// Shows a part of a widget that may be larger than the pane. Scroll bars, the mouse wheel and keys scroll it.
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

    // The setters have an effect only until the pane or its content is resized. Each bar is then shown if the
    // content doesn't fit, and hidden if it does.
    void SetVerticalScrollBar(bool shown);
    void SetHorizontalScrollBar(bool shown);
    bool HasVerticalScrollBar() const;
    bool HasHorizontalScrollBar() const;

    void SetLineStepX(int pixels);
    void SetLineStepY(int pixels);
    void ScrollHorizontally(int lines);
    void ScrollVertically(int lines);
    // As specified, scrolls as many lines as a page has pixels: one page if the line step is 1 (the default).
    void ScrollVerticalPage(bool down);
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

    // `bar` is SB_HORZ or SB_VERT, which are also the indices of the arrays below.
    void UpdateScrollBars();
    void ScrollTo(int bar, int position);
    void ScrollLines(int bar, int lines);
    void OnScrollRequest(int bar, int request);
    void OnFocusInside(HWND window);
    void ScrollContentToBar(int bar);

    CPaneMouseTarget mouseTarget_{*this};
    CPaneKeyboardTarget keyboardTarget_{*this};
    Graphics::CColorDrawer background_;
    Core::C2DSize contentSize_; // the size for which the scroll bars were last updated
    int lineSteps_[2] = {1, 1};
    int scrolled_[2] = {0, 0}; // pixels between the start of the content and the start of the visible part
    Core::TOwnership<IWidget> content_;
    Core::TCommand<CScrollablePane> update_{this, &CScrollablePane::UpdateScrollRanges};
};

} // namespace Ardel::GUI::Widgets
