/*
 * Turns the server's profile documents into the state of one Profile, which the methods here write
 * to directly. A full document goes through LoadProfile: the envelope is checked, then the
 * mandatory fields, then a former player's leftovers are dropped if the id differs, and the rest
 * is filled in. A partial document goes through ApplyProfileChanges, where absent keys mostly
 * leave their fields alone. Both first pass the raw document to a processor of the server data
 * source, and both use the same section parsers. Fuel capacity has to be read before the vehicles,
 * because the vehicle parser corrects it.
 */
#include "game/model/profile/ProfileLoader.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "game/app/Dispatcher.h"
#include "game/model/GameData.h"
#include "game/model/IServerDataSource.h"
#include "game/model/catalogue/CatalogueLoader.h"
#include "game/model/profile/Profile.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/model/records/KitAwardData.h"
#include "game/ports/IBankModel.h"
#include "game/ports/IBattleController.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IClansManager.h"
#include "game/ports/IHangarController.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ports/VipState.h"
#include "game/ui/localization/ILocalizer.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"
#include "game/util/StoredRecord.h"

using namespace engine;
using CollectionExtensions::Extract;
using CollectionExtensions::ExtractOrDefault;

namespace VQ {
namespace {

// Builds one path per component: the key "InitialAcceleration" reads "InitialAcceleration/x", then
// "/y" and "/z".
Vector3 ReadVector(const JsonPrefs& data, const std::string& key) {
    return {data.ValueFloat(key + "/x"), data.ValueFloat(key + "/y"), data.ValueFloat(key + "/z")};
}

std::vector<Value> ReadList(const JsonPrefs& data, std::string_view key) {
    const Value list = data.ValueObjectList(key);
    return {list.Items().begin(), list.Items().end()};
}

}  // namespace

// Gives the profile a starting state without any document. Vehicle 1 has to be installed before
// the double experience list is built, because that list is made from currentVehicle.
void ProfileLoader::LoadDefaults() {
    LogInfo("Load defaults");
    profile.ratedForBonus = false;
    profile.gold = Profile::START_GOLD;
    profile.silver = Profile::START_SILVER;
    profile.fuel = Profile::START_FUEL;
    profile.maxFuel = Profile::START_MAX_FUEL;
    profile.experience = 0;
    profile.RecalculateLevel();
    profile.vehicleUpgrades.Clear();
    profile.SetInstalledVehicle(1);
    profile.doubleExpVehicles = {profile.currentVehicle};
    profile.launchesCount = 0;
    profile.nickEntered = false;
    profile.daysInARow = 0;
    profile.lastProfileSaveTimestamp = 0;
    profile.revision = 0;
    profile.saver.ForgetChanges();
    profile.SetVIPExpirationDate(static_cast<int>(MiscTools::UnixOrigin()));
    profile.settings = {};
    profile.accomplishedTutorials.Clear();
    LoadRouletteParams({});
}

// Returns false if the envelope or a mandatory field can't be read, and true once the whole
// document is applied. The envelope is checked before this method changes anything in the profile.
bool ProfileLoader::LoadProfile(const Value& profileData) {
    if (!profileData.IsTable()) {
        LogError("Can't get profile data for loading!");
        return false;
    }
    // ConvertTo gives an optional, so the check below asks whether a value was read and not
    // whether it is nonzero: a timestamp of 0 passes.
    const auto player = ConvertTo<int>(profileData["playerId"]);
    const auto timestamp = ConvertTo<std::int64_t>(profileData["timestamp"]);
    if (!profileData.Has("data") || !timestamp || !player) {
        LogError("Can't get 'data', 'timestamp' or 'playerId' from profile data for loading!");
        return false;
    }
    // The new id is in place while the processor and the mandatory fields run; the former one is
    // kept for the comparison below and for the way back on failure.
    const int formerId = std::exchange(profile.id, *player);
    const Value& document = profileData["data"];
    if (document.IsTable()) {
        profile.Guard("a feature's part of the profile", [&] {
            profile.serverDataSource->ProfileServerDataProcessor().ProcessServerData(document);
        });
    }
    const JsonPrefs data(document);
    if (!LoadEssentials(data)) {
        profile.id = formerId;  // so that the next profile is still another player's
        return false;
    }
    // Runs after the mandatory fields are accepted and before the optional ones are filled, since
    // it empties lists that the next call writes to. With a former id of 5, a document for player
    // 7 clears them, while another one for player 5 keeps the notifications and platoons if it
    // doesn't mention them.
    if (formerId != profile.id) ForgetPlayer();
    ApplyLoadedData(data, *timestamp);
    return true;
}

/// The next player's document may lack what he has never had.
void ProfileLoader::ForgetPlayer() {
    for (auto& [key, count] : profile.battleStatistics->OverallBattleStats())
        count = 0;
    // LoadTutorials adds to this map without clearing it, so the former player's tutorials would
    // otherwise remain.
    profile.accomplishedTutorials.Clear();
    // The panel items, notifications, platoons and clan are replaced later just when the document
    // has their keys, and the social activity is merely appended to. Without this reset they would
    // pass from one player to the next.
    profile.superWeaponsInventoryPanelItems.clear();
    profile.socialActivity.clear();
    profile.notificationsList.clear();
    profile.myPlatoonsObjectList.clear();
    profile.SetClan(std::nullopt);
    profile.saver.ForgetChanges();
}

// Fills in what LoadEssentials leaves, and expects it to have succeeded. Missing keys are treated
// in two ways: a plain read falls back to a default, so a missing "LaunchesCount" gives 1, whereas
// a read behind Contains keeps the present value, so a missing "Consumables" leaves the inventory
// as it was.
void ProfileLoader::ApplyLoadedData(const JsonPrefs& data, std::int64_t timestamp) {
    GetDoubleExpVehiclesList(data.ValueObjectList("DoubleExpTanks"));
    profile.kitsDict = data.ValueObjectDict("Kits");
    ParseKits(profile.kitsDict);
    ParseKitsAwards(data.ValueObjectList("KitsAwards"));
    GetSocialActivity(data.ValueObjectList("SocialActivity"));
    profile.lastLevelUpAward = data.ValueInt("LastLevelUpAward", 1);
    profile.savedAchievements = data.ValueObjectDict("Achievements");
    LoadTutorials(data.ValueObjectDict("CompletedTutorials"));
    SetGameMode(data);  // some modes need the tutorials
    profile.battleStatistics->SetOverallBattleStatsDictionary(
        data.ValueString("OverallBattleStatisticsJson"));
    LoadSettings(data);

    profile.launchesCount = data.ValueInt("LaunchesCount", 1);
    profile.SetNextDayServerTime(data.ValueDouble("NextDayServerTime"));
    profile.goldKitAwardIsObtained = data.ValueBool("GoldKitAwardIsObtained", true);
    profile.goldKitAwardVal = data.ValueInt("GoldKitAwardVal");
    profile.isSocialActivated = data.ValueBool("IsSocialActivated");
    profile.lastMapId = data.ValueInt("LastMapId");
    // Missing flags read as true here, unlike in LoadDefaults, where nickEntered starts as false.
    profile.nickEntered = data.ValueBool("NickEntered", true);
    profile.nickRejected = data.ValueBool("NickRejected", true);
    profile.daysInARow = data.ValueInt("DaysInARow");
    profile.ratedForBonus = data.ValueBool("RatedForBonus");
    profile.isGameRated = data.ValueBool("IsGameRated");
    profile.unreadMessages = data.ValueInt("UnreadMessages");
    LoadVequorOffers(data.ValueObjectDict("VequorOffers"));
    // LoadInventory empties the inventory before filling it, so it must not run for a document
    // without this key. The same goes for the panel items and the roulette below.
    if (data.Contains("Consumables")) LoadInventory(data.ValueObjectDict("Consumables"));
    if (data.Contains("SuperWeaponsInventoryPanelItems"))
        LoadSuperWeaponsInventoryPanelItems(data.ValueObjectList("SuperWeaponsInventoryPanelItems"));
    if (data.Contains("WheelOfFortune")) LoadRouletteParams(data.ValueObjectDict("WheelOfFortune"));
    profile.weeklyAwardsDict = data.ValueObjectDict("weeklyAwards");
    profile.weeklyAwardsSeen = data.ValueInt("WeeklyAwardsSeen");
    if (data.Contains("ClanInfo"))
        profile.SetClan(profile.clansManager->ClanInfoFromDict(data.ValueObjectDict("ClanInfo")));
    if (data.Contains("Notifications")) profile.notificationsList = ReadList(data, "Notifications");

    // Relies on maxFuel from LoadEssentials, which may be raised or cut here to fit the owned
    // vehicles. LoadEssentials has also made sure that at least one vehicle is readable.
    GetVehiclesFromDict(data.ValueObjectDict("Tanks"));
    profile.lastProfileSaveTimestamp = timestamp;
    LogInfo("Profile data loaded, lastProfileSaveTimestamp={0}", timestamp);
    if (data.Contains("Ads")) LoadAdsParameters(JsonPrefs(data.Value("Ads")));
    profile.league = ConvertToEnumOr(data.Value("League"), ::League::None);
    profile.lastLeague = ConvertToEnumOr(data.Value("LastLeague"), ::League::None);
    if (data.Contains("isServerLogsEnabled"))
        LogInfo("isServerLogsEnabled set to {0}", data.ValueBool("isServerLogsEnabled"));
    // Without the key, eula keeps its value and the gap is logged.
    if (data.Contains("EULA"))
        profile.eula = data.ValueBool("EULA");
    else
        LogError("!!!Could't load EULA!!!");
    if (data.Contains("Platoons")) profile.myPlatoonsObjectList = ReadList(data, "Platoons");
    if (data.Contains("DiscountOfferItems")) CatalogueLoader::ApplyDiscounts(data);

    NotifyAboutChanges();
}

// Reads the fields without which a profile is refused. The mandatory numbers fall back to -1 and
// the name to empty text, which the checks reject, and the first failure ends the reading.
bool ProfileLoader::LoadEssentials(const JsonPrefs& data) {
    const auto fails = [](bool isMissing, const char* key) {
        if (isMissing) LogError("Can't read {0} value", key);
        return isMissing;
    };
    // storedGold and gold start out equal; ApplyProfileChanges may let them differ during a
    // battle. An amount of 0 is accepted.
    profile.storedGold = profile.gold = data.ValueInt("Gold", -1);
    if (fails(profile.gold < 0, "Gold")) return false;
    profile.storedSilver = profile.silver = data.ValueInt("Silver", -1);
    if (fails(profile.silver < 0, "Silver")) return false;
    profile.SetPlayerName(data.ValueString("NickName"));
    if (fails(profile.playerName.empty(), "NickName")) return false;
    profile.playerEmail = data.ValueString("Email");
    profile.SetExperience(data.ValueInt("Experience", -1));
    if (fails(profile.experience < 0, "Experience")) return false;
    profile.fuel = data.ValueDouble("Fuel", -1);
    // Written as a negated comparison because of NaN: "fuel < 0" would let it through, while
    // "!(fuel >= 0)" refuses it. lastVisit is checked the same way.
    if (fails(!(profile.fuel >= 0), "Fuel")) return false;
    profile.maxFuel = data.ValueInt("MaxFuel", -1);
    if (fails(profile.maxFuel < 0, "MaxFuel")) return false;
    profile.lastVisit = data.ValueDouble("LastVisit", -1);
    if (fails(!(profile.lastVisit >= 0), "LastVisit")) return false;
    profile.isFuelForInviteAvailable = data.ValueBool("IsFuelForInviteAvailable", true);
    profile.SetInstalledVehicle(data.ValueInt("CurrentTank", -1));
    if (fails(profile.currentVehicle < 0, "CurrentTank")) return false;
    profile.SetVIPExpirationDate(data.ValueInt("VipExpiration", static_cast<int>(MiscTools::UnixOrigin())));
    profile.lastSessionVipStatus = data.ValueBool("LastSessionVipStatus");
    const Value tanks = data.ValueObjectDict("Tanks");
    const auto isVehicle = [](const Value::Member& tank) {
        return ConvertTo<int>(tank.first) && tank.second.IsTable();
    };
    // One readable vehicle is enough. For an empty dictionary none_of is true, so a document
    // without vehicles is refused.
    return !fails(std::ranges::none_of(tanks.Members(), isVehicle), "Tanks");
}

void ProfileLoader::LoadSettings(const JsonPrefs& data) {
    if (data.Contains("InitialAcceleration"))
        profile.initialAcceleration = ReadVector(data, "InitialAcceleration");
    profile.settings = {};
    LoadRecord(data, profile.settings);

    auto language = ConvertToEnumOr(data.Value("LanguageIndex"), LocalizationLanguage::Undefined);
    if (language == LocalizationLanguage::Undefined) language = profile.localizer->GetDefaultLanguage();
    profile.languageIndex = static_cast<int>(language);
    profile.localizer->SetLanguage(language);
}

// Applies a partial document, in which a missing key generally means no change. A key read through
// hasChange makes the views be notified, one read through has doesn't: "Gold" alone leads to a
// notification, "Ads" alone doesn't.
void ProfileLoader::ApplyProfileChanges(const Value& dataObject) {
    if (!dataObject.IsTable()) return;
    profile.Guard("a feature's part of the changes", [&] {
        profile.serverDataSource->ProfileServerChangesProcessor().ProcessServerData(dataObject);
    });

    const JsonPrefs data(dataObject);
    bool isChanged = false;  // notify the views
    const auto has = [&data](std::string_view key) { return data.Contains(key); };
    const auto hasChange = [&](std::string_view key) {
        const bool isThere = has(key);
        isChanged |= isThere;
        return isThere;
    };

    if (hasChange("EULA")) profile.eula = data.ValueBool("EULA");
    const bool isInBattle = profile.battle->IsOpen();  // see IProfile::SetUnreported
    // During a battle just the stored amount follows the server. With gold at 100 and "Gold" at
    // 80, storedGold becomes 80 and gold stays 100; outside a battle both become 80. Silver works
    // the same way.
    if (hasChange("Gold")) {
        profile.storedGold = data.ValueInt("Gold");
        if (!isInBattle) profile.gold = profile.storedGold;
    }
    if (hasChange("Silver")) {
        profile.storedSilver = data.ValueInt("Silver");
        if (!isInBattle) profile.silver = profile.storedSilver;
    }
    if (hasChange("NickName")) profile.SetPlayerName(data.ValueString("NickName", profile.playerName));
    if (hasChange("Email")) profile.playerEmail = data.ValueString("Email", profile.playerEmail);
    if (has("CanLogOut")) profile.canLogOut = data.ValueBool("CanLogOut");
    if (hasChange("Experience")) profile.SetExperience(data.ValueInt("Experience", profile.experience));
    if (hasChange("Fuel")) {
        profile.fuel = data.ValueDouble("Fuel", profile.fuel);
        profile.SendFuel();
    }
    if (hasChange("MaxFuel")) profile.maxFuel = data.ValueInt("MaxFuel", profile.maxFuel);
    if (hasChange("LastVisit")) {
        profile.lastVisit = data.ValueDouble("LastVisit", profile.lastVisit);
        profile.hangar->RefuelByTime(GameData::CurrentTimeStamp() - profile.lastVisit);
    }
    if (has("IsFuelForInviteAvailable"))
        profile.SetIsFuelForInviteAvailable(data.ValueBool("IsFuelForInviteAvailable", true));
    if (hasChange("CurrentTank"))
        profile.SetInstalledVehicle(data.ValueInt("CurrentTank", profile.currentVehicle));
    if (hasChange("DoubleExpTanks")) GetDoubleExpVehiclesList(data.Value("DoubleExpTanks"));
    // Holds the kits of the latest document alone, so it is empty after one without "Kits";
    // bankKits isn't touched here in that case.
    profile.kitsDict = {};
    if (hasChange("Kits")) {
        profile.kitsDict = data.ValueObjectDict("Kits");
        ParseKits(profile.kitsDict);
    }
    if (hasChange("KitsAwards")) ParseKitsAwards(data.ValueObjectList("KitsAwards"));
    if (hasChange("InitialAcceleration"))
        profile.initialAcceleration = ReadVector(data, "InitialAcceleration");
    // Has to follow "MaxFuel", because the owned vehicles may raise or cut the capacity just read.
    if (hasChange("Tanks")) GetVehiclesFromDict(data.ValueObjectDict("Tanks"));
    if (hasChange("VipExpiration")) profile.SetVIPExpirationDate(data.ValueInt("VipExpiration"));
    if (hasChange("IsPlayerVip")) profile.SetIsPlayerVIP(data.ValueBool("IsPlayerVip"));
    if (hasChange("VequorOffers")) LoadVequorOffers(data.ValueObjectDict("VequorOffers"));
    if (has("Consumables")) LoadInventory(data.ValueObjectDict("Consumables"));
    if (has("SuperWeaponsInventoryPanelItems"))
        LoadSuperWeaponsInventoryPanelItems(data.ValueObjectList("SuperWeaponsInventoryPanelItems"));
    if (has("WheelOfFortune")) LoadRouletteParams(data.ValueObjectDict("WheelOfFortune"));
    if (hasChange("UnreadMessages")) profile.unreadMessages = data.ValueInt("UnreadMessages");
    if (hasChange("Notifications")) profile.notificationsList = ReadList(data, "Notifications");
    if (hasChange("NickEntered")) profile.nickEntered = data.ValueBool("NickEntered");
    if (hasChange("ClanInfo"))
        profile.SetClan(profile.clansManager->ClanInfoFromDict(data.ValueObjectDict("ClanInfo")));
    if (has("weeklyAwards")) profile.weeklyAwardsDict = data.ValueObjectDict("weeklyAwards");
    if (hasChange("DiscountOfferItems")) CatalogueLoader::ApplyDiscounts(data);
    if (hasChange("Platoons")) profile.myPlatoonsObjectList = ReadList(data, "Platoons");
    if (has("Ads")) LoadAdsParameters(JsonPrefs(data.Value("Ads")));
    // From here on the present value serves as the fallback, so no check for the key is needed;
    // these fields don't cause a notification by themselves.
    profile.nickRejected = data.ValueBool("NickRejected", profile.nickRejected);
    profile.daysInARow = data.ValueInt("DaysInARow", profile.daysInARow);
    profile.ratedForBonus = data.ValueBool("RatedForBonus", profile.ratedForBonus);
    profile.isGameRated = data.ValueBool("IsGameRated", profile.isGameRated);
    profile.SetNextDayServerTime(data.ValueDouble("NextDayServerTime", profile.nextDayServerTime));
    profile.goldKitAwardIsObtained = data.ValueBool("GoldKitAwardIsObtained", profile.goldKitAwardIsObtained);
    profile.goldKitAwardVal = data.ValueInt("GoldKitAwardVal", profile.goldKitAwardVal);
    profile.lastLevelUpAward = data.ValueInt("LastLevelUpAward", profile.lastLevelUpAward);
    profile.league = ConvertToEnumOr(data.Value("League"), profile.league);
    profile.lastLeague = ConvertToEnumOr(data.Value("LastLeague"), profile.lastLeague);

    if (isChanged) NotifyAboutChanges();
    SetGameMode(data);
}

// Makes the new data visible in one of two ways. If the hangar is initialized but another scene is
// active, a reload is requested, the game returns to the hangar and no event is sent from here;
// otherwise the money change and the loaded event go out at once.
void ProfileLoader::NotifyAboutChanges() {
    profile.RecalculateLevel();
    const bool isHangarReady = profile.hangar->IsInitialized();
    if (isHangarReady && World::Current().ActiveScene().Name() != profile.sceneLauncher->HangarSceneName()) {
        profile.vipState->IsHangarReloadRequired = true;
        profile.sceneLauncher->ReturnToHangar();
        return;
    }
    profile.SendMoneyChange();
    Dispatcher::Send(EventId::ProfileInfoLoadedFromServer, EventInfo_SimpleEvent());
}

// --- The parts of a document

void ProfileLoader::GetVehiclesFromDict(const Value& dict) {
    // Gathers the vehicles in a local map, so that a dictionary without a readable one leaves the
    // owned vehicles as they are. A usable one replaces the whole map: vehicles it doesn't list
    // are gone afterwards.
    IProfile::ById<::VehicleUpgrades> vehicles;
    for (const auto& [key, value] : dict.Members()) {
        const auto vehicle = ConvertTo<int>(key);
        if (vehicle && value.IsTable())
            vehicles.Set(*vehicle,
                         std::make_shared<::VehicleUpgrades>(::VehicleUpgrades::FromDictionary(value)));
        else
            LogError("An owned vehicle can't be read: {0} - {1}", key, ToText(value));
    }
    if (vehicles.IsEmpty()) {
        LogError("No user vehicles loaded");
        return;
    }
    profile.vehicleUpgrades = std::move(vehicles);

    // Fits the fuel capacity to the new vehicles. Owning the extra fuel vehicle raises a lower
    // capacity to MAX_GAME_FUEL_AMOUNT; without it and without VIP, a capacity above
    // STANDART_FUEL_CAN_AMOUNT is cut to that. A VIP player without the vehicle keeps what was
    // read.
    const bool hasExtraTank = profile.vehicleUpgrades.Has(GameData::EXTRA_FUEL_VEHICLE_ID);
    if (hasExtraTank && profile.maxFuel < GameData::MAX_GAME_FUEL_AMOUNT)
        profile.SetMaxFuel(GameData::MAX_GAME_FUEL_AMOUNT);
    else if (!hasExtraTank && !profile.isPlayerVIP && profile.maxFuel > GameData::STANDART_FUEL_CAN_AMOUNT)
        profile.SetMaxFuel(GameData::STANDART_FUEL_CAN_AMOUNT);

    profile.RemoveExpiredBodykits();
    if (profile.hangar->IsInitialized())
        Dispatcher::Send(EventId::VehiclesUpgradesReceived, EventInfo_SimpleEvent());
}

// Rebuilds the bank kits from two nested levels, the kit level's name and then the kit's id. A kit
// is kept if the factory returns one and the catalogue has an active product under the same id;
// others are dropped without a log entry here, as are unknown level names.
void ProfileLoader::ParseKits(const Value& dict) {
    profile.bankKits.Clear();
    const auto& products = profile.bankModel->ProductCatalog();
    for (const auto& [name, kits] : dict.Members()) {
        ::BankKits::Type kitLevel;
        if (!MiscTools::TryParseToEnum(name, kitLevel)) continue;
        for (const auto& [kitId, description] : kits.Members()) {
            const auto kit = profile.kitFactory->Get(kitLevel, kitId, description);
            const auto* product = kit ? products.Find(kit->ID()) : nullptr;
            if (product && (*product)->IsActive) profile.bankKits[kitLevel].Set(kit->ID(), kit);
        }
    }
}

void ProfileLoader::ParseKitsAwards(const Value& list) {
    profile.kitsAwards.clear();
    for (const Value& entry : list.Items()) {
        if (!entry.Has("itemId") || !entry.Has("price")) continue;
        profile.kitsAwards.push_back(std::make_shared<KitAwardData>(
            KitAwardData{ToText(entry["itemId"]), Price::FromDictionary(entry["price"])}));
    }
}

// Rebuilds the inventory by the id inside each entry, not by the dictionary key. When two entries
// share an id the first wins: with counts 5 and 2 for id 3, the count stays 5 and the second entry
// is logged.
void ProfileLoader::LoadInventory(const Value& consumables) {
    profile.consumableInventory.Clear();
    for (const auto& [key, entry] : consumables.Members()) {
        const auto owned = std::make_shared<ConsumableProfileData>();
        const bool isComplete = Extract(entry, "id", owned->id) && Extract(entry, "count", owned->count);
        if (!isComplete) LogError("Profile consumable parsing errors!!! consumable id = {0}", owned->id);
        if (!isComplete || profile.consumableInventory.Has(owned->id)) {
            LogError("Error while parsing inventory data: {0}", ToText(entry));
            continue;
        }
        Extract(entry, "deathTime", owned->deathTime);
        profile.consumableInventory.Set(owned->id, owned);
    }
}

// Fills a fixed number of slots whatever the length of the list, so an item keeps its position; an
// entry that doesn't convert to a number becomes -1.
void ProfileLoader::LoadSuperWeaponsInventoryPanelItems(const Value& list) {
    profile.superWeaponsInventoryPanelItems.clear();
    for (int slot = 0; slot < GameData::consumablesSuperWeaponInventoryCapacity; ++slot)
        profile.superWeaponsInventoryPanelItems.push_back(ConvertTo<int>(list[slot]).value_or(-1));
}

void ProfileLoader::LoadAdsParameters(const JsonPrefs& ads) {
    profile.mustToShowBtnGetDoubleRewardOnAfterBattleScreen = ads.ValueBool("afterBattleScreen/show");
    profile.mustToShowBtnModuleDeliveryForAdsViewing = ads.ValueBool("deliveryScreen/show");
    profile.timeToShowBtnModuleDeliveryForAdsViewing = ads.ValueInt("deliveryScreen/timeToShow");
    profile.adsPlatform = ads.ValueString("platform", "StageAds");
    profile.adsServicesByPriority = ads.ValueBool("byPriority");
}

void ProfileLoader::LoadRouletteParams(const Value& dict) {
    profile.rouletteParams.Clear();
    for (const char* key : {"attempts", "sector", "timeout"})
        profile.rouletteParams.Set(key, ExtractOrDefault<int>(dict, key));
}

// Merges into the map without clearing it, which is left to LoadDefaults and ForgetPlayer. A state
// that can't be converted counts as not done.
void ProfileLoader::LoadTutorials(const Value& dict) {
    for (const auto& [name, isDone] : dict.Members())
        profile.accomplishedTutorials.Set(name, ConvertTo<bool>(isDone).value_or(false));
}

// Replaces the offers; one with an unknown status is logged and left out, not stored with a
// default.
void ProfileLoader::LoadVequorOffers(const Value& dict) {
    profile.vequorOffers.Clear();
    for (const auto& [offer, description] : dict.Members()) {
        VequorOffersStates state;
        if (MiscTools::TryParseToEnum(ToText(description["status"]), state, true))
            profile.vequorOffers.Set(offer, state);
        else
            LogError("Can't parse offer state for game {0}", offer);
    }
}

void ProfileLoader::GetSocialActivity(const Value& list) {
    for (const Value& entry : list.Items()) {
        SocialAction action;
        if (MiscTools::TryParseToEnum(ToText(entry), action))
            profile.socialActivity.push_back(action);
        else
            LogInfo("cant parse socialactivity: {0}", ToText(entry));
    }
}

// Anything but a list leaves the present vehicles alone, whereas an empty list clears them.
// Entries that don't convert to a number are skipped.
void ProfileLoader::GetDoubleExpVehiclesList(const Value& list) {
    if (!list.IsList()) return LogError("No doubleExp vehicles loaded");
    profile.doubleExpVehicles.clear();
    for (const Value& entry : list.Items()) {
        if (const auto vehicle = ConvertTo<int>(entry)) profile.doubleExpVehicles.push_back(*vehicle);
    }
}

void ProfileLoader::SetGameMode(const JsonPrefs& data) {
    if (data.Contains("GameMode"))
        profile.gameData->SetMode(ConvertToEnumOr(data.Value("GameMode"), GameData::DefaultGameMode));
}

}  // namespace VQ
