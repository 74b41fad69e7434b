// Pictures that attributes name, each with its masks and the variants for the states of a widget.
#pragma once

#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/parser/SkinParser.h"
#include "graphics/ImageFile.h"
#include "graphics/ImageGraphics.h"
#include "widgets/PushableWidgetState.h"

namespace Ardel::AppEngine {

struct CSkinImage : Graphics::CLoadedImage {
    std::unique_ptr<Graphics::ISharedBitmap> mouseMask; // null: the whole picture takes the mouse
};

// The parts make the attribute's name: {"image", "_hover"}. Without that attribute it is the file
// beside the one of "image" whose name ends in "_hover", and else that of "image" itself.
CSkinImage LoadImageAttribute(CSkinParser& parser, const CSkinParser::Attributes& attributes,
                              const CSkinParser::Parts& parts);

// Gives the picture to whatever keeps pictures by index. Without one the place stays as it is.
template <class Catalog>
bool SetImageFromAttribute(Catalog& catalog, int index, CSkinParser& parser,
                           const CSkinParser::Attributes& attributes, const CSkinParser::Parts& parts) {
    const CSkinImage loaded = LoadImageAttribute(parser, attributes, parts);
    if (!loaded.image) return false;
    if (loaded.hasAlpha)
        catalog.SetAlphaImage(index, *loaded.image, loaded.mouseMask.get(), 255);
    else
        catalog.SetNormalImage(index, *loaded.image, loaded.mouseMask.get());
    return true;
}
bool SetImageFromAttribute(Graphics::CImageGraphics& graphics, CSkinParser& parser,
                           const CSkinParser::Attributes& attributes, const CSkinParser::Parts& parts);

namespace PushableWidget = DataModel::GUIWidgets::PushableWidget;

// The states of a widget in the order in which their pictures are read.
struct CStateImage {
    PushableWidget::EStateValue state;
    const char* suffix;
};
inline constexpr CStateImage StateImages[] = {{PushableWidget::kNormal, ""},
                                              {PushableWidget::kDisabled, "_disabled"},
                                              {PushableWidget::kHover, "_hover"},
                                              {PushableWidget::kFocus, "_focus"},
                                              {PushableWidget::kPushed, "_pushed"}};

// One picture for each state of a widget, numbered as the states are.
template <class Catalog>
void LoadStateImages(Catalog& catalog, CSkinParser& parser, const CSkinParser::Attributes& attributes) {
    for (const CStateImage& state : StateImages)
        SetImageFromAttribute(catalog, state.state, parser, attributes, {"image", state.suffix});
}

// How many frames a film strip has and how they lie. The parameter gets as many positions.
template <class Strip>
void ReadStripAttributes(Strip& strip, const CSkinParser::Attributes& attributes) {
    strip.SetImagesCount(GetAttributeAsInt(attributes, "images_count", 2));
    strip.SetVertical(!IsAttributeEqual(attributes, "image_orientation", "horizontal"));
}

} // namespace Ardel::AppEngine
