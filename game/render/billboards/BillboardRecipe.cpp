// "copse.billboard.json" captures a model from all sides into an atlas, for a BillboardsSO or an ImpostorAsset:
//     {"model": "copse.model", "size": 24, "frameWidth": 128, "frameCount": 4}
// View i is seen from the bearing i * 360 / frameCount; it shows a square of `size` metres that stands on y = 0.
// The packer has no GPU, so this is a small z-buffer rasterizer.
#include <algorithm>

#include "engine/content/Packing.h"
#include "engine/graphics/TextureData.h"
#include "engine/recipes/ModelRecipe.h"
#include "game/render/authoring/TextureDilation.h"

using namespace engine;

struct BillboardRecipe {
    ENGINE_RECORD(BillboardRecipe)
    std::string model;
    float size = 10;
    int frameWidth = 128, frameCount = 8;
};

ENGINE_MEMBERS(BillboardRecipe) {
    members.Field("model", &BillboardRecipe::model);
    members.Field("size", &BillboardRecipe::size);
    members.Field("frameWidth", &BillboardRecipe::frameWidth);
    members.Field("frameCount", &BillboardRecipe::frameCount);
}

namespace {

/// One square view within the atlas. Positions are pixels, with z as depth.
class Frame {
public:
    Frame(Image& atlas, int index)
        : atlas(atlas),
          size(atlas.height),
          left(index * size),
          depths(static_cast<std::size_t>(size) * size, INFINITY) {}

    void DrawTriangle(Vector3 a, Vector3 b, Vector3 c, Color32 color) {
        const float area = Cross(b - a, c - a).z;
        if (area >= 0) return;  // faces away
        const auto pixel = [&](float value) { return std::clamp(TruncateToInt(value), 0, size - 1); };
        for (int y = pixel(std::min({a.y, b.y, c.y})); y <= pixel(std::max({a.y, b.y, c.y})); ++y) {
            for (int x = pixel(std::min({a.x, b.x, c.x})); x <= pixel(std::max({a.x, b.x, c.x})); ++x) {
                const Vector3 p = {x + 0.5f, y + 0.5f, 0};
                const float u = Cross(b - p, c - p).z / area, v = Cross(c - p, a - p).z / area, w = 1 - u - v;
                const float depth = a.z * u + b.z * v + c.z * w;
                float& nearest = depths[static_cast<std::size_t>(y) * size + x];
                if (u < 0 || v < 0 || w < 0 || depth >= nearest) continue;
                nearest = depth;
                atlas.At(left + x, y) = color;
            }
        }
    }

private:
    Image& atlas;
    int size, left;
    std::vector<float> depths;
};

/// Lit from the sky only, since the sun differs from map to map.
Color32 Shade(const MeshData& model, std::uint32_t vertex) {
    const float light = 0.75f + 0.25f * model.normals[vertex].y;
    return ToColor32(ToColor(model.colors[vertex]) * Color{light, light, light, 1});
}

Image Capture(const MeshData& model, const BillboardRecipe& recipe) {
    Image atlas(recipe.frameWidth * recipe.frameCount, recipe.frameWidth);
    for (int view = 0; view < recipe.frameCount; ++view) {
        const Quaternion toView = Quaternion::Euler(0, 180 - view * 360.0f / recipe.frameCount, 0);
        const Matrix4 toPixels = Matrix4::Compose({recipe.frameWidth / 2.0f, 0, 0}, toView,
                                                  Vector3::One() * (recipe.frameWidth / recipe.size));
        Frame frame(atlas, view);
        for (const std::vector<std::uint32_t>& indices : model.subMeshes) {
            const auto project = [&](std::size_t i) { return toPixels.Point(model.positions[indices[i]]); };
            for (std::size_t i = 0; i < indices.size(); i += 3)
                frame.DrawTriangle(project(i), project(i + 1), project(i + 2), Shade(model, indices[i]));
        }
    }
    return atlas;
}

void PackBillboard(PackSource& source, ByteWriter& packed) {
    constexpr int kPadding = 4, kMaxAtlasWidth = 4096;
    const auto recipe = source.Read<BillboardRecipe>();
    if (recipe.size <= 0 || recipe.frameWidth < 1 || recipe.frameCount < 1 ||
        recipe.frameCount > kMaxAtlasWidth / recipe.frameWidth)
        throw Error("a billboard needs a size, and views that fit into 4096 pixels");
    const Image captured = Capture(BuildModel(source.ReadFile(recipe.model),
                                              [&](std::string_view name) { return source.ReadFile(name); }),
                                   recipe);

    // The padding keeps mipmaps from darkening the edges; the silhouette stays as it was captured.
    TextureData data;
    data.image = captured;
    TextureDilation::Dilation(data.image, kPadding, false);
    for (std::size_t i = 0; i < captured.pixels.size(); ++i)
        data.image.pixels[i].a = captured.pixels[i].a;
    data.wrap = TextureWrap::Repeat;  // the view after the last is the first
    data.Write(packed);
}
const PackStep billboards(".billboard.json", Texture::Class(), &PackBillboard);

}  // namespace
