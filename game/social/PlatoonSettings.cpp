/*
 * Reads the platoon options; without a table all settings keep their values, without a price table
 * Price does.
 */
#include "game/social/PlatoonSettings.h"

void PlatoonSettings::Load(const engine::Value& options) {
    if (!options.IsTable()) return;
    Enabled = options["isEnabled"].ToBool();
    Lifetime = options["lifetime"].ToLong();
    RoomLevel = options["roomLevel"].ToInt();
    if (options["price"].IsTable()) Price = VQ::Price::FromDictionary(options["price"]);
}
