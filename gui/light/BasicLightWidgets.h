// Light widgets that only show a text, any graphics or an image, and don't react to input.
#pragma once

#include "datamodel/CaptureString.h"
#include "graphics/ImageGraphics.h"
#include "graphics/TextDrawer.h"
#include "gui/light/LightWidget.h"

namespace Ardel::GUI::LightWidgets {

class CTextLightWidget : public CLightWidget {
public:
    explicit CTextLightWidget(bool transparent);
    Graphics::I2DGraphics* GetGraphics() override { return &drawer_; }

    DataModel::CCaptureText& GetText() { return text_; }
    Graphics::CTextDrawer& GetDrawer() { return drawer_; }

private:
    DataModel::CCaptureText text_{""};
    Graphics::CTextDrawer drawer_{text_};
    CGraphicsConnection connection_{*this};
};

class CGraphicsLightWidget : public CLightWidget {
public:
    CGraphicsLightWidget(Graphics::I2DGraphics* graphics, bool owned) : graphics_(graphics, owned) {}
    Graphics::I2DGraphics* GetGraphics() override { return graphics_.Get(); }

private:
    Core::TOwnership<Graphics::I2DGraphics> graphics_;
    CGraphicsConnection connection_{*this};
};

class CBitmapLightWidget : public CLightWidget {
public:
    Graphics::I2DGraphics* GetGraphics() override { return &image_; }

    Graphics::CImageGraphics& GetImage() { return image_; }

private:
    Graphics::CImageGraphics image_;
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::GUI::LightWidgets
