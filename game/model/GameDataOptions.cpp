// GameData: loading the sections of the server's options. A missing key keeps its default or takes the given fallback.
#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "game/model/GameData.h"
#include "game/model/IServerDataSource.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/ports/ILeagues.h"
#include "game/ports/IMatchmakerSettings.h"
#include "game/ports/IPlatoonSettings.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"

using namespace engine;
using CollectionExtensions::Extract;
using CollectionExtensions::ExtractOrDefault;
using CollectionExtensions::TablesIn;

namespace {

// With an explicit fallback, a missing key overwrites the rule with that fallback, even if the
// rule held another value before.
void Read(const JsonPrefs& from, std::string_view key, bool& rule, bool otherwise) {
    rule = from.ValueBool(key, otherwise);
}
void Read(const JsonPrefs& from, std::string_view key, int& rule, int otherwise) {
    rule = from.ValueInt(key, otherwise);
}
void Read(const JsonPrefs& from, std::string_view key, float& rule, float otherwise) {
    rule = from.ValueFloat(key, otherwise);
}
/// Keeps the rule when the key is missing.
template <class T>
void Read(const JsonPrefs& from, std::string_view key, T& rule) {
    // The copy of the current value serves as the fallback and selects the overload. T has to be
    // bool, int or float, because the overloads take the rule by reference and a reference to
    // another type doesn't bind.
    Read(from, key, rule, T(rule));
}

/// INT_MIN has no absolute value.
int ReadAbsolute(const JsonPrefs& from, std::string_view key, int otherwise) {
    const int value = from.ValueInt(key, otherwise);
    // The clamp comes before the negation, which would overflow for INT_MIN: -40 gives 40, and
    // -2147483648 is first raised to -2147483647 and gives 2147483647.
    return value < 0 ? -std::max(value, -std::numeric_limits<int>::max()) : value;
}

/// Empty when the key is missing or the currency is unknown; the latter is logged.
std::optional<VQ::Price> ReadPrice(const JsonPrefs& from, std::string_view key) {
    // Catching the error here keeps one unreadable price from ending LoadRules halfway, which
    // would leave all later rules unread.
    try {
        return from.ValuePrice(key);
    } catch (const Error& error) {
        LogError("The price {0} can't be read: {1}", key, error.what());
        return std::nullopt;
    }
}

std::vector<Value> ReadObjects(const JsonPrefs& from, std::string_view key) {
    return TablesIn(from.ValueObjectList(key), key);
}

// Makes the named part the root of a reader of its own, so that loaders use keys relative to their
// section. Inside a loader "/" stands for the whole section.
JsonPrefs Section(const JsonPrefs& options, std::string_view name) {
    return JsonPrefs(options.Value(name));
}

// Keeps the modes whose name is known and whose value converts to true; unknown names and
// unreadable values are dropped silently. With Team true and Deathmatch false, the list holds just
// Team.
void LoadGameModes(const Value& modes) {
    GameData::gameModes.clear();
    for (const auto& [name, isEnabled] : modes.Members()) {
        const auto mode = MiscTools::GetParsedEnumValue(name, GameData::GameMode::Unknown);
        if (mode != GameData::GameMode::Unknown && ConvertTo<bool>(isEnabled).value_or(false))
            GameData::gameModes.push_back(mode);
    }
    // The list must not end up empty, because SetMode needs an allowed mode to fall back to.
    if (GameData::gameModes.empty()) GameData::gameModes.push_back(GameData::DefaultGameMode);
}

void LoadPriceMultipliers(const JsonPrefs& multipliers) {
    GameData::isPriceMultiplierEnabled = multipliers.ValueBool("isEnabled");
    GameData::priceMultipliers.clear();
    for (const Value& group : ReadObjects(multipliers, "groups"))
        GameData::priceMultipliers.emplace_back(group);
}

// The chances are written straight into the shared rules and keep their values when a key is
// missing. The amounts are collected in a local object and replace the old ones as a whole at the
// end, so an exception on the way leaves the previous amounts untouched.
void LoadBonuses(const JsonPrefs& bonuses) {
    BonusChances& chances = GameData::BonusChancesData;
    Read(bonuses, "minPlayersForBonusesSpawn", chances.minPlayersForSpawn);
    Read(bonuses, "goldChance", chances.goldChance);
    Read(bonuses, "goldChanceMin", chances.goldChanceMin);
    Read(bonuses, "silverChance", chances.silverChance);
    Read(bonuses, "experienceChance", chances.experienceChance);

    BonusAmounts amounts;
    for (const Value& entry : ReadObjects(bonuses, "amountDividers")) {
        const auto value = [&entry](std::string_view key) {
            // Raises 0 and negative values to 1, the same divisor a missing key gets, which leaves
            // the amount undivided.
            return std::max(ExtractOrDefault(entry, key, 1), 1);  // amounts are divided by it
        };
        const int delta = ExtractOrDefault<int>(entry, "tankGroupDelta");
        // The first entry for a delta wins; a later one is logged and skipped.
        if (amounts.dividers.Has(delta)) {
            LogError("There are two bonus dividers for tankGroupDelta = {0}", delta);
            continue;
        }
        amounts.dividers.Set(delta, {.experienceInstantPlayer = value("expInstantPlayer"),
                                     .experienceDropPlayer = value("expDropPlayer"),
                                     .experienceInstantBot = value("expInstantBot"),
                                     .experienceDropBot = value("expDropBot"),
                                     .silverPlayer = value("silverPlayer"),
                                     .silverBot = value("silverBot")});
    }
    // When both limits are missing, the random coefficient can only be 1 and has no effect on the
    // silver.
    amounts.minRandomCoefficient = bonuses.ValueFloat("silverRandCoeffMin", 1);
    amounts.maxRandomCoefficient = bonuses.ValueFloat("silverRandCoeffMax", 1);
    GameData::BonusAmountsData = std::move(amounts);
}

std::vector<VQ::Bots::BotBehaviourType::Chances> ReadChances(const JsonPrefs& bot, std::string_view key) {
    std::vector<VQ::Bots::BotBehaviourType::Chances> chances;
    for (const Value& entry : ReadObjects(bot, key))
        chances.push_back({ExtractOrDefault<int>(entry, "id"), ExtractOrDefault<int>(entry, "chance")});
    return chances;
}
VQ::Bots::BotBehaviourType ReadBot(const JsonPrefs& bot) {
    // The full arc is split evenly around the forward direction. It is halved as a float so that
    // odd values keep their half: 75 gives -37.5 to 37.5. An arc of 0 means the turret can't
    // rotate, and one of 360 or more means it turns without limits.
    const int arc = bot.ValueInt("maxTurretRotation");
    const float half = static_cast<float>(arc) / 2;
    return {.useCamouflages = bot.ValueBool("useCamouflages"),
            .useDecals = bot.ValueBool("useDecals"),
            .useConsumables = bot.ValueBool("useConsumables"),
            .periodOfUse = bot.ValueInt("periodOfUse"),
            .camouflages = ReadChances(bot, "camouflages"),
            .decals = ReadChances(bot, "decals"),
            .consumables = ReadChances(bot, "consumables"),
            .respawnDelay = bot.ValueInt("respawnDelay"),
            .upgrades = {bot.ValueInt("upgrades/minPercent"), bot.ValueInt("upgrades/maxPercent")},
            .turretRotation = {.min = -half, .max = half, .canRotate = arc > 0, .limitRotation = arc < 360}};
}

void LoadHangar(const JsonPrefs& settings) {
    Read(settings, "hideScoresTillLevel", GameData::hideScoresTillLevel);
    // A negative time from the server counts as 0.
    GameData::refuellingTime = std::max(settings.ValueInt("refuellingTime"), 0);
}

void LoadSocial(const JsonPrefs& settings) {
    GameData::socialGroups = settings.ValueObjectDict("groups");
    GameData::vkImagesAchievements = settings.ValueObjectDict("vkImages/achievements");
    GameData::vkImagesLevels = settings.ValueObjectList("vkImages/levels");
}

void LoadTournament(const JsonPrefs& awards) {
    GameData::tournamentAwards = awards.ValueObjectDict("/");
    GameData::weeklyTournamentEndTime = awards.ValueLong("endTime");
}

void LoadChat(const JsonPrefs& rules) {
    Read(rules, "minAccessLevel", GameData::chatMinAccessLevel);
    Read(rules, "minComplainLevel", GameData::chatMinComplainLevel);
    Read(rules, "isComplaintsEnabled", GameData::chatIsComplaintsEnabled);
    Read(rules, "moderatorAvailableBanTime", GameData::chatModeratorAvailableBanTime);
}

void LoadPush(const JsonPrefs& settings) {
    const auto read = [&settings](const char* key, std::string& setting) {
        // A missing key is logged and keeps the setting, whereas reading it anyway would replace
        // the setting with the reader's fallback.
        if (settings.Contains(key))
            setting = settings.ValueString(key);
        else
            LogInfo("Pushwoosh: There is no \"{0}\" section in option from server!", key);
    };
    read("appCode", GameData::pushwooshAppCode);
    read("gcmId", GameData::pushwooshFCMSenderId);
    read("authToken", GameData::pushwooshApiToken);
}

void LoadOffers(const JsonPrefs& offers) {
    // LoadServerOptions calls this even without an offers section, so clearing first makes sure
    // that offers from earlier options don't survive.
    GameData::gamesOffers.clear();
    const Value games = offers.ValueObjectDict("games");
    for (const auto& [id, game] : games.Members()) {
        GameData::gamesOffers.push_back({.id = id,
                                         .enabled = ExtractOrDefault<bool>(game, "enabled"),
                                         .name = ExtractOrDefault(game, "displayName", ""),
                                         .bundleId = ExtractOrDefault(game, "bundleId", ""),
                                         .url = ExtractOrDefault(game, "url", ""),
                                         .award = VQ::Price::FromDictionary(game["price"])});
    }
}

void LoadTexts(const JsonPrefs& texts) {
    GameData::localizationStamp = texts.ValueString("current");
    LogInfo("Localization stamp {0}", GameData::localizationStamp);
}

void LoadRealtime(const JsonPrefs& settings) {
    Read(settings, "allowBackgroundConnection", GameData::AllowBackgroundConnection, false);
    // The flag above is stored even when there is no room client; the remaining settings belong to
    // the client and are skipped then.
    if (!RoomClient::Exists()) return;
    RoomSettings& room = RoomClient::Current().settings;
    // A protocol name that can't be parsed leaves the current protocol in use.
    room.protocol = MiscTools::GetParsedEnumValue(settings.ValueString("protocol"), room.protocol);
    room.fixedRegion = settings.ValueString("region");
    // The timeout matters only when background connections are allowed. Otherwise the client keeps
    // the value it has, and the fallback of 60 isn't applied.
    if (GameData::AllowBackgroundConnection) Read(settings, "backgroundTimeout", room.backgroundSeconds, 60);
}

}  // namespace

// Works through the table below from top to bottom. A missing required section stops the loading
// at once, but what was loaded before it stays applied: without "Chat", the rules, catalogue and
// tournament are already new, while the maps and everything after them are not read.
bool GameData::LoadServerOptions(const JsonPrefs& options) {
    // Tested before the table because its first row hands the options to the features, which must
    // not happen when the essential section is missing.
    if (!options.Contains("GameData")) {
        LogError("ProfileInfo.LoadServerOptions: 'GameData' key not found");
        return false;
    }
    // Required ends the loading when the section is missing, IfThere skips the row, and Always
    // calls the loader regardless, so that it can reset its settings or apply fallbacks.
    enum Need { Required, IfThere, Always };
    // A row without a loader just checks that its section is present. The matchmaker has three
    // rows: the first reports a missing section, the second reports missing rules with a message
    // of its own, and the third loads both. The catalogue row also passes on the complete options,
    // because the discounts lie outside "TanksData".
    const struct {
        const char* name;
        Need need;
        std::function<void(const JsonPrefs&)> load;
        const char* whenMissing = "There is no '{0}' section in options from server";
    } sections[] = {
        // The features go first, so that they see the unmodified options.
        {"/", Always,
         [this](auto& all) {
             serverDataSource->GameServerDataProcessor().ProcessServerData(all.Value("/"));
         }},
        {"GameData", Required, LoadRules},
        {"BonusesData", Always, LoadBonuses},
        {"HangarController", IfThere, LoadHangar},
        {"SocialSettings", Required, LoadSocial},
        {"BotSettings", Required, LoadBots},
        {"TanksData", Required, [&](auto& data) { LoadCatalogue(data.ValueObjectDict("/"), options); }},
        {"WheelOfFortune", IfThere, [this](auto& wheel) { LoadRoulette(wheel); }},
        {"MatchmakerSettings", Required, {}},
        {"MatchmakerSettings/rules", Required, {}, "There is no rules section in matchmaker settings"},
        {"MatchmakerSettings", Required, [this](auto& settings) { LoadMatchmaker(settings); }},
        {"TournamentAwards", Required, LoadTournament},
        {"Chat", Required, LoadChat},
        {"ProfileInfo", Required, {}},
        {"Maps", Required, [this](auto& maps) { LoadMaps(maps.ValueObjectList("/")); }},
        {"AdsServices", Always, [this](auto& services) { LoadAds(services); }},
        {"PushwooshSettings", Always, LoadPush},
        {"ClanSettings", Required, [](auto& clans) { Read(clans, "maxMembers", maxClanMembers); }},
        {"VequorOffer", Always, LoadOffers},
        {"RealtimeSettings", IfThere, LoadRealtime},
        {"ClientLocalization", IfThere, LoadTexts},
        {"Leagues", Always, [this](auto& settings) { leagues->Load(settings.ValueObjectDict("/")); }},
        {"Platoons", Always,
         [this](auto& settings) { platoonSettings->Load(settings.ValueObjectDict("/")); }}};
    // Holds the first exception while the remaining sections are read, so that one broken section
    // doesn't cost the others their data.
    std::exception_ptr failure;
    for (const auto& [name, need, load, whenMissing] : sections) {
        if (!options.Contains(name)) {
            if (need == IfThere) continue;
            if (need == Required) {
                LogError(whenMissing, name);
                return false;
            }
        }
        try {
            // The check-only rows have an empty function, and calling one would throw
            // std::bad_function_call.
            if (load) load(Section(options, name));
        } catch (...) {
            LogCurrentException(name);
            // Later failures are logged but not kept, so the caller sees the earliest one.
            if (!failure) failure = std::current_exception();
        }
    }
    // Reached only when no required section was missing; after an early return false, a stored
    // exception shows up in the log alone.
    if (failure) std::rethrow_exception(failure);
    return true;
}

// Calls of Read without a fallback keep the rule's present value when the key is missing; those
// with one reset the rule to it. Choose the form with care when adding a rule, since it decides
// what a second load of the options does.
void GameData::LoadRules(const JsonPrefs& rules) {
    Read(rules, "isFreeSandboxRespawn", isFreeSandboxRespawn, false);
    Read(rules, "maxPlayers", maxPlayers);
    Read(rules, "respawnTime", respawnTime);
    Read(rules, "minPlayersForBattleStart", minPlayersForBattleStart);
    Read(rules, "maxInactivityTime", maxInactivityTime);
    Read(rules, "battleDuration", BattleDuration);
    Read(rules, "maxPing", maxPing);
    Read(rules, "maxMasterPing", maxMasterPing);
    Read(rules, "pingDetectionPeriod", pingDetectionPeriod);
    Read(rules, "pingDetectionInterval", pingDetectionInterval);
    Read(rules, "bonusPrice", BonusStartPrice);
    Read(rules, "bonusPriceIncreaseRatio", BonusPriceIncreaseRatio);
    // Only the magnitude counts for these rules, so the sign is dropped: -0.5 is taken as 0.5.
    intervalAP = std::abs(rules.ValueFloat("intervalAp", intervalAP));
    intervalCP = std::abs(rules.ValueFloat("intervalCp", intervalCP));
    timeMP = std::abs(rules.ValueFloat("timeMp", timeMP));
    deltaAP = ReadAbsolute(rules, "deltaAp", deltaAP);
    maxPingToSwitchMaster = ReadAbsolute(rules, "maxPingToSwitchMaster", maxPingToSwitchMaster);
    Read(rules, "battleRoomLifetime", BattleRoomLifetime);
    Read(rules, "prolongTimeAddition", ProlongTimeAddition);
    Read(rules, "isProlongTimeEnabled", IsProlongTimeEnabled);
    Read(rules, "prolongTimeShow", ProlongTimeShow);
    Read(rules, "prolongationPrice", ProlongStartPrice);
    Read(rules, "prolongationIncreaseRatio", ProlongIncreaseRatio);
    Read(rules, "hastenPrice", hastenPrice);
    Read(rules, "fuelForInvite", fuelForInvite);
    Read(rules, "rateGame/enabled", isAwardForRateGameEnabled, false);
    // Unlike the rules read without a fallback, a price doesn't keep its old value: a missing or
    // unreadable one becomes empty.
    awardForRateGame = ReadPrice(rules, "rateGame/price");
    Read(rules, "bonusForSocialActivity/enabled", isBonusForSocialActivityEnabled, false);
    awardForSocialActivity = ReadPrice(rules, "bonusForSocialActivity/price");
    // The test keeps the current multipliers when the section is missing; the loader would clear
    // them.
    if (rules.Contains("PricesMultipliers")) LoadPriceMultipliers(Section(rules, "PricesMultipliers"));
    Read(rules, "shellHitSyncInterval", shellHitSyncInterval);
    Read(rules, "accountManagementMinLevel", accountManagementMinLevel);
    socialActivationReward = ReadPrice(rules, "socialActivationReward");
    ChangeNickPrice = ReadPrice(rules, "changeNickPrice");
    Read(rules, "countryFlagsIsOn", countryFlagsIsOn, true);
    Read(rules, "playerSandboxLevel", playerSandboxLevel, 6);
    Read(rules, "isReconnectEnabled", isReconnectEnabled, true);
    Read(rules, "reconnectTimeout", reconnectTimeout, 45);
    Read(rules, "critDamageRatio", critDamageRatio, 1.31f);
    Read(rules, "normDamageRatio", normDamageRatio, 0.71f);
    Read(rules, "levelUpAwardCoeffSilver", levelUpAwardCoefficientSilver, 500);
    Read(rules, "levelUpAwardCoeffGold", levelUpAwardCoefficientGold, 1);
    Read(rules, "isConsumableEnabled", isConsumableEnabled, true);
    Read(rules, "meshDamageFadeOut", meshDamageFadeOut, 0);
    LoadGameModes(rules.ValueObjectDict("gameModes"));
    Read(rules, "divideMobilePlayers", divideMobilePlayers);
    // A ratio of 0 would show every speed as 0.
    speedRatio = rules.ValueFloat("speedRatio");
    // Compares with a small threshold because the value is a float: 0.0000005 also gives the
    // default. The absolute value is used just for the test, so a negative ratio such as -2 is
    // kept with its sign.
    if (std::abs(speedRatio) < 1e-6f) speedRatio = DEFAULT_SPEED_RATIO;
    odometerRatio = rules.ValueFloat("odometerRatio");
    if (std::abs(odometerRatio) < 1e-6f) odometerRatio = DEFAULT_ODOMETER_RATIO;
    Read(rules, "newbie/battleCountWithBuff", battleCountWithBuff, 0);
    Read(rules, "newbie/givenDamageRatio", givenDamageRatio, 0);
    Read(rules, "newbie/takenDamageRatio", takenDamageRatio, 0);
}

void GameData::LoadBots(const JsonPrefs& settings) {
    Read(settings, "isBotsEnabled", isBotsEnabled, false);
    // The lifetime is read as a whole number and then stored as a float.
    botLifetime = static_cast<float>(settings.ValueInt("botLifetime", 300));
    Read(settings, "minBotCount", minBotCount, 0);
    Read(settings, "maxBotCount", maxBotCount, 0);
    Read(settings, "minBotEngageDelay", minBotEngageDelay, 0);
    Read(settings, "maxBotEngageDelay", maxBotEngageDelay, 0);
    Read(settings, "targetHumanChance", targetHumanChance, 0);
    // Rebuilt with one entry per kind in the order of BotTypes, so a position in one list
    // corresponds to the same position in the other.
    botBehaviourType.clear();
    for (const char* kind : VQ::Bots::BotBehaviourType::BotTypes)
        botBehaviourType.push_back(ReadBot(Section(settings, kind)));
}

void GameData::LoadRoulette(const JsonPrefs& wheel) {
    rouletteItems.clear();
    for (const Value& entry : ReadObjects(wheel, "sectors")) {
        // Each sector gets its own guard, and the item is added as the last step, so a sector
        // whose entity can't be created never enters the list half filled.
        Guard("reading a sector of the fortune wheel", [&] {
            RoulettItemInfo item;
            // A sector without a readable number is logged, but the item is still added.
            if (!Extract(entry, "sector", item.sector))
                LogError("Hangar Roulett parsing errors!!! Sector  = {0}", item.sector);
            Extract(entry, "backColor", item.bgType, false);
            item.entity = entityFactory->Create(entry);
            rouletteItems.push_back(std::move(item));
        });
    }
    Read(wheel, "attempts", rouletteAttemptsCount);
}

void GameData::LoadMaps(const Value& maps) {
    // The raw list is kept as received, including the entries that are skipped below.
    mapsList = maps;
    allMapsDic.Clear();
    for (const Value& entry : maps.Items()) {
        const auto id = ConvertTo<int>(entry["mapId"]);
        if (!id)
            LogError("A map of the options has no id: {0}", ToText(entry));
        else if (NameOf(static_cast<MapId>(*id)).empty())
            LogWarning("<color=orange>[LoadServerOptions] MapId '{0}' not found</color>", *id);
        else
            allMapsDic.Set(static_cast<MapId>(*id), std::make_shared<MapInfo>(entry, *profile));
    }
    // Has to follow the loop: the available maps are picked from allMapsDic and share its MapInfo
    // objects, so without this call they would still be those of the previous options.
    UpdateAvailableMaps();
}

void GameData::LoadMatchmaker(const JsonPrefs& settings) {
    matchmakerSettings->SetMatchmakerRules(settings.ValueObjectList("rules", Value()));
    // An absent key is normal and just noted. A key that is present but holds no list arrives as
    // none through the fallback, and LoadSpecialCountries reports that as an error and keeps the
    // countries set before.
    if (settings.Contains("specialCountries"))
        LoadSpecialCountries(settings.ValueObjectList("specialCountries", Value()));
    else
        LogInfo("There is no special countries section in matchmaker settings");
}

void GameData::LoadAds(const JsonPrefs& services) {
    // Ads are on only if the server configures this service. The loader also runs without an
    // "AdsServices" section, and the game is ad-free then.
    adsFree = !services.Contains("StageAds");
    if (adsFree)
        LogInfo("There is no \"StageAds\" section in option from server!");
    else
        adsManager->SetupService("StageAds", services.ValueObjectDict("StageAds"));
}
