// A row of tabs over pages, of which one is shown. A page gets its window when it is first seen.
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

    // The image is 16 pixels wide and high, or null.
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
    void ShowImages(HIMAGELIST images); // by the native control
    void InsertTab(int index);
    bool ShowCurrentPage();
    void HidePage(int index);

    std::vector<CTab> tabs_;
    std::unique_ptr<std::remove_pointer_t<HIMAGELIST>, CImageListDeleter> images_;
    int currentTab_ = -1; // as last read from the native control, or what it shall begin with
};

} // namespace Ardel::GUI::Widgets
