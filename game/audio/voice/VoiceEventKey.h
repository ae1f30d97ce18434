/*
 * Numbers the voice lines and defines the event that asks for one directly. The explicit values at
 * every tenth name restate the running count, so a name inserted in the middle would share its
 * number with a later one unless the following values move too. The six ChatMy lines, from 68, and
 * the six ChatOthers lines, from 74, must stay unbroken and in the same order, because
 * VoiceDispatcher.cpp adds the chat command's number to the first of each group.
 */
#pragma once

#include "engine/base/Enum.h"
#include "game/app/EventInfo.h"

/// The commander's lines. Anybody may request one:
///     Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{VoiceEventKey::NotEnoughFuel});
ENGINE_ENUM(VoiceEventKey, None = -1, SACLOSLaunchRequired = 0, MissileThreat, IRCMLaunchRequired, Crashing,
            ShellHit, EnemyKilled, PickedUpBonusArmor, PickedUpBonusDamage, PickedUpBonusROF,
            PickedUpBonusFuel, QuestCompleted = 10, PickedUpBonusGold, PickedUpBonusSilver,
            PickedUpBonusExperience, BattleEndTimeouted, GreetingsComander, HelicopterMoveLessonJoystick,
            HelicopterMoveLessonButtons, HelicopterUpDownLessonJoystick, HelicopterUpDownLessonButtons,
            BonusPickUpLesson = 20, FireLessonJoystick, FireLessonButtons, UsingDefenceLessonJoystick,
            UsingDefenceLessonButtons, KillEnemiesLesson, EnterNameLesson, GoToBattleLesson,
            VehicleUpgradeLesson, BuyCamouflageLesson, BuyNewVehicleLesson = 30, CurrentQuests, MapSelection,
            NotEnoughFuel, ChatEnter, RateGameRequired, UpdateGameRequired, NotEnoughMoney, VehicleShopEnter,
            VehicleInstall, ModuleShopEnter = 40, PatternShopEnter, AfterBattleStatistic, LeaderBoardWindow,
            ModuleDelivered, DecalShopEnter, ShotRequired, GoodShot, MissedShot, WeaponOverheated,
            MyTankDestroyed = 50, OffersEnter, PatternConsumed, DecalConsumed, TankMoveLessonJoystick,
            TankMoveLessonButtons, FlightMoveLessonJoystick, FlightMoveLessonButtons, TurretLessonTouch,
            TurretLessonButtons, ThrottleLessonTouch = 60, ThrottleLessonButtons, AircraftMissileLessonTouch,
            AircraftMissileLessonButtons, HelicopterHealthbarLesson, TanksAndFlightHealthbarLesson,
            FirstAwardLesson, LeaderBoardWindowVIP, ChatMyAttack, ChatMyAffirmative, ChatMyHelpMe = 70,
            ChatMyNotInterfere, ChatMyNegative, ChatMyThanks, ChatOthersAttack, ChatOthersAffirmative,
            ChatOthersHelpMe, ChatOthersNotInterfere, ChatOthersNegative, ChatOthersThanks,
            MissedShotMachineGun = 80, GoodShotMachineGun)

/// VoiceRequired
struct VoiceEvent {
    // An event sent without a line is harmless: VoiceLineFor returns None and nothing is played.
    VoiceEventKey line = VoiceEventKey::None;

    using Payload = EventInfo_I;
    // The tuple holds a reference to the member, not a copy, so it can be written through and must
    // not outlive the struct.
    auto Fields() { return std::tie(line); }
};
