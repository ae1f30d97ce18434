// Sheets of sprites, drawn in SVG:
//
//     scale 2                               # pixels of the texture for one unit of the interface
//     define                                # for all sprites: gradients, filters
//         <linearGradient id="steel">...</linearGradient>
//     sprite panel 64x64 border 20          # or: border LEFT BOTTOM RIGHT TOP, pivot X Y
//         <rect width="64" height="64" rx="12" fill="url(#steel)"/>
//     sprite photo 304x228 image photo.jpg  # a PNG or JPEG file, scaled to that size
//     sprite tank 200x116
//         <image href="tank.template.json" width="200" height="116"/>
//
// An <image> names a .texture recipe, or a template whose meshes are drawn as large as the sprite (Thumbnail.h).
// "interface.sprites" becomes a SpriteAtlas, and content names its sprites "interface:panel".
#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <fstream>
#include <optional>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/content/Packing.h"
#include "engine/content/Template.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Sprite.h"
#include "engine/recipes/TextureRecipe.h"
#include "engine/recipes/Thumbnail.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

// Padding between sprites, in pixels. Filtering an atlas's smallest mip level reads up to 6 beyond a sprite's edge.
constexpr int kGap = 7;

// One sprite of the sheet. ReadSprite fills in the size, border and pivot, ReadSheet the SVG, and
// Place the position.
struct Drawing {
    std::string name, svg;
    std::string imageFile;      // shown instead of the SVG
    int width = 0, height = 0;  // in units
    Vector4 border;
    Vector2 pivot = {0.5f, 0.5f};
    int x = 0, y = 0;  // of its upper left corner, in pixels from the texture's
};

// The width and height are those of the texture in pixels, and stay 0 until Arrange has found a
// size that fits.
struct Sheet {
    float scale = 2;
    std::string definitions;
    std::vector<Drawing> drawings;
    int width = 0, height = 0;
};

// Reads numbers from `at` on and leaves `at` on the first word that is not one, where the caller
// goes on.
std::vector<float> ReadNumbers(std::span<const std::string_view> words, std::size_t& at) {
    std::vector<float> numbers;
    for (; at < words.size(); ++at) {
        float value = 0;
        const auto read = std::from_chars(words[at].data(), words[at].data() + words[at].size(), value);
        if (read.ec != std::errc()) break;
        numbers.push_back(value);
    }
    return numbers;
}

Drawing ReadSprite(std::span<const std::string_view> words) {
    Drawing drawing;
    if (words.size() < 3) throw Error("a sprite needs a name and a size, as in: sprite panel 64x64");
    drawing.name = words[1];
    // Without an "x" the whole word is the width and the height is read from nothing. What cannot
    // be read counts as 0 and ends in the error below.
    const std::size_t mark = std::min(words[2].find('x'), words[2].size());
    drawing.width = int(ParseInteger(words[2].substr(0, mark)).value_or(0));
    drawing.height = int(ParseInteger(words[2].substr(std::min(mark + 1, words[2].size()))).value_or(0));
    if (drawing.width <= 0 || drawing.height <= 0)
        throw Error(Format("{0} is not a size like 64x64", words[2]));
    for (std::size_t at = 3; at < words.size();) {
        const std::string_view option = words[at++];
        // The numbers are taken before the option is known, and their count then selects the
        // meaning: "border 20" sets all four sides, "border" with four numbers sets each.
        const std::vector<float> n = ReadNumbers(words, at);
        if (option == "image" && at < words.size())
            drawing.imageFile = words[at++];
        else if (option == "border" && n.size() == 1)
            drawing.border = {n[0], n[0], n[0], n[0]};
        else if (option == "border" && n.size() == 4)
            drawing.border = {n[0], n[1], n[2], n[3]};
        else if (option == "pivot" && n.size() == 2)
            drawing.pivot = {n[0], n[1]};
        else
            throw Error(Format("\"{0}\" with {1} numbers means nothing to a sprite", option, n.size()));
    }
    return drawing;
}

Sheet ReadSheet(std::string_view text) {
    Sheet sheet;
    // Receives the indented lines: the definitions or the SVG of the latest sprite. It is null
    // before the first of them, and an indented line is then read like any other.
    std::string* body = nullptr;
    int number = 0;
    for (std::string_view line : Split(text, '\n')) {
        ++number;
        const bool isInside = line.starts_with(' ') || line.starts_with('\t');
        // This comes before comments are cut off, because SVG needs its "#", as in url(#steel).
        if (isInside && body) {
            body->append(line).append("\n");
            continue;
        }
        line = Trim(line.substr(0, line.find('#')));
        if (line.empty()) continue;
        std::vector<std::string_view> words = Split(line, ' ');
        // Several spaces in a row leave empty words behind.
        std::erase(words, "");
        try {
            if (words[0] == "scale" && words.size() == 2) {
                std::size_t at = 1;
                const std::vector<float> numbers = ReadNumbers(words, at);
                if (numbers.empty() || numbers[0] <= 0) throw Error("the scale must be a positive number");
                sheet.scale = numbers[0];
            } else if (words[0] == "define" && words.size() == 1) {
                body = &sheet.definitions;
            } else if (words[0] == "sprite") {
                sheet.drawings.push_back(ReadSprite(words));
                // Adding a sprite may move the others in memory, so the pointer must be set anew
                // after each push_back.
                body = &sheet.drawings.back().svg;
            } else {
                throw Error(Format("\"{0}\" is neither scale, define nor sprite", line));
            }
        } catch (const Error& error) {
            // The errors thrown above know only their cause; the number of the line is added here.
            throw Error(Format("line {0}: {1}", number, error.what()));
        }
    }
    if (sheet.drawings.empty()) throw Error("the sheet has no sprites");
    return sheet;
}

/// Shelf-packs the sprites in this order into a texture of that width; returns the height that they take, or nothing when
/// one is too wide.
std::optional<int> Place(std::span<Drawing* const> order, float scale, int width) {
    // Rounds up, so that a sprite never gets less room than it needs: 33 units at a scale of 1.5
    // take 50 pixels.
    const auto pixels = [&](int units) { return int(std::ceil(float(units) * scale)); };
    int x = kGap, y = kGap, row = 0;
    for (Drawing* drawing : order) {
        const int spriteWidth = pixels(drawing->width), spriteHeight = pixels(drawing->height);
        if (spriteWidth + 2 * kGap > width) return std::nullopt;
        // The shelf is full, so the next one begins below its tallest sprite.
        if (x + spriteWidth + kGap > width) {
            x = kGap;
            y += row + kGap;
            row = 0;
        }
        drawing->x = x;
        drawing->y = y;
        x += spriteWidth + kGap;
        row = std::max(row, spriteHeight);
    }
    // A single sprite of 10 x 10 pixels needs 7 + 10 + 7 = 24 in each direction.
    return y + row + kGap;
}

/// Gives the sprites their places in the smallest texture that holds them.
void Arrange(Sheet& sheet) {
    constexpr int kMaxSide = 2048;  // which every OpenGL ES 3 driver supports
    constexpr int kStep = 4;        // so that the mip levels of an atlas divide evenly
    std::vector<Drawing*> order;
    for (Drawing& drawing : sheet.drawings)
        order.push_back(&drawing);
    // Tall sprites come first, so that those on a shelf are of similar height and waste little.
    // Pointers are sorted, which keeps the drawings in the order of the recipe, and the stable
    // sort makes the result repeatable.
    std::ranges::stable_sort(order, [](const Drawing* a, const Drawing* b) { return a->height > b->height; });
    for (int width = kStep; width <= kMaxSide; width += kStep) {
        const std::optional<int> needed = Place(order, sheet.scale, width);
        if (!needed) continue;
        // Rounds up to a multiple of kStep: 25 becomes 28.
        const int height = (*needed + kStep - 1) / kStep * kStep;
        // Only a smaller area replaces the best one so far, so of equal areas the narrowest
        // texture wins.
        if (height > kMaxSide || (sheet.width > 0 && width * height >= sheet.width * sheet.height)) continue;
        sheet.width = width;
        sheet.height = height;
    }
    if (sheet.width == 0)
        throw Error(Format("the sprites do not fit into a texture of {0} x {0} pixels", kMaxSide));
    // Every attempt overwrote the places, so the sprites are placed once more for the width that
    // won.
    Place(order, sheet.scale, sheet.width);
}

/// Replaces the file that each <image> names by a data URL.
void EmbedImages(Drawing& drawing, float scale, PackSource& source) {
    // The search is literal: an <image> with another attribute before href is left alone, and the
    // definitions are not searched.
    constexpr std::string_view kOpening = "<image href=\"";
    // The search goes on within the inserted data, which cannot match because Base64 has neither
    // "<" nor quotes.
    for (std::size_t at = 0; (at = drawing.svg.find(kOpening, at)) != std::string::npos;) {
        at += kOpening.size();
        const std::string file = drawing.svg.substr(at, drawing.svg.find('"', at) - at);
        // A template is drawn in the pixels of the whole sprite, 400 x 232 for 200x116 at a scale
        // of 2, whatever size the <image> itself has.
        const Image image =
            file.ends_with(".texture")
                ? BuildImage(source.ReadFile(file), FilesOf(source))
                : DrawThumbnail(source.ReadTree(file, {&Mesh::Class()}).Root(),
                                int(float(drawing.width) * scale), int(float(drawing.height) * scale));
        drawing.svg.replace(at, file.size(), "data:image/png;base64," + EncodeBase64(EncodePng(image)));
    }
}

// Draws all sprites as one document, so they share the definitions, and an id must not occur twice
// in the sheet.
Image RenderSvg(const Sheet& sheet) {
    std::string svg = Format(
        "<svg xmlns=\"http://www.w3.org/2000/svg\" "
        "xmlns:xlink=\"http://www.w3.org/1999/xlink\" width=\"{0}\" height=\"{1}\"><defs>",
        sheet.width, sheet.height);
    svg += sheet.definitions + "</defs>\n";
    for (const Drawing& drawing : sheet.drawings) {
        // The viewBox lets each sprite draw in its own units from 0, and the inner <svg> scales
        // them to pixels at the sprite's place.
        svg += Format("<svg x=\"{0}\" y=\"{1}\" width=\"{2}\" height=\"{3}\" viewBox=\"0 0 {4} {5}\">",
                      drawing.x, drawing.y, float(drawing.width) * sheet.scale,
                      float(drawing.height) * sheet.scale, drawing.width, drawing.height);
        svg += drawing.svg + "</svg>\n";
    }
    svg += "</svg>\n";

    const TemporaryFolder folder;
    const std::string base = JoinPath(folder.Path(), "sprites");
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // the program reads it.
    std::ofstream(base + ".svg") << svg;
    // Messages of the program go into a text file, which becomes part of the error.
    const std::string command = "rsvg-convert -o '" + base + ".png' '" + base + ".svg' 2> '" + base + ".txt'";
    if (std::system(command.c_str()) != 0)
        throw Error("rsvg-convert (package librsvg2-bin) failed: " + ReadFile(base + ".txt"));
    const std::string png = ReadFile(base + ".png");
    return DecodeImage(std::as_bytes(std::span(png)));
}

/// Alpha bleeding: transparent pixels take their neighbours' colour, since bilinear filtering mixes them in.
void Bleed(Image& image) {
    for (int pass = 0; pass < kGap; ++pass) {
        // Reading from a copy lets colour spread by exactly one pixel per pass in every direction;
        // otherwise it would run on along the order of the loops.
        const Image before = image;
        for (int y = 0; y < image.height; ++y) {
            for (int x = 0; x < image.width; ++x) {
                const Color32 own = before.At(x, y);
                // Only a pixel with all four values at zero counts as empty. One that has been
                // filled keeps an alpha of 0 but has a colour, so the next pass can spread it
                // further.
                if (own.a != 0 || own.r != 0 || own.g != 0 || own.b != 0) continue;
                int r = 0, g = 0, b = 0, count = 0;
                for (const auto& [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
                    if (x + dx < 0 || y + dy < 0 || x + dx >= image.width || y + dy >= image.height) continue;
                    const Color32 other = before.At(x + dx, y + dy);
                    if (other.a == 0 && other.r == 0 && other.g == 0 && other.b == 0) continue;
                    r += other.r;
                    g += other.g;
                    b += other.b;
                    ++count;
                }
                // The average of the neighbours that have a colour: reds of 200 and 100 give 150.
                // The alpha of 0 keeps the pixel invisible.
                if (count > 0)
                    image.At(x, y) = {std::uint8_t(r / count), std::uint8_t(g / count),
                                      std::uint8_t(b / count), 0};
            }
        }
    }
}

/// Repeats the edge pixels of a sprite once around it.
void ExtrudeEdges(Image& image, int left, int bottom, int width, int height) {
    for (int x = 0; x < width; ++x) {
        image.At(left + x, bottom - 1) = image.At(left + x, bottom);
        image.At(left + x, bottom + height) = image.At(left + x, bottom + height - 1);
    }
    // Starts one row below and ends one above the sprite, so the corners are filled from the rows
    // that the first loop wrote. The loops must stay in this order.
    for (int y = -1; y <= height; ++y) {
        image.At(left - 1, bottom + y) = image.At(left, bottom + y);
        image.At(left + width, bottom + y) = image.At(left + width - 1, bottom + y);
    }
}

void Paste(std::string_view file, const Rect& rect, Image& sheet) {
    const Image image =
        Resized(DecodeImage(std::as_bytes(std::span(file))), int(rect.width), int(rect.height));
    // Copies whole rows, alpha included, and so replaces what the SVG drew there instead of
    // blending with it.
    for (int y = 0; y < image.height; ++y)
        std::copy_n(&image.pixels[std::size_t(y) * image.width], image.width,
                    &sheet.At(int(rect.x), int(rect.y) + y));
}

// The steps depend on each other: images must be embedded and places known before the SVG is
// drawn, a pasted photo must be there before its edges are repeated, and Bleed comes last to fill
// what is still empty.
void PackSprites(PackSource& source, ByteWriter& packed) {
    Sheet sheet = ReadSheet(source.Text());
    for (Drawing& drawing : sheet.drawings)
        EmbedImages(drawing, sheet.scale, source);
    Arrange(sheet);
    Image image = RenderSvg(sheet);
    std::vector<SpriteAtlas::Entry> entries;
    for (const Drawing& drawing : sheet.drawings) {
        const Vector2 size = Vector2{float(drawing.width), float(drawing.height)} * sheet.scale;
        // Places count from the top, the atlas from the bottom: in a sheet 256 high, a sprite 128
        // high at y = 7 gets 256 - 7 - 128 = 121.
        const Rect rect = {float(drawing.x), float(sheet.height - drawing.y) - size.y, size.x, size.y};
        if (!drawing.imageFile.empty()) Paste(source.ReadFile(drawing.imageFile), rect, image);
        ExtrudeEdges(image, int(rect.x), int(rect.y), int(size.x), int(size.y));
        const Vector4& border = drawing.border;
        // The border is converted from units to pixels like the size; the pivot is passed on
        // unscaled.
        entries.push_back({drawing.name,
                           rect,
                           drawing.pivot,
                           {border.x * sheet.scale, border.y * sheet.scale, border.z * sheet.scale,
                            border.w * sheet.scale}});
        source.AddPart(drawing.name);
    }
    Bleed(image);
    SpriteAtlas::Write(image, entries, 100 * sheet.scale, packed);
}

// Nothing here calls PackSprites; this object hands it over for sources that end in ".sprites"
// when the program starts.
const PackStep sprites(".sprites", SpriteAtlas::Class(), &PackSprites);

}  // namespace
}  // namespace engine
