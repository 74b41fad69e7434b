// What a widget shows: an object that has a size, draws itself, and sends an event when it must be redrawn.
#pragma once

#include "foundation/core/Event.h"
#include "foundation/core/Geometry.h"
#include "foundation/description/ActionInfo.h"
#include "graphics/Color.h"

namespace Ardel::Graphics {

class IDrawSurface;
class ISimple2DRegion;

class IConst2DSize {
public:
    virtual Core::C2DSize GetSize() const = 0;
    virtual Core::IEventProvider& GetSizeChangedEvent() = 0;
    virtual ~IConst2DSize() = default;
};

class I2DSize : public virtual IConst2DSize {
public:
    virtual void SetSize(const Core::C2DSize& size) = 0;
};

class I2DDrawer {
public:
    // The surface's origin is the object's top left corner. If `clip` is null, everything is drawn.
    virtual void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) = 0;
    // Whether the object takes the mouse at this point. It may refuse that in its transparent parts.
    virtual bool HitTest(const Core::C2DPoint& point) = 0;
    virtual ~I2DDrawer() = default;
};

class I2DGraphics : public virtual I2DDrawer, public virtual I2DSize, public I2DGraphicsBase {
public:
    virtual Core::TIArgEventProvider<const Core::C2DRectangle&>& GetRedrawEvent() = 0;
    virtual bool IsTransparent() const = 0; // true if anything behind the object can be visible
};

class C2DGraphicsBase : public virtual I2DGraphics {
public:
    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    void SetSize(const Core::C2DSize& size) override;
    Core::TIArgEventProvider<const Core::C2DRectangle&>& GetRedrawEvent() override { return redraw_; }

protected:
    void NotifyChanged(); // the whole object must be drawn again
    void NotifyChanged(const Core::C2DRectangle& part) { redraw_.Notify(part); }
    template <class T>
    void Change(T& setting, const T& value) {
        if (setting == value) return;
        setting = value;
        NotifyChanged();
    }
    Core::C2DRectangle GetPaintedArea(const ISimple2DRegion* clip) const;
    bool IsFilledBy(const Core::C2DSize& picture) const {
        return picture.width >= size_.width && picture.height >= size_.height;
    }

private:
    Core::C2DSize size_;
    Core::CEventProvider sizeChanged_;
    Core::TArgEventProvider<const Core::C2DRectangle&> redraw_;
};

class CColorDrawer : public C2DGraphicsBase {
public:
    CColorDrawer(const CColor& color, bool catchesMouse) : color_(color), catchesMouse_(catchesMouse) {}
    void SetColor(const CColor& color) { Change(color_, color); }
    void Draw(IDrawSurface& surface, const ISimple2DRegion* clip) override;
    bool HitTest(const Core::C2DPoint&) override { return catchesMouse_; }
    bool IsTransparent() const override { return false; }

private:
    CColor color_;
    bool catchesMouse_;
};

} // namespace Ardel::Graphics
