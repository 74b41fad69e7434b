// Loads the images that attributes name, with their masks and their variants for the states of a widget.
#pragma once

#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/parser/SkinParser.h"
#include "graphics/ImageFile.h"
#include "graphics/ImageGraphics.h"
#include "widgets/PushableWidgetState.h"

namespace Ardel::AppEngine {

struct CSkinImage : Graphics::CLoadedImage {
    std::unique_ptr<Graphics::ISharedBitmap> mouseMask; // null: the whole image takes the mouse
};

// The parts are joined to the attribute's name: {"image", "_hover"} means "image_hover". If this attribute is
// missing and "image" is "knob.png", the image is "knob_hover.png" or, if that doesn't exist, "knob.png".
CSkinImage LoadImageAttribute(CSkinParser& parser, const CSkinParser::Attributes& attributes,
                              const CSkinParser::Parts& parts);

// Stores the image in the catalogue. If it can't be loaded, returns false and changes nothing.
template <class Catalog>
bool SetImageFromAttribute(Catalog& catalog, int index, CSkinParser& parser,
                           const CSkinParser::Attributes& attributes, const CSkinParser::Parts& parts) {
    const CSkinImage loaded = LoadImageAttribute(parser, attributes, parts);
    if (!loaded.image) return false;
    constexpr uint8_t opaque = 255;
    if (loaded.hasAlpha)
        catalog.SetAlphaImage(index, *loaded.image, loaded.mouseMask.get(), opaque);
    else
        catalog.SetNormalImage(index, *loaded.image, loaded.mouseMask.get());
    return true;
}
bool SetImageFromAttribute(Graphics::CImageGraphics& graphics, CSkinParser& parser,
                           const CSkinParser::Attributes& attributes, const CSkinParser::Parts& parts);

namespace PushableWidget = DataModel::GUIWidgets::PushableWidget;

struct CStateImage {
    PushableWidget::EStateValue state;
    const char* suffix; // for the names of attributes and files
};
inline constexpr CStateImage StateImages[] = {{PushableWidget::kNormal, ""},
                                              {PushableWidget::kDisabled, "_disabled"},
                                              {PushableWidget::kHover, "_hover"},
                                              {PushableWidget::kFocus, "_focus"},
                                              {PushableWidget::kPushed, "_pushed"}};

template <class Catalog>
void LoadStateImages(Catalog& catalog, CSkinParser& parser, const CSkinParser::Attributes& attributes) {
    for (const CStateImage& state : StateImages)
        SetImageFromAttribute(catalog, state.state, parser, attributes, {"image", state.suffix});
}

// A film strip is an image that contains several frames, one for each position of the widget's parameter.
template <class Strip>
void ReadStripAttributes(Strip& strip, const CSkinParser::Attributes& attributes) {
    strip.SetImagesCount(GetAttributeAsInt(attributes, "images_count", 2));
    strip.SetVertical(!IsAttributeEqual(attributes, "image_orientation", "horizontal"));
}

} // namespace Ardel::AppEngine
