#include <algorithm>
#include <array>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Object.h"
#include "engine/recipes/ModelParts.h"

namespace engine {
namespace {

constexpr std::string_view kOptions[] = {"at", "color", "height", "width", "soft", "seed"};

float Smooth(float t) {
    return t * t * (3 - 2 * t);
}

float Noise(Vector2 p, float size, float seed) {
    float sum = 0, share = 0.5f;
    for (int octave = 0; octave < 4; ++octave) {
        sum += (PerlinNoise(p.x / size + seed, p.y / size - seed) - 0.5f) * 2 * share;
        share *= 0.5f, size *= 0.47f;
    }
    return sum;
}

float AwayFrom(Vector2 p, Vector2 a, Vector2 b) {
    const Vector2 way = b - a;
    const float along = Clamp01(Dot(p - a, way) / std::max(Dot(way, way), 1e-6f));
    return Distance(p, a + way * along);
}

}  // namespace

bool Heightfield::IsCutOtherwise(int x, int z) const {
    return std::abs(heights[Vertex(x, z)] - heights[Vertex(x + 1, z + 1)]) >
           std::abs(heights[Vertex(x, z + 1)] - heights[Vertex(x + 1, z)]);
}

float Heightfield::HeightAt(float x, float z) const {
    const float across01 = x / cell + across / 2.0f, deep01 = z / cell + deep / 2.0f;
    if (heights.empty() || across01 < 0 || deep01 < 0 || across01 >= across || deep01 >= deep) return 0;
    const int i = static_cast<int>(across01), k = static_cast<int>(deep01);
    const float u = across01 - i, v = deep01 - k;
    const float a = heights[Vertex(i, k)], b = heights[Vertex(i, k + 1)], c = heights[Vertex(i + 1, k + 1)],
                d = heights[Vertex(i + 1, k)];
    if (IsCutOtherwise(i, k))
        return u + v < 1 ? a + (d - a) * u + (b - a) * v : c + (b - c) * (1 - u) + (d - c) * (1 - v);
    return v > u ? a + (b - a) * v + (c - b) * u : a + (d - a) * u + (c - d) * v;
}

void AddGround(ModelParts& parts, const RecipeStep& ground, RecipeNumbers& numbers, const ModelStyle& style) {
    Heightfield& land = parts.land;
    land.cell = std::max(ground.Option("cells", 2), 0.1f);
    land.across = std::clamp(static_cast<int>(ground.Number(0) / land.cell), 1, 1000);
    land.deep = std::clamp(static_cast<int>(ground.Number(1) / land.cell), 1, 1000);
    land.heights.assign(land.Vertex(land.across, land.deep) + 1, 0);
    std::vector<Color> colors(land.heights.size(), style.color);
    const auto each = [&](auto change) {
        for (std::size_t i = 0; i < land.heights.size(); ++i)
            change(land.Place(i), i);
    };
    Color steepColor = style.color;
    float steep = 2;

    for (const RecipeLine& line : ground.Line().below) {
        const RecipeStep step(line, numbers, kOptions);
        const std::string& word = step.Word();
        const auto area = [&](auto change) {  // a round place: x z radius, with a soft rim
            const Vector2 middle = {step.Number(0), step.Number(1)};
            const float radius = step.Number(2), soft = std::max(step.Option("soft", radius * 0.6f), 0.01f);
            each([&](Vector2 p, std::size_t i) {
                const float share = Smooth(1 - Clamp01((Distance(p, middle) - radius) / soft));
                if (share > 0) change(i, share);
            });
        };
        const auto paint = [&](std::size_t i, float share) {
            if (step.Has("color")) colors[i] = Lerp(colors[i], step.GetColor("color", {}), share);
        };
        if (word == "noise") {  // how far apart hills are, how high
            each([&](Vector2 p, std::size_t i) {
                land.heights[i] += Noise(p, step.Number(0), step.Option("seed", 3) * 7.7f) * step.Number(1);
            });
        } else if (word == "hill") {
            area([&](std::size_t i, float share) {
                land.heights[i] += share * step.Number(3), paint(i, share);
            });
        } else if (word == "flat") {
            area([&](std::size_t i, float share) {
                land.heights[i] = Lerp(land.heights[i], step.Number(3, 0), share), paint(i, share);
            });
        } else if (word == "rim") {  // the land rises from that distance on
            each([&](Vector2 p, std::size_t i) {
                const float away = std::max(std::abs(p.x), std::abs(p.y)) - step.Number(0);
                if (away > 0) land.heights[i] += Smooth(Clamp01(away / step.Number(1))) * step.Number(2);
            });
        } else if (word == "road") {
            const float width = step.Option("width", 6), soft = step.Option("soft", width);
            const auto points = step.Points();
            if (points.size() < 2 || points[0].size() != 2) throw Error("a road needs points x,z");
            // Levelled towards the mean of what it runs over
            std::vector<float> levelled = land.heights;
            each([&](Vector2 p, std::size_t i) {
                float away = 1e9f;
                for (std::size_t k = 0; k + 1 < points.size(); ++k)
                    away = std::min(away, AwayFrom(p, {points[k][0], points[k][1]},
                                                   {points[k + 1][0], points[k + 1][1]}));
                const float share = Smooth(1 - Clamp01((away - width / 2) / soft));
                if (share <= 0) return;
                const int x = static_cast<int>(i % (land.across + 1)),
                          z = static_cast<int>(i / (land.across + 1));
                float sum = 0;
                int count = 0;
                for (int dz = -2; dz <= 2; ++dz) {
                    for (int dx = -2; dx <= 2; ++dx) {
                        if (x + dx < 0 || z + dz < 0 || x + dx > land.across || z + dz > land.deep) continue;
                        sum += land.heights[land.Vertex(x + dx, z + dz)], ++count;
                    }
                }
                levelled[i] = Lerp(land.heights[i], sum / count - 0.15f, share);
                if (step.Has("color"))
                    colors[i] = Lerp(colors[i], step.GetColor("color", {}),
                                     Smooth(1 - Clamp01((away - width / 2) / std::min(soft, 1.5f))));
            });
            land.heights = std::move(levelled);
        } else if (word == "paint") {
            area([&](std::size_t i, float share) { paint(i, share); });
        } else if (word == "patches") {  // at random: how large, how much of the land
            each([&](Vector2 p, std::size_t i) {
                const float noise = Noise(p, step.Number(0), step.Option("seed", 5) * 3.1f) * 0.5f + 0.5f;
                paint(i, Smooth(Clamp01((noise - 1 + step.Number(1)) * 5)));
            });
        } else if (word == "steep") {  // from that many degrees on
            steep = std::cos(step.Number(0) * kRadians);
            steepColor = step.GetColor("color", style.color);
        } else {
            throw Error(Format("line {0}: land knows no \"{1}\"", line.number, word));
        }
    }

    const auto vertex = [&](int x, int z) {
        const std::size_t i = land.Vertex(x, z);
        return Vector3{land.Place(i).x, land.heights[i], land.Place(i).y};
    };
    for (int z = 0; z < land.deep; ++z) {
        for (int x = 0; x < land.across; ++x) {
            using Cell = std::pair<int, int>;
            const Cell a = {x, z}, b = {x, z + 1}, c = {x + 1, z + 1}, d = {x + 1, z};
            const std::array<std::array<Cell, 3>, 2> halves =
                land.IsCutOtherwise(x, z) ? std::array<std::array<Cell, 3>, 2>{{{a, b, d}, {b, c, d}}}
                                          : std::array<std::array<Cell, 3>, 2>{{{a, b, c}, {a, c, d}}};
            for (const auto& half : halves) {
                ModelStyle look = style;
                std::vector<Vector3> places;
                Color sum = {0, 0, 0, style.color.a};
                for (const Cell& cell : half) {
                    places.push_back(vertex(cell.first, cell.second));
                    const Color& color = colors[land.Vertex(cell.first, cell.second)];
                    sum.r += color.r / 3, sum.g += color.g / 3, sum.b += color.b / 3;
                }
                const Vector3 normal = Normalized(Cross(places[1] - places[0], places[2] - places[0]));
                look.color = normal.y < steep ? Lerp(sum, steepColor, Clamp01((steep - normal.y) * 12)) : sum;
                parts.Add(std::move(places), look);
            }
        }
    }
}

}  // namespace engine
