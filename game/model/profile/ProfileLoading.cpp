// Profile: parsing the server's profile documents.
#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "engine/system/Preferences.h"
#include "game/app/Dispatcher.h"
#include "game/model/GameData.h"
#include "game/model/IServerDataSource.h"
#include "game/model/profile/Profile.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/model/records/KitAwardData.h"
#include "game/ports/IBankModel.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IClansManager.h"
#include "game/ports/IHangarController.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ports/IVipManager.h"
#include "game/ui/localization/ILocalizer.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"

using namespace engine;
using CollectionExtensions::Extract;
using CollectionExtensions::ExtractOrDefault;

namespace VQ {
namespace {

/// By name or number; saved profiles hold both.
template <NamedEnum E>
E ReadEnum(const JsonPrefs& data, std::string_view key, E otherwise) {
    // A number may convert to a value that has no enumerator; NameOf then gives no text, and the
    // fallback is used just as for an unreadable value.
    const auto value = ConvertToEnum<E>(data.Value(key));
    return value && !NameOf(*value).empty() ? *value : otherwise;
}

Vector3 ReadVector(const JsonPrefs& data, const std::string& key) {
    return {data.ValueFloat(key + "/x"), data.ValueFloat(key + "/y"), data.ValueFloat(key + "/z")};
}

std::vector<Value> ReadList(const JsonPrefs& data, std::string_view key) {
    // Both iterators have to come from the same list, so the value is held in a local while its
    // items are copied out.
    const Value list = data.ValueObjectList(key);
    return {list.Items().begin(), list.Items().end()};
}

}  // namespace

// Waits one frame before setting up the starting state. The handle is taken before the wait and
// tested after it, because the profile may be destroyed in between and its members must then not
// be touched.
Task<> Profile::Load() {
    const Handle<Profile> self = this;
    co_await NextFrame();
    if (!self) co_return;
    if (Preferences::Current().Has(DeviceGuidKey()))
        appGUID = Preferences::Current().GetText(DeviceGuidKey());
    LoadDefaults();
}

// Sets the starting state used until a document is loaded. The order matters in two places: the
// level is recalculated after the experience is reset, and the double experience list is built
// after vehicle 1 is installed.
void Profile::LoadDefaults() {
    LogInfo("Load defaults");
    ratedForBonus = false;
    gold = START_GOLD;
    silver = START_SILVER;
    fuel = START_FUEL;
    maxFuel = START_MAX_FUEL;
    experience = 0;
    RecalculateLevel();
    vehicleUpgrades.Clear();
    SetInstalledVehicle(1);
    doubleExpVehicles = {currentVehicle};
    launchesCount = 0;
    nickEntered = false;
    daysInARow = 0;
    lastProfileSaveTimestamp = 0;
    // An expiration at the start of Unix time lies in the past, so no VIP period is running.
    SetVIPExpirationDate(static_cast<int>(MiscTools::UnixOrigin()));
    isHideMyFlag = false;
    isVoiceDisabled = false;
    controlOption = ::ControlOption::Joystick;
    avatarOption = ::AvatarOption::ShowEverything;
    autoAimingType = 1;
    isSliderControl = true;
    accomplishedTutorials.Clear();
    // An empty dictionary still creates the three roulette keys, each with its fallback value.
    LoadRouletteParams({});
}

// Checks the envelope and takes the id from it; the result is then that of ApplyLoadedData. A
// document with a bad envelope is refused before the id changes.
bool Profile::LoadProfile(const Value& profileData) {
    if (!profileData.IsTable()) {
        LogError("Can't get profile data for loading!");
        return false;
    }
    const auto player = ConvertTo<int>(profileData["playerId"]);
    const auto timestamp = ConvertTo<std::int64_t>(profileData["timestamp"]);
    if (!profileData.Has("data") || !timestamp || !player) {
        LogError("Can't get 'data', 'timestamp' or 'playerId' from profile data for loading!");
        return false;
    }
    id = *player;
    return ApplyLoadedData(profileData["data"], *timestamp);
}

// Returns false, without notifying the views, if a mandatory field can't be read. After that, a
// plain read turns a missing key into a default, so a missing "LastLevelUpAward" gives 1, while a
// read behind Contains keeps the present value, as for "Platoons".
bool Profile::ApplyLoadedData(const Value& dataObject, std::int64_t timestamp) {
    if (dataObject.IsTable()) {
        Guard("a feature's part of the profile",
              [&] { serverDataSource->ProfileServerDataProcessor().ProcessServerData(dataObject); });
    }
    const JsonPrefs data(dataObject);
    if (!LoadEssentials(data)) return false;

    GetDoubleExpVehiclesList(data.ValueObjectList("DoubleExpTanks"));
    kitsDict = data.ValueObjectDict("Kits");
    ParseKits(kitsDict);
    ParseKitsAwards(data.ValueObjectList("KitsAwards"));
    GetSocialActivity(data.ValueObjectList("SocialActivity"));
    lastLevelUpAward = data.ValueInt("LastLevelUpAward", 1);
    savedAchievements = data.ValueObjectDict("Achievements");
    LoadTutorials(data.ValueObjectDict("CompletedTutorials"));
    SetGameMode(data);  // some modes need the tutorials
    // The statistics arrive as JSON text inside the document, so they are read as a string and
    // handed over unparsed.
    battleStatistics->SetOverallBattleStatsDictionary(data.ValueString("OverallBattleStatisticsJson"));
    LoadSettings(data);

    launchesCount = data.ValueInt("LaunchesCount", 1);
    nextDayServerTime = data.ValueDouble("NextDayServerTime");
    // A missing flag counts as an award already obtained.
    goldKitAwardIsObtained = data.ValueBool("GoldKitAwardIsObtained", true);
    goldKitAwardVal = data.ValueInt("GoldKitAwardVal");
    isSocialActivated = data.ValueBool("IsSocialActivated");
    lastMapId = data.ValueInt("LastMapId");
    nickEntered = data.ValueBool("NickEntered", true);
    nickRejected = data.ValueBool("NickRejected", true);
    daysInARow = data.ValueInt("DaysInARow");
    ratedForBonus = data.ValueBool("RatedForBonus");
    isGameRated = data.ValueBool("IsGameRated");
    unreadMessages = data.ValueInt("UnreadMessages");
    LoadVequorOffers(data.ValueObjectDict("VequorOffers"));
    // The parsers for the inventory, the panel items and the roulette empty their target first, so
    // they must not run when the key is missing.
    if (data.Contains("Consumables")) LoadInventory(data.ValueObjectDict("Consumables"));
    if (data.Contains("SuperWeaponsInventoryPanelItems"))
        LoadSuperWeaponsInventoryPanelItems(data.ValueObjectList("SuperWeaponsInventoryPanelItems"));
    if (data.Contains("WheelOfFortune")) LoadRouletteParams(data.ValueObjectDict("WheelOfFortune"));
    if (data.Contains("weeklyAwards")) weeklyAwardsDict = data.ValueObjectDict("weeklyAwards");
    if (data.Contains("ClanInfo")) SetClan(clansManager->ClanInfoFromDict(data.ValueObjectDict("ClanInfo")));
    if (data.Contains("Notifications")) notificationsList = ReadList(data, "Notifications");

    // Comes after LoadEssentials has set maxFuel, since the owned vehicles may change it.
    GetVehiclesFromDict(data.ValueObjectDict("Tanks"));
    // The time comes from the envelope around the document, not from the document itself.
    lastProfileSaveTimestamp = timestamp;
    LogInfo("Profile data loaded, lastProfileSaveTimestamp={0}", timestamp);
    if (data.Contains("Ads")) LoadAdsParameters(JsonPrefs(data.Value("Ads")));
    league = ReadEnum(data, "League", ::League::None);
    lastLeague = ReadEnum(data, "LastLeague", ::League::None);
    if (data.Contains("isServerLogsEnabled"))
        LogInfo("isServerLogsEnabled set to {0}", data.ValueBool("isServerLogsEnabled"));
    if (data.Contains("EULA"))
        eula = data.ValueBool("EULA");
    else
        LogError("!!!Could't load EULA!!!");
    if (data.Contains("Platoons")) myPlatoonsObjectList = ReadList(data, "Platoons");

    // Comes last, so that listeners find the whole document applied.
    NotifyAboutChanges();
    return true;
}

// Reads the mandatory fields one by one and stops at the first that fails. The fallbacks of -1 and
// of empty text double as the mark of a missing value; 0 is valid for all the numbers here.
bool Profile::LoadEssentials(const JsonPrefs& data) {
    // Passes its argument through, so that logging and the decision to stop fit into one
    // condition.
    const auto fails = [](bool isMissing, const char* key) {
        if (isMissing) LogError("Can't read {0} value", key);
        return isMissing;
    };
    gold = data.ValueInt("Gold", -1);
    if (fails(gold < 0, "Gold")) return false;
    silver = data.ValueInt("Silver", -1);
    if (fails(silver < 0, "Silver")) return false;
    SetPlayerName(data.ValueString("NickName"));
    if (fails(playerName.empty(), "NickName")) return false;
    playerEmail = data.ValueString("Email");
    SetExperience(data.ValueInt("Experience", -1));
    if (fails(experience < 0, "Experience")) return false;
    fuel = data.ValueDouble("Fuel", -1);
    // NaN makes "fuel >= 0" false, so the negation refuses it together with negative amounts;
    // "fuel < 0" would accept it.
    if (fails(!(fuel >= 0), "Fuel")) return false;
    maxFuel = data.ValueInt("MaxFuel", -1);
    if (fails(maxFuel < 0, "MaxFuel")) return false;
    lastVisit = data.ValueDouble("LastVisit", -1);
    if (fails(!(lastVisit >= 0), "LastVisit")) return false;
    isFuelForInviteAvailable = data.ValueBool("IsFuelForInviteAvailable", true);
    SetInstalledVehicle(data.ValueInt("CurrentTank", -1));
    if (fails(currentVehicle < 0, "CurrentTank")) return false;
    SetVIPExpirationDate(data.ValueInt("VipExpiration", static_cast<int>(MiscTools::UnixOrigin())));
    lastSessionVipStatus = data.ValueBool("LastSessionVipStatus");
    const Value tanks = data.ValueObjectDict("Tanks");
    // A vehicle counts when its key converts to a number and its value is a table: "12" with a
    // table does, "abc" doesn't. One such vehicle is enough to pass.
    const auto isVehicle = [](const Value::Member& tank) {
        return ConvertTo<int>(tank.first) && tank.second.IsTable();
    };
    return !fails(std::ranges::none_of(tanks.Members(), isVehicle), "Tanks");
}

// Except for the acceleration, a setting that the document lacks goes back to its default and
// doesn't keep its present value.
void Profile::LoadSettings(const JsonPrefs& data) {
    if (data.Contains("InitialAcceleration")) initialAcceleration = ReadVector(data, "InitialAcceleration");
    isInvert = data.ValueBool("Invert", true);
    isSliderControl = data.ValueBool("SliderControl", true);
    fireOnDoubleTap = data.ValueBool("FireOnDoubleTap");
    isHideMyFlag = data.ValueBool("HideMyFlag");
    isPushForDailyBonus = data.ValueBool("PushForDailyBonus", true);
    isPushForUpgrade = data.ValueBool("PushForUpgrade", true);
    isPushForFuel = data.ValueBool("PushForFuel", true);
    isVoiceDisabled = data.ValueBool("VoiceDisabled");
    avatarOption = ReadEnum(data, "AvatarOption", ::AvatarOption::ShowEverything);
    controlOption = ReadEnum(data, "ControlOption", ::ControlOption::Joystick);
    autoAimingType = data.ValueInt("AutoAimingType", 1);

    // An unreadable or undefined language falls back to the localizer's default. The stored index
    // and the localizer are then set from the same value, so they agree.
    auto language = ReadEnum(data, "LanguageIndex", LocalizationLanguage::Undefined);
    if (language == LocalizationLanguage::Undefined) language = localizer->GetDefaultLanguage();
    languageIndex = static_cast<int>(language);
    localizer->SetLanguage(language);
}

// Applies a document that holds just what has changed. Most keys are tested first, and the feature
// processor sees the raw table before any field is read here.
void Profile::ApplyProfileChanges(const Value& dataObject) {
    if (!dataObject.IsTable()) return;
    Guard("a feature's part of the changes",
          [&] { serverDataSource->ProfileServerChangesProcessor().ProcessServerData(dataObject); });

    const JsonPrefs data(dataObject);
    bool isChanged = false;  // notify the views
    const auto has = [&data](std::string_view key) { return data.Contains(key); };
    // Presence is what counts, not a difference: an amount equal to the present one still causes a
    // notification. Keys tested with plain has don't raise the flag.
    const auto hasChange = [&](std::string_view key) {
        const bool isThere = has(key);
        isChanged |= isThere;
        return isThere;
    };

    if (hasChange("EULA")) eula = data.ValueBool("EULA");
    if (hasChange("Gold")) gold = data.ValueInt("Gold");
    if (hasChange("Silver")) silver = data.ValueInt("Silver");
    if (hasChange("NickName")) SetPlayerName(data.ValueString("NickName", playerName));
    if (hasChange("Email")) playerEmail = data.ValueString("Email", playerEmail);
    if (hasChange("Experience")) SetExperience(data.ValueInt("Experience", experience));
    if (hasChange("Fuel")) {
        fuel = data.ValueDouble("Fuel", fuel);
        SendFuel();
    }
    if (hasChange("MaxFuel")) maxFuel = data.ValueInt("MaxFuel", maxFuel);
    // The new lastVisit has to be set before the elapsed time is taken: with a current time of
    // 1000 and a last visit of 400, the hangar refuels for 600. Without a hangar instance the step
    // is skipped and just the time is stored.
    if (hasChange("LastVisit")) {
        lastVisit = data.ValueDouble("LastVisit", lastVisit);
        if (IHangarController::Instance)
            IHangarController::Instance->RefuelByTime(GameData::CurrentTimeStamp() - lastVisit);
    }
    if (has("IsFuelForInviteAvailable"))
        SetIsFuelForInviteAvailable(data.ValueBool("IsFuelForInviteAvailable", true));
    if (hasChange("CurrentTank")) SetInstalledVehicle(data.ValueInt("CurrentTank", currentVehicle));
    // The value is passed as it is, so that the parser can tell a non-list and keep the present
    // vehicles.
    if (hasChange("DoubleExpTanks")) GetDoubleExpVehiclesList(data.Value("DoubleExpTanks"));
    // Reflects the latest document alone: without "Kits" it stays empty, while the parsed bankKits
    // aren't touched here.
    kitsDict = {};
    if (hasChange("Kits")) {
        kitsDict = data.ValueObjectDict("Kits");
        ParseKits(kitsDict);
    }
    if (hasChange("KitsAwards")) ParseKitsAwards(data.ValueObjectList("KitsAwards"));
    if (hasChange("InitialAcceleration")) initialAcceleration = ReadVector(data, "InitialAcceleration");
    // Follows "MaxFuel" above, because the vehicles decide whether the capacity just read may
    // stand.
    if (hasChange("Tanks")) GetVehiclesFromDict(data.ValueObjectDict("Tanks"));
    if (hasChange("VipExpiration")) SetVIPExpirationDate(data.ValueInt("VipExpiration"));
    if (hasChange("IsPlayerVip")) SetIsPlayerVIP(data.ValueBool("IsPlayerVip"));
    if (hasChange("VequorOffers")) LoadVequorOffers(data.ValueObjectDict("VequorOffers"));
    if (has("Consumables")) LoadInventory(data.ValueObjectDict("Consumables"));
    if (has("SuperWeaponsInventoryPanelItems"))
        LoadSuperWeaponsInventoryPanelItems(data.ValueObjectList("SuperWeaponsInventoryPanelItems"));
    if (has("WheelOfFortune")) LoadRouletteParams(data.ValueObjectDict("WheelOfFortune"));
    if (hasChange("UnreadMessages")) unreadMessages = data.ValueInt("UnreadMessages");
    if (hasChange("Notifications")) notificationsList = ReadList(data, "Notifications");
    if (hasChange("NickEntered")) nickEntered = data.ValueBool("NickEntered");
    if (hasChange("ClanInfo")) SetClan(clansManager->ClanInfoFromDict(data.ValueObjectDict("ClanInfo")));
    if (has("weeklyAwards")) weeklyAwardsDict = data.ValueObjectDict("weeklyAwards");
    if (hasChange("Platoons")) myPlatoonsObjectList = ReadList(data, "Platoons");
    if (has("Ads")) LoadAdsParameters(JsonPrefs(data.Value("Ads")));
    // These reads need no check for the key, as the present value is the fallback. They don't
    // raise isChanged, so a document with nothing but "DaysInARow" is applied without a
    // notification.
    nickRejected = data.ValueBool("NickRejected", nickRejected);
    daysInARow = data.ValueInt("DaysInARow", daysInARow);
    ratedForBonus = data.ValueBool("RatedForBonus", ratedForBonus);
    isGameRated = data.ValueBool("IsGameRated", isGameRated);
    nextDayServerTime = data.ValueDouble("NextDayServerTime", nextDayServerTime);
    goldKitAwardIsObtained = data.ValueBool("GoldKitAwardIsObtained", goldKitAwardIsObtained);
    goldKitAwardVal = data.ValueInt("GoldKitAwardVal", goldKitAwardVal);
    lastLevelUpAward = data.ValueInt("LastLevelUpAward", lastLevelUpAward);
    league = ReadEnum(data, "League", league);
    lastLeague = ReadEnum(data, "LastLeague", lastLeague);

    if (isChanged) NotifyAboutChanges();
    // Stands outside the condition: a document with nothing but "GameMode" still sets the mode.
    SetGameMode(data);
}

// Chooses between two ways of showing new data. Away from an initialized hangar, it asks for a
// reload and returns to the hangar scene without sending the events; in the hangar, or before one
// is ready, it sends them directly. The level is recalculated in both cases.
void Profile::NotifyAboutChanges() {
    RecalculateLevel();
    const bool isHangarReady = IHangarController::Instance && IHangarController::Instance->IsInitialized();
    if (isHangarReady && World::Current().ActiveScene().Name() != sceneLauncher->HangarSceneName()) {
        IVipManager::IsHangarReloadRequired = true;
        sceneLauncher->ReturnToHangar();
        return;
    }
    SendMoneyChange();
    Dispatcher::Send(EventId::ProfileInfoLoadedFromServer, EventInfo_SimpleEvent());
}

// --- The parts of a document

void Profile::GetVehiclesFromDict(const Value& dict) {
    // The local map protects the owned vehicles: if nothing in the dictionary can be read, they
    // stay as they are. Otherwise the whole map is replaced, so the dictionary has to list all
    // vehicles and not just the changed ones.
    ById<::VehicleUpgrades> vehicles;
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
    vehicleUpgrades = std::move(vehicles);

    // The extra fuel vehicle lifts a lower capacity to the game's maximum. Without it a higher
    // capacity is cut to the standard, unless the player is VIP, in which case it is left as read.
    const bool hasExtraTank = vehicleUpgrades.Has(GameData::EXTRA_FUEL_VEHICLE_ID);
    if (hasExtraTank && maxFuel < GameData::MAX_GAME_FUEL_AMOUNT)
        SetMaxFuel(GameData::MAX_GAME_FUEL_AMOUNT);
    else if (!hasExtraTank && !isPlayerVIP && maxFuel > GameData::STANDART_FUEL_CAN_AMOUNT)
        SetMaxFuel(GameData::STANDART_FUEL_CAN_AMOUNT);

    // Has to wait until the new vehicles are in place, or it would work on the map about to be
    // replaced.
    RemoveExpiredBodykits();
    if (IHangarController::Instance && IHangarController::Instance->IsInitialized())
        Dispatcher::Send(EventId::VehiclesUpgradesReceived, EventInfo_SimpleEvent());
}

// Rebuilds the bank kits, grouped by level. The description alone isn't enough: the kit's id must
// also lead to an active product in the bank's catalogue, or the kit is left out without a log
// entry here.
void Profile::ParseKits(const Value& dict) {
    bankKits.Clear();
    const auto& products = bankModel->ProductCatalog();
    for (const auto& [name, kits] : dict.Members()) {
        ::BankKits::Type kitLevel;
        if (!MiscTools::TryParseToEnum(name, kitLevel)) continue;
        for (const auto& [kitId, description] : kits.Members()) {
            const auto kit = kitFactory->Get(kitLevel, kitId, description);
            const auto* product = kit ? products.Find(kit->ID()) : nullptr;
            if (product && (*product)->IsActive) bankKits[kitLevel].Set(kit->ID(), kit);
        }
    }
}

// Rebuilds the list; an entry without an item id or a price is passed over.
void Profile::ParseKitsAwards(const Value& list) {
    kitsAwards.clear();
    for (const Value& entry : list.Items()) {
        if (!entry.Has("itemId") || !entry.Has("price")) continue;
        kitsAwards.push_back(std::make_shared<KitAwardData>(
            KitAwardData{ToText(entry["itemId"]), Price::FromDictionary(entry["price"])}));
    }
}

// Rebuilds the inventory from the ids inside the entries. An incomplete entry or a repeated id is
// logged and skipped, so the first entry for an id wins.
void Profile::LoadInventory(const Value& consumables) {
    consumableInventory.Clear();
    for (const auto& [key, entry] : consumables.Members()) {
        const auto owned = std::make_shared<ConsumableProfileData>();
        const bool isComplete = Extract(entry, "id", owned->id) && Extract(entry, "count", owned->count);
        if (!isComplete) LogError("Profile consumable parsing errors!!! consumable id = {0}", owned->id);
        if (!isComplete || consumableInventory.Has(owned->id)) {
            LogError("Error while parsing inventory data: {0}", ToText(entry));
            continue;
        }
        // Optional: the result is ignored, so an entry without it is still kept.
        Extract(entry, "deathTime", owned->deathTime);
        consumableInventory.Set(owned->id, owned);
    }
}

// The panel gets its full number of slots whatever the list holds; -1 stands for a slot whose
// entry doesn't convert to a number.
void Profile::LoadSuperWeaponsInventoryPanelItems(const Value& list) {
    superWeaponsInventoryPanelItems.clear();
    for (int slot = 0; slot < GameData::consumablesSuperWeaponInventoryCapacity; ++slot)
        superWeaponsInventoryPanelItems.push_back(ConvertTo<int>(list[slot]).value_or(-1));
}

// Slashes in the keys lead into nested sections. All the fields are assigned, so a missing key
// returns its field to the fallback.
void Profile::LoadAdsParameters(const JsonPrefs& ads) {
    mustToShowBtnGetDoubleRewardOnAfterBattleScreen = ads.ValueBool("afterBattleScreen/show");
    mustToShowBtnModuleDeliveryForAdsViewing = ads.ValueBool("deliveryScreen/show");
    timeToShowBtnModuleDeliveryForAdsViewing = ads.ValueInt("deliveryScreen/timeToShow");
    adsPlatform = ads.ValueString("platform", "StageAds");
    adsServicesByPriority = ads.ValueBool("byPriority");
}

// Clears the map but then sets all three keys, so readers find them even after an empty
// dictionary.
void Profile::LoadRouletteParams(const Value& dict) {
    rouletteParams.Clear();
    for (const char* key : {"attempts", "sector", "timeout"})
        rouletteParams.Set(key, ExtractOrDefault<int>(dict, key));
}

// Merges into the present map: a name in the dictionary overwrites its entry, others stay. An
// unreadable state counts as not done.
void Profile::LoadTutorials(const Value& dict) {
    for (const auto& [name, isDone] : dict.Members())
        accomplishedTutorials.Set(name, ConvertTo<bool>(isDone).value_or(false));
}

// Replaces the offers as a whole; an offer with an unknown status is logged and doesn't appear at
// all.
void Profile::LoadVequorOffers(const Value& dict) {
    vequorOffers.Clear();
    for (const auto& [offer, description] : dict.Members()) {
        VequorOffersStates state;
        if (MiscTools::TryParseToEnum(ToText(description["status"]), state, true))
            vequorOffers.Set(offer, state);
        else
            LogError("Can't parse offer state for game {0}", offer);
    }
}

void Profile::GetSocialActivity(const Value& list) {
    for (const Value& entry : list.Items()) {
        SocialAction action;
        if (MiscTools::TryParseToEnum(ToText(entry), action))
            socialActivity.push_back(action);
        else
            LogInfo("cant parse socialactivity: {0}", ToText(entry));
    }
}

// A non-list is logged and changes nothing, while an empty list clears the vehicles. Entries that
// don't convert to a number are skipped silently.
void Profile::GetDoubleExpVehiclesList(const Value& list) {
    if (!list.IsList()) return LogError("No doubleExp vehicles loaded");
    doubleExpVehicles.clear();
    for (const Value& entry : list.Items()) {
        if (const auto vehicle = ConvertTo<int>(entry)) doubleExpVehicles.push_back(*vehicle);
    }
}

// A missing key leaves the mode alone; a key with an unknown mode selects the default one.
void Profile::SetGameMode(const JsonPrefs& data) {
    if (data.Contains("GameMode")) gameData->SetMode(ReadEnum(data, "GameMode", GameData::DefaultGameMode));
}

}  // namespace VQ
