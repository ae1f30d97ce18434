// The player's profile, as the features use it.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Value.h"
#include "engine/scene/Task.h"
#include "game/model/Price.h"
#include "game/model/profile/PlayerSettings.h"
#include "game/model/records/BankKits.h"
#include "game/model/records/League.h"
#include "game/model/records/SocialAction.h"
#include "game/model/records/VequorOffersStates.h"

class BattleInterfaceAgent;
class ConsumableProfileData;
class HangarVehicle;
class IServerDataSource;
class KitAwardData;
class UserVehicle;
class VehicleInfo;
class VehicleUpgrades;
namespace Http {
class IResponse;
}
namespace VQ::Models {
struct Clan;
}

/// Lists and maps are returned by reference, so changing them changes the profile. Features update money, fuel and
/// progress here and then request a save; the server's responses correct the values.
class IProfile {
public:
    template <class T>
    using ById = engine::OrderedMap<int, std::shared_ptr<T>>;
    using Kits = engine::OrderedMap<::BankKits::Type,
                                    engine::OrderedMap<std::string, std::shared_ptr<::BankKits::Kit>>>;
    using Agents = std::vector<engine::Handle<BattleInterfaceAgent>>;
    using SaveCallback = std::function<void(Http::IResponse* response, bool success)>;

    virtual ~IProfile() = default;

    virtual IServerDataSource& ServerDataSource() const = 0;

    // --- Who it is
    /// The device id assigned by the server; the setter stores it.
    virtual std::string AppGuid() const = 0;
    virtual void SetAppGuid(const std::string& guid) = 0;
    virtual bool EULA() const = 0;  // the licence agreement is accepted
    virtual int ID() const = 0;
    virtual void SetID(int id) = 0;
    virtual const std::string& PlayerName() const = 0;
    virtual const std::string& PlayerEmail() const = 0;
    /// Whether a log-in on this device left a player behind who has no password yet.
    virtual bool CanLogOut() const = 0;
    virtual int PlayerPrivilege() const = 0;
    virtual void SetPlayerPrivilege(int privilege) = 0;
    virtual bool NickEntered() const = 0;
    virtual bool NickRejected() const = 0;
    virtual bool CanManageAccount() const = 0;

    // --- Experience, leagues, clan
    virtual int Experience() const = 0;
    virtual int PrevExperience() const = 0;  // threshold of the current level
    virtual int NextExperience() const = 0;  // threshold of the next level
    virtual int Level() const = 0;           // 1 to 50
    virtual int LastLevelUpAward() const = 0;
    virtual ::League League() const = 0;
    virtual ::League LastLeague() const = 0;
    virtual const VQ::Models::Clan* Clan() const = 0;  // null without one
    virtual bool CanJoinClan() const = 0;

    // --- Money
    virtual int Silver() const = 0;
    virtual int Gold() const = 0;
    virtual int CurrentPriceMultiplier() const = 0;
    virtual int GetMoneyValue(VQ::PriceCurrency currency) const = 0;
    virtual bool CanBuy(const VQ::Price& price) const = 0;
    virtual bool ReplenishBalance(const VQ::Price& price) = 0;
    virtual bool WriteoffBalance(const VQ::Price& price) = 0;
    /// While a battle is open, gold and silver are the server's figures and what it hasn't heard of (spent: negative).
    virtual void SetUnreported(int gold, int silver) = 0;

    // --- Fuel
    virtual double Fuel() const = 0;
    virtual void SetFuel(double fuel) = 0;  // clamped to 0..capacity
    virtual int MaxFuel() const = 0;
    virtual void SetMaxFuel(int fuel) = 0;
    virtual std::string FuelString() const = 0;
    virtual bool IsFullTank() const = 0;
    virtual VQ::Price FullFuelPrice() const = 0;
    virtual int FuelRequired() const = 0;  // by the chosen map
    virtual void SetFuelRequired(int fuel) = 0;
    virtual bool IsFuelForInviteAvailable() const = 0;

    // --- VIP
    virtual bool IsPlayerVIP() const = 0;
    virtual void SetIsPlayerVIP(bool isVip) = 0;
    virtual int VIPExpirationDate() const = 0;  // in seconds since 1970
    virtual bool LastSessionVipStatus() const = 0;
    virtual void SetLastSessionVipStatus(bool wasVip) = 0;

    // --- Vehicles
    virtual ById<::VehicleUpgrades>& VehicleUpgrades() = 0;  // of the owned vehicles
    virtual int InstalledVehicle() const = 0;                // its id
    virtual int InstalledCrewID() const = 0;
    virtual std::shared_ptr<UserVehicle> InstalledUserVehicle() const = 0;
    virtual std::shared_ptr<::VehicleUpgrades> InstalledVehicleUpgrades() const = 0;
    virtual std::shared_ptr<VehicleInfo> InstalledVehicleInfo() const = 0;
    virtual std::string InstalledVehicleName() const = 0;
    virtual HangarVehicle* InstalledHangarVehicle() const = 0;  // null outside of the hangar
    virtual bool IsWaitingForModuleForInstalledVehicle() const = 0;
    virtual bool OwnsFreeVehicle() const = 0;
    virtual std::vector<int>& DoubleExpVehicles() = 0;
    virtual bool AnyVehicleHasDoubleExp() const = 0;
    virtual bool CurrentVehicleHasDoubleExp() const = 0;
    virtual void RemoveExpiredBodykits() = 0;

    // --- Consumables
    virtual ById<ConsumableProfileData>& ConsumableInventory() = 0;
    virtual void SetConsumableInventory(ById<ConsumableProfileData> inventory) = 0;
    virtual bool HaveConsumable(int id) const = 0;
    virtual std::vector<int>& SuperWeaponsInventoryPanelItems() = 0;  // ids, -1 for an empty slot
    virtual void SetSuperWeaponsInventoryPanelItems(std::vector<int> items) = 0;

    // --- Bank kits and awards
    virtual const engine::Value& KitsDict() const = 0;
    virtual Kits& BankKits() = 0;                                         // by level and id
    virtual std::deque<std::shared_ptr<KitAwardData>>& KitsAwards() = 0;  // still to be shown
    virtual bool AnyProKitAwardsAvailable() const = 0;
    virtual int GoldKitAwardVal() const = 0;
    virtual bool GoldKitAwardIsObtained() const = 0;
    virtual void SetGoldKitAwardIsObtained(bool isObtained) = 0;
    virtual engine::OrderedMap<std::string, int>& RouletteParams() = 0;
    /// Won ones by area. Each has a "number", which grows.
    virtual engine::Value WeeklyAwardsDict() const = 0;
    /// The number of the latest one that the player has seen. Save the profile after changing it.
    virtual int WeeklyAwardsSeen() const = 0;
    virtual void SetWeeklyAwardsSeen(int number) = 0;
    virtual engine::Value SavedAchievements() const = 0;
    virtual int DaysInARow() const = 0;
    virtual double NextDayServerTime() const = 0;

    // --- Sales, as texts and flags of the hangar's buttons
    virtual std::string MaxVehicleDiscount() const = 0;
    virtual std::string MaxPatternDiscount() const = 0;
    virtual std::string MaxDecalDiscount() const = 0;
    virtual bool IsVehicleSaleGoing() const = 0;
    virtual bool IsPatternSaleGoing() const = 0;
    virtual bool IsDecalSaleGoing() const = 0;
    virtual bool IsVipSaleGoing() const = 0;
    virtual bool IsConsumableKitsSaleGoing() const = 0;
    virtual bool IsSaleGoing() const = 0;

    // --- Social play
    virtual std::vector<SocialAction>& SocialActivity() = 0;  // actions already rewarded
    virtual bool IsNeededToShowRewardForLinkSocial() const = 0;
    virtual engine::OrderedMap<std::string, VequorOffersStates>& VequorOffers() = 0;
    virtual int UnreadMessages() const = 0;
    virtual std::vector<engine::Value>& NotificationsList() = 0;
    virtual void SetNotificationsList(std::vector<engine::Value> notifications) = 0;
    virtual std::vector<engine::Value>& MyPlatoonsObjectList() = 0;

    // --- Advertisements and ratings
    virtual const std::string& AdsPlatform() const = 0;
    virtual bool AdsServicesByPriority() const = 0;
    virtual bool IsNeededToShowBtnModuleDeliveryForAdsViewing() const = 0;
    virtual bool IsNeededToShowBtnGetDoubleRewardForAdsViewing() const = 0;
    virtual bool RatedForBonus() const = 0;
    virtual bool IsGameRated() const = 0;

    // --- Settings
    virtual PlayerSettings& Settings() = 0;
    virtual const PlayerSettings& Settings() const = 0;
    virtual const DeviceSettings& SettingsOfDevice() const = 0;
    /// Stores them.
    virtual void SetSettingsOfDevice(const DeviceSettings& settings) = 0;
    ::ControlOption ControlOption() const { return Settings().controlOption; }
    ::AvatarOption AvatarOption() const { return Settings().avatarOption; }
    bool IsInvert() const { return Settings().invert; }
    bool IsSliderControl() const { return Settings().sliderControl; }
    bool IsPushForDailyBonus() const { return Settings().pushForDailyBonus; }
    bool IsPushForUpgrade() const { return Settings().pushForUpgrade; }
    bool IsPushForFuel() const { return Settings().pushForFuel; }
    bool IsVoiceDisabled() const { return Settings().voiceDisabled; }
    bool FireOnDoubleTap() const { return Settings().fireOnDoubleTap; }
    bool IsHideMyFlag() const { return Settings().hideMyFlag; }
    virtual int AutoAimingType() const = 0;          // 0 on a desktop
    virtual bool MouseControlledCamera() const = 0;  // not on a phone
    bool CruiseControl() const { return SettingsOfDevice().cruiseControl; }
    virtual int LanguageIndex() const = 0;  // a LocalizationLanguage; -1 before one is chosen
    virtual void SetLanguageIndex(int index) = 0;
    virtual engine::Vector3 InitialAcceleration() const = 0;
    virtual void SetInitialAcceleration(engine::Vector3 acceleration) = 0;
    virtual Agents& BattleInterfaceAgents() = 0;
    virtual void SetBattleInterfaceAgents(Agents agents) = 0;

    // --- Tutorials and progress
    virtual engine::OrderedMap<std::string, bool>& AccomplishedTutorials() = 0;
    virtual void SetAccomplishedTutorials(engine::OrderedMap<std::string, bool> tutorials) = 0;
    virtual int TutorialIndex() const = 0;
    virtual bool IsBattleTutorial() const = 0;  // the next battle is the tutorial
    virtual bool IsBattleTutorialCompleted() const = 0;
    virtual bool IsNameEnterTutorial() const = 0;
    virtual bool IsNewbie() const = 0;
    virtual int LastMapId() const = 0;
    virtual void SetLastMapId(int id) = 0;
    virtual int LaunchesCount() const = 0;
    virtual void SetLaunchesCount(int count) = 0;
    virtual double LastVisit() const = 0;  // by the client's own time stamps
    virtual void SetLastVisit(double time) = 0;

    // --- Loading and saving
    virtual engine::Task<> Load() = 0;
    virtual void LoadDefaults() = 0;
    virtual bool LoadProfile(const engine::Value& profileData) = 0;
    virtual void ApplyProfileChanges(const engine::Value& data) = 0;
    /// Takes over what a response brings: the whole player, or what has changed. False when he can't be read.
    virtual bool Update(const engine::Value& response) = 0;
    /// The server's latest revision that this profile includes; 0 before the first. Every request names it, so that the
    /// response brings what is missing.
    virtual std::int64_t Revision() const = 0;
    virtual void SaveToServer(SaveCallback finishCallback = {}) = 0;
    /// After a lost response, which may have been to a purchase: the response to a save, like any, brings what the client lacks.
    /// Does nothing before the profile is loaded.
    virtual void SaveSoon() = 0;
    virtual std::int64_t LastProfileSaveTimestamp() const = 0;
    virtual void SetLastProfileSaveTimestamp(std::int64_t time) = 0;
};
