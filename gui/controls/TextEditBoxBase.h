// The native box in which a text of the model is typed. While it has the keyboard the text is
// being edited.
#pragma once

#include "datamodel/CaptureObject.h"
#include "graphics/Font.h"
#include "gui/widget/Widget.h"

#include <optional>

namespace Ardel::GUI::Widgets {

class CTextEditBoxBase : public CWidget {
public:
    using CTextSource = DataModel::TICaptureValue<const char*>;

    explicit CTextEditBoxBase(CTextSource& source);
    ~CTextEditBoxBase() override;

    CTextSource& GetTextSource() { return source_; }
    // Writes the text while it is typed, and not only with Return or when the keyboard goes.
    void SetLiveUpdate(bool live) { liveUpdate_ = live; }
    Core::IEventProvider& GetReturnEvent() { return returned_; }

    void SetClientEdge(bool edge) { clientEdge_ = edge; } // for the next window
    void SetTextColor(const Graphics::CColor& color);
    void SetBackgroundColor(const Graphics::CColor& color);
    void SetTextBackgroundColor(const Graphics::CColor& color); // behind the characters
    void SetFont(const Graphics::IFont& font);
    const Graphics::IFont* GetFont() const { return font_.get(); } // null unless one was set

    // These need a native window.
    void SetPasswordChar(char character);
    void SetEditable(bool editable);
    void SetLowerCase(bool on);
    void SetUpperCase(bool on);
    void SetText(const char* text); // in the window only
    std::string GetText() const;
    void SelectAll();
    void BeginTyping(); // for a box that is opened to be typed in: its text is the typist's at once
    void BeginAnew();   // shows the source, which doesn't get what was typed

    bool Create(IWidget* parent) override;
    void Invalidate() override; // also shows the source's text while nobody types

protected:
    void ProcessNativeEvent(INativeEvent& event) override;

private:
    bool BelongsToOpening(); // a press that follows the click which has opened the box
    void Commit();
    void EndTyping();
    void OnColors(INativeEvent& event);

    CTextSource& source_;
    Core::TCommand<CTextEditBoxBase> sourceChanged_{this, &CTextEditBoxBase::Invalidate};
    Core::CEventProvider returned_;
    bool isTyping_ = false; // the text is the typist's, whatever the source does
    bool typed_ = false;    // and the source doesn't have it yet
    bool updating_ = false; // the window gets a text, but not from the keyboard
    bool liveUpdate_ = true;
    std::optional<uint64_t> openedAt_; // milliseconds
    bool clientEdge_ = true;
    Graphics::CColor textColor_;
    Graphics::CColor backgroundColor_;
    Graphics::CColor textBackgroundColor_;
    std::unique_ptr<Graphics::CSharedGDIHandle> background_; // a brush, made when asked for
    std::unique_ptr<Graphics::IFont> font_;
};

} // namespace Ardel::GUI::Widgets
