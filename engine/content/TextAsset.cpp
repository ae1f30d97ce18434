#include "engine/content/TextAsset.h"

#include "engine/base/Bytes.h"
#include "engine/content/Packing.h"

ENGINE_MEMBERS(engine::TextAsset, engine::Asset) {}

namespace engine {
namespace {

AssetMaker ReadText(std::span<const std::byte> bytes) {
    auto text = std::make_shared<std::string>(AsText(bytes));
    return [text](References&) { return std::make_shared<TextAsset>(std::move(*text)); };
}
const AssetKind texts(TextAsset::Class(), &ReadText);

void PackText(PackSource& source, ByteWriter& packed) {
    packed.AddBytes(source.Text());
}
const PackStep textStep(".txt", TextAsset::Class(), &PackText);

// The "key=text" lines of one language (see Translations.h). Packing checks the keys in other sources against them.
const PackStep dictionaryStep(".dictionary", TextAsset::Class(), &PackText);

}  // namespace
}  // namespace engine
