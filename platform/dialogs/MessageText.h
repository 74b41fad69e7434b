// The text of a message box. A text that is too high can be scrolled, and a word that is wider than a line is
// continued on the next one.
#pragma once

#include "platform/controls/Control.h"

namespace platform {

class MessageText final : public Control {
public:
    // The size that a control needs for this text, with a scroll bar if the text is higher than `highest`.
    static SIZE Measure(const std::string& text, int widest, int highest);
    bool ScrollByKey(int key); // returns false if there is nothing to scroll, or for other keys

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc, const RECT& client) override;
    void UpdateLayout();
    void ScrollTo(int position);

    int width_ = 0, height_ = 0, lineHeight_ = 0;
    int scrolled_ = 0;
};

} // namespace platform
