// The text of a message box. What is higher than the control can be scrolled, and words that are wider
// than a line go on in the next one.
#pragma once

#include "platform/controls/Control.h"

namespace platform {

class MessageText final : public Control {
public:
    // What a control with this text needs.
    static SIZE Measure(const std::string& text, int widest, int highest);
    bool ScrollByKey(int key); // when there is more than is shown

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void Lay();
    void ScrollTo(int position);

    std::string lines_;
    int width_ = 0, height_ = 0, lineHeight_ = 0;
    int scrolled_ = 0;
};

} // namespace platform
