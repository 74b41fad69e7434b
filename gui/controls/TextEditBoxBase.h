// A native text box that edits a text of the data model. A gesture begins when the box gets the focus. It
// ends when the box loses the focus or the user presses Return.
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
    // With live update, each typed character changes the source; otherwise, the end of the gesture does.
    void SetLiveUpdate(bool live) { liveUpdate_ = live; }
    Core::IEventProvider& GetReturnEvent() { return returnPressed_; }

    void SetClientEdge(bool edge) { hasClientEdge_ = edge; } // takes effect in Create
    void SetTextColor(const Graphics::CColor& color);
    void SetBackgroundColor(const Graphics::CColor& color);
    void SetTextBackgroundColor(const Graphics::CColor& color); // behind the characters
    void SetFont(const Graphics::IFont& font);
    const Graphics::IFont* GetFont() const { return font_.get(); } // null unless one was set

    // Call these only after Create.
    void SetPasswordChar(char character);
    void SetEditable(bool editable);
    void SetLowerCase(bool on);
    void SetUpperCase(bool on);
    void SetText(const char* text); // doesn't change the source
    std::string GetText() const;
    void SelectAll();
    void BeginTyping();      // selects the text, which doesn't follow the source until typing ends
    void DiscardTypedText(); // shows the source's text again

    bool Create(IWidget* parent) override;
    void Invalidate() override; // also updates the text from the source unless the user is typing

protected:
    void ProcessNativeEvent(INativeEvent& event) override;

private:
    bool IsPartOfOpeningClick();
    void Commit();
    void EndTyping();
    void OnReturnKey();
    void SetControlColors(INativeEvent& event);

    CTextSource& source_;
    Core::TCommand<CTextEditBoxBase> sourceChanged_{this, &CTextEditBoxBase::Invalidate};
    Core::CEventProvider returnPressed_;
    bool isTyping_ = false; // changes of the source are not shown
    bool hasUncommittedText_ = false;
    bool isSettingText_ = false; // the text changes because of SetText, not because of the user
    bool liveUpdate_ = true;
    std::optional<uint64_t> lastOpeningClick_; // time in milliseconds
    bool hasClientEdge_ = true;
    Graphics::CColor textColor_;
    Graphics::CColor backgroundColor_;
    Graphics::CColor textBackgroundColor_;
    std::unique_ptr<Graphics::CSharedGDIHandle> background_; // a brush, created when it is first needed
    std::unique_ptr<Graphics::IFont> font_;
};

} // namespace Ardel::GUI::Widgets
