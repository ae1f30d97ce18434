/*
 * Takes the leagues' options from a table; any other value leaves the settings as they are.
 */
#include "game/progression/Leagues.h"

ENGINE_MEMBERS(Leagues::Settings) {}

void Leagues::Load(const engine::Value& options) {
    if (!options.IsTable()) return;
    Enabled = options["isEnabled"].ToBool();
    playerLeagues = options["playerLeagues"];
    clanLeagues = options["clanLeagues"];
}
