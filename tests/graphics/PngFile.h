// Creates PNG files of any kind for tests.
#pragma once

#include <png.h>
#include <string>
#include <vector>

struct CPngFile {
    png_uint_32 width;
    int bits; // per channel
    int colorType;
    // The number of rows is the height of the image. Each string must hold all bytes of a row,
    // because libpng gets just a pointer and reads as many as the width, bits and colour type
    // require.
    std::vector<std::string> rows; // in the pixel format of the file
    int interlace = PNG_INTERLACE_NONE;
    std::vector<png_color> palette = {};
    std::string paletteAlpha = {};

    std::string GetBytes() const {
        std::string bytes;
        png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        png_set_write_fn(
            png, &bytes,
            [](png_structp writer, png_bytep data, size_t size) {
                static_cast<std::string*>(png_get_io_ptr(writer))
                    ->append(reinterpret_cast<const char*>(data), size);
            },
            nullptr);
        png_set_IHDR(png, info, width, static_cast<png_uint_32>(rows.size()), bits, colorType, interlace,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        // The palette and its alpha must be set before png_write_info, which writes them ahead of
        // the pixels.
        if (!palette.empty()) png_set_PLTE(png, info, palette.data(), static_cast<int>(palette.size()));
        if (!paletteAlpha.empty())
            png_set_tRNS(png, info, reinterpret_cast<png_const_bytep>(paletteAlpha.data()),
                         static_cast<int>(paletteAlpha.size()), nullptr);
        png_write_info(png, info);
        // These point into the rows without copying them.
        std::vector<png_bytep> pointers;
        for (const std::string& row : rows)
            pointers.push_back(reinterpret_cast<png_bytep>(const_cast<char*>(row.data())));
        // Takes complete rows even for an interlaced file, and splits them into passes itself.
        png_write_image(png, pointers.data());
        png_write_end(png, info);
        png_destroy_write_struct(&png, &info);
        return bytes;
    }
};
