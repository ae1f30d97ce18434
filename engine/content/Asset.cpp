/*
 * Registers how asset classes are read and turns packed bytes into an AssetMaker. A class without
 * a reader of its own or of a base is parsed as stored fields, and the returned maker creates the
 * object later, when references can be resolved.
 */
#include "engine/content/Asset.h"

#include <unordered_map>

#include "engine/content/TreeReader.h"

ENGINE_MEMBERS(engine::Asset) {}

namespace engine {
namespace {

std::unordered_map<const ClassInfo*, AssetKind::Read>& Kinds() {
    // Created on first use and never destroyed, so static AssetKind objects may register in any
    // order of initialization.
    static auto& kinds = *new std::unordered_map<const ClassInfo*, AssetKind::Read>;
    return kinds;
}

}  // namespace

std::string_view Asset::Name() const {
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path is the name.
    return std::string_view(path).substr(path.rfind('/') + 1);
}

AssetKind::AssetKind(const ClassInfo& assetClass, Read read) {
    Kinds()[&assetClass] = std::move(read);
}

const AssetKind::Read* AssetKind::Find(const ClassInfo& assetClass) {
    for (const ClassInfo* info = &assetClass; info; info = info->base) {
        const auto kind = Kinds().find(info);
        if (kind != Kinds().end()) return &kind->second;
    }
    return nullptr;
}

AssetMaker AssetKind::ReadAsset(const ClassInfo& assetClass, std::span<const std::byte> bytes) {
    if (const Read* const read = Find(assetClass)) return (*read)(bytes);
    return [&assetClass, fields = ParsePackedJson(bytes)](References& references) {
        auto asset = std::shared_ptr<Asset>(dynamic_cast<Asset*>(assetClass.make().release()));
        ReadRecord(fields, asset.get(), assetClass, references);
        return asset;
    };
}

}  // namespace engine
