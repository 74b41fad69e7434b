#include "platform/display/X11Cursor.h"

#include "platform/drawing/Scale.h"

namespace platform {
namespace {

struct StandardCursor {
    int number; // as in drawing/Icons.h: 32512 is IDC_ARROW
    unsigned shape;
};
constexpr StandardCursor standardCursors[] = {
    {32512, XC_left_ptr},
    {32513, XC_xterm},
    {32514, XC_watch},
    {32515, XC_crosshair},
    {32516, XC_center_ptr},
    {32642, XC_bottom_right_corner},
    {32643, XC_bottom_left_corner},
    {32644, XC_sb_h_double_arrow},
    {32645, XC_sb_v_double_arrow},
    {32646, XC_fleur},
    {32648, XC_X_cursor},
    {32649, XC_hand2},
    {32650, XC_watch},
};

::Cursor CreateStandardCursor(::Display* connection, int number) {
    unsigned shape = XC_left_ptr;
    for (const StandardCursor& standard : standardCursors)
        if (standard.number == number) shape = standard.shape;
    return XCreateFontCursor(connection, shape);
}

struct CursorImage {
    std::vector<uint32_t> pixels;
    SIZE size;
    POINT hotSpot;
};

CursorImage EnlargeImage(const IconImage& image, int scale) {
    const RECT all{0, 0, image.size.cx, image.size.cy};
    return {.pixels = drawing::Enlarge(image.pixels.data(), all.right, all, scale),
            .size = {all.right * scale, all.bottom * scale},
            .hotSpot = {image.hotSpot.x * scale, image.hotSpot.y * scale}};
}

::Cursor CreateCursorFromImage(::Display* connection, Visual* visual, CursorImage image) {
    const auto width = static_cast<unsigned>(image.size.cx);
    const auto height = static_cast<unsigned>(image.size.cy);
    constexpr int bitsPerPixel = 32;
    // The pixels are copied to a pixmap on the X server, from which the cursor is created.
    const Pixmap pixmap =
        XCreatePixmap(connection, DefaultRootWindow(connection), width, height, bitsPerPixel);
    const GC graphics = XCreateGC(connection, pixmap, 0, nullptr);
    XImage* pixelsAsImage =
        XCreateImage(connection, visual, bitsPerPixel, ZPixmap, 0,
                     reinterpret_cast<char*>(image.pixels.data()), width, height, bitsPerPixel, 0);
    pixelsAsImage->byte_order = LSBFirst;
    XPutImage(connection, pixmap, graphics, pixelsAsImage, 0, 0, 0, 0, width, height);
    pixelsAsImage->data = nullptr; // XDestroyImage would free it, but it belongs to `image`
    XDestroyImage(pixelsAsImage);
    const Picture pixmapAsPicture = XRenderCreatePicture(
        connection, pixmap, XRenderFindStandardFormat(connection, PictStandardARGB32), 0, nullptr);
    const ::Cursor cursor =
        XRenderCreateCursor(connection, pixmapAsPicture, static_cast<unsigned>(image.hotSpot.x),
                            static_cast<unsigned>(image.hotSpot.y));
    XRenderFreePicture(connection, pixmapAsPicture);
    XFreeGC(connection, graphics);
    XFreePixmap(connection, pixmap);
    return cursor;
}

} // namespace

::Cursor CreateX11Cursor(::Display* connection, Visual* visual, const IconImage* image, int scale) {
    if (image && image->standard) return CreateStandardCursor(connection, image->standard);
    if (image && !image->pixels.empty())
        return CreateCursorFromImage(connection, visual, EnlargeImage(*image, scale));
    constexpr uint32_t transparent = 0;
    return CreateCursorFromImage(connection, visual,
                                 {.pixels = {transparent}, .size = {1, 1}, .hotSpot = {}});
}

} // namespace platform
