/*
 * Turns a server table into an immutable platoon record and offers comparison, map lookup and log
 * text for it. Factory::Create is the checked way in: the constructor itself accepts any map name.
 */
#include "game/social/platoons/Platoon.h"

#include "engine/base/Format.h"
#include "game/app/ILogger.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"

PlatoonPtr Platoon::Factory::Create(const engine::Value& dict) const {
    // A value that is no table gives null without a log entry; only a bad map name is logged.
    if (!dict.IsTable()) return nullptr;
    auto platoon = std::make_shared<const Platoon>(dict);
    if (!platoon->MapName.empty() && engine::ParseEnum<MapId>(platoon->MapName)) return platoon;
    logger.Error(platoon->MapName.empty() ? "Platoon MapName is null or empty" : "Platoon MapName is wrong");
    return nullptr;
}

Platoon::Platoon(const engine::Value& dict) {
    const JsonPrefs prefs(dict);
    ID = prefs.ValueInt("id");
    RoomLevel = prefs.ValueInt("roomLevel");
    MapName = prefs.ValueString("mapName");
    CreateTime = prefs.ValueLong("createTime");
    ExpirationTime = prefs.ValueLong("expirationTime");
    Player = VQ::Models::Player::Create(JsonPrefs(prefs.ValueObjectDict("player")));
}

bool Platoon::operator==(const Platoon& other) const {
    // Players are compared by Id alone, so a creator who changed his nickname still gives an equal
    // platoon.
    return ID == other.ID && RoomLevel == other.RoomLevel && MapName == other.MapName &&
           ExpirationTime == other.ExpirationTime && Player->Id == other.Player->Id;
}

std::optional<MapId> Platoon::Map() const {
    MapId map;
    // A platoon built without the factory may hold an unknown name, hence the optional result.
    return MiscTools::TryParseToEnum(MapName, map) ? std::optional(map) : std::nullopt;
}

std::string Platoon::ToString() const {
    return engine::Format("[Platoon: Id={0}, RoomLevel={1}, MapName={2}, ", ID, RoomLevel, MapName) +
           engine::Format("CreateTime={0}, ExpirationTime={1}, Player={2}]", CreateTime, ExpirationTime,
                          Player->ToString());
}
