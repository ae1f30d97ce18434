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

IncludedText FilesOf(PackSource& source) {
    return [&source](std::string_view name) { return source.ReadFile(name); };
}

// A model is the mesh of what stands at its top; each "mesh NAME" block is a part of it.
void PackModel(PackSource& source, ByteWriter& packed) {
    const ModelMeshes meshes = BuildModels(source.Text(), FilesOf(source));
    packed.Add(static_cast<std::uint32_t>(meshes.parts.size()));
    meshes.whole.Write(packed);
    for (const auto& [name, data] : meshes.parts) {
        source.AddPart(name);
        packed.AddText(name);
        data.Write(packed);
    }
}
const PackStep models(".model", Mesh::Class(), &PackModel);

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
}  // namespace engine
