#pragma once

#include "graphics/SharedFont.h"
#include "gui/widget/Widget.h"

namespace Ardel::GUI {

// A choice calls the first two functions, in this order. Closing the list without a choice calls the third.
class IDropDownListEventsHandler {
public:
    virtual void OnSelectionConfirmed() = 0;
    virtual void OnSelectionChanged(int index) = 0;
    virtual void OnSelectionCancelled() = 0;
    virtual ~IDropDownListEventsHandler() = default;
};

} // namespace Ardel::GUI

namespace Ardel::GUI::Widgets {

class CDropDownListWidgetBase : public CWidget {
public:
    bool Create(IWidget* parent) override;

    // Call these only after Create. A negative result means that there is no such item.
    int ReserveItems(int count, int bytes);
    int AddItem(const char* text); // returns the item's index
    int InsertItem(int index, const char* text);
    int DeleteItem(int index);
    void ClearItems();
    int SetSelection(int index);
    int GetSelection() const;
    int GetItemCount() const;

    void SetFont(const Graphics::IFont& font);
    const Graphics::IFont& GetFont() const { return *font_; }

protected:
    virtual IDropDownListEventsHandler& GetEventsHandler() = 0;
    void ProcessNativeEvent(INativeEvent& event) override;

private:
    int SendListMessage(UINT message, int wParam = 0, const char* text = nullptr) const;

    std::unique_ptr<Graphics::IFont> font_ = Graphics::GetDefaultFont().Clone();
};

// A list that doesn't report choices: its owner calls GetSelection when needed.
class CDropDownList : public CDropDownListWidgetBase {
protected:
    IDropDownListEventsHandler& GetEventsHandler() override { return handler_; }

private:
    class CDropDownListEventsHandler : public IDropDownListEventsHandler {
        void OnSelectionConfirmed() override {}
        void OnSelectionChanged(int) override {}
        void OnSelectionCancelled() override {}
    };
    CDropDownListEventsHandler handler_;
};

} // namespace Ardel::GUI::Widgets
