/*
 * Paints an image from the lines of a text recipe. BuildImage reads the size, then Painter follows
 * the remaining lines in order, later ones drawing over earlier ones. A shape becomes a signed
 * distance function in the local space of its group; PaintOnce picks the tiles it can touch and
 * composites shadow, glow and body from coverage and colour functions evaluated per pixel. The
 * transform, the seamless flag and the selected tiles are shared state: groups and repeats change
 * and restore the first, and SelectTiles has to run before ForEach or Composite.
 */
#include "engine/recipes/TextureRecipe.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Object.h"

namespace engine {
namespace {

constexpr std::string_view kTextureOptions[] = {
    "round", "to",   "rotate", "soft",  "ring",  "glow", "shadow", "points", "inner", "at",
    "scale", "step", "grow",   "blend", "color", "seed", "inside", "width",  "vary"};

/// From a group's space to image pixels: rotation, translation and uniform scale.
struct Transform2d {
    Vector2 at;
    float cosine = 1, sine = 0;  // of the rotation, times the scale

    Vector2 ToImage(Vector2 p) const {
        return at + Vector2{p.x * cosine - p.y * sine, p.x * sine + p.y * cosine};
    }
    // The inverse of ToImage. Both products contain the scale, so dividing by its square leaves
    // the true value: at scale 2 and offset 10, image x 14 gives 4 * 2 / 4 = 2. The scale must not
    // be 0.
    Vector2 ToLocal(Vector2 p) const {
        const Vector2 d = p - at;
        const float square = cosine * cosine + sine * sine;
        return Vector2{d.x * cosine + d.y * sine, d.y * cosine - d.x * sine} / square;
    }
    float Size() const { return std::sqrt(cosine * cosine + sine * sine); }
    // The move is taken in the current space, so it is turned and scaled by what came before;
    // angles add and scales multiply. From scale 2, a move of 3 with scale 2 shifts by 6 pixels
    // and ends at scale 4.
    Transform2d Then(Vector2 move, float degrees, float scale) const {
        const float c = std::cos(degrees * kRadians) * scale, s = std::sin(degrees * kRadians) * scale;
        return {ToImage(move), cosine * c - sine * s, sine * c + cosine * s};
    }
};

/// A signed distance function; negative inside.
using Sdf = std::function<float(Vector2)>;

float Everywhere(Vector2) {
    // Far enough inside that SelectTiles keeps every tile and coverage is full.
    return -1e6f;
}

float DistanceToSegment(Vector2 p, Vector2 a, Vector2 b) {
    const Vector2 direction = b - a;
    return Distance(
        p, a + direction * Clamp01(Dot(p - a, direction) / std::max(Dot(direction, direction), 1e-9f)));
}

Sdf Polygon(std::vector<Vector2> vertices) {
    return [vertices = std::move(vertices)](Vector2 p) {
        float nearest = 1e9f;
        bool inside = false;
        // j trails i by one and starts at the last vertex, which closes the outline.
        for (std::size_t i = 0, j = vertices.size() - 1; i < vertices.size(); j = i++) {
            const Vector2 a = vertices[i], b = vertices[j];
            nearest = std::min(nearest, DistanceToSegment(p, a, b));
            // Counts the edges crossed by a ray towards greater x; an odd number means inside, so
            // a self-overlapping outline has holes. The first comparison excludes horizontal
            // edges, which would divide by 0.
            if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
                inside = !inside;
        }
        return inside ? -nearest : nearest;
    };
}

std::vector<Vector2> PointsOf(const RecipeStep& step, std::size_t minCount) {
    std::vector<Vector2> points;
    for (const auto& point : step.Points()) {
        if (point.size() != 2) throw Error("a point here has two numbers");
        points.push_back({point[0], point[1]});
    }
    if (points.size() < minCount) throw Error(Format("\"{0}\" needs {1} points", step.Word(), minCount));
    return points;
}

Sdf RoundedBox(const RecipeStep& step) {
    const Vector2 half = Vector2{step.Number(2), step.Number(3)} / 2,
                  center = Vector2{step.Number(0), step.Number(1)} + half;
    const float round = std::min({step.Option("round", 0), half.x, half.y});
    return [=](Vector2 p) {
        // The box is shrunk by round and the distance then reduced by it, so corners round off
        // while the outer size stays. The first term counts outside, the second inside: the centre
        // of a 10 by 6 box gives -3.
        const Vector2 q = {std::abs(p.x - center.x) - half.x + round,
                           std::abs(p.y - center.y) - half.y + round};
        return Length(Vector2{std::max(q.x, 0.0f), std::max(q.y, 0.0f)}) +
               std::min(std::max(q.x, q.y), 0.0f) - round;
    };
}

Sdf Polyline(const RecipeStep& step) {
    return [vertices = PointsOf(step, 2), half = step.Option("width", 2) / 2](Vector2 p) {
        float nearest = 1e9f;
        for (std::size_t i = 1; i < vertices.size(); ++i)
            nearest = std::min(nearest, DistanceToSegment(p, vertices[i - 1], vertices[i]));
        return nearest - half;
    };
}

std::vector<Vector2> StarVertices(const RecipeStep& step) {
    const int points = std::clamp(static_cast<int>(step.Option("points", 5)), 2, 64);
    const float outer = step.Number(2), inner = step.Option("inner", 0.45f) * outer;
    std::vector<Vector2> vertices;
    for (int i = 0; i < points * 2; ++i) {
        // Outer and inner vertices alternate, starting with an outer one straight towards greater
        // y. Five points make ten vertices, 36 degrees apart.
        const float angle = i * kPi / points, radius = i % 2 ? inner : outer;
        vertices.push_back(
            {step.Number(0) + std::sin(angle) * radius, step.Number(1) + std::cos(angle) * radius});
    }
    return vertices;
}

/// An Error when the step is no shape.
Sdf ShapeOf(const RecipeStep& step) {
    const std::string& word = step.Word();
    if (word == "box") return RoundedBox(step);
    if (word == "line") return Polyline(step);
    if (word == "disc") {
        const Vector2 center = {step.Number(0), step.Number(1)};
        return [center, radius = step.Number(2)](Vector2 p) { return Distance(p, center) - radius; };
    }
    if (word != "shape" && word != "star") throw Error(Format("unknown command \"{0}\"", word));
    // Here round is added around the outline, so the shape grows by it, unlike a box.
    return [polygon = Polygon(word == "star" ? StarVertices(step) : PointsOf(step, 3)),
            round = step.Option("round", 0)](Vector2 p) { return polygon(p) - round; };
}

class Painter {
public:
    Painter(int width, int height, const IncludedText& include) : image(width, height), include(include) {}

    void Follow(const std::vector<RecipeLine>& lines) {
        FollowLines(lines, {}, [this](const RecipeLine& line) { Follow(line); });
    }

    Image image;
    RecipeNumbers numbers;

private:
    void Follow(const RecipeLine& line) {
        const std::string& word = line.words.front();
        if (numbers.Let(line)) return;
        const RecipeStep step(line, numbers, kTextureOptions);
        // Affects only the lines after it, and stays on.
        if (word == "seamless")
            isSeamless = true;
        else if (word == "fill")
            PaintOnce(step, Everywhere, ColorOf(step));
        else if (word == "noise")
            PaintNoise(step);
        else if (word == "image")
            PaintImage(step);
        else if (word == "group")
            Group(step);
        else if (word == "repeat")
            Repeat(step);
        else
            Paint(step, ShapeOf(step));
    }

    void Group(const RecipeStep& step) {
        const Transform2d outer = transform;
        const Vector3 at = step.Vector("at", {});
        // The lower bound on the scale keeps ToLocal from dividing by 0.
        transform =
            transform.Then({at.x, at.y}, step.Option("rotate", 0), std::max(step.Option("scale", 1), 1e-4f));
        Follow(step.Line().below);
        transform = outer;
    }

    void Repeat(const RecipeStep& step) {
        constexpr int kMaxCopies = 1000;
        const Transform2d outer = transform;
        const Vector3 move = step.Vector("step", {});
        for (int i = 0; i < std::clamp(static_cast<int>(step.Number(0)), 0, kMaxCopies); ++i) {
            // Set anew on each pass, since a repeat nested below uses the same name.
            numbers.Set("i", static_cast<float>(i));
            Follow(step.Line().below);
            // Steps accumulate: copy 0 is unmoved, and each later one moves within the turned and
            // scaled space of its predecessor. Four copies with a rotation of 90 degrees stand at
            // 0, 90, 180 and 270.
            transform = transform.Then({move.x, move.y}, step.Option("rotate", 0), step.Option("grow", 1));
        }
        transform = outer;
    }

    void PaintImage(const RecipeStep& step) {
        if (step.Line().words.size() < 2 || !include) throw Error("\"image\" needs the name of a file");
        const std::string bytes = include(step.Line().words[1]);
        Draw(DecodeImage(std::as_bytes(std::span(bytes))), step);
    }

    Color ColorOf(const RecipeStep& step) {
        const Color color = step.GetColor("", step.GetColor("color", Color::White()));
        // A step without vary draws no random number here and so leaves the sequence as it is. A
        // vary of 0.2 scales the brightness by 0.8 to 1.2.
        if (!step.Has("vary")) return color;
        const float light = 1 + (numbers.Random() * 2 - 1) * step.Option("vary", 0);
        return {Clamp01(color.r * light), Clamp01(color.g * light), Clamp01(color.b * light), color.a};
    }

    void PaintNoise(const RecipeStep& step) {
        const float size = step.Number(0), strength = step.Number(1, 1),
                    seed = step.Option("seed", 1) * 13.7f;
        const auto noise = [=](Vector2 p) {
            const float coarse = PerlinNoise(p.x / size + seed, p.y / size - seed);
            const float fine = PerlinNoise(p.x / size * 2.3f - seed, p.y / size * 2.3f + seed);
            return coarse * 0.7f + fine * 0.3f - 0.5f;
        };
        // Cross-faded with its own copies one image away, it repeats; the divisor restores the contrast.
        const auto tiled = [&](Vector2 p) {
            const float w = static_cast<float>(image.width), h = static_cast<float>(image.height);
            const float u = p.x / w, v = p.y / h;
            // The left edge, u = 0, uses only the copy at p.x + w, and the right edge, u = 1, only
            // p.x itself; both sample the same place, so the edges match.
            const auto row = [&](float y) { return Lerp(noise({p.x + w, y}), noise({p.x, y}), u); };
            return Lerp(row(p.y + h), row(p.y), v) / (std::hypot(u, 1 - u) * std::hypot(v, 1 - v));
        };
        PaintOnce(step, Everywhere, ColorOf(step), [&](Vector2 p) {
            return Clamp01((isSeamless ? tiled(p) : noise(p)) * 2 * strength + 0.5f);
        });
    }

    /// In a seamless image, shapes wrap around its edges.
    void Paint(const RecipeStep& step, const Sdf& shape) {
        // Determined once, so a varied colour is the same in all wrapped copies.
        const Color color = ColorOf(step);
        const Vector2 origin = transform.at;
        const int wraps = isSeamless ? 1 : 0;
        for (int y = -wraps; y <= wraps; ++y) {
            for (int x = -wraps; x <= wraps; ++x) {
                // Moves the origin by whole image sizes, so the part that leaves at one edge
                // enters at the opposite one. Fill and noise already cover everything and skip
                // this, or they would be blended nine times.
                transform.at = origin + Vector2{static_cast<float>(x * image.width),
                                                static_cast<float>(y * image.height)};
                PaintOnce(step, shape, color);
            }
        }
        transform.at = origin;
    }

    /// Composites a shape over the image, its shadow and glow first. `mix` chooses between the colours at a
    /// position.
    void PaintOnce(const RecipeStep& step, const Sdf& shape, Color color,
                   const std::function<float(Vector2)>& mix = {}) {
        // The farthest the paint can reach from the shape; too small a value would cut shadow or
        // glow off at tile borders.
        const Vector3 shadow = step.Vector("shadow", {0, 0, 4});
        SelectTiles(shape, step.Option("soft", 0) + step.Option("glow", 0) + std::hypot(shadow.x, shadow.y) +
                               shadow.z);
        if (step.Has("shadow")) {
            const Vector2 offset = {step.Option("shadow", 0, 0), step.Option("shadow", 0, 1)};
            const float soft = std::max(step.Option("shadow", 4, 2), 0.01f);
            Composite(
                step, [&](Vector2 p) { return 1 - Clamp01(shape(p - offset) / soft + 0.5f); },
                [&](Vector2) {
                    return Color{0, 0, 0, 0.45f};
                });
        }
        if (const float glow = step.Option("glow", 0); glow > 0) {
            Composite(
                step,
                [&](Vector2 p) {
                    // Squaring makes the glow fade quickly: 0.8 at the outline, 0.2 at half the
                    // distance.
                    const float falloff = 1 - Clamp01(shape(p) / glow);
                    return falloff * falloff * 0.8f;
                },
                [&](Vector2) { return step.GetColor("glow", color); });
        }
        const Color second = step.GetColor("to", color);
        // At least one image pixel in local units, which smooths the edges at any scale.
        const float soft = std::max(step.Option("soft", 0), 1 / transform.Size()),
                    ring = step.Option("ring", 0);
        // The second colour is reached at the lower end, unless turned; the ends are those of the shape.
        const float angle = step.Option("to", 0) * kRadians;
        const Vector2 direction = {std::sin(angle), -std::cos(angle)};
        float first = 1e9f, last = -1e9f;
        // Measures how far the shape extends along the direction, for the colours to run from end
        // to end. This isn't needed for a single colour, where blending it with itself changes
        // nothing, or when mix decides.
        if (second != color && !mix) {
            ForEach([&](Vector2 p, Color32&) {
                if (shape(p) > 0) return;
                first = std::min(first, Dot(p, direction)), last = std::max(last, Dot(p, direction));
            });
        }
        Composite(
            step,
            [&](Vector2 p) {
                float distance = shape(p);
                // Turns the solid into a band just inside its outline: with a ring of 4, distances
                // of 0 and -4 become 0, and -2 stays -2.
                if (ring > 0) distance = std::abs(distance + ring / 2) - ring / 2;
                return Clamp01(0.5f - distance / soft);
            },
            [&](Vector2 p) {
                return Lerp(color, second, mix ? mix(p) : InverseLerp(first, last, Dot(p, direction)));
            });
    }

    /// Finds the tiles of the image within `reach` of a shape, so that a small shape costs little.
    void SelectTiles(const Sdf& shape, float reach) {
        tiles.clear();
        for (int y = 0; y < image.height; y += kTileSize) {
            for (int x = 0; x < image.width; x += kTileSize) {
                const Vector2 center = transform.ToLocal({x + kTileSize / 2.0f, y + kTileSize / 2.0f});
                // A tile's corner is about 11.3 pixels from its centre, so a margin of 16,
                // converted to local units, catches each tile the shape touches. A distance
                // function that overstates distances would lose tiles.
                if (shape(center) < reach + kTileSize / transform.Size()) tiles.emplace_back(x, y);
            }
        }
    }

    /// For each pixel of the selected tiles.
    template <class Action>
    void ForEach(Action action) {
        // Tiles don't overlap, so each pixel is visited once; a second visit would blend twice.
        for (const auto& [left, bottom] : tiles) {
            for (int y = bottom; y < std::min(bottom + kTileSize, image.height); ++y) {
                for (int x = left; x < std::min(left + kTileSize, image.width); ++x)
                    action(transform.ToLocal({x + 0.5f, y + 0.5f}), image.At(x, y));
            }
        }
    }

    template <class Coverage, class Paint>
    void Composite(const RecipeStep& step, Coverage coverage, Paint paint) {
        const std::string_view blend = step.Text("blend");
        if (!blend.empty() && blend != "add" && blend != "cut" && blend != "multiply")
            throw Error(Format("\"blend\" cannot be {0}", blend));
        const bool inside = step.Has("inside");
        ForEach([&](Vector2 p, Color32& pixel) {
            const float cover = coverage(p);
            if (cover <= 0) return;
            const Color under = ToColor(pixel), over = paint(p);
            const float share = cover * over.a;
            Color result = under;
            if (blend == "cut") {
                result.a = under.a * (1 - share);
            } else if (blend == "add") {
                result = {std::min(under.r + over.r * share, 1.0f), std::min(under.g + over.g * share, 1.0f),
                          std::min(under.b + over.b * share, 1.0f),
                          inside ? under.a : std::max(under.a, share)};
            } else if (blend == "multiply") {
                // The product keeps the alpha of the image, so transparent pixels stay
                // transparent.
                result = Lerp(under, {under.r * over.r, under.g * over.g, under.b * over.b, under.a}, share);
            } else {
                // Source-over with colours not premultiplied. A share of 0.5 over an alpha of 0.5
                // gives alpha 0.75 and part 0.67; over an empty pixel part is 1, so its hidden
                // colour doesn't show through. With "inside", alpha is left alone.
                const float alpha = inside ? under.a : share + under.a * (1 - share);
                const float part = inside ? share : alpha > 0 ? share / alpha : 0;
                result = Lerp(under, over, part);
                result.a = alpha;
            }
            pixel = ToColor32(result);
        });
    }

    void Draw(const Image& source, const RecipeStep& step) {
        const Vector3 at = step.Vector("at", {});
        const float scale = step.Option("scale", 1);
        const Image fitted =
            scale == 1 ? source
                       : Resized(source, RoundToInt(source.width * scale), RoundToInt(source.height * scale));
        // Selects all tiles; the coverage below limits the picture to its rectangle. Unlike a
        // shape, it isn't wrapped in a seamless image.
        SelectTiles(Everywhere, 0);
        Composite(
            step,
            [&](Vector2 p) {
                return p.x >= at.x && p.y >= at.y && p.x < at.x + fitted.width && p.y < at.y + fitted.height
                           ? 1.0f
                           : 0.0f;
            },
            [&](Vector2 p) {
                return ToColor(fitted.At(std::clamp(static_cast<int>(p.x - at.x), 0, fitted.width - 1),
                                         std::clamp(static_cast<int>(p.y - at.y), 0, fitted.height - 1)));
            });
    }

    static constexpr int kTileSize = 16;  // pixels

    const IncludedText& include;
    Transform2d transform;
    bool isSeamless = false;
    std::vector<std::pair<int, int>> tiles;  // their lower left pixels
};

}  // namespace

Image BuildImage(std::string_view text, const IncludedText& include) {
    std::vector<RecipeLine> lines = ReadRecipe(text);
    if (lines.empty() || lines.front().words.front() != "size") throw Error("a texture begins with its size");
    RecipeNumbers numbers;
    const RecipeStep size(lines.front(), numbers, kTextureOptions);
    const auto side = [&](std::size_t index) {
        const float pixels = size.Number(index);
        // Written as a negation so that NaN is refused too. Fractions are cut off below.
        if (!(pixels >= 1 && pixels <= 4096)) throw Error("line 1: a texture has 1 to 4096 pixels per side");
        return static_cast<int>(pixels);
    };
    Painter painter(side(0), side(1), include);
    // Otherwise the painter would meet the size line as an unknown command.
    lines.erase(lines.begin());
    painter.Follow(lines);
    // A member of a local variable isn't moved on return by itself; without this the image would
    // be copied.
    return std::move(painter.image);
}

}  // namespace engine
