#include "engine/content/TextAsset.h"

#include <algorithm>

#include "engine/content/Packing.h"

ENGINE_MEMBERS(engine::TextAsset, engine::Asset) {}

namespace engine {
namespace {

AssetMaker ReadText(std::span<const std::byte> bytes) {
    auto text = std::make_shared<std::string>(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return [text](References&) { return std::make_shared<TextAsset>(std::move(*text)); };
}
const AssetKind texts(TextAsset::Class(), &ReadText);

void PackText(PackSource& source, ByteWriter& packed) {
    packed.AddBytes(source.Text());
}
const PackStep textStep(".txt", TextAsset::Class(), &PackText);

// The texts of one language: "key=text" lines, "#" before comments. Packing checks keys in other sources by them.
void PackLanguage(PackSource& source, ByteWriter& packed) {
    int number = 0;
    for (std::string_view rest = source.Text(); !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        ++number;
        if (!line.empty() && line[0] != '#' && line.find('=') == line.npos)
            throw Error("line " + std::to_string(number) + " is no \"key=text\"");
    }
    PackText(source, packed);
}
const PackStep languages(".texts", TextAsset::Class(), &PackLanguage);

}  // namespace
}  // namespace engine
