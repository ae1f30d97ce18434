#include "game/social/platoons/PlatoonSettings.h"

#include "game/util/CollectionExtensions.h"

using CollectionExtensions::ExtractOrDefault;

void PlatoonSettings::Load(const engine::Value& options) {
    if (!options.IsTable()) return;
    Enabled = ExtractOrDefault<bool>(options, "isEnabled");
    Lifetime = ExtractOrDefault<std::int64_t>(options, "lifetime");
    RoomLevel = ExtractOrDefault<int>(options, "roomLevel");
    if (options["price"].IsTable()) Price = VQ::Price::FromDictionary(options["price"]);
}
