// Shows the text of an observable value, and can adapt its size to the text.
#pragma once

#include "foundation/core/Value.h"
#include "graphics/2DGraphics.h"
#include "graphics/Font.h"
#include "graphics/TextFormat.h"

namespace Ardel::Graphics {

class CTextDrawer : public C2DGraphicsBase {
public:
    // What happens to a text that is wider than its drawer.
    enum EFit { FitByClipping, FitByTruncation, FitByAbbreviation };

    explicit CTextDrawer(Core::TIConstValue<const char*>& text); // `text` must outlive the drawer
    ~CTextDrawer() override;

    void SetTextColor(const CColor& color) { Change(textColor_, color); }
    const CColor& GetTextColor() const { return textColor_; }
    void SetBackgroundColor(const CColor& color) { Change(backgroundColor_, color); }
    const CColor& GetBackgroundColor() const { return backgroundColor_; }
    void SetTransparent(bool transparent) { Change(transparent_, transparent); }
    void SetTruncation(EFit fit) { Change(fit_, fit); }
    void SetFont(const IFont& font); // stores a copy
    void SetTextFormat(const CTextFormat& format);
    const CTextFormat& GetTextFormat() const { return format_; }
    void SetAutoSize(bool both) { SetAutoSize(both, both); }
    void SetAutoSize(bool width, bool height);

    // Measures the whole text, even if it is shortened for drawing. The surface may be null.
    Core::C2DSize MeasureText(int maximumWidth, IDrawSurface* surface = nullptr) const;

    void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint&) override { return true; }
    bool IsTransparent() const override { return transparent_; }

private:
    void OnTextChanged();
    void UpdateAutoSize();
    Core::CCharString GetFittingText(IDrawSurface& surface) const;

    Core::TIConstValue<const char*>& text_;
    std::unique_ptr<IFont> font_;
    CTextFormat format_;
    CColor textColor_;
    CColor backgroundColor_;
    bool transparent_ = false;
    bool autoWidth_ = true;
    bool autoHeight_ = true;
    EFit fit_ = FitByClipping;
    Core::TCommand<CTextDrawer> textListener_{this, &CTextDrawer::OnTextChanged};
};

} // namespace Ardel::Graphics
