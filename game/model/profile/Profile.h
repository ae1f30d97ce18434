/*
 * Holds the player's state in one object and offers it through IProfile, largely as plain getters
 * over private fields. ProfileLoader fills the fields and ProfileSaver sends them to the server;
 * both are friends and reach the private part. Values that others depend on, such as experience,
 * fuel or the installed vehicle, have setters that bring the dependent fields along and send
 * events. Several getters return a mutable reference instead, and a change made through one sends
 * no event by itself. The services are plain pointers that must be set before the methods using
 * them are called.
 */
#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "game/model/IProfile.h"
#include "game/model/profile/ProfileSaver.h"

// A pointer or reference needs no more than a declaration, so users of this header don't depend on
// the services' headers. Profile.cpp includes those whose methods it calls.
class GameData;
class IAppMetricaWrapper;
class IBankModel;
class IBattleController;
class IBattleStatistics;
class IClansManager;
class IConsumableInventoryPanelModel;
class IConsumableKitsModel;
class IHangarController;
class ILocalizer;
struct VipState;
class ISceneLauncher;
class ISocialSettings;
class ISplashScreen;
class IThirdPartyAdsManager;
class IVehicleShop;
class IVehicleStorage;
namespace Http {
class IManager;
}

namespace VQ {

/// The player's profile, synchronized with the game server. The server is authoritative for money, experience and
/// inventory; local changes last until its next response. One instance for the whole application.
class Profile : public engine::Component, public IProfile {
    ENGINE_CLASS(Profile)
public:
    Profile();
    ~Profile() override;

    // Dereferenced without a check, so it can't be called before the service is set.
    IServerDataSource& ServerDataSource() const override { return *serverDataSource; }

    // --- Who it is
    std::string AppGuid() const override { return appGUID; }
    void SetAppGuid(const std::string& guid) override;
    bool EULA() const override { return eula; }
    int ID() const override { return id; }
    // Update compares the id from before and after a load to notice another player. A change made
    // here between two responses is therefore not taken for a switch.
    void SetID(int value) override { id = value; }
    // Its spaces are non-breaking once SetPlayerName has run. A comparison with typed text needs
    // the same replacement first.
    const std::string& PlayerName() const override { return playerName; }
    const std::string& PlayerEmail() const override { return playerEmail; }
    bool CanLogOut() const override { return canLogOut; }
    int PlayerPrivilege() const override { return playerPrivilege; }
    void SetPlayerPrivilege(int privilege) override { playerPrivilege = privilege; }
    bool NickEntered() const override { return nickEntered; }
    bool NickRejected() const override { return nickRejected; }
    bool CanManageAccount() const override;

    // --- Experience, leagues, clan
    int Experience() const override { return experience; }
    // Where the current level began; NextExperience is where the next one begins. At level 2 these
    // are 500 and 914, so a player with 700 has done 200 of 414.
    int PrevExperience() const override { return prevExperience; }
    int NextExperience() const override { return nextExperience; }
    int Level() const override { return level; }
    int LastLevelUpAward() const override { return lastLevelUpAward; }
    ::League League() const override { return league; }
    ::League LastLeague() const override { return lastLeague; }
    // Null without a clan. The object is replaced when the clan changes, so don't keep the
    // pointer.
    const Models::Clan* Clan() const override { return clan.get(); }
    bool CanJoinClan() const override;
    /// Converts between a level and its experience threshold; levels count from 0.
    static int ExperienceForLevel(int level);
    // The rule comes from SharedRules, while ExperienceForLevel has its own formula. The two must
    // agree, or the level and its thresholds drift apart.
    static int LevelForExperience(int experience);

    // --- Money
    int Silver() const override { return silver; }
    // The balance with local changes included, which may differ from storedGold until the server
    // has answered.
    int Gold() const override { return gold; }
    int CurrentPriceMultiplier() const override;
    int GetMoneyValue(PriceCurrency currency) const override;
    bool CanBuy(const Price& price) const override;
    bool ReplenishBalance(const Price& price) override;
    // Asks CanBuy itself, so a caller can go by the result alone. False means that the balance is
    // untouched and no event was sent.
    bool WriteoffBalance(const Price& price) override;
    void SetUnreported(int gold, int silver) override;

    // --- Fuel
    double Fuel() const override { return fuel; }
    void SetFuel(double value) override;
    int MaxFuel() const override { return maxFuel; }
    void SetMaxFuel(int value) override;
    std::string FuelString() const override;
    // Also true while both amounts are still 0, before anything has been loaded.
    bool IsFullTank() const override { return fuel >= maxFuel; }
    // The price is the same however much fuel is missing.
    Price FullFuelPrice() const override;
    int FuelRequired() const override { return fuelRequired; }
    void SetFuelRequired(int value) override { fuelRequired = value; }
    bool IsFuelForInviteAvailable() const override { return isFuelForInviteAvailable; }

    // --- VIP
    bool IsPlayerVIP() const override { return isPlayerVIP; }
    void SetIsPlayerVIP(bool isVip) override;
    int VIPExpirationDate() const override { return vipExpirationDate; }
    bool LastSessionVipStatus() const override { return lastSessionVipStatus; }
    void SetLastSessionVipStatus(bool wasVip) override { lastSessionVipStatus = wasVip; }

    // --- Vehicles
    ById<::VehicleUpgrades>& VehicleUpgrades() override { return vehicleUpgrades; }
    int InstalledVehicle() const override { return currentVehicle; }
    // A fixed answer; it doesn't depend on the vehicle.
    int InstalledCrewID() const override { return 0; }
    // Null if the installed vehicle isn't in the catalogue. The object is replaced when the
    // vehicle changes or rentals expire, so ask again rather than keep it.
    std::shared_ptr<UserVehicle> InstalledUserVehicle() const override { return installedUserVehicle; }
    // Null if the installed vehicle has no entry in vehicleUpgrades, so check it before use.
    std::shared_ptr<::VehicleUpgrades> InstalledVehicleUpgrades() const override;
    std::shared_ptr<VehicleInfo> InstalledVehicleInfo() const override;
    std::string InstalledVehicleName() const override;
    // Null without a vehicle storage, which is an optional service.
    HangarVehicle* InstalledHangarVehicle() const override;
    bool IsWaitingForModuleForInstalledVehicle() const override;
    bool OwnsFreeVehicle() const override;
    std::vector<int>& DoubleExpVehicles() override { return doubleExpVehicles; }
    bool AnyVehicleHasDoubleExp() const override { return !doubleExpVehicles.empty(); }
    bool CurrentVehicleHasDoubleExp() const override;
    // Removes camouflages and decals that are no longer valid and rebuilds the installed vehicle
    // from what remains.
    void RemoveExpiredBodykits() override;

    // --- Consumables
    ById<ConsumableProfileData>& ConsumableInventory() override { return consumableInventory; }
    // Replaces the whole inventory; nothing of the former one is merged in.
    void SetConsumableInventory(ById<ConsumableProfileData> inventory) override;
    bool HaveConsumable(int consumable) const override;
    std::vector<int>& SuperWeaponsInventoryPanelItems() override { return superWeaponsInventoryPanelItems; }
    void SetSuperWeaponsInventoryPanelItems(std::vector<int> items) override;

    // --- Bank kits and awards
    const engine::Value& KitsDict() const override { return kitsDict; }
    Kits& BankKits() override { return bankKits; }
    // The queue itself is the state: AnyProKitAwardsAvailable turns false when the last award is
    // taken out.
    std::deque<std::shared_ptr<KitAwardData>>& KitsAwards() override { return kitsAwards; }
    bool AnyProKitAwardsAvailable() const override { return !kitsAwards.empty(); }
    int GoldKitAwardVal() const override { return goldKitAwardVal; }
    bool GoldKitAwardIsObtained() const override { return goldKitAwardIsObtained; }
    void SetGoldKitAwardIsObtained(bool isObtained) override { goldKitAwardIsObtained = isObtained; }
    engine::OrderedMap<std::string, int>& RouletteParams() override { return rouletteParams; }
    engine::Value WeeklyAwardsDict() const override { return weeklyAwardsDict; }
    int WeeklyAwardsSeen() const override { return weeklyAwardsSeen; }
    void SetWeeklyAwardsSeen(int number) override { weeklyAwardsSeen = number; }
    engine::Value SavedAchievements() const override { return savedAchievements; }
    int DaysInARow() const override { return daysInARow; }
    // In seconds on the same scale as GameData's corrected clock, with which it is compared.
    double NextDayServerTime() const override { return nextDayServerTime; }

    // --- Sales
    std::string MaxVehicleDiscount() const override;
    std::string MaxPatternDiscount() const override;
    std::string MaxDecalDiscount() const override;
    // This and the next two go through the records at each call. Nothing is cached, so a discount
    // that has ended is missing from the next answer.
    bool IsVehicleSaleGoing() const override { return VehicleDiscount() > 0; }
    bool IsPatternSaleGoing() const override { return PatternDiscount() > 0; }
    bool IsDecalSaleGoing() const override { return DecalDiscount() > 0; }
    bool IsVipSaleGoing() const override;
    bool IsConsumableKitsSaleGoing() const override;
    bool IsSaleGoing() const override;

    // --- Social play
    std::vector<SocialAction>& SocialActivity() override { return socialActivity; }
    bool IsNeededToShowRewardForLinkSocial() const override;
    engine::OrderedMap<std::string, VequorOffersStates>& VequorOffers() override { return vequorOffers; }
    int UnreadMessages() const override { return unreadMessages; }
    std::vector<engine::Value>& NotificationsList() override { return notificationsList; }
    void SetNotificationsList(std::vector<engine::Value> list) override {
        notificationsList = std::move(list);
    }
    std::vector<engine::Value>& MyPlatoonsObjectList() override { return myPlatoonsObjectList; }

    // --- Advertisements and ratings
    const std::string& AdsPlatform() const override { return adsPlatform; }
    bool AdsServicesByPriority() const override { return adsServicesByPriority; }
    bool IsNeededToShowBtnModuleDeliveryForAdsViewing() const override;
    bool IsNeededToShowBtnGetDoubleRewardForAdsViewing() const override;
    bool RatedForBonus() const override { return ratedForBonus; }
    bool IsGameRated() const override { return isGameRated; }

    // --- Settings
    PlayerSettings& Settings() override { return settings; }
    const PlayerSettings& Settings() const override { return settings; }
    // The reference is to the one copy in memory, whose contents change with SetSettingsOfDevice.
    const DeviceSettings& SettingsOfDevice() const override;
    void SetSettingsOfDevice(const DeviceSettings& newSettings) override;
    // The value to play by. It can differ from Settings().autoAimingType, which is just the stored
    // choice.
    int AutoAimingType() const override;
    bool MouseControlledCamera() const override;
    int LanguageIndex() const override { return languageIndex; }
    void SetLanguageIndex(int index) override { languageIndex = index; }
    engine::Vector3 InitialAcceleration() const override { return initialAcceleration; }
    void SetInitialAcceleration(engine::Vector3 acceleration) override { initialAcceleration = acceleration; }
    Agents& BattleInterfaceAgents() override { return battleInterfaceAgents; }
    void SetBattleInterfaceAgents(Agents agents) override { battleInterfaceAgents = std::move(agents); }

    // --- Tutorials and progress
    engine::OrderedMap<std::string, bool>& AccomplishedTutorials() override { return accomplishedTutorials; }
    void SetAccomplishedTutorials(engine::OrderedMap<std::string, bool> tutorials) override;
    int TutorialIndex() const override;
    // An empty list also has index 0, so this is true until tutorials are loaded, and
    // ReplenishBalance refuses money for as long.
    bool IsBattleTutorial() const override { return TutorialIndex() == 0; }
    // The exact opposite of IsBattleTutorial, as the index is never negative.
    bool IsBattleTutorialCompleted() const override { return TutorialIndex() > 0; }
    // The meaning lies in the order of the list: the battle tutorial has to be its first entry and
    // entering the name its second.
    bool IsNameEnterTutorial() const override { return TutorialIndex() == 1; }
    bool IsNewbie() const override;
    int LastMapId() const override { return lastMapId; }
    void SetLastMapId(int map) override { lastMapId = map; }
    int LaunchesCount() const override { return launchesCount; }
    void SetLaunchesCount(int count) override { launchesCount = count; }
    double LastVisit() const override { return lastVisit; }
    void SetLastVisit(double time) override { lastVisit = time; }

    // --- Loading and saving
    engine::Task<> Load() override;
    void LoadDefaults() override;
    bool LoadProfile(const engine::Value& profileData) override;
    void ApplyProfileChanges(const engine::Value& data) override;
    bool Update(const engine::Value& response) override;
    // The number of the newest response that Update has applied in full. Changes that are not
    // newer are ignored.
    std::int64_t Revision() const override { return revision; }
    // A default argument follows the static type of the call, so a call through IProfile uses the
    // one declared there, if any.
    void SaveToServer(SaveCallback finishCallback = {}) override {
        saver.SaveToServer(std::move(finishCallback));
    }
    void SaveSoon() override { saver.SaveSoon(); }
    std::int64_t LastProfileSaveTimestamp() const override { return lastProfileSaveTimestamp; }
    void SetLastProfileSaveTimestamp(std::int64_t time) override { lastProfileSaveTimestamp = time; }

private:
    // Both work on the private fields. A field written directly skips what its setter does, so the
    // events and dependent fields are then up to the friend.
    friend class ProfileLoader;
    friend class ProfileSaver;

    // The starting fuel must not exceed the starting capacity, as SetFuel would cut it to fit.
    static constexpr int START_SILVER = 5000, START_GOLD = 0, START_FUEL = 10, START_MAX_FUEL = 10;

    // Setters that send events.
    void SetPlayerName(std::string_view name);
    void SetIsFuelForInviteAvailable(bool isAvailable);
    // Experience has to change through here. Writing the field alone leaves the level, its
    // thresholds and the price group behind.
    void SetExperience(int value);
    void RecalculateLevel();
    void SetClan(std::optional<Models::Clan> value);
    // Reads vehicleUpgrades to build the installed vehicle, so these must be filled before.
    // Writing currentVehicle alone would leave installedUserVehicle on the former one.
    void SetInstalledVehicle(int vehicle);
    void RebuildInstalledUserVehicle();
    void SetVIPExpirationDate(int date);
    void SetNextDayServerTime(double time);
    void OnNewDay();
    void SendMoneyChange() const;
    void SendFuel() const;
    int WholeFuel() const;
    std::string DeviceGuidKey() const;
    int VehicleDiscount() const;  // the best one, in percent; 0 for none
    int PatternDiscount() const;
    int DecalDiscount() const;

    std::string appGUID, playerName = "Guest", playerEmail;
    int id = 0, playerPrivilege = 0;
    bool canLogOut = false, eula = false, nickEntered = false, nickRejected = false;
    // Null means no clan, and so does an empty name in CanJoinClan.
    std::unique_ptr<Models::Clan> clan;
    ::League league = ::League::None, lastLeague = ::League::None;

    // These thresholds hold only until the first RecalculateLevel, which gives 0 and 500 for level
    // 1.
    int experience = 0, level = 1, prevExperience = 240, nextExperience = 320;
    int lastLevelUpAward = 1;
    // An index into GameData::priceMultipliers, set on a change of level. It may be -1 when there
    // are no groups, so read it through CurrentPriceMultiplier.
    int currentGroupOfPriceMultiplier = 0;
    // What is shown and spent. Purchases change these at once, while the stored pair below changes
    // with the server's data.
    int silver = 0, gold = 0;
    int storedSilver = 0, storedGold = 0;  // on the server
    double fuel = 0;                       // in battles
    // The capacity is 0 only until SetMaxFuel runs, which keeps it from 1 to 20. Until then
    // SetFuel cuts any amount to 0.
    int maxFuel = 0, fuelRequired = 0;
    bool isFuelForInviteAvailable = false;
    bool isPlayerVIP = false, lastSessionVipStatus = false;
    int vipExpirationDate = 0;

    int currentVehicle = 0;
    std::shared_ptr<UserVehicle> installedUserVehicle;
    // The entries are shared pointers, so a record handed out stays valid after it leaves the map.
    ById<::VehicleUpgrades> vehicleUpgrades;
    std::vector<int> doubleExpVehicles;
    ById<ConsumableProfileData> consumableInventory;
    std::vector<int> superWeaponsInventoryPanelItems;

    engine::Value kitsDict;
    Kits bankKits;
    std::deque<std::shared_ptr<KitAwardData>> kitsAwards;
    int goldKitAwardVal = 0;
    bool goldKitAwardIsObtained = true;
    engine::OrderedMap<std::string, int> rouletteParams;
    // Tables from the start, so that a reader finds an empty table before the first load.
    engine::Value weeklyAwardsDict = engine::Value::Table(), savedAchievements = engine::Value::Table();
    int weeklyAwardsSeen = 0;
    int daysInARow = 0;
    double nextDayServerTime = 0;

    std::vector<SocialAction> socialActivity;
    bool isSocialActivated = false;
    engine::OrderedMap<std::string, VequorOffersStates> vequorOffers;
    int unreadMessages = 0;
    std::vector<engine::Value> notificationsList, myPlatoonsObjectList;
    std::string adsPlatform = "StageAds";
    bool adsServicesByPriority = false;
    // This switch and the next are only the first condition; the buttons also need a rewarded
    // video to be available.
    bool mustToShowBtnGetDoubleRewardOnAfterBattleScreen = false;
    bool mustToShowBtnModuleDeliveryForAdsViewing = false;
    int timeToShowBtnModuleDeliveryForAdsViewing = 0;  // seconds of the delivery that are left
    bool ratedForBonus = false, isGameRated = false;

    PlayerSettings settings;
    // Mutable because the const getter fills it on its first call.
    mutable std::optional<DeviceSettings> settingsOfDevice;  // empty until loaded
    // Not a valid index until the language is set.
    int languageIndex = -1;
    engine::Vector3 initialAcceleration;
    Agents battleInterfaceAgents;

    // The order is significant, since TutorialIndex looks for the first entry that is false.
    engine::OrderedMap<std::string, bool> accomplishedTutorials;
    int lastMapId = -1, launchesCount = 0;
    double lastVisit = 0;

    std::int64_t lastProfileSaveTimestamp = 0;  // of the profile stored on the server
    // Stays as it is when a response is refused, ignored or cut short by a battle.
    std::int64_t revision = 0;
    // Built while the profile itself is still under construction. The services declared below are
    // not initialized at that point, so the saver's constructor must not use them. It is also
    // destroyed before the data above it.
    ProfileSaver saver{*this};

    // The services are not owned: nothing here deletes them. Those registered as required in
    // Profile.cpp are used without a null check.
    GameData* gameData = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    IServerDataSource* serverDataSource = nullptr;
    Http::IManager* http = nullptr;
    IBankModel* bankModel = nullptr;
    ::BankKits::IFactory* kitFactory = nullptr;
    IClansManager* clansManager = nullptr;
    IConsumableKitsModel* consumableKitsModel = nullptr;
    IConsumableInventoryPanelModel* panelModel = nullptr;
    IThirdPartyAdsManager* adsManager = nullptr;
    IBattleStatistics* battleStatistics = nullptr;
    IAppMetricaWrapper* analytics = nullptr;
    ILocalizer* localizer = nullptr;
    // This one and vehicleShop are optional, so each use needs a null check.
    IVehicleStorage* vehicleStorage = nullptr;
    IVehicleShop* vehicleShop = nullptr;
    IHangarController* hangar = nullptr;
    IBattleController* battle = nullptr;
    // Optional as well; without it no reward for linking an account is offered.
    ISocialSettings* socialSettings = nullptr;
    VipState* vipState = nullptr;
};

}  // namespace VQ
