#include "gui/controls/TabWidget.h"

#include "platform/controls/Controls.h"
#include "platform/drawing/Gdi.h"

namespace Ardel::GUI::Widgets {

int CTabWidget::AddImage(const Graphics::COffscreen* image) {
    constexpr int noImage = -1;
    if (!image) return noImage;
    if (!images_) {
        constexpr int width = 16, height = 16, initialCount = 5, growBy = 4;
        images_.reset(ImageList_Create(width, height, ILC_COLORDDB, initialCount, growBy));
        SetNativeImageList(images_.get());
    }
    return images_ ? ImageList_Add(images_.get(), image->GetHandle(), nullptr) : noImage;
}

void CTabWidget::SetNativeImageList(HIMAGELIST images) {
    if (IsCreated()) SendMessageA(GetHandle(), TCM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(images));
}

void CTabWidget::AddTab(ICreatableWidget* page, const char* caption, bool owned,
                        const Graphics::COffscreen* image) {
    const int index = static_cast<int>(tabs_.size());
    tabs_.push_back({{page, owned}, caption ? caption : "", AddImage(image)});
    InsertTab(index);
    if (GetCurrentTab() == index) // the native control selects the first tab by itself
        ShowCurrentPage();
    else
        HidePage(index);
}

void CTabWidget::InsertTab(int index) {
    if (!IsCreated()) return;
    CTab& tab = tabs_[index];
    TCITEMA item{};
    item.mask = TCIF_TEXT | TCIF_IMAGE;
    item.pszText = tab.caption.data();
    item.iImage = tab.image;
    SendMessageA(GetHandle(), TCM_INSERTITEMA, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&item));
}

void CTabWidget::RemoveAllTabs() {
    if (IsCreated()) SendMessageA(GetHandle(), TCM_DELETEALLITEMS, 0, 0);
    tabs_.clear();
    SetNativeImageList(nullptr);
    images_.reset();
}

int CTabWidget::GetCurrentTab() {
    if (IsCreated()) currentTab_ = static_cast<int>(SendMessageA(GetHandle(), TCM_GETCURSEL, 0, 0));
    return currentTab_;
}

bool CTabWidget::SetCurrentTab(int index) {
    currentTab_ = index;
    if (IsCreated()) {
        const LRESULT previous = SendMessageA(GetHandle(), TCM_SETCURSEL, static_cast<WPARAM>(index), 0);
        HidePage(static_cast<int>(previous));
    }
    return ShowCurrentPage();
}

// Uses the native control's current tab, because the control ignores an invalid index given to SetCurrentTab.
bool CTabWidget::ShowCurrentPage() {
    if (!IsCreated()) return false;
    const int index = GetCurrentTab();
    if (index < 0 || index >= static_cast<int>(tabs_.size())) return false;
    ICreatableWidget* const page = tabs_[index].page.Get();
    if (!page->IsCreated() && !page->Create(this)) return false;
    page->SetVisible(true);
    return true;
}

void CTabWidget::HidePage(int index) {
    if (index >= 0 && index < static_cast<int>(tabs_.size())) tabs_[index].page->SetVisible(false);
}

bool CTabWidget::Create(IWidget* parent) {
    InitCommonControls();
    const int initialTab = currentTab_; // GetCurrentTab, which listeners may call, changes currentTab_
    if (!CreateNativeControl(NoExtendedStyle, "SysTabControl32", NoText, WS_CHILD | WS_TABSTOP, parent))
        return false;
    SendMessageA(GetHandle(), WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)), 0);
    SetNativeImageList(images_.get());
    for (int index = 0; index < static_cast<int>(tabs_.size()); ++index)
        InsertTab(index);
    SetCurrentTab(initialTab);
    return true;
}

void CTabWidget::ProcessNativeEvent(INativeEvent& event) {
    if (event.GetMessage() == ReflectedMessage + WM_NOTIFY) {
        switch (reinterpret_cast<const NMHDR*>(event.GetLParam())->code) {
        case TCN_SELCHANGING:
            HidePage(GetCurrentTab());
            event.SetResult(0); // allows the change
            return;
        case TCN_SELCHANGE:
            ShowCurrentPage();
            event.SetResult(0);
            return;
        }
    }
    CWidget::ProcessNativeEvent(event);
}

} // namespace Ardel::GUI::Widgets
