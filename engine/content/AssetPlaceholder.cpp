/*
 * Keeps one placeholder function per asset class and calls it when a reference can't be loaded.
 * The class must match exactly; bases aren't searched.
 */
#include "engine/content/AssetPlaceholder.h"

#include <map>
#include <set>

#include "engine/base/Log.h"

namespace engine {
namespace {

std::map<const ClassInfo*, AssetPlaceholder::Get>& Placeholders() {
    static auto& placeholders = *new std::map<const ClassInfo*, AssetPlaceholder::Get>;
    return placeholders;
}

}  // namespace

AssetPlaceholder::AssetPlaceholder(const ClassInfo& assetClass, Get get) {
    Placeholders()[&assetClass] = std::move(get);
}

std::shared_ptr<Asset> AssetPlaceholder::For(const std::string& className, const std::string& path,
                                             std::string_view problem) {
    static std::set<std::string> reported;
    const auto placeholder = Placeholders().find(ClassInfo::Find(className));
    if (placeholder == Placeholders().end()) return nullptr;
    // Each path is logged once per run, however often it is requested, and only if a placeholder
    // really stands in for it.
    if (reported.insert(path).second) LogError("{0}; a placeholder is used", problem);
    return placeholder->second();
}

}  // namespace engine
