/*
 * Unpacks baked lighting and answers lookups in it. The asset loader reads Data from bytes and
 * builds the lightmap texture and a LightProbeGroup, which sorts its probes into a grid so that
 * Sample visits just the cells nearby. An enabled SceneLighting makes its asset the one that
 * Current returns. A LightProbeAnchor keeps the last sample for its position.
 */
#include "engine/graphics/BakedLighting.h"

#include <algorithm>
#include <numeric>

namespace engine {
namespace {

Handle<SceneLighting> currentLighting;

/// A weighted mean of probes.
class ProbeBlend {
public:
    void Add(const LightProbe& probe, float weight) {
        for (std::size_t channel = 0; channel < sum.irradiance.size(); ++channel) {
            Vector4& to = sum.irradiance[channel];
            const Vector4& from = probe.irradiance[channel];
            to = {to.x + from.x * weight, to.y + from.y * weight, to.z + from.z * weight,
                  to.w + from.w * weight};
        }
        sum.sunVisibility += probe.sunVisibility * weight;
        totalWeight += weight;
    }
    // Scales the sum by the inverse of the total weight, so something must have been added before.
    // The position is not averaged; Sample fills it in.
    LightProbe Mean() const {
        ProbeBlend normalized;
        normalized.Add(sum, 1 / totalWeight);
        return normalized.sum;
    }

private:
    // The sun visibility has to start at 0 here, as the default of 1 in LightProbe would be added
    // to each sum.
    LightProbe sum = {{}, {}, 0};
    float totalWeight = 0;
};

const AssetKind bakedLighting(BakedLighting::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    ByteReader reader(bytes);
    // Reading and sorting happen here; the returned maker is left with creating the texture and
    // the asset.
    const auto data = std::make_shared<BakedLighting::Data>(BakedLighting::Data::Read(reader));
    const auto probes = std::make_shared<LightProbeGroup>(std::move(data->probes), data->probeRadius);
    return [data, probes](References&) {
        const auto lighting = std::make_shared<BakedLighting>();
        lighting->area = data->area;
        lighting->lightmaps = {data->lightmap.MakeTexture()};
        // Moves the probes instead of copying them, so the maker can deliver them once.
        lighting->probes = std::move(*probes);
        return lighting;
    };
});

}  // namespace

Vector3 LightProbe::Irradiance(Vector3 normal) const {
    const auto channel = [&](const Vector4& sh) {
        // The linear form can fall below zero on the side away from the light: with xyz (0, 1, 0)
        // and w 0.5, a normal pointing up gets 1.5 and one pointing down -0.5, which becomes 0.
        return std::max(Dot({sh.x, sh.y, sh.z}, normal) + sh.w, 0.0f);
    };
    return {channel(irradiance[0]), channel(irradiance[1]), channel(irradiance[2])};
}

LightProbeGroup::LightProbeGroup(std::vector<LightProbe> unsorted, float radius)
    : probes(std::move(unsorted)), radius(radius) {
    constexpr int kMaxCellsPerSide = 1024;  // probes beyond share the outermost cells
    // Without probes the grid stays at zero columns and rows, and Sample must not ask for a cell.
    if (probes.empty()) return;
    Bounds bounds = {probes.front().position, {}};
    ProbeBlend all;
    for (const LightProbe& probe : probes) {
        bounds.Include(probe.position);
        all.Add(probe, 1);
    }
    mean = all.Mean();
    origin = bounds.Min();
    // Cells are one radius wide. An extent of 25 with a radius of 10 gives 3.5, hence 3 columns.
    columns = std::clamp(TruncateToInt(bounds.Size().x / radius + 1), 1, kMaxCellsPerSide);
    rows = std::clamp(TruncateToInt(bounds.Size().z / radius + 1), 1, kMaxCellsPerSide);

    const auto cellOf = [&](const LightProbe& probe) {
        return Row(probe.position.z) * columns + Column(probe.position.x);
    };
    // Sorting makes the probes of a cell, and of neighbouring cells in a row, one consecutive run.
    std::ranges::stable_sort(probes, {}, cellOf);
    cellStarts.resize(static_cast<std::size_t>(columns) * rows + 1);
    // Each probe is counted one entry late, so the running sum yields the starts. Cells with 2, 0
    // and 3 probes give 0, 2, 0, 3 and then 0, 2, 2, 5: the empty cell runs from 2 to 2, and the
    // last entry is the end.
    for (const LightProbe& probe : probes)
        ++cellStarts[cellOf(probe) + 1];
    std::partial_sum(cellStarts.begin(), cellStarts.end(), cellStarts.begin());
}

// Positions outside the grid land in an edge cell, so Sample can pass the limits of its reach
// unchecked.
int LightProbeGroup::Column(float x) const {
    return std::clamp(TruncateToInt((x - origin.x) / radius), 0, columns - 1);
}

int LightProbeGroup::Row(float z) const {
    return std::clamp(TruncateToInt((z - origin.z) / radius), 0, rows - 1);
}

LightProbe LightProbeGroup::Sample(Vector3 position) const {
    // The small weight of the mean keeps the total above zero when no probe is in reach. The
    // minimum distance avoids a division by zero at a probe.
    constexpr float kMeanWeight = 1e-4f, kMinDistance = 0.01f;
    ProbeBlend blend;
    blend.Add(mean, kMeanWeight);
    if (!IsEmpty()) {
        const int left = Column(position.x - radius), right = Column(position.x + radius);
        for (int row = Row(position.z - radius); row <= Row(position.z + radius); ++row) {
            // One run covers the cells from left to right in this row. The extra entry at the end
            // makes right + 1 valid for the last cell too.
            for (int i = cellStarts[row * columns + left]; i < cellStarts[row * columns + right + 1]; ++i) {
                const float distance = std::max(Distance(probes[i].position, position), kMinDistance);
                // The weight falls to 0 at the radius, so probes fade in without a jump: with a
                // radius of 10, a distance of 5 gives 1 and a distance of 10 gives 0. The distance
                // includes the height, which the grid ignores.
                const float closeness = radius / distance - 1;
                if (closeness > 0) blend.Add(probes[i], closeness * closeness);
            }
        }
    }
    LightProbe sample = blend.Mean();
    sample.position = position;
    return sample;
}

void BakedLighting::Data::Write(ByteWriter& bytes) const {
    bytes.Add(area);
    lightmap.Write(bytes);
    bytes.AddList(probes);
    bytes.Add(probeRadius);
}

BakedLighting::Data BakedLighting::Data::Read(ByteReader& bytes) {
    // Reads in the order in which Write adds. The braces guarantee evaluation from left to right,
    // so the order of the fields matters.
    Data data = {bytes.Read<Rect>(), TextureData::Read(bytes), bytes.ReadList<LightProbe>(),
                 bytes.Read<float>()};
    // Radius and area sizes are divisors later. The negated form also rejects values that are not
    // numbers.
    if (!(data.probeRadius > 0 && data.area.width > 0 && data.area.height > 0))
        throw Error("the baked lighting has no extent");
    return data;
}

const BakedLighting* BakedLighting::Current() {
    return currentLighting ? currentLighting->baked.get() : nullptr;
}

// Folds the mapping from world to area into the renderer's scale and offset. For an area from -50
// with a width of 100 and a renderer scale of 1 and offset of 0, the result is 0.01 and 0.5, so x
// = -50 maps to 0 and x = 50 to 1.
Vector4 BakedLighting::LightmapTransform(Vector4 scaleOffset) const {
    const Vector2 scale = {scaleOffset.x / area.width, scaleOffset.y / area.height};
    return {scale.x, scale.y, scaleOffset.z - area.x * scale.x, scaleOffset.w - area.y * scale.y};
}

void SceneLighting::OnEnable() {
    currentLighting = this;
}

void SceneLighting::OnDisable() {
    // If another SceneLighting was enabled in the meantime, it stays current.
    if (currentLighting == this) currentLighting = nullptr;
}

const LightProbe& LightProbeAnchor::Sample(const BakedLighting& lighting) {
    const Vector3 position = GetObject().Position();
    // Sample stores the requested position in its result, which serves here as the key of the
    // cache. The reference returned below stays the same, but its content changes with the next
    // interpolation.
    if (sampledLighting != &lighting || sample.position != position) {
        sample = lighting.probes.Sample(position);
        sampledLighting = &lighting;
    }
    return sample;
}

}  // namespace engine

ENGINE_MEMBERS(engine::BakedLighting, engine::Asset) {}
ENGINE_MEMBERS(engine::SceneLighting, engine::Component) {
    members.Field("baked", &SceneLighting::baked);
}
ENGINE_MEMBERS(engine::LightProbeAnchor, engine::Component) {}
