// Recipes in content/ become meshes, textures and sounds.
#include "engine/content/Packing.h"

#include "engine/graphics/Mesh.h"
#include "engine/graphics/TextureData.h"
#include "engine/recipes/ModelRecipe.h"
#include "engine/recipes/SoundRecipe.h"
#include "engine/recipes/SpeechRecipe.h"
#include "engine/recipes/TextureRecipe.h"
#include "engine/sound/SoundBank.h"
#include "engine/sound/SoundClip.h"

namespace engine {
namespace {

// A model is the mesh of what stands at its top; each "mesh NAME" block is a part of it.
void PackModel(PackSource& source, ByteWriter& packed) {
    // FilesOf lets the recipe read its includes through the same source.
    BuildModels(source.Text(), FilesOf(source)).Pack(source, packed);
}
const PackStep models(".model", Mesh::Class(), &PackModel);

// The assignment is the point here: it installs the function during static initialization. The
// variable exists only to make that happen, hence the attribute.
[[maybe_unused]] const auto groundReader = readGround = [](PackSource& source, std::string_view file) {
    return BuildGround(source.ReadFile(file), FilesOf(source));
};

void PackTextureRecipe(PackSource& source, ByteWriter& packed) {
    TextureData data;
    data.image = BuildImage(source.Text(), FilesOf(source));
    // Surfaces may use coordinates beyond 0 to 1, as belts do when they count their links.
    data.wrap = TextureWrap::Repeat;
    data.Write(packed);
}
const PackStep pictures(".texture", Texture::Class(), &PackTextureRecipe);

// One recipe can give several takes, and all of them go into a single clip.
void PackSound(PackSource& source, ByteWriter& packed) {
    std::vector<ClipData> takes;
    for (const Wave& take : BuildTakes(source.Text(), FilesOf(source)))
        takes.push_back(MakeClipData(take));
    SoundClip::Write(takes, packed);
}
const PackStep sounds(".sound", SoundClip::Class(), &PackSound);

// Shared by ".sounds" and ".speech". Each wave is announced to the source as a part under its name
// and written to the bank under the same name.
void PackBank(PackSource& source, const std::vector<NamedWave>& waves, ByteWriter& packed) {
    std::vector<SoundBank::Entry> entries;
    for (const auto& [name, wave] : waves) {
        source.AddPart(name);
        entries.push_back({name, MakeClipData(wave)});
    }
    SoundBank::Write(entries, packed);
}
const PackStep banks(".sounds", SoundBank::Class(), [](PackSource& source, ByteWriter& packed) {
    PackBank(source, BuildBank(source.Text(), FilesOf(source)), packed);
});
// Speech is built from its own text alone, without includes.
const PackStep speeches(".speech", SoundBank::Class(), [](PackSource& source, ByteWriter& packed) {
    PackBank(source, BuildSpeech(source.Text()), packed);
});

}  // namespace

// The function keeps a reference, so it mustn't outlive the source.
IncludedText FilesOf(PackSource& source) {
    return [&source](std::string_view name) { return source.ReadFile(name); };
}

// Whatever reads this depends on the order: the number of parts, the whole mesh, then name and
// mesh of each part.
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
