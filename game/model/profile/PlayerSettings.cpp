/*
 * Registers each setting under its ForEach key, so one added there needs nothing here.
 */
#include "game/model/profile/PlayerSettings.h"

ENGINE_MEMBERS(PlayerSettings) {
    ForEach([&](std::string_view key, auto member) { members.Field(key, member.value); });
}
ENGINE_MEMBERS(DeviceSettings) {
    ForEach([&](std::string_view key, auto member) { members.Field(key, member.value); });
}
