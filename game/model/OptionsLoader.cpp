/*
 * Copies the server's options into the static rules of GameData and passes other parts on to the
 * catalogue, matchmaker, leagues, platoons and advertisement manager. OptionsLoader::Load walks a
 * table of sections from top to bottom; a row names a section, says what its absence means and
 * gives the function that reads it. The readers get their own section as a JsonPrefs, so their
 * keys are relative to it. A missing required section ends the load at once, while an exception
 * from a reader waits until the later sections have had their turn. Nothing is rolled back.
 */
#include "game/model/OptionsLoader.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "game/model/GameData.h"
#include "game/model/IServerDataSource.h"
#include "game/model/catalogue/CatalogueLoader.h"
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

// With an explicit fallback, a missing key overwrites the rule instead of keeping it: the value
// from the initializer or an earlier load is lost.
void Read(const JsonPrefs& from, std::string_view key, bool& rule, bool otherwise) {
    rule = from.ValueBool(key, otherwise);
}
void Read(const JsonPrefs& from, std::string_view key, int& rule, int otherwise) {
    rule = from.ValueInt(key, otherwise);
}
// The type of the rule picks the overload, because a non-const reference binds to just that type;
// a fallback written as 0 or 45 is then converted to float.
void Read(const JsonPrefs& from, std::string_view key, float& rule, float otherwise) {
    rule = from.ValueFloat(key, otherwise);
}
/// Keeps the rule when the key is missing.
template <class T>
void Read(const JsonPrefs& from, std::string_view key, T& rule) {
    // The current value serves as the fallback: with maxPlayers at 10 and no such key, 10 is
    // written back. A rule that isn't a bool, int or float matches no overload and doesn't
    // compile.
    Read(from, key, rule, T(rule));
}

/// INT_MIN has no absolute value.
int ReadAbsolute(const JsonPrefs& from, std::string_view key, int otherwise) {
    const int value = from.ValueInt(key, otherwise);
    // Raising the value to -2147483647 before negating it avoids an overflow: -30 gives 30, and
    // INT_MIN gives 2147483647.
    return value < 0 ? -std::max(value, -std::numeric_limits<int>::max()) : value;
}

/// Empty when the key is missing or the currency is unknown; the latter is logged.
std::optional<VQ::Price> ReadPrice(const JsonPrefs& from, std::string_view key) {
    try {
        // A missing key doesn't keep the rule's default: without "changeNickPrice",
        // ChangeNickPrice goes from 10 gold to empty. Exceptions of types other than Error pass
        // through to Load.
        return from.ValuePrice(key);
    } catch (const Error& error) {
        LogError("The price {0} can't be read: {1}", key, error.what());
        return std::nullopt;
    }
}

std::vector<Value> ReadObjects(const JsonPrefs& from, std::string_view key) {
    return TablesIn(from.ValueObjectList(key), key);
}

JsonPrefs Section(const JsonPrefs& options, std::string_view name) {
    // The name may be a path such as "MatchmakerSettings/rules", and "/" stands for the options
    // themselves.
    return JsonPrefs(options.Value(name));
}

void LoadGameModes(const Value& modes) {
    GameData::gameModes.clear();
    for (const auto& [name, isEnabled] : modes.Members()) {
        // Names that this client doesn't know parse to Unknown and are dropped; a flag that can't
        // be converted to bool counts as off.
        const auto mode = MiscTools::GetParsedEnumValue(name, GameData::GameMode::Unknown);
        if (mode != GameData::GameMode::Unknown && ConvertTo<bool>(isEnabled).value_or(false))
            GameData::gameModes.push_back(mode);
    }
    // If the server enables no known mode, the default mode becomes the one entry, so the list is
    // never empty after this.
    if (GameData::gameModes.empty()) GameData::gameModes.push_back(GameData::DefaultGameMode);
}

// LoadRules calls this only if the section is there; otherwise the flag and the groups keep their
// earlier values. The list is cleared first, so that a second load doesn't append the groups
// again.
void LoadPriceMultipliers(const JsonPrefs& multipliers) {
    GameData::isPriceMultiplierEnabled = multipliers.ValueBool("isEnabled");
    GameData::priceMultipliers.clear();
    for (const Value& group : ReadObjects(multipliers, "groups"))
        GameData::priceMultipliers.emplace_back(group);
}

void LoadBonuses(const JsonPrefs& bonuses) {
    BonusChances& chances = GameData::BonusChancesData;
    Read(bonuses, "minPlayersForBonusesSpawn", chances.minPlayersForSpawn);
    Read(bonuses, "goldChance", chances.goldChance);
    Read(bonuses, "goldChanceMin", chances.goldChanceMin);
    Read(bonuses, "silverChance", chances.silverChance);
    Read(bonuses, "experienceChance", chances.experienceChance);

    // Built aside and moved into place at the end, so that an exception while reading the entries
    // leaves the previous amounts whole. The chances above are changed directly.
    BonusAmounts amounts;
    for (const Value& entry : ReadObjects(bonuses, "amountDividers")) {
        const auto value = [&entry](std::string_view key) {
            // A missing, zero or negative divider becomes 1, which leaves the amount as it is: 0
            // and -5 both give 1, while 4 stays 4.
            return std::max(ExtractOrDefault(entry, key, 1), 1);  // amounts are divided by it
        };
        const int delta = ExtractOrDefault<int>(entry, "tankGroupDelta");
        // The first entry for a delta wins; later ones with the same delta are logged and dropped.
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
    // The whole arc in degrees, centred on straight ahead: 90 gives the limits -45 and 45, 0 or
    // less means that the turret can't rotate, and from 360 on it rotates without limits.
    const int arc = bot.ValueInt("maxTurretRotation");
    // Converted before the division, so that odd arcs keep their half degree: 45 gives 22.5, not
    // 22.
    const float half = static_cast<float>(arc) / 2;
    // Designated initializers have to follow the order in which the struct declares its members,
    // so a new field must be inserted at its place.
    return {.useCamouflages = bot.ValueBool("useCamouflages"),
            .useDecals = bot.ValueBool("useDecals"),
            .useConsumables = bot.ValueBool("useConsumables"),
            .periodOfUse = bot.ValueInt("periodOfUse"),
            .camouflages = ReadChances(bot, "camouflages"),
            .decals = ReadChances(bot, "decals"),
            .consumables = ReadChances(bot, "consumables"),
            .respawnDelay = bot.ValueInt("respawnDelay"),
            .upgrades = {bot.ValueInt("upgrades/minPercent"), bot.ValueInt("upgrades/maxPercent")},
            .strength = bot.ValueInt("strength", 100),
            .turretRotation = {.min = -half, .max = half, .canRotate = arc > 0, .limitRotation = arc < 360}};
}

void LoadHangar(const JsonPrefs& settings) {
    Read(settings, "hideScoresTillLevel", GameData::hideScoresTillLevel);
    // Negative times become 0, which disables refuelling. The current rule isn't used as a
    // fallback here; it survives only when the whole section is missing, since Load then skips
    // this function.
    GameData::refuellingTime = std::max(settings.ValueInt("refuellingTime"), 0);
}

void LoadSocial(const JsonPrefs& settings) {
    GameData::socialGroups = settings.ValueObjectDict("groups");
    GameData::vkImagesAchievements = settings.ValueObjectDict("vkImages/achievements");
    GameData::vkImagesLevels = settings.ValueObjectList("vkImages/levels");
}

void LoadTournament(const JsonPrefs& awards) {
    // Takes the whole section, so "endTime" is also among the awards' keys.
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
    // A missing key is logged and the setting keeps its value. As the section is marked Always,
    // this also runs without it.
    const auto read = [&settings](const char* key, std::string& setting) {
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
    GameData::gamesOffers.clear();
    // Held in a variable because the loop walks its members: before C++23, a temporary inside the
    // range expression would be destroyed before the first pass.
    const Value games = offers.ValueObjectDict("games");
    LogInfo("VequorOffer {0}", games.Size());
    for (const auto& [id, game] : games.Members()) {
        // Disabled offers are stored too, with enabled set to false, so being in the list doesn't
        // mean that an offer is active.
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
    // The flag above is set even without a room client. The settings below live in the client, so
    // without one they are dropped, not kept for later.
    if (!RoomClient::Exists()) return;
    RoomSettings& room = RoomClient::Current().settings;
    // An unreadable protocol name leaves the current protocol in place.
    room.protocol = MiscTools::GetParsedEnumValue(settings.ValueString("protocol"), room.protocol);
    room.fixedRegion = settings.ValueString("region");
    // The timeout is touched only if background connections are allowed; then a missing key sets
    // it to 60.
    if (GameData::AllowBackgroundConnection) Read(settings, "backgroundTimeout", room.backgroundSeconds, 60);
}

void LoadRules(const JsonPrefs& rules) {
    Read(rules, "isFreeSandboxRespawn", GameData::isFreeSandboxRespawn, false);
    Read(rules, "maxPlayers", GameData::maxPlayers);
    Read(rules, "respawnTime", GameData::respawnTime);
    Read(rules, "minPlayersForBattleStart", GameData::minPlayersForBattleStart);
    Read(rules, "maxInactivityTime", GameData::maxInactivityTime);
    Read(rules, "battleDuration", GameData::BattleDuration);
    Read(rules, "maxPing", GameData::maxPing);
    Read(rules, "maxMasterPing", GameData::maxMasterPing);
    Read(rules, "pingDetectionPeriod", GameData::pingDetectionPeriod);
    Read(rules, "pingDetectionInterval", GameData::pingDetectionInterval);
    Read(rules, "bonusPrice", GameData::BonusStartPrice);
    Read(rules, "bonusPriceIncreaseRatio", GameData::BonusPriceIncreaseRatio);
    // The sign of these intervals is dropped, so -30 counts as 30.
    GameData::intervalAP = std::abs(rules.ValueFloat("intervalAp", GameData::intervalAP));
    GameData::intervalCP = std::abs(rules.ValueFloat("intervalCp", GameData::intervalCP));
    GameData::timeMP = std::abs(rules.ValueFloat("timeMp", GameData::timeMP));
    // The whole numbers go through ReadAbsolute, because std::abs of INT_MIN is undefined.
    GameData::deltaAP = ReadAbsolute(rules, "deltaAp", GameData::deltaAP);
    GameData::maxPingToSwitchMaster =
        ReadAbsolute(rules, "maxPingToSwitchMaster", GameData::maxPingToSwitchMaster);
    Read(rules, "battleRoomLifetime", GameData::BattleRoomLifetime);
    Read(rules, "prolongTimeAddition", GameData::ProlongTimeAddition);
    Read(rules, "isProlongTimeEnabled", GameData::IsProlongTimeEnabled);
    Read(rules, "prolongTimeShow", GameData::ProlongTimeShow);
    Read(rules, "prolongationPrice", GameData::ProlongStartPrice);
    Read(rules, "prolongationIncreaseRatio", GameData::ProlongIncreaseRatio);
    Read(rules, "hastenPrice", GameData::hastenPrice);
    Read(rules, "fuelForInvite", GameData::fuelForInvite);
    // Flag and price are read independently, so the award can be enabled while its price is empty.
    // Whoever grants it has to check the optional first; the same goes for the social activity
    // award.
    Read(rules, "rateGame/enabled", GameData::isAwardForRateGameEnabled, false);
    GameData::awardForRateGame = ReadPrice(rules, "rateGame/price");
    Read(rules, "bonusForSocialActivity/enabled", GameData::isBonusForSocialActivityEnabled, false);
    GameData::awardForSocialActivity = ReadPrice(rules, "bonusForSocialActivity/price");
    if (rules.Contains("PricesMultipliers")) LoadPriceMultipliers(Section(rules, "PricesMultipliers"));
    Read(rules, "shellHitSyncInterval", GameData::shellHitSyncInterval);
    Read(rules, "accountManagementMinLevel", GameData::accountManagementMinLevel);
    GameData::socialActivationReward = ReadPrice(rules, "socialActivationReward");
    GameData::ChangeNickPrice = ReadPrice(rules, "changeNickPrice");
    Read(rules, "countryFlagsIsOn", GameData::countryFlagsIsOn, true);
    Read(rules, "playerSandboxLevel", GameData::playerSandboxLevel, 6);
    Read(rules, "isReconnectEnabled", GameData::isReconnectEnabled, true);
    Read(rules, "reconnectTimeout", GameData::reconnectTimeout, 45);
    Read(rules, "critDamageRatio", GameData::critDamageRatio, 1.31f);
    Read(rules, "normDamageRatio", GameData::normDamageRatio, 0.71f);
    Read(rules, "levelUpAwardCoeffSilver", GameData::levelUpAwardCoefficientSilver, 500);
    Read(rules, "levelUpAwardCoeffGold", GameData::levelUpAwardCoefficientGold, 1);
    Read(rules, "isConsumableEnabled", GameData::isConsumableEnabled, true);
    // The fallback differs from the initial value: 15 applies until the options arrive, and 0
    // afterwards if they don't name the key.
    Read(rules, "meshDamageFadeOut", GameData::meshDamageFadeOut, 0);
    LoadGameModes(rules.ValueObjectDict("gameModes"));
    Read(rules, "divideMobilePlayers", GameData::divideMobilePlayers);
    // A ratio of 0 would show every speed as 0.
    GameData::speedRatio = rules.ValueFloat("speedRatio");
    // Compared by magnitude, not for equality, so that a ratio as tiny as 0.0000001 also gives way
    // to the default of 10, while 0.01 stays.
    if (std::abs(GameData::speedRatio) < 1e-6f) GameData::speedRatio = GameData::DEFAULT_SPEED_RATIO;
    GameData::odometerRatio = rules.ValueFloat("odometerRatio");
    if (std::abs(GameData::odometerRatio) < 1e-6f) GameData::odometerRatio = GameData::DEFAULT_ODOMETER_RATIO;
    // Without the "newbie" keys the initial 5, 2 and 0.5 all turn into 0. A server that sends
    // battleCountWithBuff has to send both damage ratios as well, because a missing one is read as
    // 0 and not as 1.
    Read(rules, "newbie/battleCountWithBuff", GameData::battleCountWithBuff, 0);
    Read(rules, "newbie/givenDamageRatio", GameData::givenDamageRatio, 0);
    Read(rules, "newbie/takenDamageRatio", GameData::takenDamageRatio, 0);
    Read(rules, "newbie/lastLevelWithBuff", GameData::lastLevelWithBuff, 0);
}

void LoadBots(const JsonPrefs& settings) {
    Read(settings, "isBotsEnabled", GameData::isBotsEnabled, false);
    GameData::botLifetime = static_cast<float>(settings.ValueInt("botLifetime", 300));
    Read(settings, "minBotCount", GameData::minBotCount, 0);
    Read(settings, "maxBotCount", GameData::maxBotCount, 0);
    Read(settings, "minBotEngageDelay", GameData::minBotEngageDelay, 0);
    Read(settings, "maxBotEngageDelay", GameData::maxBotEngageDelay, 0);
    Read(settings, "targetHumanChance", GameData::targetHumanChance, 0);
    // The list is rebuilt with one entry per kind in the order of BotTypes, so an entry's position
    // tells its kind. A kind that the server leaves out still gets its entry, which keeps the
    // positions aligned.
    GameData::botBehaviourType.clear();
    for (const char* kind : VQ::Bots::BotBehaviourType::BotTypes)
        GameData::botBehaviourType.push_back(ReadBot(Section(settings, kind)));
}

}  // namespace

bool OptionsLoader::Load(const JsonPrefs& options) const {
    // Checked ahead of the table, because its first row already hands the options to the
    // subscribed features. Without the core rules, not even those see anything.
    if (!options.Contains("GameData")) {
        LogError("ProfileInfo.LoadServerOptions: 'GameData' key not found");
        return false;
    }
    // Decides what a missing section does: Required ends the load, IfThere skips the row, and
    // Always runs the reader regardless, for readers that draw a conclusion from the absence, as
    // LoadAds does.
    enum Need { Required, IfThere, Always };
    // The order of the rows matters. Those without a function merely demand that their section
    // exists: "MatchmakerSettings" is checked first, then its rules, and only then is it loaded,
    // so the matchmaker isn't touched unless the rules are there, and the message names the level
    // that is missing.
    const struct {
        const char* name;
        Need need;
        std::function<void(const JsonPrefs&)> load;
        const char* whenMissing = "There is no '{0}' section in options from server";
    } sections[] = {
        // The features go first, so that they see the unmodified options.
        {"/", Always,
         [this](auto& all) { serverDataSource.GameServerDataProcessor().ProcessServerData(all.Value("/")); }},
        {"GameData", Required, LoadRules},
        {"BonusesData", Always, LoadBonuses},
        {"HangarController", IfThere, LoadHangar},
        {"SocialSettings", Required, LoadSocial},
        {"BotSettings", Required, LoadBots},
        {"TanksData", Required,
         [&](auto& data) { CatalogueLoader(data.ValueObjectDict("/"), options, profile).Load(); }},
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
        {"ClanSettings", Required, [](auto& clans) { Read(clans, "maxMembers", GameData::maxClanMembers); }},
        {"VequorOffer", Always, LoadOffers},
        {"RealtimeSettings", IfThere, LoadRealtime},
        {"ClientLocalization", IfThere, LoadTexts},
        {"Leagues", Always, [this](auto& settings) { leagues.Load(settings.ValueObjectDict("/")); }},
        {"Platoons", Always,
         [this](auto& settings) { platoonSettings.Load(settings.ValueObjectDict("/")); }}};
    // Holds the first exception; later ones are only logged.
    std::exception_ptr failure;
    for (const auto& [name, need, load, whenMissing] : sections) {
        if (!options.Contains(name)) {
            if (need == IfThere) continue;
            if (need == Required) {
                LogError(whenMissing, name);
                // Returning here skips the rethrow below, so an exception from an earlier section
                // is then found only in the log.
                return false;
            }
        }
        // One try for each section, so that a bad section doesn't keep the ones after it from
        // loading.
        try {
            // A row with {} holds an empty std::function, and calling that would throw
            // std::bad_function_call.
            if (load) load(Section(options, name));
        } catch (...) {
            LogCurrentException(name);
            if (!failure) failure = std::current_exception();
        }
    }
    // The caller still learns of the failure, but after all the other sections have been read. So
    // true means that no reader threw.
    if (failure) std::rethrow_exception(failure);
    return true;
}

void OptionsLoader::LoadRoulette(const JsonPrefs& wheel) const {
    GameData::rouletteItems.clear();
    for (const Value& entry : ReadObjects(wheel, "sectors")) {
        // A sector that throws is logged and left out, and the rest of the wheel is still read.
        // One that merely lacks its number is logged but stays in.
        try {
            RoulettItemInfo item;
            if (!Extract(entry, "sector", item.sector))
                LogError("Hangar Roulett parsing errors!!! Sector  = {0}", item.sector);
            Extract(entry, "backColor", item.bgType, false);
            item.entity = entityFactory.Create(entry);
            // Added last, once the entity exists, so that an exception above leaves no half-read
            // item in the list.
            GameData::rouletteItems.push_back(std::move(item));
        } catch (...) {
            LogCurrentException("reading a sector of the fortune wheel");
        }
    }
    Read(wheel, "attempts", GameData::rouletteAttemptsCount);
}

void OptionsLoader::LoadMaps(const Value& maps) const {
    // The raw list keeps all entries, including those that the loop below leaves out of the
    // dictionary.
    GameData::mapsList = maps;
    GameData::allMapsDic.Clear();
    for (const Value& entry : maps.Items()) {
        // Entries without a usable id and ids that MapId has no name for are logged and skipped.
        // An exception from MapInfo isn't caught here, though: it ends the loop and reaches Load.
        const auto id = ConvertTo<int>(entry["mapId"]);
        if (!id)
            LogError("A map of the options has no id: {0}", ToText(entry));
        else if (NameOf(static_cast<MapId>(*id)).empty())
            LogWarning("<color=orange>[LoadServerOptions] MapId '{0}' not found</color>", *id);
        else
            GameData::allMapsDic.Set(static_cast<MapId>(*id), std::make_shared<MapInfo>(entry, profile));
    }
    // Has to come after the loop, when the list and the dictionary both describe the new maps.
    GameData::UpdateAvailableMaps();
}

void OptionsLoader::LoadMatchmaker(const JsonPrefs& settings) const {
    matchmakerSettings.SetMatchmakerRules(settings.ValueObjectList("rules", Value()));
    // A missing key is normal and only noted. If the key is there but yields no list, the fallback
    // Value() reaches LoadSpecialCountries, which logs an error.
    if (settings.Contains("specialCountries"))
        LoadSpecialCountries(settings.ValueObjectList("specialCountries", Value()));
    else
        LogInfo("There is no special countries section in matchmaker settings");
}

void OptionsLoader::LoadSpecialCountries(const Value& countries) const {
    if (countries.IsNone()) {
        LogError("Special countries list is null");
        // Leaves the matchmaker with the countries it had. An empty list goes on to the end
        // instead and replaces them with none.
        return;
    }
    Value codes = Value::List();
    // The codes are lowered by the invariant culture, so that the device's language has no say:
    // "ID" becomes "id", where Turkish rules would give a dotless i. Entries that aren't texts are
    // dropped one by one.
    for (const Value& country : countries.Items()) {
        if (country.IsText())
            codes.Add(Culture::Invariant().Lower(country.ToText()));
        else
            LogError("A special country is not a string: {0}", ToText(country));
    }
    matchmakerSettings.SetSpecialCountries(codes);
}

void OptionsLoader::LoadAds(const JsonPrefs& services) const {
    // The absence of "StageAds" is itself the setting: it makes the game free of advertisements.
    // The row in Load is marked Always so that a missing "AdsServices" section has the same
    // effect.
    GameData::adsFree = !services.Contains("StageAds");
    if (GameData::adsFree)
        LogInfo("There is no \"StageAds\" section in option from server!");
    else
        adsManager.SetupService("StageAds", services.ValueObjectDict("StageAds"));
}
