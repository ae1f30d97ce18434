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

/// Heights on a grid, and colours that steps of the recipe paint on it.
struct Land {
    int across, deep;
    float cell;
    std::vector<float> heights;
    std::vector<Color> paint;

    Vector2 Place(int x, int z) const { return {(x - across / 2.0f) * cell, (z - deep / 2.0f) * cell}; }
    float& At(int x, int z) { return heights[static_cast<std::size_t>(z) * (across + 1) + x]; }

    template <class Change>
    void Each(Change change) {
        for (int z = 0; z <= deep; ++z) {
            for (int x = 0; x <= across; ++x)
                change(Place(x, z), static_cast<std::size_t>(z) * (across + 1) + x);
        }
    }
};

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

void AddGround(ModelParts& parts, const RecipeStep& ground, RecipeNumbers& numbers, const ModelStyle& style) {
    Land land;
    land.cell = std::max(ground.Option("cells", 2), 0.1f);
    land.across = std::clamp(static_cast<int>(ground.Number(0) / land.cell), 1, 1000);
    land.deep = std::clamp(static_cast<int>(ground.Number(1) / land.cell), 1, 1000);
    const std::size_t corners = static_cast<std::size_t>(land.across + 1) * (land.deep + 1);
    land.heights.resize(corners);
    land.paint.assign(corners, style.color);
    Color steepColor = style.color;
    float steep = 2;

    for (const RecipeLine& line : ground.Line().below) {
        const RecipeStep step(line, numbers, kOptions);
        const std::string& word = step.Word();
        const auto area = [&](auto change) {  // a round place: x z radius, with a soft rim
            const Vector2 middle = {step.Number(0), step.Number(1)};
            const float radius = step.Number(2), soft = std::max(step.Option("soft", radius * 0.6f), 0.01f);
            land.Each([&](Vector2 p, std::size_t i) {
                const float share = Smooth(1 - Clamp01((Distance(p, middle) - radius) / soft));
                if (share > 0) change(i, share);
            });
        };
        const auto paint = [&](std::size_t i, float share) {
            if (step.Has("color")) land.paint[i] = Lerp(land.paint[i], step.GetColor("color", {}), share);
        };
        if (word == "noise") {  // how far apart hills are, how high
            land.Each([&](Vector2 p, std::size_t i) {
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
            land.Each([&](Vector2 p, std::size_t i) {
                const float away = std::max(std::abs(p.x), std::abs(p.y)) - step.Number(0);
                if (away > 0) land.heights[i] += Smooth(Clamp01(away / step.Number(1))) * step.Number(2);
            });
        } else if (word == "road") {
            const float width = step.Option("width", 6), soft = step.Option("soft", width);
            const auto points = step.Points();
            if (points.size() < 2 || points[0].size() != 2) throw Error("a road needs points x,z");
            // Levelled towards the mean of what it runs over
            std::vector<float> levelled = land.heights;
            land.Each([&](Vector2 p, std::size_t i) {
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
                        sum += land.At(x + dx, z + dz), ++count;
                    }
                }
                levelled[i] = Lerp(land.heights[i], sum / count - 0.15f, share);
                if (step.Has("color"))
                    land.paint[i] = Lerp(land.paint[i], step.GetColor("color", {}),
                                         Smooth(1 - Clamp01((away - width / 2) / std::min(soft, 1.5f))));
            });
            land.heights = std::move(levelled);
        } else if (word == "paint") {
            area([&](std::size_t i, float share) { paint(i, share); });
        } else if (word == "patches") {  // by chance: how large, how much of the land
            land.Each([&](Vector2 p, std::size_t i) {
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

    const auto corner = [&](int x, int z) {
        const Vector2 p = land.Place(x, z);
        return Vector3{p.x, land.At(x, z), p.y};
    };
    const auto number = [&](int x, int z) { return static_cast<std::size_t>(z) * (land.across + 1) + x; };
    for (int z = 0; z < land.deep; ++z) {
        for (int x = 0; x < land.across; ++x) {
            using Cell = std::pair<int, int>;
            const Cell a = {x, z}, b = {x, z + 1}, c = {x + 1, z + 1}, d = {x + 1, z};
            // The shorter diagonal keeps ridges clean.
            const bool other = std::abs(land.At(x, z) - land.At(x + 1, z + 1)) >
                               std::abs(land.At(x, z + 1) - land.At(x + 1, z));
            const std::array<std::array<Cell, 3>, 2> halves =
                other ? std::array<std::array<Cell, 3>, 2>{{{a, b, d}, {b, c, d}}}
                      : std::array<std::array<Cell, 3>, 2>{{{a, b, c}, {a, c, d}}};
            for (const auto& half : halves) {
                ModelStyle look = style;
                std::vector<Vector3> places;
                Color sum = {0, 0, 0, style.color.a};
                for (const Cell& cell : half) {
                    places.push_back(corner(cell.first, cell.second));
                    const Color& color = land.paint[number(cell.first, cell.second)];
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
