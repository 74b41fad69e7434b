// A row of tabs. When the user selects another one, the parent shows the page that belongs to it.
#include "platform/controls/Control.h"
#include "platform/controls/ImageList.h"
#include "platform/controls/Theme.h"
#include "platform/window/Input.h"
#include "platform/window/Painting.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {
namespace {

constexpr int headerHeight = 22; // programs place their pages directly below
constexpr int underline = 2;     // the height of the line below the selected tab
constexpr int tabPadding = 12;
constexpr int imageGap = 6; // between the image and the caption

class TabControl final : public Control {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case TCM_INSERTITEMA:
            return InsertTab(static_cast<int>(wParam), reinterpret_cast<const TCITEMA*>(lParam));
        case TCM_GETCURSEL:
            return selection_;
        case TCM_SETCURSEL: {
            const int index = static_cast<int>(wParam), old = selection_;
            if (index < 0 || index >= Count()) return -1;
            selection_ = index;
            Redraw();
            return old;
        }
        case TCM_SETIMAGELIST: {
            const HIMAGELIST old = std::exchange(images_, reinterpret_cast<HIMAGELIST>(lParam));
            Redraw();
            return reinterpret_cast<LRESULT>(old);
        }
        case TCM_DELETEALLITEMS:
            tabs_.clear();
            selection_ = -1;
            Redraw();
            return TRUE;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            const int tab = TabAt({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
            if (tab < 0) return 0;
            // Only a press on the tab that is already selected moves the focus to the tabs.
            if (tab == selection_)
                SetFocus(window_);
            else
                SelectAndNotify(tab);
            return 0;
        }
        case WM_MOUSEMOVE:
            SetHoveredTab(TabAt({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}));
            return 0;
        case WM_MOUSELEAVE:
            SetHoveredTab(-1);
            return 0;
        case WM_KEYDOWN:
            if (wParam == VK_LEFT) SelectAndNotify(selection_ - 1);
            if (wParam == VK_RIGHT) SelectAndNotify(selection_ + 1);
            if (wParam == VK_HOME) SelectAndNotify(0);
            if (wParam == VK_END) SelectAndNotify(Count() - 1);
            return 0;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

    struct Tab {
        std::string caption;
        int image; // its index in the image list, or -1
    };

    int Count() const { return static_cast<int>(tabs_.size()); }

    LRESULT InsertTab(int index, const TCITEMA* item) {
        if (!item || index < 0) return -1;
        index = std::min(index, Count());
        constexpr int noImage = -1;
        const char* caption = item->mask & TCIF_TEXT && item->pszText ? item->pszText : "";
        const int image = item->mask & TCIF_IMAGE ? item->iImage : noImage;
        tabs_.insert(tabs_.begin() + index, {caption, image});
        // One of the tabs is always selected, so the first one is selected immediately.
        if (selection_ < 0)
            selection_ = 0;
        else if (index <= selection_)
            ++selection_;
        Redraw();
        return index;
    }

    // For changes by the user, which the parent may refuse. TCM_SETCURSEL doesn't notify the parent.
    void SelectAndNotify(int index) {
        if (index < 0 || index >= Count() || index == selection_) return;
        const bool isRefused = NotifyParent(TCN_SELCHANGING) != 0;
        if (isRefused || !IsWindow(window_) || index >= Count()) return;
        selection_ = index;
        Redraw();
        NotifyParent(TCN_SELCHANGE);
    }

    LRESULT NotifyParent(UINT code) {
        const UINT_PTR id = static_cast<UINT_PTR>(GetWindowLongA(window_, GWL_ID));
        NMHDR header{window_, id, code};
        return SendMessageA(GetParent(window_), WM_NOTIFY, id, reinterpret_cast<LPARAM>(&header));
    }

    SIZE ImageSize(const Tab& tab) const {
        int width = 0, height = 0;
        if (tab.image >= 0) ImageList_GetIconSize(images_, &width, &height);
        return {width, height};
    }

    // The width of the tab's image and of the gap to its caption.
    int ImageSpace(const Tab& tab) const {
        const int width = ImageSize(tab).cx;
        return width == 0 || tab.caption.empty() ? width : width + imageGap;
    }

    // The left edge of each tab, followed by the right edge of the last one.
    std::vector<int> TabEdges(HDC dc) const {
        std::vector<int> edges{0};
        for (const Tab& tab : tabs_)
            edges.push_back(edges.back() + ImageSpace(tab) + theme::TextWidth(dc, tab.caption.c_str()) +
                            2 * tabPadding);
        return edges;
    }

    int TabAt(POINT point) const {
        if (point.y < 0 || point.y >= headerHeight || point.x < 0) return -1;
        const std::vector<int> edges = TabEdges(theme::MeasuringContext(Font()));
        // The left edge of a tab has the same index as the tab.
        const auto rightEdge = std::upper_bound(edges.begin(), edges.end(), point.x);
        return rightEdge == edges.end() ? -1 : static_cast<int>(rightEdge - edges.begin()) - 1;
    }

    void SetHoveredTab(int tab) {
        if (tab == hoveredTab_) return;
        hoveredTab_ = tab;
        Redraw();
        if (hoveredTab_ >= 0) RequestMouseLeave();
    }

    void Paint(HDC dc, const RECT& client) override {
        theme::Fill(dc, client, theme::face);
        theme::Fill(dc, {0, headerHeight - 1, client.right, headerHeight}, theme::edge);
        const std::vector<int> edges = TabEdges(dc);
        const bool enabled = IsWindowEnabled(window_);
        const COLORREF accentOrDisabled = enabled ? theme::accent : theme::disabled;
        for (int index = 0; index < Count(); ++index) {
            const Tab& tab = tabs_[index];
            const RECT area{edges[index], 0, edges[index + 1], headerHeight - underline};
            const bool chosen = index == selection_;
            if (index == hoveredTab_ && !chosen) theme::Fill(dc, area, theme::hover);
            ImageList_Draw(images_, tab.image, dc, area.left + tabPadding,
                           (area.bottom - ImageSize(tab).cy) / 2, enabled ? ILD_NORMAL : ILD_BLEND50);
            theme::DrawLabel(dc, tab.caption.c_str(),
                             {area.left + ImageSpace(tab), area.top, area.right, area.bottom},
                             chosen || !enabled ? accentOrDisabled : theme::text, DT_CENTER);
            if (chosen) theme::Fill(dc, {area.left, area.bottom, area.right, headerHeight}, accentOrDisabled);
            if (chosen && HasFocus()) PaintFocus(dc, area);
        }
    }

    static void PaintFocus(HDC dc, RECT tab) {
        // DrawFocus leaves a margin inside the given area. There should be none at the top of the tab, and
        // only a small gap at its bottom.
        constexpr int margin = 2, gap = 1;
        tab.top -= margin;
        tab.bottom += margin - gap;
        theme::DrawFocus(dc, tab, theme::accent);
    }

    std::vector<Tab> tabs_;
    HIMAGELIST images_ = nullptr;
    int selection_ = -1;
    int hoveredTab_ = -1;
};

const SystemClassRegistration
    registration({.name = "SysTabControl32", .style = CS_DBLCLKS, .create = CreateControl<TabControl>});

} // namespace
} // namespace platform
