// Whatever can be pressed comes in two kinds: with a picture for each of its states, or invisible
// over artwork that others draw.
#pragma once

#include "widgets/2DEmptyGraphics.h"
#include "widgets/PushableImageWidgetGraphics.h"

namespace Ardel::DataModel::GUIWidgets {

// Widget is a light widget without graphics.
template <class Widget>
class TInvisibleWidget final : public Widget {
public:
    using Widget::Widget;
    Graphics::C2DEmptyGraphics* GetGraphics() override { return &graphics_; }

private:
    Graphics::C2DEmptyGraphics graphics_{true, true};
    GUI::CLightWidget::CGraphicsConnection connection_{*this};
};

template <class Widget>
class TPushableImageWidget final : public Widget {
public:
    using Widget::Widget;
    CPushableImageWidgetGraphics* GetGraphics() override { return &graphics_; }

private:
    CPushableImageWidgetGraphics graphics_{this->GetState()};
    GUI::CLightWidget::CGraphicsConnection connection_{*this};
};

} // namespace Ardel::DataModel::GUIWidgets
