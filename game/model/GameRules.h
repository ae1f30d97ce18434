// The rules of the game, with the defaults that apply until the server's options arrive. GameData inherits them:
// GameData::maxPlayers. Lists and strings are defined in GameRules.cpp, because inline ones would add a static
// initializer to every file that includes this header.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Value.h"
#include "game/model/Price.h"
#include "game/model/SharedRules.h"
#include "game/model/catalogue/BattleBonuses.h"
#include "game/model/records/BotBehaviourType.h"
#include "game/model/records/GameOffer.h"
#include "game/model/records/RoulettItemInfo.h"

struct GameRules : SharedRules {
    // --- Battles: times in seconds, pings in milliseconds
    inline static int maxPlayers = 10;  // in a room, with bots
    inline static int minPlayersForBattleStart = 1;
    inline static float BattleDuration = 300;
    inline static float BattleRoomLifetime = 1;  // minutes in which players may still join
    inline static float maxInactivityTime = 60;
    inline static int respawnTime = 10;
    inline static int hastenPrice = 1;  // of an instant respawn
    inline static bool isFreeSandboxRespawn = false;
    inline static int playerSandboxLevel = 6;  // players up to this level are matched only with each other
    inline static bool divideMobilePlayers = false;
    inline static float shellHitSyncInterval = 0.3f;
    inline static float critDamageRatio = 1.31f, normDamageRatio = 0.71f;
    static constexpr float DEFAULT_SPEED_RATIO = 10, DEFAULT_ODOMETER_RATIO = 1.5f;
    inline static float speedRatio = DEFAULT_SPEED_RATIO;  // converts simulated speed to displayed speed
    inline static float odometerRatio = DEFAULT_ODOMETER_RATIO;
    inline static int battleCountWithBuff = 5;  // battles for which a player counts as a newcomer
    inline static float givenDamageRatio = 2, takenDamageRatio = 0.5f;  // for newcomers of level 1
    inline static int lastLevelWithBuff = 0;  // the ratios fade with each level up to this; 0 keeps them
    inline static int meshDamageFadeOut = 15;
    inline static float ClanmateScoreBonusRatio = 0.5f, ClanmateSilverBonusRatio = 0.5f;
    inline static int battleChatPanelItemsMaxCount = 3, battleChatPanelItemLiveTime = 10;
    inline static int battleChatMessageSendInterval = 15;

    inline static bool IsProlongTimeEnabled = false;
    inline static float ProlongTimeShow = 0, ProlongTimeAddition = 180;
    inline static int ProlongStartPrice = 4;
    inline static float ProlongIncreaseRatio = 2;

    inline static bool isReconnectEnabled = true;
    inline static float reconnectTimeout = 45;
    inline static bool AllowBackgroundConnection = false;
    inline static int maxPing = 300, maxMasterPing = 300;
    inline static float pingDetectionPeriod = 8, pingDetectionInterval = 1;
    // Master client handover: to a player whose average ping over intervalAP, sampled every intervalCP, is lower by
    // deltaAP; or after the master's ping has been too high for timeMP.
    inline static float intervalAP = 30, intervalCP = 1, timeMP = 3;
    inline static int deltaAP = 30, maxPingToSwitchMaster = 500;

    // --- What lies on the battlefield
    inline static BonusChances BonusChancesData;
    static BonusAmounts BonusAmountsData;
    inline static int BonusStartPrice = 1;  // in gold: the first price, and the increase for each further one
    inline static float BonusPriceIncreaseRatio = 2;

    // --- Bots
    inline static bool isBotsEnabled = false;
    inline static float botLifetime = 300;
    inline static int minBotCount = 3, maxBotCount = 3;
    inline static int minBotEngageDelay = 5, maxBotEngageDelay = 5;
    inline static int targetHumanChance = 70;  // in percent
    static std::vector<VQ::Bots::BotBehaviourType> botBehaviourType;

    // --- Fuel, prices, awards
    static constexpr int STANDART_FUEL_CAN_AMOUNT = 10, MAX_GAME_FUEL_AMOUNT = 12;
    inline static int refuellingTime = 60;  // seconds per unit of fuel; 0 disables refuelling
    inline static int fuelForInvite = 10;
    inline static bool isPriceMultiplierEnabled = false;
    static std::vector<VQ::PriceMultiplier> priceMultipliers;
    inline static std::optional<VQ::Price> ChangeNickPrice = VQ::Price::Gold(10);
    inline static std::optional<VQ::Price> socialActivationReward = VQ::Price::Gold(7);
    inline static bool isAwardForRateGameEnabled = false;
    inline static std::optional<VQ::Price> awardForRateGame = VQ::Price::Silver(5000);
    inline static bool isBonusForSocialActivityEnabled = false;
    inline static std::optional<VQ::Price> awardForSocialActivity = VQ::Price::Gold(50);
    inline static int levelUpAwardCoefficientSilver = 500;
    inline static float levelUpAwardCoefficientGold = 1;
    static std::vector<RoulettItemInfo> rouletteItems;
    inline static int rouletteAttemptsCount = 0;
    static engine::Value tournamentAwards;  // read by the weekly awards
    inline static std::int64_t weeklyTournamentEndTime = 0;
    inline static bool isConsumableEnabled = true;
    inline static int consumablesInventoryCapacity = 3, consumablesSuperWeaponInventoryCapacity = 1;

    // --- Social play and services
    inline static int accountManagementMinLevel = 4;
    inline static int hideScoresTillLevel = 15;
    inline static bool countryFlagsIsOn = true;
    inline static int chatMinAccessLevel = 3, chatMinComplainLevel = 9;
    inline static bool chatIsComplaintsEnabled = true;
    inline static int chatModeratorAvailableBanTime = 3600;
    inline static int maxClanMembers = 10;
    static constexpr int LINK_SUGGESTION_BATTLES_COUNT = 3;
    static engine::Value socialGroups, vkImagesAchievements, vkImagesLevels;
    static std::vector<Vequor::Offers::GameOffer> gamesOffers;
    inline static bool adsFree = false;
    inline static int adsFreeDaysQuantity = 0;
    static std::string pushwooshAppCode, pushwooshFCMSenderId, pushwooshApiToken;
    static std::string localizationStamp;  // of the server's own texts; empty for none
};
