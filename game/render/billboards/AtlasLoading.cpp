// Reads billboards and impostors as the packer has stored them: their fields, then the two atlases.
#include "engine/base/Json.h"
#include "engine/graphics/TextureData.h"
#include "game/render/billboards/Impostor.h"

using namespace engine;
using Vequor::BillboardSystem::BillboardsSO;

namespace {

template <class T>
AssetMaker ReadWithAtlases(std::span<const std::byte> bytes) {
    struct Packed {
        Value fields;
        TextureData diffuse, normals;
    };
    ByteReader reader(bytes);
    // Braces evaluate their initializers from left to right, which makes the reads follow the
    // stored order: text, diffuse atlas, normal atlas. Plain function arguments would not
    // guarantee that.
    const auto packed = std::make_shared<Packed>(
        Packed{ParseJson(reader.ReadText()), TextureData::Read(reader), TextureData::Read(reader)});
    // The maker shares ownership of the unpacked data, so that data outlives this function and the
    // byte span.
    return [packed](References& references) {
        const auto asset = std::make_shared<T>();
        ReadRecord(packed->fields, asset.get(), T::Class(), references);
        // This follows ReadRecord because SetAtlases copies the material that the fields supply.
        asset->SetAtlases(packed->diffuse.MakeTexture(), packed->normals.MakeTexture());
        return asset;
    };
}
const AssetKind billboardsKind(BillboardsSO::Class(), &ReadWithAtlases<BillboardsSO>);
const AssetKind impostorKind(ImpostorAsset::Class(), &ReadWithAtlases<ImpostorAsset>);

}  // namespace
