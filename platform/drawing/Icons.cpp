#include "platform/drawing/Icons.h"

#include "platform/InputFile.h"
#include "platform/drawing/Bitmap.h"
#include "platform/drawing/Dib.h"
#include "platform/drawing/MessageIcons.h"

#include <algorithm>
#include <iterator>
#include <map>

namespace {

using Bytes = std::span<const uint8_t>;

struct Icon : drawing::Object {
    explicit Icon(IconImage picture) : image(std::make_shared<const IconImage>(std::move(picture))) {}
    const std::shared_ptr<const IconImage> image;
};

template <typename Record>
Record ReadRecord(Bytes bytes, size_t offset) {
    Record record;
    std::memcpy(&record, bytes.data() + offset, sizeof record);
    return record;
}

HBITMAP ReadBitmap(Bytes file) {
    constexpr size_t fileHeaderSize = 14, pixelOffsetPosition = 10;
    if (file.size() < fileHeaderSize || file[0] != 'B' || file[1] != 'M') return nullptr;
    const uint32_t pixelOffset = ReadRecord<uint32_t>(file, pixelOffsetPosition);
    if (pixelOffset < fileHeaderSize) return nullptr;
    constexpr bool isCursor = false;
    const auto dib = drawing::Dib::Read(file.subspan(fileHeaderSize), pixelOffset - fileHeaderSize, isCursor);
    if (!dib) return nullptr;
    const drawing::BitmapFormat format{.bits = dib->bits, .isTopDown = false, .isSection = true};
    auto bitmap = std::make_shared<drawing::Bitmap>(dib->width, dib->height, format, dib->colors);
    if (!*bitmap) return nullptr;
    for (int y = 0; y < dib->height; y++) {
        if (dib->hasBitmapLayout)
            std::ranges::copy(dib->Row(y), bitmap->Pixels().Row(y));
        else
            bitmap->Pixels().Write(0, y, dib->width, dib->ReadColors(y).data());
    }
    return static_cast<HBITMAP>(drawing::AddObject(std::move(bitmap)));
}

uint32_t Premultiply(uint32_t color) {
    const uint32_t alpha = color >> 24;
    const auto channel = [&](int shift) { return (color >> shift & 0xFF) * alpha / 255 << shift; };
    return alpha << 24 | channel(16) | channel(8) | channel(0);
}

// Makes masked black pixels transparent, and all others opaque. The mask has 1 bit for each pixel, and starts
// with the bottom row. Returns false if it is incomplete.
bool ApplyMask(IconImage& image, Bytes mask) {
    const int width = image.size.cx, height = image.size.cy;
    const size_t stride = (static_cast<size_t>(width) + 31) / 32 * 4; // rows are padded to 32 bits
    if (mask.size() < stride * static_cast<size_t>(height)) return false;
    for (int y = 0; y < height; y++) {
        const uint8_t* maskRow = mask.data() + stride * static_cast<size_t>(height - 1 - y);
        for (int x = 0; x < width; x++) {
            uint32_t& pixel = image.pixels[static_cast<size_t>(y * width + x)];
            constexpr int maskBits = 1;
            const bool isMasked = drawing::ReadIndex(maskRow, x, maskBits) != 0;
            const bool isBlack = (pixel & 0xFFFFFF) == 0;
            if (!isMasked)
                pixel |= drawing::opaque;
            else if (isBlack)
                pixel = 0; // transparent
            else
                pixel = drawing::opaque; // black: the file asks to invert the screen, which isn't supported
        }
    }
    return true;
}

// The bytes contain a picture, followed by a 1-bit mask of its transparent pixels.
std::optional<IconImage> ReadCursorPicture(Bytes bytes, POINT hotSpot) {
    constexpr size_t rightAfterColors = 0;
    constexpr bool isCursor = true;
    const auto dib = drawing::Dib::Read(bytes, rightAfterColors, isCursor);
    constexpr int maxSize = 256;
    if (!dib || dib->width > maxSize || dib->height > maxSize) return std::nullopt;
    IconImage image{.size = {dib->width, dib->height}, .hotSpot = hotSpot, .pixels = {}};
    for (int y = 0; y < dib->height; y++)
        std::ranges::copy(dib->ReadColors(y), std::back_inserter(image.pixels));
    const auto hasAlpha = [](uint32_t color) { return color >> 24 != 0; };
    if (dib->bits == 32 && std::ranges::any_of(image.pixels, hasAlpha)) { // needs no mask
        std::ranges::transform(image.pixels, image.pixels.begin(), Premultiply);
        return image;
    }
    if (!ApplyMask(image, dib->trailingBytes)) return std::nullopt;
    return image;
}

HCURSOR ReadCursor(Bytes file) {
    struct FileHeader {
        uint16_t reserved, type, count;
    };
    struct Entry {
        uint8_t width, height, colors, reserved;
        uint16_t hotX, hotY;
        uint32_t size, offset;
    };
    static_assert(sizeof(Entry) == 16);
    constexpr uint16_t cursorType = 2;
    if (file.size() < sizeof(FileHeader)) return nullptr;
    const FileHeader header = ReadRecord<FileHeader>(file, 0);
    if (header.type != cursorType) return nullptr;
    const size_t count = std::min<size_t>(header.count, (file.size() - sizeof(FileHeader)) / sizeof(Entry));

    // Uses the picture closest to 32 pixels; of several, the last one, which usually has the most colours.
    std::optional<IconImage> best;
    const auto distance = [](const IconImage& image) { return std::abs(image.size.cx - 32); };
    for (size_t i = 0; i < count; i++) {
        const Entry entry = ReadRecord<Entry>(file, sizeof(FileHeader) + i * sizeof(Entry));
        if (entry.offset > file.size()) continue;
        const Bytes picture =
            file.subspan(entry.offset, std::min<size_t>(entry.size, file.size() - entry.offset));
        auto image = ReadCursorPicture(picture, {entry.hotX, entry.hotY});
        if (image && (!best || distance(*image) <= distance(*best))) best = std::move(image);
    }
    return best ? drawing::MakeObject<HCURSOR, Icon>(std::move(*best)) : nullptr;
}

std::optional<std::vector<uint8_t>> ReadFile(const char* path) {
    std::ifstream file = OpenInputFile(path ? path : "");
    if (!file) return std::nullopt;
    return std::vector<uint8_t>(std::istreambuf_iterator<char>(file), {});
}

// Reverses MAKEINTRESOURCEA. Returns 0 if the name is a text.
int GetResourceNumber(const char* name) {
    const auto number = reinterpret_cast<uintptr_t>(name);
    return number < 0x10000 ? static_cast<int>(number) : 0;
}

template <typename Create>
HICON GetStandardPicture(int id, Create createImage) {
    static std::mutex lock;
    static std::map<int, HICON>& handles = *new std::map<int, HICON>;
    std::lock_guard guard(lock);
    HICON& handle = handles[id];
    if (!handle) handle = static_cast<HICON>(KeepForever(drawing::MakeObject<HICON, Icon>(createImage())));
    return handle;
}

} // namespace

HANDLE LoadImageA(HINSTANCE, const char* path, UINT type, int, int, UINT flags) {
    if (!(flags & LR_LOADFROMFILE)) return nullptr;
    if (type == IMAGE_CURSOR) return LoadCursorFromFileA(path);
    const auto file = ReadFile(path);
    return file && type == IMAGE_BITMAP ? ReadBitmap(*file) : nullptr;
}

HCURSOR LoadCursorA(HINSTANCE module, const char* name) {
    const int id = GetResourceNumber(name);
    const auto standardCursors = {IDC_ARROW,    IDC_IBEAM,    IDC_WAIT,       IDC_CROSS,  IDC_UPARROW,
                                  IDC_SIZENWSE, IDC_SIZENESW, IDC_SIZEWE,     IDC_SIZENS, IDC_SIZEALL,
                                  IDC_NO,       IDC_HAND,     IDC_APPSTARTING};
    const auto hasThisId = [id](const char* cursor) { return GetResourceNumber(cursor) == id; };
    if (module || std::ranges::none_of(standardCursors, hasThisId)) return nullptr;
    return GetStandardPicture(id, [id] { return IconImage{.standard = id, .pixels = {}}; });
}

HCURSOR LoadCursorFromFileA(const char* path) {
    const auto file = ReadFile(path);
    return file ? ReadCursor(*file) : nullptr;
}

HCURSOR CreateCursorFromPixels(SIZE size, POINT hotSpot, const uint32_t* pixels) {
    return drawing::MakeObject<HCURSOR, Icon>(
        IconImage{.size = size, .hotSpot = hotSpot, .pixels = {pixels, pixels + size.cx * size.cy}});
}

BOOL DestroyCursor(HCURSOR cursor) { return drawing::Find<Icon>(cursor) && drawing::RemoveObject(cursor); }

HICON LoadIconA(HINSTANCE module, const char* name) {
    const int id = GetResourceNumber(name);
    const auto kind = drawing::FindMessageIcon(id);
    if (module || !kind) return nullptr;
    const int uniqueId = -id; // some cursors have the same numbers as icons
    return GetStandardPicture(uniqueId, [&] { return drawing::PaintMessageIcon(*kind); });
}

std::shared_ptr<const IconImage> FindIcon(HICON handle) {
    const auto icon = drawing::Find<Icon>(handle);
    return icon ? icon->image : nullptr;
}

BOOL DrawIcon(HDC dc, int x, int y, HICON handle) {
    const auto icon = FindIcon(handle);
    if (!icon || icon->pixels.empty()) return FALSE;
    const drawing::Bitmap picture(icon->size.cx, icon->size.cy, drawing::withAlpha);
    std::memcpy(picture.Bits(), icon->pixels.data(), icon->pixels.size() * sizeof(uint32_t));
    return drawing::BlendBitmap(dc, x, y, picture);
}
