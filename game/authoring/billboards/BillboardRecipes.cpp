// The packing steps that capture templates from all sides. game/render/billboards/AtlasLoading.cpp reads their results.
//
// "Copses.billboards.json" has the fields of a BillboardsSO; each source gets a row of the atlases, and a mesh:
//     {"sources": ["CopseModel"], "atlasWidth": "x512", "atlasHeight": "x128", "material": "Billboard"}
// "Sloop.impostor.json" becomes an ImpostorAsset:
//     {"source": "SloopModel", "frameCount": 8, "imageWidth": 64, "imageHeight": 64, "material": "Billboard"}
// Each asset gets a copy of its material with the atlases as "_BaseMap" and "_NormalMap".
#include <algorithm>

#include "engine/base/Json.h"
#include "engine/content/Packing.h"
#include "engine/content/Template.h"
#include "engine/graphics/TextureData.h"
#include "game/authoring/TextureDilation.h"
#include "game/authoring/billboards/BillboardCreator.h"
#include "game/render/billboards/Impostor.h"

using namespace engine;
using Vequor::BillboardSystem::BillboardsSO;

struct ImpostorRecipe {
    ENGINE_RECORD(ImpostorRecipe)
    std::string source;  // a template
    int frameCount = 8, imageWidth = 128, imageHeight = 128;
    BillboardCreator::AtlasSize atlasSize = BillboardCreator::AtlasSize::x2048;
    AssetNumber<Material> material;
    ImpostorAsset::Axis axis = ImpostorAsset::Axis::Up;
    int frameSkip = 5;
};

ENGINE_MEMBERS(ImpostorRecipe) {
    members.Required("source", &ImpostorRecipe::source);
    members.Field("frameCount", &ImpostorRecipe::frameCount);
    members.Field("imageWidth", &ImpostorRecipe::imageWidth);
    members.Field("imageHeight", &ImpostorRecipe::imageHeight);
    members.Field("atlasSize", &ImpostorRecipe::atlasSize);
    members.Required("material", &ImpostorRecipe::material);
    members.Field("axis", &ImpostorRecipe::axis);
    members.Field("frameSkip", &ImpostorRecipe::frameSkip);
}

namespace {

/// A template on a turntable in front of a BillboardCreator.
class Turntable {
public:
    Turntable(PackSource& source, std::string_view name, int imageWidth, int imageHeight)
        : model(source.ReadTree(std::string(name) + ".template.json", {&Mesh::Class()})),
          creator(model.Root().Add<BillboardCreator>()) {
        creator.objectToRender = model.Root();
        creator.imageWidth = imageWidth;
        creator.imageHeight = imageHeight;
    }

    /// The model as seen from this bearing, in degrees.
    const BillboardCreator::Capture& View(float bearing) {
        model.Root().SetLocalRotation(Quaternion::Euler(0, 180 - bearing, 0));
        creator.Grab();
        return creator.Captured();
    }

    NewTree model;
    BillboardCreator& creator;
};

class Atlases {
public:
    Atlases(int width, int height) : diffuse(width, height), normals(width, height) {}

    /// Returns its rectangle in texture coordinates.
    Rect Add(const BillboardCreator::Capture& capture, int left, int bottom) {
        Blit(capture.diffuse, diffuse, left, bottom);
        Blit(capture.normals, normals, left, bottom);
        const Vector2 size = {float(diffuse.width), float(diffuse.height)};
        return {left / size.x, bottom / size.y, capture.diffuse.width / size.x,
                capture.diffuse.height / size.y};
    }

    /// The silhouettes are the alpha of the diffuse atlas, or with `extractOpacity` that of the normal atlas.
    void Write(ByteWriter& packed, bool extractOpacity) const {
        Write(diffuse, PixelFormat::Color, !extractOpacity, packed);
        Write(normals, PixelFormat::Data, extractOpacity, packed);
    }

private:
    static void Blit(const Image& from, Image& to, int left, int bottom) {
        for (int y = 0; y < from.height; ++y)
            std::copy_n(&from.pixels[y * from.width], from.width, &to.At(left, bottom + y));
    }

    static void Write(const Image& image, PixelFormat format, bool withSilhouettes, ByteWriter& packed) {
        constexpr int kPadding = 3;  // keeps filtering from darkening the edges
        TextureData data = {image, format};
        data.wrap = TextureWrap::Repeat;  // the view after the last is the first
        TextureDilation::Dilation(data.image, kPadding, false);
        for (std::size_t i = 0; i < image.pixels.size(); ++i)
            data.image.pixels[i].a = withSilhouettes ? image.pixels[i].a : 255;
        data.Write(packed);
    }

    Image diffuse, normals;
};

/// Seen along z.
ImpostorMesh Quad(Rect frame, Rect uv) {
    ImpostorMesh quad = {{}, {}, {0, 1, 2, 0, 2, 3}};
    for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        quad.vertices.push_back({frame.x + corner.x * frame.width, frame.y + corner.y * frame.height, 0});
        quad.uv.push_back({uv.x + corner.x * uv.width, uv.y + corner.y * uv.height});
    }
    return quad;
}

/// Billboards face the camera, so their x axis points to its left.
BillboardsSO::BillboardMesh BillboardQuad(Rect frame, Rect uv) {
    return {Quad({frame.Max().x, frame.y, -frame.width, frame.height}, uv),
            uv.width,
            {-frame.x / frame.width, -frame.y / frame.height}};
}

void PackBillboards(PackSource& source, ByteWriter& packed) {
    const Value names = source.Json()["sources"].Copy();  // reading replaces them by numbers
    BillboardsSO billboards;
    source.ReadInto(&billboards, BillboardsSO::Class());
    billboards.Validate();
    if (names.Size() == 0) throw Error("billboards need sources");
    const int frameWidth = static_cast<int>(billboards.frameWidth),
              height = static_cast<int>(billboards.atlasHeight);
    const int rowHeight = height / static_cast<int>(names.Size());

    Atlases atlases(static_cast<int>(billboards.atlasWidth), height);
    for (const Value& name : names.Items()) {
        Turntable turntable(source, name.ToText(), frameWidth, rowHeight);
        const int bottom = billboards.Count() * rowHeight;
        for (int view = 0; view < billboards.FrameCount(); ++view) {
            const auto& capture = turntable.View(view * 2 * billboards.Delta());
            const Rect uv = atlases.Add(capture, view * frameWidth, bottom);
            if (view == 0) billboards.mesh.push_back(BillboardQuad(capture.frame, uv));
        }
    }
    Value fields = source.Json();
    fields.Set("mesh", WriteField(billboards.mesh));
    packed.AddText(WriteJson(fields));
    atlases.Write(packed, billboards.extractOpacity);
}
const PackStep billboardsStep(".billboards.json", BillboardsSO::Class(), &PackBillboards);

void PackImpostor(PackSource& source, ByteWriter& packed) {
    const auto recipe = source.Read<ImpostorRecipe>();
    const int atlasSize = static_cast<int>(recipe.atlasSize);
    const int columns = std::min(recipe.frameCount, atlasSize / std::max(recipe.imageWidth, 1));
    const int rows = columns > 0 ? (recipe.frameCount - 1) / columns + 1 : 0;
    if (rows < 1 || recipe.imageWidth < 1 || recipe.imageHeight < 1 || recipe.imageHeight > atlasSize / rows)
        throw Error("an impostor needs frames that fit into its atlas");

    Turntable turntable(source, recipe.source, recipe.imageWidth, recipe.imageHeight);
    turntable.creator.atlasSize = recipe.atlasSize;
    Atlases atlases(columns * recipe.imageWidth, rows * recipe.imageHeight);
    std::vector<ImpostorMesh> meshes;
    for (int frame = 0; frame < recipe.frameCount; ++frame) {
        const auto& capture = turntable.View(ImpostorRenderer::BearingOf(frame, recipe.frameCount));
        const Rect uv =
            atlases.Add(capture, frame % columns * recipe.imageWidth, frame / columns * recipe.imageHeight);
        meshes.push_back(Quad(capture.frame, uv));
    }
    packed.AddText(WriteJson(Value::Table({{"material", WriteField(recipe.material)},
                                           {"axis", WriteField(recipe.axis)},
                                           {"frameSkip", recipe.frameSkip},
                                           {"meshes", WriteField(meshes)}})));
    atlases.Write(packed, false);
}
const PackStep impostorStep(".impostor.json", ImpostorAsset::Class(), &PackImpostor);

}  // namespace
