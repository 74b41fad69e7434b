// A row of tabs above the current tab's page. A page's window is created when the page is first shown.
#pragma once

#include "foundation/core/Ownership.h"
#include "graphics/Offscreen.h"
#include "gui/widget/Widget.h"
#include "platform/controls/ImageList.h"

#include <string>
#include <vector>

namespace Ardel::GUI::Widgets {

class CTabWidget : public CWidget {
public:
    CTabWidget() { SetSize({200, 200}); }
    ~CTabWidget() override { RemoveAllTabs(); }

    // The image must be 16 pixels wide and high; null for none.
    void AddTab(ICreatableWidget* page, const char* caption, bool owned,
                const Graphics::COffscreen* image = nullptr);
    void RemoveAllTabs();
    int GetCurrentTab(); // -1: none
    bool SetCurrentTab(int index);

    bool Create(IWidget* parent) override;

protected:
    void ProcessNativeEvent(INativeEvent& event) override;

private:
    struct CTab {
        Core::TOwnership<ICreatableWidget> page;
        std::string caption;
        int image;
    };
    struct CImageListDeleter {
        void operator()(HIMAGELIST list) const { ImageList_Destroy(list); }
    };

    int AddImage(const Graphics::COffscreen* image);
    void SetNativeImageList(HIMAGELIST images);
    void InsertTab(int index);
    bool ShowCurrentPage();
    void HidePage(int index);

    std::vector<CTab> tabs_;
    std::unique_ptr<std::remove_pointer_t<HIMAGELIST>, CImageListDeleter> images_;
    int currentTab_ = -1; // last known index; Create selects this tab
};

} // namespace Ardel::GUI::Widgets
