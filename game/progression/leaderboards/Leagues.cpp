#include "game/progression/leaderboards/Leagues.h"

#include "game/util/CollectionExtensions.h"

ENGINE_MEMBERS(Leagues::Settings) {}

void Leagues::Load(const engine::Value& options) {
    if (!options.IsTable()) return;
    Enabled = CollectionExtensions::ExtractOrDefault<bool>(options, "isEnabled");
    playerLeagues = options["playerLeagues"];
    clanLeagues = options["clanLeagues"];
}
