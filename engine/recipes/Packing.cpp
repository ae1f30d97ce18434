// Recipes in content/ become meshes, textures and sounds.
#include "engine/content/Packing.h"

#include "engine/graphics/Mesh.h"
#include "engine/graphics/TextureData.h"
#include "engine/recipes/ModelRecipe.h"
#include "engine/recipes/SoundRecipe.h"
#include "engine/recipes/TextureRecipe.h"
#include "engine/sound/SoundClip.h"

namespace engine {
namespace {

// A model is the mesh of what stands at its top; each "mesh NAME" block is a part of it.
void PackModel(PackSource& source, ByteWriter& packed) {
    BuildModels(source.Text(), FilesOf(source)).Pack(source, packed);
}
const PackStep models(".model", Mesh::Class(), &PackModel);

[[maybe_unused]] const auto groundReader = readGround = [](PackSource& source, std::string_view file) {
    return BuildGround(source.ReadFile(file), FilesOf(source));
};

void PackTextureRecipe(PackSource& source, ByteWriter& packed) {
    TextureData data;
    data.image = BuildImage(source.Text(), FilesOf(source));
    data.wrap = TextureWrap::Repeat;
    data.Write(packed);
}
const PackStep pictures(".texture", Texture::Class(), &PackTextureRecipe);

void PackSound(PackSource& source, ByteWriter& packed) {
    WriteClip(packed, MakeClipData(BuildSound(source.Text(), FilesOf(source))));
}
const PackStep sounds(".sound", SoundClip::Class(), &PackSound);

}  // namespace

IncludedText FilesOf(PackSource& source) {
    return [&source](std::string_view name) { return source.ReadFile(name); };
}

void ModelMeshes::Pack(PackSource& source, ByteWriter& packed) const {
    packed.Add(static_cast<std::uint32_t>(parts.size()));
    whole.Write(packed);
    for (const auto& [name, data] : parts) {
        source.AddPart(name);
        packed.AddText(name);
        data.Write(packed);
    }
}

}  // namespace engine
