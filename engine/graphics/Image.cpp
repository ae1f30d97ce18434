/*
 * Converts PNG and JPEG data to and from Image, and resizes and crops such images. Decoding picks
 * the format by the leading bytes, checks the size in the header before allocating pixels, and
 * turns library errors into exceptions. Reading and writing both flip the rows, since the files
 * store the top row first and Image the bottom row. Resizing makes two passes with precomputed
 * weights, first along the rows, then along the columns.
 */
#include "engine/graphics/Image.h"

#include <algorithm>
#include <cmath>
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <jpeglib.h>
#include <png.h>

#include "engine/base/Object.h"

namespace engine {
namespace {

bool IsPng(std::span<const std::byte> bytes) {
    // The length is tested first because png_sig_cmp reads all eight bytes; it returns 0 on a
    // match.
    return bytes.size() >= 8 && png_sig_cmp(reinterpret_cast<png_const_bytep>(bytes.data()), 0, 8) == 0;
}
bool IsJpeg(std::span<const std::byte> bytes) {
    return bytes.size() >= 3 && bytes[0] == std::byte{0xFF} && bytes[1] == std::byte{0xD8};
}

Image DecodePng(std::span<const std::byte> bytes, unsigned maxSide) {
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size()))
        throw Error(std::string("damaged PNG: ") + png.message);
    if (png.width > maxSide || png.height > maxSide) {
        // libpng still holds its read state here. The failing calls above and below release it
        // themselves, but this early exit has to do so explicitly.
        png_image_free(&png);
        throw Error("PNG is too large");
    }
    // libpng converts grey, palette and 16-bit files to this format, so a row is always width * 4
    // bytes. At the default limit, the largest picture takes 16384 * 16384 * 4 bytes, or 1 GiB.
    png.format = PNG_FORMAT_RGBA;
    Image image(static_cast<int>(png.width), static_cast<int>(png.height));
    // A negative stride reads the rows from the bottom up.
    if (!png_image_finish_read(&png, nullptr, image.pixels.data(), -image.width * 4, nullptr))
        throw Error(std::string("damaged PNG: ") + png.message);
    return image;
}

// libjpeg reports errors through a function that must not return.
struct JpegErrors {
    // Must stay the first member: error_exit casts the address of the manager back to JpegErrors.
    jpeg_error_mgr manager;
    std::jmp_buf back;
    char message[JMSG_LENGTH_MAX] = {};

    JpegErrors() {
        jpeg_std_error(&manager);
        manager.error_exit = [](j_common_ptr jpeg) {
            auto* self = reinterpret_cast<JpegErrors*>(jpeg->err);
            // The text is formatted before the jump, because the code after setjmp destroys the
            // jpeg object before it throws.
            jpeg->err->format_message(jpeg, self->message);
            std::longjmp(self->back, 1);
        };
        // Keeps warnings off stderr. libjpeg still counts them, and DecodeJpeg reads that count.
        manager.output_message = [](j_common_ptr) {};
    }
};

Image DecodeJpeg(std::span<const std::byte> bytes, unsigned maxSide) {
    jpeg_decompress_struct jpeg;
    JpegErrors errors;
    jpeg.err = &errors.manager;
    // Objects with destructors are declared above setjmp, since a longjmp that skips a destructor
    // is undefined in C++.
    Image image;
    std::vector<JSAMPLE> row;
    if (setjmp(errors.back)) {
        jpeg_destroy_decompress(&jpeg);
        throw Error(std::string("damaged JPEG: ") + errors.message);
    }
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    if (jpeg.image_width > maxSide || jpeg.image_height > maxSide) {
        jpeg_destroy_decompress(&jpeg);
        throw Error("JPEG is too large");
    }
    // Has to stand between jpeg_read_header, which sets a default, and jpeg_start_decompress,
    // which uses it. Grey files are expanded to RGB; libjpeg has no conversion from CMYK, so such
    // a file ends in the error branch.
    jpeg.out_color_space = JCS_RGB;
    jpeg_start_decompress(&jpeg);
    image = Image(static_cast<int>(jpeg.output_width), static_cast<int>(jpeg.output_height));
    row.resize(static_cast<std::size_t>(image.width) * 3);
    while (jpeg.output_scanline < jpeg.output_height) {
        // Taken before the read, which advances output_scanline. In an image 100 pixels high,
        // scanline 0 goes to row 99.
        const int y = image.height - 1 - static_cast<int>(jpeg.output_scanline);
        JSAMPROW rows[] = {row.data()};
        jpeg_read_scanlines(&jpeg, rows, 1);
        for (int x = 0; x < image.width; ++x)
            image.At(x, y) = {row[x * 3 + 0], row[x * 3 + 1], row[x * 3 + 2], 255};
    }
    // libjpeg only warns about missing data and fills in the rest, so without this test a
    // truncated file would pass as a picture.
    const bool damaged = jpeg.err->num_warnings > 0;  // cut short, or garbage in between
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
    if (damaged) throw Error("damaged JPEG: data are missing");
    return image;
}

// The source pixels that contribute to one target pixel, and their weights.
struct Footprint {
    int first;
    std::vector<float> weights;
};
// Builds a tent filter for one axis; both sizes must be at least 1. From 8 to 2 pixels, scale and
// radius are 4 and target 0 is centred at 1.5. It covers sources 0 to 5 with weights 0.625, 0.875,
// 0.875, 0.625, 0.375 and 0.125, each then divided by their sum, 3.5. When enlarging, the radius
// stays 1, which gives linear interpolation.
std::vector<Footprint> Footprints(int from, int to) {
    const float scale = static_cast<float>(from) / static_cast<float>(to);
    const float radius = std::max(1.0f, scale);
    std::vector<Footprint> footprints(to);
    for (int i = 0; i < to; ++i) {
        const float center = (i + 0.5f) * scale - 0.5f;
        Footprint& footprint = footprints[i];
        footprint.first = std::max(0, static_cast<int>(std::ceil(center - radius)));
        const int last = std::min(from - 1, static_cast<int>(std::floor(center + radius)));
        float sum = 0;
        for (int s = footprint.first; s <= last; ++s) {
            footprint.weights.push_back(std::max(0.0f, 1 - std::abs(s - center) / radius));
            sum += footprint.weights.back();
        }
        // Tents cut off at the border would otherwise darken it. Some source pixel lies within
        // half a pixel of the centre, so the sum is not zero.
        for (float& weight : footprint.weights)
            weight /= sum;
    }
    return footprints;
}

}  // namespace

Image DecodeImage(std::span<const std::byte> bytes, unsigned maxSide) {
    if (IsPng(bytes)) return DecodePng(bytes, maxSide);
    if (IsJpeg(bytes)) return DecodeJpeg(bytes, maxSide);
    throw Error("neither a PNG nor a JPEG picture");
}

std::vector<std::byte> EncodePng(const Image& image) {
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    png.width = static_cast<png_uint_32>(image.width);
    png.height = static_cast<png_uint_32>(image.height);
    png.format = PNG_FORMAT_RGBA;
    png.flags = PNG_IMAGE_FLAG_FAST;
    // An upper bound for the compressed size, so a single write is enough. The call replaces size
    // with the number of bytes used, and the vector is then cut to that.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::vector<std::byte> bytes(size);
    if (!png_image_write_to_memory(&png, bytes.data(), &size, 0, image.pixels.data(), -image.width * 4,
                                   nullptr))
        throw Error(std::string("cannot write a PNG: ") + png.message);
    bytes.resize(size);
    return bytes;
}

std::vector<std::byte> EncodeJpeg(const Image& image, int quality) {
    jpeg_compress_struct jpeg;
    JpegErrors errors;
    jpeg.err = &errors.manager;
    unsigned char* data = nullptr;
    unsigned long size = 0;
    std::vector<JSAMPLE> row(static_cast<std::size_t>(image.width) * 3);
    if (setjmp(errors.back)) {
        jpeg_destroy_compress(&jpeg);
        std::free(data);
        throw Error(std::string("cannot write a JPEG: ") + errors.message);
    }
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, &data, &size);
    jpeg.image_width = static_cast<JDIMENSION>(image.width);
    jpeg.image_height = static_cast<JDIMENSION>(image.height);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    // Derives the file's colour space from in_color_space, so that comes first. It also sets a
    // default quality, so jpeg_set_quality comes after it.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    for (int y = image.height - 1; y >= 0; --y) {
        for (int x = 0; x < image.width; ++x) {
            const Color32 pixel = image.At(x, y);
            row[x * 3 + 0] = pixel.r;
            row[x * 3 + 1] = pixel.g;
            row[x * 3 + 2] = pixel.b;
        }
        JSAMPROW rows[] = {row.data()};
        jpeg_write_scanlines(&jpeg, rows, 1);
    }
    // Flushes the remaining data and sets the final data and size, which the copy below relies on.
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    std::vector<std::byte> bytes(size);
    std::memcpy(bytes.data(), data, size);
    // jpeg_mem_dest allocates this buffer with malloc and leaves it to the caller;
    // jpeg_destroy_compress does not free it.
    std::free(data);
    return bytes;
}

Image Resized(const Image& image, int width, int height) {
    // A thumbnail of a very long, thin image may round to a side of 0, so each side is at least
    // one pixel.
    Image result(std::max(1, width), std::max(1, height));
    if (image.pixels.empty()) return result;
    // Colours are weighted by alpha, or transparent pixels would darken the edges.
    const std::vector<Footprint> columns = Footprints(image.width, result.width);
    const std::vector<Footprint> rowFootprints = Footprints(image.height, result.height);
    // The result of the first pass: already the target width, still the source height, with
    // colours multiplied by alpha and alpha itself in w.
    std::vector<Vector4> rows(static_cast<std::size_t>(result.width) * image.height);
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < result.width; ++x) {
            Vector4 sum;
            int from = columns[x].first;
            for (const float weight : columns[x].weights) {
                const Color32 pixel = image.At(from++, y);
                const float alpha = weight * pixel.a;
                sum.x += alpha * pixel.r, sum.y += alpha * pixel.g, sum.z += alpha * pixel.b, sum.w += alpha;
            }
            rows[static_cast<std::size_t>(y) * result.width + x] = sum;
        }
    }
    for (int y = 0; y < result.height; ++y) {
        for (int x = 0; x < result.width; ++x) {
            Vector4 sum;
            // Walks down one column of the first pass, so each step is a whole target row.
            std::size_t from = static_cast<std::size_t>(rowFootprints[y].first) * result.width + x;
            for (const float weight : rowFootprints[y].weights) {
                const Vector4& row = rows[from];
                sum.x += weight * row.x, sum.y += weight * row.y, sum.z += weight * row.z,
                    sum.w += weight * row.w;
                from += result.width;
            }
            // Nothing visible contributes, and dividing by zero alpha must be avoided; the pixel
            // keeps its transparent black fill.
            if (sum.w <= 0) continue;
            // Dividing by the summed alpha undoes the weighting. Opaque red and transparent black
            // in equal parts give x = 32512.5 and w = 127.5, so red stays 255 and alpha becomes
            // 128.
            const auto level = [&](float value) {
                return static_cast<std::uint8_t>(std::clamp(value / sum.w + 0.5f, 0.0f, 255.0f));
            };
            result.At(x, y) = {level(sum.x), level(sum.y), level(sum.z),
                               static_cast<std::uint8_t>(std::min(sum.w + 0.5f, 255.0f))};
        }
    }
    return result;
}

Image Cropped(const Image& image, int x, int y, int width, int height) {
    // The right edge is clamped to no less than the left, so the width cannot be negative. With an
    // image 100 wide, x = -10 and width = 30 give 0 to 20, while x = 120 gives 100 to 100, which
    // is empty.
    const int left = std::clamp(x, 0, image.width), right = std::clamp(x + width, left, image.width);
    const int bottom = std::clamp(y, 0, image.height), top = std::clamp(y + height, bottom, image.height);
    Image part(right - left, top - bottom);
    // With no columns there is no element whose address the loop could take; with no rows the loop
    // does not run.
    if (part.width == 0) return part;
    for (int row = 0; row < part.height; ++row)
        std::copy_n(&image.pixels[static_cast<std::size_t>(bottom + row) * image.width + left], part.width,
                    &part.pixels[static_cast<std::size_t>(row) * part.width]);
    return part;
}

Image MissingImage() {
    Image image(32, 32);
    for (int y = 0; y < 32; ++y) {
        for (int x = 0; x < 32; ++x)
            image.At(x, y) = (x / 8 + y / 8) % 2 ? Color32{255, 0, 200, 255} : Color32{70, 70, 70, 255};
    }
    return image;
}

}  // namespace engine
