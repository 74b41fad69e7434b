#include "graphics/ImageFile.h"

#include "foundation/core/CharString.h"
#include "foundation/system/Folders.h"
#include "platform/drawing/Icons.h"

#include <csetjmp>
#include <cstdio>
#include <filesystem>
#include <png.h>
#include <span>
#include <vector>

namespace Ardel::Graphics {

namespace {

// Larger images are refused: a small file can contain gigabytes of pixels, if they have the same colour.
constexpr int64_t MaxPixels = int64_t{1} << 26; // 256 MB

// If a file is invalid, libpng leaves its functions with longjmp. ReadHeader and ReadRows therefore call
// setjmp, and have no local variables with destructors, which would not be called.
class CPngReader {
public:
    explicit CPngReader(FILE* file) : file_(file) {
        const auto fail = [](png_structp png, png_const_charp) { png_longjmp(png, 1); };
        const auto ignore = [](png_structp, png_const_charp) {};
        png_ = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, fail, ignore);
        if (png_) info_ = png_create_info_struct(png_);
    }
    CPngReader(const CPngReader&) = delete;
    CPngReader& operator=(const CPngReader&) = delete;
    ~CPngReader() { png_destroy_read_struct(&png_, &info_, nullptr); }

    // Makes ReadRows convert all kinds of pixels to four bytes: blue, green, red and alpha.
    bool ReadHeader() {
        if (!png_ || !info_ || setjmp(png_jmpbuf(png_))) return false; // libpng jumps here after an error
        png_init_io(png_, file_);
        png_read_info(png_, info_);
        png_set_expand(png_);
        png_set_strip_16(png_);
        png_set_gray_to_rgb(png_);
        png_set_bgr(png_);
        png_set_filler(png_, 0xFF, PNG_FILLER_AFTER);
        png_set_interlace_handling(png_);
        png_read_update_info(png_, info_);
        return png_get_rowbytes(png_, info_) == size_t{4} * png_get_image_width(png_, info_);
    }
    Core::C2DSize GetSize() const {
        return {static_cast<int32_t>(png_get_image_width(png_, info_)),
                static_cast<int32_t>(png_get_image_height(png_, info_))};
    }
    bool ReadRows(png_bytepp rows) {
        if (setjmp(png_jmpbuf(png_))) return false;
        png_read_image(png_, rows);
        return true;
    }

private:
    FILE* file_;
    png_structp png_ = nullptr;
    png_infop info_ = nullptr;
};

} // namespace

CLoadedImage LoadPNGFile(const char* path) {
    const Core::CCharString found = System::FindPathIgnoringCase(path);
    std::error_code error;
    if (!std::filesystem::is_regular_file(found.GetString(), error)) return {}; // opening a pipe could block
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(found.GetString(), "rb"), std::fclose);
    if (!file) return {};
    CPngReader reader(file.get());
    if (!reader.ReadHeader()) return {};
    const Core::C2DSize size = reader.GetSize();
    if (int64_t{size.width} * size.height > MaxPixels) return {};
    auto image = std::make_unique<CSharedImage>(CreateDIB(size, 32));
    if (!image->GetHandle()) return {};

    const std::span<uint32_t> pixels = GetBitmapPixels(image->GetHandle());
    std::vector<png_bytep> rows;
    for (int y = size.height - 1; y >= 0; --y) // the bitmap begins with the bottom row
        rows.push_back(reinterpret_cast<png_bytep>(&pixels[static_cast<size_t>(y) * size.width]));
    if (!reader.ReadRows(rows.data())) return {};

    bool hasAlpha = false;
    for (uint32_t& pixel : pixels) {
        const bool isOpaque = pixel >> 24 == 0xFF;
        if (isOpaque) continue;
        pixel = Premultiplied(pixel);
        hasAlpha = true;
    }
    return {std::move(image), hasAlpha};
}

std::unique_ptr<ISharedImage> ConvertTo32Bits(std::unique_ptr<ISharedImage> image) {
    if (!image || image->GetBitsPerPixel() != 24) return image;
    CDIBBitmap converted(image->GetSize(), 32);
    if (!converted.GetHandle()) return image;
    DrawImageIntoBitmap(*image, converted, nullptr, {});
    return converted.CreateImage();
}

CLoadedImage LoadBitmapFile(const char* path) {
    const HANDLE handle = LoadImageA(nullptr, System::FindPathIgnoringCase(path).GetString(), IMAGE_BITMAP, 0,
                                     0, LR_LOADFROMFILE | LR_CREATEDIBSECTION | LR_DEFAULTSIZE);
    if (!handle) return {};
    auto image = std::make_unique<CSharedImage>(static_cast<HBITMAP>(handle));
    if (image->GetBitsPerPixel() == 32) {
        for (uint32_t& pixel : GetBitmapPixels(image->GetHandle()))
            pixel = Premultiplied(pixel);
        return {.image = std::move(image), .hasAlpha = true};
    }
    return {.image = ConvertTo32Bits(std::move(image)), .hasAlpha = false};
}

CLoadedImage LoadImageFile(const char* path) {
    Core::CCharString extension = Core::CCharString(path).DuplicateExtension();
    extension.MakeLower();
    return extension == ".png" ? LoadPNGFile(path) : LoadBitmapFile(path);
}

} // namespace Ardel::Graphics
