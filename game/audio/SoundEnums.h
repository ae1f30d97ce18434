// The ids by which screens name interface sounds; SoundTables.h maps them to clips.
#pragma once

#include "engine/base/Enum.h"
#include "game/app/EventInfo.h"

ENGINE_ENUM(UIHangarSoundEnum, Default = 0, Back = 1, Inset = 2, ToBattle = 3, StartBattle = 4, Settings = 5,
            Button = 6, SelectVehicle = 50, SelectModule = 51, SelectPattern = 52, SelectDecal = 53,
            SelectMap = 54, PageConsumableKit = 100, MoneySpend = 150, MoneyReceive = 151, Award = 152,
            InstallVehicle = 200, InstallModule = 201, InstallPattern = 202, InstallDecal = 203,
            NewMessage = 250, SendMessage = 251, WheelOfFortuneTick = 270)

ENGINE_ENUM(UIBattleSoundEnum, Default = 0, Consumable = 1, Alarm = 2, Bonus = 3, Beep = 4)

/// HangarSoundRequired
struct HangarSoundEvent {
    UIHangarSoundEnum sound = UIHangarSoundEnum::Default;
    bool dontDestroy = false;  // it plays on into the next scene

    using Payload = EventInfo_IB;
    auto Fields() { return std::tie(sound, dontDestroy); }
};

/// BattleSoundRequired
struct BattleSoundEvent {
    UIBattleSoundEnum sound = UIBattleSoundEnum::Default;

    using Payload = EventInfo_I;
    auto Fields() { return std::tie(sound); }
};
