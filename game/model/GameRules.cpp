/*
 * Storage for the rules that are lists, tables or texts; the lists and texts start out empty, and
 * the options loader fills them when the server's options arrive.
 */
#include "game/model/GameRules.h"

using engine::Value;

BonusAmounts GameRules::BonusAmountsData;
std::vector<VQ::Bots::BotBehaviourType> GameRules::botBehaviourType;
std::vector<VQ::PriceMultiplier> GameRules::priceMultipliers;
std::vector<RoulettItemInfo> GameRules::rouletteItems;
Value GameRules::tournamentAwards;
Value GameRules::socialGroups, GameRules::vkImagesAchievements, GameRules::vkImagesLevels;
std::vector<Vequor::Offers::GameOffer> GameRules::gamesOffers;
std::string GameRules::pushwooshAppCode, GameRules::pushwooshFCMSenderId, GameRules::pushwooshApiToken;
std::string GameRules::localizationStamp;
