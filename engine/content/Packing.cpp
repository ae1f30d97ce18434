/*
 * Keeps the registry that maps file extensions to the steps that pack them. Constructing a
 * PackStep enters it into one shared list, sorted from the longest extension to the shortest, so
 * that Find can return the first match.
 */
#include "engine/content/Packing.h"

#include <algorithm>

namespace engine {
namespace {

std::vector<const PackStep*>& Steps() {
    // Made on first use and not destroyed, because steps register from static constructors whose
    // order across source files isn't fixed.
    static auto& steps = *new std::vector<const PackStep*>;  // by extension, the longest first
    return steps;
}

// "Decals.asset.json" names its class itself.
const PackStep anyFields(".asset.json", Asset::Class());

}  // namespace

std::string PackSource::SceneOfSameName() const {
    const std::string name = Path().substr(Path().rfind('/') + 1);
    return name.substr(0, name.find('.')) + ".scene.json";
}

PackStep::PackStep(std::string extension, const ClassInfo& assetClass, Pack pack)
    : extension(std::move(extension)), assetClass(assetClass), pack(pack) {
    auto& steps = Steps();
    const auto longer = [](const PackStep* a, const PackStep* b) {
        return a->extension.size() != b->extension.size() ? a->extension.size() > b->extension.size()
                                                          : a->extension < b->extension;
    };
    steps.insert(std::upper_bound(steps.begin(), steps.end(), this, longer), this);
}

const PackStep* PackStep::Find(std::string_view file) {
    for (const PackStep* step : Steps()) {
        // A file named just like the extension, with nothing before it, doesn't match.
        if (file.size() > step->extension.size() && file.ends_with(step->extension)) return step;
    }
    return nullptr;
}

std::string PackStep::Extensions() {
    std::string list;
    for (const PackStep* step : Steps())
        list.append(list.empty() ? "" : ", ").append(step->extension);
    return list;
}

}  // namespace engine
