/*
 * Keeps the player's state in memory, changes it locally and brings it in line with the server's
 * responses. Update is the way in for a response: it lets the saver merge a stored profile, hands
 * the result to ProfileLoader, applies the smaller changes on top and then moves the revision on.
 * Several setters compare old and new values first and send an event through Dispatcher only on a
 * change. Questions about sales and buttons are worked out anew at each call from the fields,
 * GameData and the services, which must therefore be in place before.
 */
#include "game/model/profile/Profile.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/World.h"
#include "engine/system/Preferences.h"
#include "engine/system/Secrets.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"
#include "game/app/VequorTimer.h"
#include "game/model/GameData.h"
#include "game/model/IServerDataSource.h"
#include "game/model/profile/ProfileLoader.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/model/records/KitAwardData.h"
#include "game/ports/IAppMetricaWrapper.h"
#include "game/ports/IBankModel.h"
#include "game/ports/IBattleController.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IClansManager.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/ports/IConsumableKitsModel.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ports/ISocialSettings.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/ports/IVehicleShop.h"
#include "game/ports/IVehicleStorage.h"
#include "game/server/IManager.h"
#include "game/ui/localization/ILocalizer.h"
#include "game/util/StoredRecord.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Profile, engine::Component) {
    members.Property("PlayerName", &Profile::PlayerName);
    members.Property("Level", &Profile::Level);
    members.Property("Experience", &Profile::Experience);
    members.Property("Silver", &Profile::Silver);
    members.Property("Gold", &Profile::Gold);
    members.Property("IsPlayerVIP", &Profile::IsPlayerVIP);
    members.Service(&Profile::gameData);
    members.Service(&Profile::sceneLauncher);
    members.Service(&Profile::serverDataSource);
    members.Service(&Profile::http);
    members.Service(&Profile::bankModel);
    members.Service(&Profile::kitFactory);
    members.Service(&Profile::clansManager);
    members.Service(&Profile::consumableKitsModel);
    members.Service(&Profile::panelModel);
    members.Service(&Profile::adsManager);
    members.Service(&Profile::battleStatistics);
    members.Service(&Profile::analytics);
    members.Service(&Profile::localizer);
    members.Service(&Profile::vipState);
    // An optional service may stay null, so the methods below test socialSettings, vehicleShop and
    // vehicleStorage before use. The required ones are dereferenced without a test.
    members.OptionalService(&Profile::socialSettings);
    members.Service(&Profile::hangar);
    members.OptionalService(&Profile::vehicleShop);
    members.OptionalService(&Profile::vehicleStorage);
    members.Service(&Profile::battle);
}

namespace VQ {

Profile::Profile() = default;
Profile::~Profile() = default;

// --- Loading

Task<> Profile::Load() {
    // The component may be destroyed during the wait, so the handle is checked before any member
    // is touched.
    const Handle<Profile> self = this;
    co_await NextFrame();
    if (!self) co_return;
    if (Preferences::Current().Has(DeviceGuidKey()))
        appGUID = Preferences::Current().GetText(DeviceGuidKey());
    LoadDefaults();
}

// A loader is made for this one call. As a friend of Profile it can write the private fields
// directly.
void Profile::LoadDefaults() {
    ProfileLoader(*this).LoadDefaults();
}

bool Profile::LoadProfile(const Value& profileData) {
    return ProfileLoader(*this).LoadProfile(profileData);
}

void Profile::ApplyProfileChanges(const Value& data) {
    ProfileLoader(*this).ApplyProfileChanges(data);
}

// Returns false only when a full profile can't be loaded. A response that is skipped or put off
// returns true, as nothing has failed.
bool Profile::Update(const Value& response) {
    // A response without a revision falls back to the current one, so the assignment further down
    // then changes nothing.
    const std::int64_t newest = response["revision"].ToLong(revision);
    // Taken before the load, which may replace id; the comparison at the end needs the former
    // player.
    const int formerId = id;
    if (response.Has("profile")) {
        const Value& stored = response["profile"];
        if (battle->IsOpen()) {  // it goes on as it began, money aside; the next response has it all again
            // Only the base amounts change here. The gold and silver on display stay as they are
            // until SetUnreported adds the battle's earnings to the new base. The revision isn't
            // moved on either, since the rest of the response was not applied.
            storedGold = stored["data"]["Gold"].ToInt(storedGold);
            storedSilver = stored["data"]["Silver"].ToInt(storedSilver);
            return true;
        }
        LogInfo("Profile data load required");
        // The merge comes before the load, because loading the stored data alone would overwrite
        // local changes that the server doesn't have yet.
        const Value merged = saver.Merge(stored);
        if (!LoadProfile(merged)) {
            LogError("Can't load profile! result: {0}", MaskSecrets(WriteJson(response)));
            return false;
        }
        // The saver hears of the merge only once the load has worked. After a failure its record
        // of what is saved stays as it was.
        saver.Merged(stored, merged);
        LogInfo("Profile data load success");
    } else if (response.Has("revision") && newest <= revision) {
        // With revision 7 at hand, changes numbered 7 or 6 are dropped, as they could put older
        // values over newer ones.
        return true;  // a later response was faster
    }
    // Applied after the full profile, which would otherwise overwrite them.
    ApplyProfileChanges(response["profileChanges"]);
    revision = newest;
    // A merged profile can still hold changes that the server lacks, so they are sent right away.
    if (response.Has("profile") && saver.HasUnsavedChanges()) SaveToServer();
    // A former id of 0 means that there was no player yet, so the first sign-in is no switch.
    // Going from 5 to 9 is one.
    if (formerId > 0 && id != formerId) {
        // The hangar begins anew: its conversations, friends and offers were the other player's, as was the last battle.
        battleStatistics->ResetBattleStats();
        sceneLauncher->GotoLoadingScene();
    }
    return true;
}

// --- Money

void Profile::SendMoneyChange() const {
    Dispatcher::Send(EventId::ProfileMoneyChange, MoneyEvent{gold, silver});
}

int Profile::GetMoneyValue(PriceCurrency currency) const {
    // Currencies other than gold and silver have no balance here and count as 0.
    if (currency == PriceCurrency::Gold) return gold;
    return currency == PriceCurrency::Silver ? silver : 0;
}
bool Profile::CanBuy(const Price& price) const {
    // A currency without a name is refused even at a price of 0. With 100 gold, a price of 100
    // gold passes and one of 101 does not.
    return !NameOf(price.Currency).empty() && GetMoneyValue(price.Currency) >= price.Value;
}

namespace {

/// Saturates instead of overflowing.
void Add(int& balance, std::int64_t amount) {
    // The 64-bit amount makes the whole sum 64 bits wide, and ToInt then brings it into the range
    // of int: 2147483600 + 100 gives 2147483647.
    balance = Value(balance + amount).ToInt();
}

}  // namespace

bool Profile::ReplenishBalance(const Price& price) {
    // Nothing is earned during the battle tutorial: the balance stays, no event is sent and the
    // caller gets false.
    if (IsBattleTutorial()) return false;
    if (price.Currency == PriceCurrency::Gold) Add(gold, price.Value);
    if (price.Currency == PriceCurrency::Silver) Add(silver, price.Value);
    SendMoneyChange();
    return true;
}
bool Profile::WriteoffBalance(const Price& price) {
    if (!CanBuy(price)) return false;
    // The minus is taken in 64 bits, because the lowest int has no positive counterpart in 32.
    Add(price.Currency == PriceCurrency::Gold ? gold : silver, -std::int64_t(price.Value));
    SendMoneyChange();
    return true;
}
void Profile::SetUnreported(int unreportedGold, int unreportedSilver) {
    // The amounts are totals on top of the stored balance, not steps. With 100 stored, a call with
    // 5 and then one with 8 give 105 and then 108, not 113.
    gold = storedGold + unreportedGold;
    silver = storedSilver + unreportedSilver;
    SendMoneyChange();
}

int Profile::CurrentPriceMultiplier() const {
    // SetExperience leaves -1 when there are no groups. As a std::size_t that is a huge number, so
    // it fails the size check and the multiplier is 1.
    const auto group = static_cast<std::size_t>(currentGroupOfPriceMultiplier);
    return group < GameData::priceMultipliers.size() ? GameData::priceMultipliers[group].multiplier : 1;
}

// --- Fuel

namespace {

/// The server's capacity may be any number.
float InTank(double fuel, int capacity) {
    // The upper limit is kept at 0 or more, because std::clamp is undefined when its bounds are
    // reversed. A fuel of 12 in a tank of 10 becomes 10.
    return static_cast<float>(std::clamp<double>(fuel, 0, std::max(capacity, 0)));
}

}  // namespace

void Profile::SetFuel(double value) {
    // std::clamp lets NaN through, and it would then stay in fuel.
    if (std::isnan(value)) return;
    const int before = WholeFuel();
    fuel = InTank(value, maxFuel);
    // Listeners are told only of whole units. Going from 4.1 to 4.2 sends nothing, going from 4.2
    // to 5.2 does.
    if (WholeFuel() != before) SendFuel();
}
void Profile::SetMaxFuel(int value) {
    // A capacity of 25 becomes 20 and one of 0 becomes 1. The fuel is then cut to the new size, so
    // this must come first.
    maxFuel = std::clamp(value, 1, 20);
    fuel = InTank(fuel, maxFuel);
    Dispatcher::Send(EventId::MaxFuelUpdated, AmountEvent{maxFuel});
}
int Profile::WholeFuel() const {
    // The event and FuelString share this conversion, so they show the same number for the same
    // fuel.
    return Value(fuel).ToInt();
}
void Profile::SendFuel() const {
    Dispatcher::Send(EventId::FuelUpdated, AmountEvent{WholeFuel()});
}
void Profile::SetIsFuelForInviteAvailable(bool isAvailable) {
    // The new value is stored before either check. Nothing is announced if it is the same or if
    // nobody listens to OnLastInviteChanged, and FriendInviteSuccess goes out only on the way from
    // available to unavailable.
    if (std::exchange(isFuelForInviteAvailable, isAvailable) == isAvailable) return;
    if (ISocialSettings::OnLastInviteChanged.IsEmpty()) return;
    ISocialSettings::OnLastInviteChanged();
    if (!isAvailable) Dispatcher::Send(EventId::FriendInviteSuccess);
}
std::string Profile::FuelString() const {
    return Format("{0}/{1}", WholeFuel(), maxFuel);
}
Price Profile::FullFuelPrice() const {
    // The product is formed in 64 bits, so it can't overflow before ToInt. A multiplier of 2 makes
    // the price 6 gold; with multipliers switched off it is 3.
    const std::int64_t multiplier = GameData::isPriceMultiplierEnabled ? CurrentPriceMultiplier() : 1;
    return Price::Gold(Value(3 * multiplier).ToInt());
}

// --- VIP

void Profile::SetIsPlayerVIP(bool isVip) {
    // A repeated status ends here, so it neither sends an event nor touches the tank.
    if (isVip == isPlayerVIP) return;
    isPlayerVIP = isVip;
    Dispatcher::Send(EventId::VipStatusUpdated, SwitchEvent{isVip});
    // Owning the extra fuel vehicle gives the same capacity as VIP, so its owner keeps that
    // capacity when VIP ends.
    const bool hasExtraTank = isVip || vehicleUpgrades.Has(GameData::EXTRA_FUEL_VEHICLE_ID);
    SetMaxFuel(hasExtraTank ? GameData::MAX_GAME_FUEL_AMOUNT : GameData::STANDART_FUEL_CAN_AMOUNT);
}
void Profile::SetVIPExpirationDate(int date) {
    vipExpirationDate = date;
    // The clock is not running yet if the first profile arrives early or the server's date was rejected.
    const double received = GameData::TimeLoaded() ? GameData::ServerTime().ToUnix() : 0;
    // The later of the two clocks decides. If neither is past TIME_BUGFIX_1970_SECONDS the time
    // counts as unknown and the player as not VIP. VIP is already over at the very second of the
    // date.
    const double now = std::max(received, GameData::CorrectedCurrentTimeStamp());
    SetIsPlayerVIP(now > GameData::TIME_BUGFIX_1970_SECONDS && now < date);
}

// --- Level

int Profile::ExperienceForLevel(int level) {
    // Levels 0 and 1 need nothing. Level 2 needs 2^0 * 1000 - 500 = 500 and level 4 needs 2^1 *
    // 1000 - 500 = 1500: the part before the subtraction doubles every two levels.
    if (level < 2) return 0;
    return Value(std::pow(2, level * 0.5 - 1) * 1000).ToInt() - 500;
}
int Profile::LevelForExperience(int experience) {
    return SharedRules::LevelForExperience(experience);
}
void Profile::RecalculateLevel() {
    // The thresholds below are taken from the clamped level, so all three fields agree. At level
    // 50 nextExperience is still the threshold of level 51.
    level = std::clamp(LevelForExperience(experience), 1, 50);
    prevExperience = ExperienceForLevel(level);
    nextExperience = ExperienceForLevel(level + 1);
}
void Profile::SetExperience(int value) {
    // Kept for the comparison, since RecalculateLevel overwrites level.
    const int before = level;
    experience = value;
    RecalculateLevel();
    if (level == before) return;

    if (GameData::isPriceMultiplierEnabled) {
        const auto& groups = GameData::priceMultipliers;
        const auto own = std::find_if(groups.begin(), groups.end(), [value](const PriceMultiplier& group) {
            return group.minExperience <= value && value <= group.maxExperience;
        });
        // Both ends of a group's range belong to it. If no group matches, the search ends one past
        // the last, and the last is used: with three groups, 3 becomes 2. With no groups the
        // result is -1, which CurrentPriceMultiplier treats as a multiplier of 1.
        const auto last = static_cast<int>(groups.size()) - 1;
        currentGroupOfPriceMultiplier = std::min(static_cast<int>(own - groups.begin()), last);
    }
    // The maps are updated before the event is sent, as its listeners may read them.
    GameData::UpdateAvailableMaps();
    Dispatcher::Send(EventId::PlayerLevelChanged, EventInfo_SimpleEvent());
}

// --- Name and clan

void Profile::SetPlayerName(std::string_view name) {
    playerName = ReplaceAll(name, " ", "\u00A0");  // non-breaking spaces
    Dispatcher::Send(EventId::NickNameChanged, EventInfo_SimpleEvent());
}
bool Profile::CanManageAccount() const {
    return level >= GameData::accountManagementMinLevel;
}
bool Profile::CanJoinClan() const {
    // A clan object with an empty name counts as no clan.
    return CanManageAccount() && (!clan || clan->Name.empty());
}
void Profile::SetClan(std::optional<Models::Clan> value) {
    // No event is sent when there was no clan and still is none, nor when the new one equals the
    // old.
    if (!clan && !value) return;
    if (clan && value && *clan == *value) return;
    clan = value ? std::make_unique<Models::Clan>(*value) : nullptr;
    Dispatcher::Send(EventId::ClanChanged);
}

// --- Vehicles

void Profile::SetInstalledVehicle(int vehicle) {
    const bool isAnother = std::exchange(currentVehicle, vehicle) != vehicle;
    // Rebuilt even for the same vehicle, because its upgrades may have been replaced in the
    // meantime. The shop moves only for another vehicle.
    RebuildInstalledUserVehicle();
    if (vehicleShop && isAnother) vehicleShop->ShowVehicle(vehicle);
}
void Profile::RebuildInstalledUserVehicle() {
    // A new object is made each time, so whoever holds the former pointer keeps the former state.
    // An id that the catalogue doesn't have gives null. For a known vehicle without an entry in
    // vehicleUpgrades, the upgrades passed on are null.
    installedUserVehicle = GameData::vehicleInfos.Has(currentVehicle)
                               ? std::make_shared<UserVehicle>(currentVehicle, InstalledVehicleUpgrades())
                               : nullptr;
}

namespace {

template <class T>
std::shared_ptr<T> FindOrNull(const IProfile::ById<T>& records, int id) {
    // Find points into the map. Copying the shared pointer out lets the record outlive its removal
    // from there.
    const auto* found = records.Find(id);
    return found ? *found : nullptr;
}

}  // namespace

std::shared_ptr<VehicleUpgrades> Profile::InstalledVehicleUpgrades() const {
    return FindOrNull(vehicleUpgrades, currentVehicle);
}
std::shared_ptr<VehicleInfo> Profile::InstalledVehicleInfo() const {
    return FindOrNull(GameData::vehicleInfos, currentVehicle);
}
std::string Profile::InstalledVehicleName() const {
    const auto info = InstalledVehicleInfo();
    return info ? ReplaceAll(info->vehicleName, "_", " ") : "";
}
HangarVehicle* Profile::InstalledHangarVehicle() const {
    return vehicleStorage ? vehicleStorage->Find(currentVehicle) : nullptr;
}
bool Profile::IsWaitingForModuleForInstalledVehicle() const {
    const auto upgrades = InstalledVehicleUpgrades();
    // A vehicle without an upgrades record has no module on its way.
    return upgrades && upgrades->IsWaitingForAnyModule();
}
bool Profile::OwnsFreeVehicle() const {
    return vehicleUpgrades.Has(GameData::CurGameFreeVehicleId());
}
bool Profile::CurrentVehicleHasDoubleExp() const {
    return std::find(doubleExpVehicles.begin(), doubleExpVehicles.end(), currentVehicle) !=
           doubleExpVehicles.end();
}

namespace {

template <class Owned>
void RemoveDead(Owned& owned) {
    // Goes backwards, so that a removal shifts only items already checked. If the second of three
    // is dead, the third moves into its place but has had its turn. An empty list ends the loop at
    // once.
    for (std::size_t i = owned.Size(); i-- > 0;) {
        if (owned.Items()[i].second.IsDead()) owned.RemoveAt(i);
    }
}

}  // namespace

void Profile::RemoveExpiredBodykits() {
    // Rentals run out on each vehicle, not just on the installed one.
    for (auto& [vehicle, upgrades] : vehicleUpgrades) {
        RemoveDead(upgrades->ownedCamouflages);
        RemoveDead(upgrades->ownedDecals);
    }
    RebuildInstalledUserVehicle();  // drops the bonuses of expired rentals
}

// --- Consumables

void Profile::SetConsumableInventory(ById<ConsumableProfileData> inventory) {
    consumableInventory = std::move(inventory);
}
void Profile::SetSuperWeaponsInventoryPanelItems(std::vector<int> items) {
    superWeaponsInventoryPanelItems = std::move(items);
}
bool Profile::HaveConsumable(int consumable) const {
    const auto* owned = consumableInventory.Find(consumable);
    // A record may remain with a count of 0, so finding it is not enough.
    return owned && (*owned)->count > 0;
}

// --- Days

void Profile::SetNextDayServerTime(double time) {
    if (std::exchange(nextDayServerTime, time) == time) return;
    // The callback for the former date goes first, or it could still fire beside the new one.
    VequorTimer::Unsubscribe({this, &Profile::OnNewDay});
    if (!GameData::TimeLoaded()) return;
    // The server's day may begin a little later. Then the first response brings nothing new, and the second one does.
    for (const int delay : {0, 3}) {
        const std::int64_t due = Value(time).ToLong() + delay;
        // Moments that have passed or are about to pass get no timer. For a day that begins at
        // 1000 with the clock at 1000, the one due at 1000 is left out and the one due at 1003 is
        // set.
        if (due > GameData::CorrectedCurrentTimeStamp() + 1)
            VequorTimer::Subscribe(due, {this, &Profile::OnNewDay});
    }
}

/// Any response brings what changes with the date: quests, prizes, sales. After a battle the hangar saves anyway.
void Profile::OnNewDay() {
    if (!battle->IsOpen()) SaveToServer();
}

// --- Sales

namespace {

/// The best discount on items not yet owned; 0 for none.
template <class Records, class Owned>
int BestDiscount(const Records& records, const Owned* owned) {
    int best = 0;
    for (const auto& [id, record] : records) {
        // Without an owned list each record counts. With discounts of 30 and 10 where the item at
        // 30 is already owned, the result is 10.
        if (record->HasActiveDiscount() && !(owned && owned->Has(id)))
            best = std::max(best, record->DiscountVal());
    }
    return best;
}
std::string ToPercent(int discount) {
    // 15 gives "15%", and 0 gives an empty text instead of "0%".
    return discount > 0 ? std::to_string(discount) + "%" : "";
}

}  // namespace

int Profile::VehicleDiscount() const {
    return BestDiscount(GameData::vehicleInfos, &vehicleUpgrades);
}
int Profile::PatternDiscount() const {
    const auto installed = InstalledVehicleUpgrades();
    // What is owned belongs to a vehicle, so the answer can change with the installed one. If that
    // has no upgrades record, all patterns count as not owned.
    return BestDiscount(GameData::patternInfos, installed ? &installed->ownedCamouflages : nullptr);
}
int Profile::DecalDiscount() const {
    const auto installed = InstalledVehicleUpgrades();
    return BestDiscount(GameData::decalInfos, installed ? &installed->ownedDecals : nullptr);
}
std::string Profile::MaxVehicleDiscount() const {
    return ToPercent(VehicleDiscount());
}
std::string Profile::MaxPatternDiscount() const {
    return ToPercent(PatternDiscount());
}
std::string Profile::MaxDecalDiscount() const {
    return ToPercent(DecalDiscount());
}
bool Profile::IsVipSaleGoing() const {
    // Any VIP offer at all counts as a sale; its discount isn't looked at.
    return !bankModel->VipOffers().empty();
}
bool Profile::IsConsumableKitsSaleGoing() const {
    const auto& kits = consumableKitsModel->InfoModels();
    return GameData::isConsumableEnabled && std::any_of(kits.begin(), kits.end(), [](const auto& kit) {
               return kit.second->HasActiveDiscount();
           });
}
bool Profile::IsSaleGoing() const {
    return IsVehicleSaleGoing() || IsPatternSaleGoing() || IsDecalSaleGoing() ||
           bankModel->IsCurrencySaleGoing() || IsVipSaleGoing() || IsConsumableKitsSaleGoing();
}

// --- Advertisements and social networks

bool Profile::IsNeededToShowBtnModuleDeliveryForAdsViewing() const {
    // The order matters: the wait for a module proves that the upgrades record exists, and only
    // then is it dereferenced. With a limit of 60 the button appears in the last 60 seconds of the
    // delivery.
    return mustToShowBtnModuleDeliveryForAdsViewing && IsWaitingForModuleForInstalledVehicle() &&
           adsManager->HasRewardedVideos() &&
           InstalledVehicleUpgrades()->ModuleDeliveryRemainingTimeInSecondsFloat() <=
               static_cast<float>(timeToShowBtnModuleDeliveryForAdsViewing);
}
bool Profile::IsNeededToShowBtnGetDoubleRewardForAdsViewing() const {
    return mustToShowBtnGetDoubleRewardOnAfterBattleScreen && !isPlayerVIP && adsManager->HasRewardedVideos();
}
bool Profile::IsNeededToShowRewardForLinkSocial() const {
    // The reward is first tested for being there and only then read.
    return !isSocialActivated && GameData::socialActivationReward && *GameData::socialActivationReward &&
           socialSettings && !socialSettings->AvailableSocialServices().empty();
}

// --- Tutorials

void Profile::SetAccomplishedTutorials(OrderedMap<std::string, bool> tutorials) {
    accomplishedTutorials = std::move(tutorials);
}
int Profile::TutorialIndex() const {
    // The index is that of the first tutorial not yet done, whatever follows it: done, pending,
    // done gives 1. If all are done it equals their number.
    const auto pending = std::find_if(accomplishedTutorials.begin(), accomplishedTutorials.end(),
                                      [](const auto& tutorial) { return !tutorial.second; });
    return static_cast<int>(pending - accomplishedTutorials.begin());
}
bool Profile::IsNewbie() const {
    // No "BattlesCount" entry means no battles, so such a player counts as having fought 0.
    const int* battles = battleStatistics->OverallBattleStats().Find("BattlesCount");
    return (battles ? *battles : 0) < GameData::battleCountWithBuff;
}

// --- Settings that stay on the device

std::string Profile::DeviceGuidKey() const {
    // The region is part of the key, so the device keeps a separate id for each region.
    return Format("GUID_{0}", http->Region());
}
void Profile::SetAppGuid(const std::string& guid) {
    appGUID = guid;
    // Written under the key that Load reads, so the id is found again at the next start in the
    // same region.
    Preferences::Current().SetText(DeviceGuidKey(), guid);
    Preferences::Current().TryFlush();
}

const DeviceSettings& Profile::SettingsOfDevice() const {
    // Read at the first request only. The emplaced object starts with the default of each setting,
    // and the preferences are loaded over it.
    if (!settingsOfDevice) LoadPreferences(settingsOfDevice.emplace());
    return *settingsOfDevice;
}
void Profile::SetSettingsOfDevice(const DeviceSettings& newSettings) {
    // The copy in memory and the stored one change together, so the next SettingsOfDevice needs no
    // reading.
    settingsOfDevice = newSettings;
    StorePreferences(newSettings);
}
bool Profile::MouseControlledCamera() const {
    return !GameData::IsMobilePlatform() && SettingsOfDevice().mouseControlledCamera;
}
int Profile::AutoAimingType() const {
    // Away from mobile platforms aiming help is off whatever is stored; the stored choice itself
    // is left alone.
    return GameData::IsMobilePlatform() ? settings.autoAimingType : 0;
}

}  // namespace VQ
