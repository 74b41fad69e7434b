// Templates that add graphics to a button or a switch: either a picture for each state, or none, for a button
// that is part of the skin's background picture.
#pragma once

#include "widgets/2DEmptyGraphics.h"
#include "widgets/PushableImageWidgetGraphics.h"

namespace Ardel::DataModel::GUIWidgets {

// `Widget` is a class derived from CLightWidget that doesn't implement GetGraphics.
template <class Widget>
class TInvisibleWidget final : public Widget {
public:
    using Widget::Widget;
    Graphics::C2DEmptyGraphics* GetGraphics() override { return &graphics_; }

private:
    Graphics::C2DEmptyGraphics graphics_;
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
