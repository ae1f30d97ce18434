// The "ground" step: a heightfield that is sculpted and painted line by line. RECIPES.md lists the keywords.
#include <algorithm>
#include <cmath>
#include <map>

#include "engine/base/Format.h"
#include "engine/base/Object.h"
#include "engine/recipes/GroundMarkings.h"
#include "engine/recipes/ModelParts.h"

namespace engine {
namespace {

constexpr std::string_view kGroundOptions[] = {"at",   "color",   "height", "width", "soft",
                                               "seed", "both",    "to",     "rough", "above",
                                               "ruts", "stripes", "rotate", "mark",  "fray"};

/// Four octaves of Perlin noise, roughly -1..1.
float FractalNoise(Vector2 p, float size, float seed) {
    float sum = 0, amplitude = 0.5f;
    for (int octave = 0; octave < 4; ++octave) {
        sum += (PerlinNoise(p.x / size + seed, p.y / size - seed) - 0.5f) * 2 * amplitude;
        amplitude *= 0.5f, size *= 0.47f;
    }
    return sum;
}

// The point of a polyline that is closest to p, found by projecting p onto its segments in turn.
// Progress counts segments, not metres: the middle one of three points is at 0.5 however far apart
// they lie. With fewer than two points the distance stays infinite.
struct NearestOnPolyline {
    float distance = INFINITY;
    float progress = 0;  // 0 at the first point, 1 at the last

    NearestOnPolyline(std::span<const Vector2> polyline, Vector2 p) {
        for (std::size_t i = 0; i + 1 < polyline.size(); ++i) {
            const Vector2 a = polyline[i], segment = polyline[i + 1] - a;
            // The clamp keeps the result within the segment, and the lower limit covers two equal
            // points, where it gives 0 / 1e-6 = 0.
            const float along = Clamp01(Dot(p - a, segment) / std::max(Dot(segment, segment), 1e-6f));
            const float away = Distance(p, a + segment * along);
            if (away < distance) distance = away, progress = (i + along) / (polyline.size() - 1);
        }
    }
};

// Turns the lines of a ground step into terrain faces. Follow must run for the lines in order,
// then Finish once. Height steps change the shared land at once, and painting blends into colors,
// which runs parallel to land.heights. Bands, the slope colour and markings are merely collected
// and take effect in Finish, on the final heights, so a path written before a hill still climbs
// it. The builder holds references, so parts and style must outlive it.
class GroundBuilder {
public:
    GroundBuilder(ModelParts& parts, const ModelStyle& style, bool isSmooth)
        : parts(parts),
          land(parts.land),
          style(style),
          isSmooth(isSmooth),
          colors(land.heights.size(), style.color) {}

    void Follow(const RecipeStep& step) {
        static const std::map<std::string_view, void (GroundBuilder::*)(const RecipeStep&)> kSteps = {
            {"noise", &GroundBuilder::Noise},     {"hill", &GroundBuilder::Hill},
            {"flat", &GroundBuilder::Flat},       {"ridge", &GroundBuilder::Ridge},
            {"level", &GroundBuilder::Level},     {"rim", &GroundBuilder::Rim},
            {"terrace", &GroundBuilder::Terrace}, {"road", &GroundBuilder::Road},
            {"paint", &GroundBuilder::PaintDisc}, {"patches", &GroundBuilder::Patches},
            {"band", &GroundBuilder::Band},       {"steep", &GroundBuilder::Steep},
            {"path", &GroundBuilder::Path},       {"field", &GroundBuilder::Field},
            {"spot", &GroundBuilder::Spot},       {"peaks", &GroundBuilder::Peaks}};
        const auto known = kSteps.find(step.Word());
        if (known == kSteps.end())
            throw Error(Format("line {0}: unknown terrain step \"{1}\"", step.Line().number, step.Word()));
        const int firstLayer = layer;
        // With "both" the step runs a second time with the opposite sign, which turns its points
        // by half a circle about the origin. Resetting the layer puts both sides' markings at the
        // same height.
        for (const float side : {1.0f, -1.0f}) {
            sign = side;
            layer = firstLayer;
            (this->*known->second)(step);
            if (!step.Has("both")) break;
        }
    }

    /// Leaves out the faces within `hole` metres of the origin along both axes.
    void Finish(float hole) {
        // Holds the faces within the hole too, since AddMarkings finds a cell's pair by its
        // position in this list.
        std::vector<ModelFace> terrain;
        for (int z = 0; z < land.deep; ++z) {
            for (int x = 0; x < land.across; ++x) {
                for (const Heightfield::Triangle& triangle : land.Triangles(x, z))
                    terrain.push_back(MakeFace(triangle));
            }
        }
        const auto isOutside = [&](Vector3 p) { return std::max(std::abs(p.x), std::abs(p.z)) > hole; };
        for (const ModelFace& face : terrain) {
            // One corner outside is enough to keep a face. With corners on even metres and a hole
            // of 3, the gap reaches 2 m from the origin.
            if (std::ranges::any_of(face.vertices, isOutside)) parts.faces.push_back(face);
        }
        AddMarkings(parts, terrain, markings, style);
    }

private:
    // --- Reading a step

    Vector2 Center(const RecipeStep& step) const { return Vector2{step.Number(0), step.Number(1)} * sign; }

    std::vector<Vector2> Polyline(const RecipeStep& step) const {
        std::vector<Vector2> polyline;
        for (const std::vector<float>& point : step.Points()) {
            if (point.size() == 2) polyline.push_back(Vector2{point[0], point[1]} * sign);
        }
        if (polyline.size() < 2) throw Error(Format("a {0} needs points x,z", step.Word()));
        return polyline;
    }

    Color ColorOf(const RecipeStep& step, std::string_view option = "color") const {
        Color color = step.GetColor(option, step.GetColor("", style.color));
        // Alpha carries the mark, so the colour's own alpha is dropped.
        color.a = step.Option("mark", style.color.a);
        return color;
    }

    // --- Brushes. `change` gets a vertex index and a weight that falls off to 0 over `soft` metres.

    template <class Change>
    void EachVertex(Change change) {
        for (std::size_t i = 0; i < land.heights.size(); ++i)
            change(land.Place(i), i);
    }

    template <class Change>
    void DiscBrush(const RecipeStep& step, Change change) {
        const Vector2 center = Center(step);
        const float radius = step.Number(2), soft = std::max(step.Option("soft", radius * 0.6f), 0.01f);
        EachVertex([&](Vector2 p, std::size_t i) {
            // For a radius of 10 and the default soft of 6, SmoothStep gets 1 at 10 m, 0.5 at 13 m
            // and 0 at 16 m. The lower limit on soft prevents a division by zero.
            const float weight = SmoothStep(1 - (Distance(p, center) - radius) / soft);
            if (weight > 0) change(i, weight), Paint(step, i, weight);
        });
    }

    /// Also passes the step's height at that vertex: "height" at the first point, "to" at the last.
    template <class Change>
    void LineBrush(const RecipeStep& step, Change change) {
        const std::vector<Vector2> polyline = Smoothed(Polyline(step));
        const float width = step.Option("width", 6), soft = std::max(step.Option("soft", width), 0.01f);
        const float from = step.Option("height", 0), to = step.Option("to", from),
                    rough = step.Option("rough", 0);
        EachVertex([&](Vector2 p, std::size_t i) {
            const NearestOnPolyline nearest(polyline, p);
            // Noise shifts the outline in or out by up to about `rough` metres. Its sample point
            // takes the sign too, so the opposite side gets the same outline turned round.
            const float distance =
                nearest.distance + (rough > 0 ? FractalNoise(p * sign, 16, 11) * rough : 0);
            // With a width of 6 and the default soft, the weight is full within 3 m of the line
            // and gone at 9 m.
            const float weight = SmoothStep(1 - (distance - width / 2) / soft);
            if (weight > 0) change(i, weight, Lerp(from, to, nearest.progress)), Paint(step, i, weight);
        });
    }

    void Paint(const RecipeStep& step, std::size_t i, float weight) {
        // Steps without a colour leave the paint alone. Later steps blend over earlier ones, so
        // their order shows.
        if (step.Has("color")) colors[i] = Lerp(colors[i], step.GetColor("color", {}), weight);
    }

    // --- Heights

    void Noise(const RecipeStep& step) {
        EachVertex([&](Vector2 p, std::size_t i) {
            land.heights[i] +=
                FractalNoise(p * sign, step.Number(0), step.Option("seed", 3) * 7.7f) * step.Number(1);
        });
    }

    void Hill(const RecipeStep& step) {
        DiscBrush(step, [&](std::size_t i, float weight) { land.heights[i] += weight * step.Number(3); });
    }

    void Flat(const RecipeStep& step) {
        DiscBrush(step, [&](std::size_t i, float weight) {
            // Blends towards an absolute height, where Hill adds to what is there: ground at 8
            // with a target of 2 and weight 0.5 ends at 5.
            land.heights[i] = Lerp(land.heights[i], step.Number(3, 0), weight);
        });
    }

    void Ridge(const RecipeStep& step) {
        // Adds to the ground and so keeps the relief below it, whereas Level flattens that relief
        // out.
        LineBrush(step,
                  [&](std::size_t i, float weight, float height) { land.heights[i] += weight * height; });
    }

    void Level(const RecipeStep& step) {
        LineBrush(step, [&](std::size_t i, float weight, float height) {
            land.heights[i] = Lerp(land.heights[i], height, weight);
        });
    }

    void Rim(const RecipeStep& step) {
        const float rough = step.Option("rough", 0);
        const float wavelength = std::max(42.0f, land.cell * 10);  // a shorter one would alias into spikes
        EachVertex([&](Vector2 p, std::size_t i) {
            // The larger of the two axes makes the rim a square frame: from a start of 50, the
            // point (60, 30) is 10 m beyond.
            const float beyond = std::max(std::abs(p.x), std::abs(p.y)) - step.Number(0);
            if (beyond <= 0) return;
            const float noise = FractalNoise(p, wavelength, step.Option("seed", 3) * 5.3f) * rough;
            const float weight = SmoothStep(beyond / step.Number(1) * (1 + noise));
            land.heights[i] += weight * step.Number(2) * (1 + noise);
            Paint(step, i, weight);
        });
    }

    void Terrace(const RecipeStep& step) {
        const float height = std::max(step.Number(0), 0.1f), base = step.Option("above", 0);
        for (float& h : land.heights) {
            if (h <= base) continue;
            const float steps = (h - base) / height, whole = std::floor(steps);
            // The lowest 30% of a step go flat to its foot and the top 30% flat to its head, with
            // a slope between. With a height of 4 and base 0, 5 becomes 4, 6 stays 6 and 7 becomes
            // 8.
            h = base + (whole + SmoothStep((steps - whole - 0.3f) / 0.4f)) * height;
        }
    }

    /// Ridged noise, which carves what is higher than "above" into crests and valleys.
    void Peaks(const RecipeStep& step) {
        const float base = step.Option("above", 0), seed = step.Option("seed", 3) * 4.9f;
        EachVertex([&](Vector2 p, std::size_t i) {
            const auto ridged = [&](float size) {
                return 1 - 8 * std::abs(PerlinNoise(p.x / size + seed, p.y / size - seed) - 0.5f);
            };
            const float crest =
                std::max(ridged(step.Number(0)) * 0.75f + ridged(step.Number(0) * 0.43f) * 0.25f, -1.0f);
            // Scaled by the height above the base, so the change fades out towards it. With a
            // factor of 0.5, ground 40 m above the base goes to 60 m on a crest and 20 m in the
            // deepest valley.
            land.heights[i] += std::max(land.heights[i] - base, 0.0f) * crest * step.Number(1);
        });
    }

    /// Levelled towards the mean height around it.
    void Road(const RecipeStep& step) {
        const float width = step.Option("width", 6), soft = step.Option("soft", width);
        const std::vector<Vector2> polyline = Polyline(step);
        // Results go into a copy, so that the means are taken from the ground as it was before
        // this step, whatever order the vertices come in.
        std::vector<float> levelled = land.heights;
        EachVertex([&](Vector2 p, std::size_t i) {
            const float beyond = NearestOnPolyline(polyline, p).distance - width / 2;
            const float weight = SmoothStep(1 - beyond / soft);
            if (weight <= 0) return;
            levelled[i] = Lerp(land.heights[i], MeanHeightAround(i) - 0.15f, weight);
            // Colour fades within 1.5 m at most, even if the levelling reaches farther, which
            // keeps the painted edge sharper than the slope.
            Paint(step, i, SmoothStep(1 - beyond / std::min(soft, 1.5f)));
        });
        land.heights = std::move(levelled);
    }

    float MeanHeightAround(std::size_t vertex) const {
        const int x = static_cast<int>(vertex % (land.across + 1)),
                  z = static_cast<int>(vertex / (land.across + 1));
        float sum = 0;
        int count = 0;
        // A window of 5 by 5 vertices, cut off at the land's border. It includes the vertex
        // itself, so count is at least 1.
        for (int k = std::max(z - 2, 0); k <= std::min(z + 2, land.deep); ++k) {
            for (int i = std::max(x - 2, 0); i <= std::min(x + 2, land.across); ++i)
                sum += land.heights[land.Vertex(i, k)], ++count;
        }
        return sum / count;
    }

    // --- Colors

    void PaintDisc(const RecipeStep& step) {
        DiscBrush(step, [](std::size_t, float) {});
    }

    void Patches(const RecipeStep& step) {
        EachVertex([&](Vector2 p, std::size_t i) {
            const float noise = FractalNoise(p, step.Number(0), step.Option("seed", 5) * 3.1f) * 0.5f + 0.5f;
            // Number(1) is roughly how much gets covered: at 0.4, paint starts where the noise
            // passes 0.6 and is full from 0.8.
            Paint(step, i, SmoothStep((noise - 1 + step.Number(1)) * 5));
        });
    }

    void Band(const RecipeStep& step) { bands.push_back({step.Number(0), step.Number(1), ColorOf(step)}); }

    void Steep(const RecipeStep& step) {
        // An angle of 60 degrees gives 0.5; ground whose normal has a smaller y is steeper and
        // takes the slope colour.
        steepCosine = std::cos(step.Number(0) * kRadians);
        steepColor = ColorOf(step);
        // Remembers the place among the bands: those given earlier end up under the slope colour,
        // later ones over it.
        steepBands = bands.size();
    }

    // --- Markings

    void Mark(std::vector<Vector2> outline, Color color, bool isReserved) {
        // Must come before the move, which takes the outline away.
        if (isReserved) land.Reserve(outline);
        markings.push_back({std::move(outline), color, layer});
    }

    void MarkVerge(std::vector<Vector2> quad, Color color) {
        markings.push_back({std::move(quad), color, layer, true});
    }

    void Path(const RecipeStep& step) {
        const std::vector<Vector2> polyline = Smoothed(Polyline(step));
        const float half = step.Option("width", 6) / 2, fray = step.Option("fray", 0.8f);
        for (std::vector<Vector2>& quad : Strip(polyline, -half, half, fray))
            Mark(std::move(quad), ColorOf(step), true);
        if (const float soft = step.Option("soft", 0); soft > 0) {
            for (const float side : {-1.0f, 1.0f}) {
                // Starting at the path's own offset with the same fray gives both the same
                // wavering edge, so no gap opens between them. Vertices 0 and 3 lie there, where a
                // verge has its full colour.
                for (std::vector<Vector2>& quad : Strip(polyline, side * half, side * (half + soft), fray))
                    MarkVerge(std::move(quad), ColorOf(step));
            }
        }
        ++layer;
        if (!step.Has("ruts")) return;
        for (const float side : {-half, half}) {
            // For a width of 6, half is 3, and the ruts run from 0.84 m to 1.5 m on either side of
            // the middle.
            for (std::vector<Vector2>& quad : Strip(polyline, side * 0.28f, side * 0.5f, fray / 4))
                Mark(std::move(quad), ColorOf(step, "ruts"), false);
        }
        ++layer;
    }

    void Field(const RecipeStep& step) {
        const Vector2 center = Center(step), half = Vector2{step.Number(2), step.Number(3)} / 2;
        const Quaternion rotation = Quaternion::Euler(0, step.Option("rotate", 0), 0);
        const auto rectangle = [&](float left, float right, float depth) {
            std::vector<Vector2> outline = {{left, -depth}, {left, depth}, {right, depth}, {right, -depth}};
            for (Vector2& point : outline) {
                const Vector3 rotated = rotation * Vector3{point.x, 0, point.y};
                point = center + Vector2{rotated.x, rotated.z};
            }
            return outline;
        };
        Mark(rectangle(-half.x, half.x, half.y), ColorOf(step), true);
        ++layer;
        if (!step.Has("stripes")) return;
        const float stripe = std::max(step.Option("stripes", 1.5f), 0.2f);
        // Stripes alternate with gaps of equal width. A field 10 m wide with stripes of 1.5 m gets
        // them at -3.5, -0.5 and 2.5; the next would start at 5.5, past the edge at 5. The lower
        // limit of 0.2 keeps the loop advancing.
        for (float x = stripe - half.x; x + stripe < half.x; x += stripe * 2)
            Mark(rectangle(x, x + stripe, half.y - 0.6f), ColorOf(step, "stripes"), false);
        ++layer;
    }

    /// A disc with a frayed edge, as a fan of triangles.
    void Spot(const RecipeStep& step) {
        constexpr int kSides = 14;
        const Vector2 center = Center(step);
        const auto rim = [&](int side) {
            // The modulo makes side 14 repeat side 0 exactly, which closes the ring.
            const float angle = (side % kSides) * 2 * kPi / kSides;
            const Vector2 out = Vector2{std::cos(angle), std::sin(angle)} * step.Number(2), p = center + out;
            return center +
                   out * (1 + (PerlinNoise(p.x * 0.37f, p.y * 0.37f) * 2 - 1) * step.Option("fray", 0.3f));
        };
        const float soft = step.Option("soft", 0);
        const auto beyond = [&](int side) { return rim(side) + Normalized(rim(side) - center) * soft; };
        for (int side = 0; side < kSides; ++side) {
            Mark({center, rim(side), rim(side + 1)}, ColorOf(step), true);
            // The order matters: edge 3-0 lies on the rim and edge 1-2 outside, as VergeOpacity
            // expects.
            if (soft > 0)
                MarkVerge({rim(side), beyond(side), beyond(side + 1), rim(side + 1)}, ColorOf(step));
        }
        ++layer;
    }

    // --- Faces

    /// A painted colour with the slope colour and the bands over it. `up` is the normal's y.
    Color Shade(Color color, float height, float up) const {
        // Runs one round past the last band, so that the slope colour is applied even if it was
        // given after the bands or without them.
        for (std::size_t i = 0; i <= bands.size(); ++i) {
            if (i == steepBands && up < steepCosine) color = Lerp(color, steepColor, (steepCosine - up) * 12);
            // A height on the border of two adjoining bands belongs to the upper one. Where bands
            // overlap, the later one wins.
            if (i < bands.size() && height >= bands[i].low && height < bands[i].high) color = bands[i].color;
        }
        return color;
    }

    /// By central differences.
    Vector3 VertexNormal(std::size_t vertex) const {
        const int x = static_cast<int>(vertex % (land.across + 1)),
                  z = static_cast<int>(vertex / (land.across + 1));
        const auto height = [&](int i, int k) {
            return land.heights[land.Vertex(std::clamp(i, 0, land.across), std::clamp(k, 0, land.deep))];
        };
        // With cells of 2 m and heights of 0 to the left and 4 to the right, this is (-4, 4, 0)
        // before normalizing, tilted 45 degrees towards the lower side.
        return Normalized(
            Vector3{height(x - 1, z) - height(x + 1, z), 2 * land.cell, height(x, z - 1) - height(x, z + 1)});
    }

    ModelFace MakeFace(const Heightfield::Triangle& triangle) const {
        ModelFace face{{}, {}, {}, {}, style};
        Color painted = {0, 0, 0, style.color.a};
        float height = 0;
        for (const std::size_t i : triangle) {
            face.vertices.push_back(land.Position(i));
            height += land.heights[i] / 3;
            painted.r += colors[i].r / 3, painted.g += colors[i].g / 3, painted.b += colors[i].b / 3;
        }
        const Vector3 normal =
            Normalized(Cross(face.vertices[1] - face.vertices[0], face.vertices[2] - face.vertices[0]));
        face.normals.assign(3, normal);
        face.style.color = Shade(painted, height, normal.y);
        // Without this, the face's colors stay empty, and AddPiece then leaves its pieces with a
        // single colour as well.
        if (isSmooth) SmoothFace(face, triangle, height);
        return face;
    }

    /// Colours and normals per vertex. Cliffs keep their facets, and a face keeps one mark, since shaders can't
    /// interpolate between texture layers.
    void SmoothFace(ModelFace& face, const Heightfield::Triangle& triangle, float height) const {
        const bool isCliff = face.normals[0].y < steepCosine;
        // An up of 1 keeps the slope colour out, so the mark comes from a band at the face's mean
        // height or from the style.
        const float mark = isCliff ? steepColor.a : Shade(style.color, height, 1).a;
        for (std::size_t corner = 0; corner < 3; ++corner) {
            const std::size_t i = triangle[corner];
            const Vector3 normal = VertexNormal(i);
            // On a cliff, the smoothed normal may be gentler than the facet; taking the smaller y
            // still lets the slope colour in at such a corner.
            Color color = Shade(colors[i], land.heights[i],
                                isCliff ? std::min(normal.y, face.normals[corner].y) : normal.y);
            color.a = mark;
            face.colors.push_back(color);
            if (!isCliff) face.normals[corner] = normal;
        }
    }

    struct HeightBand {
        float low, high;
        Color color;
    };

    ModelParts& parts;
    Heightfield& land;
    const ModelStyle& style;
    const bool isSmooth;
    std::vector<Color> colors;  // by vertex
    std::vector<HeightBand> bands;
    // No unit normal has a y below -1, so slopes stay uncoloured until a steep step sets this.
    float steepCosine = -1;
    Color steepColor;
    std::size_t steepBands = 0;  // so many bands lie below the colour of slopes
    std::vector<GroundMarking> markings;
    int layer = 0;   // of the next marking
    float sign = 1;  // -1 while a step with "both" runs for the opposite side
};

}  // namespace

std::array<Heightfield::Triangle, 2> Heightfield::Triangles(int x, int z) const {
    const std::size_t a = Vertex(x, z), b = Vertex(x, z + 1), c = Vertex(x + 1, z + 1), d = Vertex(x + 1, z);
    // Splits along the diagonal whose ends differ less in height: with a = 0, c = 4 and b = d = 1,
    // that is b-d. The first triangle's third corner is d or c accordingly, and HeightAt relies on
    // this.
    if (std::abs(heights[a] - heights[c]) > std::abs(heights[b] - heights[d]))
        return {{{a, b, d}, {b, c, d}}};
    return {{{a, b, c}, {a, c, d}}};
}

float Heightfield::HeightAt(float x, float z) const {
    const float column = x / cell + across / 2.0f, row = z / cell + deep / 2.0f;
    // The upper bounds are exclusive because the lookup below needs the next column and row.
    if (heights.empty() || column < 0 || row < 0 || column >= across || row >= deep) return 0;
    const int i = static_cast<int>(column), k = static_cast<int>(row);
    const float u = column - i, v = row - k;
    const float a = heights[Vertex(i, k)], b = heights[Vertex(i, k + 1)], c = heights[Vertex(i + 1, k + 1)],
                d = heights[Vertex(i + 1, k)];
    // Interpolating over the same split as the mesh puts the result on its faces. Here the
    // diagonal is b-d, so u + v tells which triangle holds the point.
    if (Triangles(i, k)[0][2] == Vertex(i + 1, k))
        return u + v < 1 ? a + (d - a) * u + (b - a) * v : c + (b - c) * (1 - u) + (d - c) * (1 - v);
    return v > u ? a + (b - a) * v + (c - b) * u : a + (d - a) * u + (c - d) * v;
}

void Heightfield::Reserve(std::span<const Vector2> outline) {
    const auto [left, right] = std::ranges::minmax(outline, {}, &Vector2::x);
    const auto [near, far] = std::ranges::minmax(outline, {}, &Vector2::y);
    // Tests points at whole metres, so an outline that lies between them reserves nothing.
    // Contains requires the outline to be convex.
    for (int z = RoundToInt(near.y); z <= RoundToInt(far.y); ++z) {
        for (int x = RoundToInt(left.x); x <= RoundToInt(right.x); ++x) {
            if (Contains(outline, {static_cast<float>(x), static_cast<float>(z)})) reserved.emplace(x, z);
        }
    }
}

void AddGround(ModelParts& parts, const RecipeStep& ground, RecipeNumbers& numbers, const ModelStyle& style) {
    Heightfield& land = parts.land;
    land.cell = std::max(ground.Option("cells", 2), 0.1f);
    // Rounded down to whole cells: 25 m with cells of 2 m gives 12 cells, so 24 m of land.
    land.across = std::clamp(static_cast<int>(ground.Number(0) / land.cell), 1, 1000);
    land.deep = std::clamp(static_cast<int>(ground.Number(1) / land.cell), 1, 1000);
    // The last vertex's index plus one is the count, so across and deep must be set first. The
    // builder below sizes its colours by this.
    land.heights.assign(land.Vertex(land.across, land.deep) + 1, 0);
    GroundBuilder builder(parts, style, ground.Has("smooth"));
    for (const RecipeLine& line : ground.Line().below)
        builder.Follow(RecipeStep(line, numbers, kGroundOptions));
    builder.Finish(ground.Option("hole", 0));
}

}  // namespace engine
