// The vocabulary of analytics events. Names are sent as words: `VehicleBuying` becomes "Vehicle Buying".
#pragma once

#include "engine/base/Enum.h"

namespace AnalyticsEnums {

// clang-format off
ENGINE_ENUM(Category,
    None, NicknameChanging, FuelBuying, VehicleBuying, ModuleBuying, ModuleDeliveryBuying, LevelUp,
    CamouflageBuying, StickerBuying, VIPAccountBuying, FacebookIntegration, JoinBattle, LeaveBattle,
    PickedUpBonus, RespawnHastenBuying, RespawnBonusBuying, GameProlongationBuying, SilverEarnedInBattle,
    GoldEarnedInBattle, ExperienceEarnedInBattle, Quest, RewardForQuest, RewardForAllQuest, SpecialOffer,
    Advertisement, Tutorials, BattleLessons, RealtimeDisconnect, ChooseServer, RewardedVideo, ConsumableUsage,
    ConsumableBuying, VIPConsumableClicked, VIPAccountBoughtAfterVIPConsumableClicked, DailyBonus, FortuneWheel,
    ConsumableKitBuying)

ENGINE_ENUM(Action,
    None, ClosedWindow, Bought, NotEnoughMoney, Cancelled, Succeed, Failed, GotViaFacebookInvitation,
    GotViaMoimirInvitation, GotViaOdnoklassnikiInvitation, GotViaVKAndroidInvitation, GotViaVKWebGLInvitation,
    GotViaVKiOSInvitation, Completed, LeftBattleManually, LeftBattleInactive, LeftBattleTimeouted,
    LeftBattleDisconnected, LeftBattlePaused, LeftBattleForSecondEnter, LeftBattleCompletedTutorial,
    LeftBattleUnknownCause, Finished, Skipped, Displayed, Clicked, Taken, Rolled)

/// What an id names.
ENGINE_ENUM(Subject,
    None, VehicleID, ModuleType, CamouflageID, StickerID, VIPOfferID, MapName, Quest, Tutorial, BattleLesson,
    PlayerLevel, GoldAmount, SilverAmount, ExperienceAmount, BonusType, From0To1, From2To5, From6To10,
    From11To25, MoreThan25, From0To1000, From1001To2000, From2001To3000, From3001To4000, MoreThan4000,
    FreeVehicle, StageAds, VequorWorks, RealtimeDisconnectCause, GameMode, Region, State, ConsumableID, Day,
    Reward, KitID, QualityLevel)

ENGINE_ENUM(Label, None, Accepted, Rejected, ForReward, Default, PlayerLevel)
ENGINE_ENUM(Screens, Battle, Eula, EnterName, RateThisGame)
ENGINE_ENUM(SocialPostCategory, StartPlaying, NewLevelReached, NewRecord, NewRecordExperience, Acheivement)
// clang-format on

}  // namespace AnalyticsEnums
