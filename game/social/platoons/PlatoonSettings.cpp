/*
 * Takes the platoon options from a table; options that are no table change nothing, and a price
 * that is no table leaves Price as it was.
 */
#include "game/social/platoons/PlatoonSettings.h"

#include "game/util/JsonPrefs.h"

void PlatoonSettings::Load(const engine::Value& options) {
    if (!options.IsTable()) return;
    const JsonPrefs prefs(options);
    Enabled = prefs.ValueBool("isEnabled");
    LifeTime = prefs.ValueLong("lifetime");
    RoomLevel = prefs.ValueInt("roomLevel");
    if (options["price"].IsTable()) Price = VQ::Price::FromDictionary(options["price"]);
}
