// The ids of all events on the bus, and who may send them to other players.
#pragma once

#include <cstddef>

#include "engine/base/Enum.h"

// The range of an id fixes the payload that crosses the network with it (see EventInfo.h); ids from 1800 stay
// on this client.
// clang-format off
ENGINE_ENUM(EventId,
    // EventInfo_SimpleEvent (10 to 99); some carry a payload locally
    AfterLocalizationLoad = 10, AfterHangarInit = 11, MainVehicleAppeared = 12, LeftRoom = 15,
    ProfileInfoLoadedFromServer = 16, OnLanguageChange = 17, VoiceManagerLoaded = 18,
    ServerDataReceived = 19, AfterWebPlatformDefined = 20, FriendInviteSuccess = 21, TeamScoreChanged = 22,
    WindowModeChanged = 23, GameModeChanged = 25, MyVehicleRespawned = 26, VehiclesUpgradesReceived = 27,
    TroubleDisconnect = 28, PlayerFled = 29, NickNameChanged = 31, GameProlonged = 32, OnExitToHangar = 34,
    SettingsSubmited = 35, ClanChanged = 36, ScoresHighlightedItemsReady = 39, ScreenSizeChanged = 40,
    BankInitialized = 41, VehicleShopFilled = 42, PatternShopFilled = 43, DecalShopFilled = 44,
    GameUpdateRequired = 46, RealtimeRoomCustomPropertiesChanged = 47, ChangeZoomState = 48,
    VehicleTakeDamageNeedVoice = 49, WentToBattle = 50, GameCenterDisabled = 51, TutorialsInitialized = 53,
    BattleGUIIntialized = 57, IRCMLaunched = 61, RealtimeRoomListReceived = 62, RealtimeJoinedRoom = 63,
    BeforeReconnecting = 64, NickNameManuallyChanged = 65, JoinRoomFailed = 69, MasterDisconnectAnswer = 70,
    RoomBusyListTrimmed = 71, PlayerLevelChanged = 72, FriendsScoresHighlightedItemsReady = 75,
    BattleSettingsSubmited = 76, BattleTutorialSkipping = 77, ProfileServerChoosed = 79,
    RewardedVideoClicked = 80, VipAccountPurchased = 82, SoundVolumeChanged = 83, SwitchMasterFromMe = 84,
    HangarSoundRequired = 85, BattleSoundRequired = 86,
    // EventInfo_I (below 10, 100 to 199)
    Null = 0, VehicleJoinedBattle = 100, VehicleRespawned = 101, VehicleOutOfTime = 102,
    PlayerKickout = 103, GoldAcquired = 104, SilverAcquired = 105, ExperienceAcquired = 106,
    VehicleSelected = 107, FuelAcquired = 108, VehicleLeftTheGame = 109, TakeYourTeamId = 111,
    FuelUpdated = 112, MaxFuelUpdated = 113, RevengeDone = 116, TimerTick = 117, QualityLevelChanged = 118,
    MyVehicleShots = 119, DecalSelected = 120, CamouflageBought = 121, VehicleBought = 122,
    VehicleInstalled = 123, ModuleBought = 124, NewPlayerConnected = 125, PlayerDisconnected = 126,
    VehicleCrashing = 127, VoiceRequired = 128, TutorialCompleted = 129, BattleLessonAccomplished = 130,
    BattleEnd = 131, QuestCompleted = 132, NormalDisconnectNotice = 133, PatternSelected = 134,
    WeaponOverheated = 135, PatternExpired = 136, DecalExpired = 137, ModuleSelected = 138,
    StartTurretRotation = 139, StopTurretRotation = 140, WeaponReloaded = 141, BattleLessonStarted = 142,
    HangarVehicleGeometryLoaded = 143, ConsumableBought = 144, FlagSettingsChanged = 145,
    VipConsumableClicked = 146, DailyBonusTaken = 147, FortuneWheelRolled = 148, ConsumableKitBought = 149,
    CachedBattleConsumableDestroyed = 152, VehicleExploded = 153, TutorialStarted = 154,
    StickerBought = 155, OnMasterChanged = 156, DeathAnimationDone = 157,
    // EventInfo_II (200 to 299)
    TryingTakeItem = 201, VehicleHealthChanged = 202, VehicleEffectCancelled = 203,
    ProfileMoneyChange = 204, VehicleAvailabilityChanged = 205, StartBurstFire = 206, BonusDestroyed = 208,
    EngineStateChanged = 209, VehicleRotationStateChanged = 212, ConsumableUsed = 213,
    VehicleShotMissed = 214, BattleCamouflageDrawn = 215, BattleStickerDrawn = 216, GearSwitched = 217,
    // EventInfo_III (500 to 599)
    ItemTaken = 500, StartBurstAimedFire = 502, StopBurstAimedFire = 503, VehicleKilled = 504,
    // EventInfo_IIIV (600 to 699)
    SecondaryWeaponUsed = 600,
    // EventInfo_S (700 to 799)
    ShowNextPage = 700, RealtimeDisconnectWithCause = 701,
    // EventInfo_B (900 to 999)
    NowImMaster = 900, VipStatusUpdated = 901, OnStatTableChangeVisibility = 902,
    MessageBoxChangeVisibility = 904, IRCMLaunchRequired = 906, MissileThreat = 907,
    SACLOSLaunchRequired = 908, ZoomStateChanged = 910, HighPingAlarm = 911,
    OnNotifierChangeVisibility = 913, OnBattleSettingsChangeVisibility = 914,
    OnBattleChatCommandsChangeVisibility = 915, TurnBack = 916, CanUseWeapon = 917,
    ChangeRoomPlatoonCount = 918,
    // EventInfo_IB (1100 to 1299)
    ShellEffect = 1101, VehicleEffectRequest = 1102, SACLOSAimed = 1200, TargetLockChanged = 1201,
    SuperWeaponAimed = 1202,
    // EventInfo_BIIII (1400 to 1499)
    ShellStateChanged = 1400,
    // EventInfo_U (1500 to 1699)
    FirstRequestToMaster = 1500, VehicleTakesDamage = 1501, BattleChatCommand = 1502,
    ChangeElementStateRequest = 1503, VehicleDamageApplied = 1504, ChangeConsumableInventoryState = 1505,
    ConsumableInventoryStateChanged = 1506, DeadZoneObjectStateChanged = 1507, DiscountStateChanged = 1508,
    ShellHit = 1509, UIPageChanged = 1510, ModuleReceived = 1511, WatchedRewardedVideoServerResponse = 1512,
    ActionBoxButtonClicked = 1513, VehicleEffectApply = 1514,
    // EventInfo_IIB (1700 to 1799)
    TargetAimed = 1700,
    // local only: passed by code that runs one of its own handlers itself
    Manual = 10002)
// clang-format on

/// Which player an event may come from. A client refuses it from anybody else.
struct EventSender {
    enum class Who {
        Anyone,  // a request, which the receiver validates
        Owner,   // of the vehicle that the payload names; the master client owns the bots
        Master,  // the room's master client
        MasterOrOwner,
        AskedPlayer,  // whom this client has sent a NormalDisconnectNotice
    };
    EventId id;
    Who who;
    std::size_t vehicleField = 0;  // the position of the vehicle's player id in the payload
};

/// The events that players send each other; all others stay on their client.
inline constexpr EventSender kEventSenders[] = {
    {EventId::FirstRequestToMaster, EventSender::Who::Anyone},
    {EventId::ChangeRoomPlatoonCount, EventSender::Who::Anyone},
    {EventId::VehicleEffectRequest, EventSender::Who::Anyone},
    {EventId::TakeYourTeamId, EventSender::Who::Master},
    {EventId::ItemTaken, EventSender::Who::Master},
    {EventId::NormalDisconnectNotice, EventSender::Who::Owner},
    {EventId::MasterDisconnectAnswer, EventSender::Who::AskedPlayer},

    {EventId::VehicleOutOfTime, EventSender::Who::Owner},
    {EventId::PlayerKickout, EventSender::Who::Owner},
    {EventId::VehicleExploded, EventSender::Who::Owner},
    {EventId::VehicleKilled, EventSender::Who::Owner},
    {EventId::VehicleDamageApplied, EventSender::Who::Owner},
    {EventId::VehicleEffectApply, EventSender::Who::Owner},
    {EventId::VehicleEffectCancelled, EventSender::Who::Owner},
    {EventId::StartBurstFire, EventSender::Who::Owner},
    {EventId::ConsumableUsed, EventSender::Who::Owner},
    {EventId::BattleChatCommand, EventSender::Who::Owner},
    {EventId::TryingTakeItem, EventSender::Who::Owner, 1},

    // The attacker reports a hit; the master also runs the mines that others have laid.
    {EventId::ShellHit, EventSender::Who::Owner, 2},
    {EventId::VehicleTakesDamage, EventSender::Who::MasterOrOwner, 2},
};
