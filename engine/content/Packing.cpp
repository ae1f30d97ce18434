#include "engine/content/Packing.h"

#include <algorithm>

namespace engine {
namespace {

std::vector<const PackStep*>& Steps() {
    static auto& steps = *new std::vector<const PackStep*>;  // by ending, the longest first
    return steps;
}

// "Decals.asset.json" names its class itself.
const PackStep anyFields(".asset.json", Asset::Class());

}  // namespace

PackStep::PackStep(std::string ending, const ClassInfo& assetClass, Pack pack)
    : ending(std::move(ending)), assetClass(assetClass), pack(pack) {
    auto& steps = Steps();
    const auto longer = [](const PackStep* a, const PackStep* b) {
        return a->ending.size() != b->ending.size() ? a->ending.size() > b->ending.size()
                                                    : a->ending < b->ending;
    };
    steps.insert(std::upper_bound(steps.begin(), steps.end(), this, longer), this);
}

const PackStep* PackStep::Find(std::string_view file) {
    for (const PackStep* step : Steps()) {
        if (file.size() > step->ending.size() && file.ends_with(step->ending)) return step;
    }
    return nullptr;
}

std::string PackStep::Endings() {
    std::string endings;
    for (const PackStep* step : Steps())
        endings.append(endings.empty() ? "" : ", ").append(step->ending);
    return endings;
}

}  // namespace engine
