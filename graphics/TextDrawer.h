// Shows the text of an observable value and, if wanted, takes its size from it.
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

    explicit CTextDrawer(Core::TIConstValue<const char*>& text); // which must outlive the drawer
    ~CTextDrawer() override;

    void SetTextColor(const CColor& color) { Change(textColor_, color); }
    const CColor& GetTextColor() const { return textColor_; }
    void SetBackgroundColor(const CColor& color) { Change(backgroundColor_, color); }
    const CColor& GetBackgroundColor() const { return backgroundColor_; }
    void SetTransparent(bool on) { Change(transparent_, on); } // else on the background colour
    void SetTruncation(EFit fit) { Change(fit_, fit); }
    void SetFont(const IFont& font); // keeps a copy
    void SetTextFormat(const CTextFormat& format);
    const CTextFormat& GetTextFormat() const { return format_; }
    void SetAutoSize(bool both) { SetAutoSize(both, both); }
    void SetAutoSize(bool width, bool height);

    // Of the whole text, with a surface or without.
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
