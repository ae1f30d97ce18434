/*
 * Holds the catalogue, the rules, the server's clock and the game mode for the whole program,
 * mostly in static members that are reached without an instance. The component fills them while it
 * lives: it is given its services, resets the clock on creation, passes the server's options to a
 * loader, and clears the records on destruction. The clock keeps the server's time together with
 * the local running time at which it came, and a timer derives the current time from both. The
 * rest answers questions about the title, shops, maps and device from these data.
 */
#include "game/model/GameData.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/system/Device.h"
#include "engine/system/Preferences.h"
#include "game/app/Dispatcher.h"
#include "game/app/EditorOverridenSettings.h"
#include "game/model/IProfile.h"
#include "game/model/IServerDataSource.h"
#include "game/model/OptionsLoader.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ports/IBankModel.h"
#include "game/ports/IConsumablesModel.h"
#include "game/ports/IEntity.h"
#include "game/ports/IHangarController.h"
#include "game/ports/ILeagues.h"
#include "game/ports/IMatchmakerSettings.h"
#include "game/ports/IPlatoonSettings.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/ui/windows/ISplashScreen.h"

using namespace engine;

ENGINE_MEMBERS(GameData, engine::Component) {
    members.Field("playerBundleVersion", &GameData::playerBundleVersion);
    members.Field("forcedGUID", &GameData::forcedGUID);
    members.Service(&GameData::sceneLauncher);
    members.Service(&GameData::profile);
    members.Service(&GameData::serverDataSource);
    members.Service(&GameData::bankModel);
    members.Service(&GameData::consumablesModel);
    members.Service(&GameData::entityFactory);
    members.Service(&GameData::adsManager);
    members.Service(&GameData::leagues);
    members.Service(&GameData::platoonSettings);
    members.Service(&GameData::matchmakerSettings);
    // The one optional service here, hence the null check when the component is created.
    members.OptionalService(&GameData::overridenSettings);
    members.Service(&GameData::hangar);
    members.Construct(&GameData::Construct);
}

// Empty means that the device itself decides. It is set only while the component lives, and is
// reset with it.
static std::optional<bool> mobilePlatformOverride;

std::vector<GameData::GameMode> GameData::gameModes;

GameData::Records<VehicleInfo> GameData::vehicleInfos;
GameData::Sorted<VehicleInfo> GameData::vehiclesSortedByPosition;
OrderedMap<ModuleType, std::shared_ptr<ModuleData>> GameData::moduleInfos;
std::vector<float> GameData::moduleInventionTimes, GameData::moduleSpeedupPrices;
GameData::Records<PatternData> GameData::patternInfos;
GameData::Sorted<PatternData> GameData::patternsSortedByPosition;
GameData::Records<DecalData> GameData::decalInfos;
GameData::Sorted<DecalData> GameData::decalsSortedByPosition;
OrderedMap<int, NonConsumableInfo> GameData::nonConsumableInfos;
NonConsumableInfo GameData::nonConsumableInfo;
OrderedMap<MapId, std::shared_ptr<MapInfo>> GameData::allMapsDic, GameData::availableMapsDic;
Value GameData::mapsList;

// From here on static functions can reach the component through Instance. CriticalError needs the
// splash screen and the message box, so it can't be called earlier.
void GameData::Construct(ISplashScreen& splash, IMessageBox& box) {
    Instance = this;
    splashScreen = &splash;
    messageBox = &box;
}

void GameData::OnCreate() {
    serverTime = {};
    timeLoaded = false;
    // A zero timeStamp means that the clock hasn't been started; FollowServerTime relies on it.
    timeStamp = currentTimeStamp = 0;
    cultureInfo = &Culture::Device();
    LogInfo("Loaded locale {0}", cultureInfo->Name());
    LogInfo("<color=yellow>Game = {0}</color>", CurrentGame);
    // A touch device ignores the override.
    if (overridenSettings && overridenSettings->OverridePlatform() && !IsTouchDevice())
        mobilePlatformOverride = overridenSettings->IsMobilePlatform();
}
void GameData::OnDestroy() {
    mobilePlatformOverride.reset();
    // Lets CurrentTimeStamp run on without the component. With a stamp of 1000 at a running time
    // of 40 the difference is 960, so at 45 it gives 1005.
    deltaToRealTimeSinceStartup = currentTimeStamp - World::Current().RealTime();
    gameMode = DefaultGameMode;
    // The records point to the profile, which is destroyed too.
    vehicleInfos.Clear();
    vehiclesSortedByPosition.clear();
    moduleInfos.Clear();
    patternInfos.Clear();
    patternsSortedByPosition.clear();
    decalInfos.Clear();
    decalsSortedByPosition.clear();
    allMapsDic.Clear();
    availableMapsDic.Clear();
    rouletteItems.clear();
}

bool GameData::LoadServerOptions(const JsonPrefs& options) {
    return OptionsLoader{*profile, *serverDataSource, *entityFactory,     *adsManager,
                         *leagues, *platoonSettings,  *matchmakerSettings}
        .Load(options);
}

// --- The title

namespace {

struct TitleFacts {
    const char* initials;
    const char* assetsProjectFolder;
    const char* vehicleType;
    int tutorialVehicle;
    int tutorialCamouflage;
};

// The table is made on first use, because freeVehicleIds and freeVehicleCamos are already built
// from it while the program's static objects are initialised. A new title needs a row here, or
// ThisTitle and those two maps won't know it.
const OrderedMap<Interface, TitleFacts>& Titles() {
    static const OrderedMap<Interface, TitleFacts> titles{
        {Interface::Pelmora, {"PL", "01_PELMORA", "tank", 15, 0}},
        {Interface::Quastel, {"QS", "02_QUASTEL", "QSTank", 15, 0}},
        {Interface::Pomble, {"PM", "03_POMBLE", "tank", 15, 0}},
        {Interface::Lorvex, {"LX", "04_LORVEX", "ship", 15, 0}},
        {Interface::Trandel, {"TN", "10_TRANDEL", "TN_car", 15, 0}},
        {Interface::Skellan, {"SK", "05_AIRCRAFTS", "aircraft", 15, 0}},
        {Interface::Rotmire, {"RT", "06_HELICOPTERS", "Helicopter", 15, 0}},
        {Interface::Velloa, {"VL", "07_VELLOA", "Tank", 9, 0}},
        {Interface::Durnik, {"DR", "08_DURNIK", "Tank", 8, 14}},
        {Interface::Fenlow, {"FN", "09_FENLOW", "aircraft", 15, 0}},
        {Interface::Merrowin, {"MW", "11_MERROWIN", "Ship", 17, 0}},
        {Interface::Velloa2, {"VL2", "07_VELLOA", "Tank", 15, 0}}};
    return titles;
}
const TitleFacts& ThisTitle() {
    return Titles().At(GameData::CurInterface());
}

OrderedMap<Game, int> InEachTitle(int number) {
    OrderedMap<Game, int> numbers;
    for (const auto& [title, facts] : Titles())
        numbers.Set(GameData::InterfaceToGame(title), number);
    return numbers;
}

}  // namespace

// One common bit is enough, so a title, an edition or a group can be asked for. VelloaAmazon is
// 131074, which shares bit 2 with Velloa; Fenlow, 8, shares none with Tanks, 403.
bool GameData::IsGame(Game sourceGame, Game requiredPlatform) {
    return (sourceGame & requiredPlatform) != Game::Undefined;
}
Game GameData::ClearGameFlags(Game game) {
    return game & ~(Game::AmazonBuild | Game::XiaomiBuild);
}
// Replaces the store instead of adding one: VelloaXiaomi with AmazonBuild becomes 2, then 131074.
// Undefined gives the plain title. Anything else is logged and ignored, as a second title would
// make a set of two.
Game GameData::GetGameForPlatform(Game sourceGame, Game platform) {
    const Game title = ClearGameFlags(sourceGame);
    if (platform == Game::Undefined || platform == Game::AmazonBuild || platform == Game::XiaomiBuild)
        return title | platform;
    LogError("CANT ADD {0} to {1}. RESULT WILL BE MEANINGLESS!", platform, title);
    return title;
}
// The two enums have different numbers and are matched by name, so a title must be spelled alike
// in both. InEachTitle calls this for the whole table during static initialisation, where an
// exception would end the program.
Game GameData::InterfaceToGame(Interface title) {
    const auto game = ParseEnum<Game>(NameOf(title), false);
    if (!game) throw Error("there is no game of this title");
    return *game;
}
// The store is taken off first, so VelloaAmazon gives Velloa. Undefined and groups such as Tanks
// have no counterpart and throw.
Interface GameData::GameToInterface(Game game) {
    const auto title = ParseEnum<Interface>(NameOf(ClearGameFlags(game)), false);
    if (!title) throw Error("there is no title of this game");
    return *title;
}

std::string GameData::GetInterfaceShortName(Interface title) {
    const auto* known = Titles().Find(title);
    return known ? known->initials : "";
}
std::string GameData::CurrentResourcesFolder() {
    return std::string(NameOf(CurInterface()));
}
std::string GameData::AssetBundleName() {
    return "caddow";
}
std::string GameData::AssetsProjectFolder() {
    return ThisTitle().assetsProjectFolder;
}
std::string GameData::CurrentVehicleTypeString() {
    return ThisTitle().vehicleType;
}

const OrderedMap<Game, int> GameData::freeVehicleIds = InEachTitle(6);
const OrderedMap<Game, int> GameData::freeVehicleCamos = InEachTitle(11);

int GameData::CurrentTutorialVehicleId() {
    return ThisTitle().tutorialVehicle;
}
int GameData::CurrentTutorialCamoId() {
    return ThisTitle().tutorialCamouflage;
}
// Engine and tracks are set one level below their maximum, but not below zero: a maximum of 5
// gives 4, and 0 stays 0. The catalogue must be loaded and contain the tutorial vehicle.
VehicleUpgrades GameData::CurrentTutorialVehicleUpgrades() {
    VehicleUpgrades upgrades(CurrentTutorialVehicleId());
    const auto& info = vehicleInfos.At(CurrentTutorialVehicleId());
    for (const ModuleType type : {ModuleType::Engine, ModuleType::Tracks})
        upgrades.SetModuleLevel(type, std::max(info->ModuleUpgradesMaxLevel(type) - 1, 0));
    return upgrades;
}

// --- The server's clock

void GameData::SetServerTime(double unixSeconds) {
    serverTime = DateTime::FromUnix(unixSeconds);
    serverTimeReceiveSinceStart = World::Current().RealTime();
    timeLoaded = true;
}

// Corrects a running clock when the server's has jumped. The time told may be as old as age, so
// being ahead by that much is normal. With an age of 5, the clock may be from 2 s behind to 7 s
// ahead; at 10 s ahead it is set anew. Nothing happens before InitTime has started the clock.
void GameData::FollowServerTime(double unixSeconds, double age) {
    constexpr double kTolerance = 2;  // the server tells whole seconds
    const double now = serverTime.ToUnix() + World::Current().RealTime() - serverTimeReceiveSinceStart;
    const double ahead = now - unixSeconds;
    if (timeStamp == 0 || (ahead >= -kTolerance && ahead <= age + kTolerance)) return;
    LogInfo("The server's clock has changed by {0:0} s", -ahead);
    SetServerTime(unixSeconds);
    // Must change together with the receive time that SetServerTime has just stored, or the next
    // tick would add the time passed to an outdated base. The tick follows at once, so that nobody
    // reads the old time until the timer's next turn.
    timeStamp = unixSeconds - TIME_BUGFIX_1970_SECONDS;
    GameTimerTick();
    hangar->RefuelByTime(-ahead);  // as the server has
}

void GameData::InitTime() {
    // A server year behind that of the device is taken as having no usable time. The start then
    // ends with a message, and timeStamp isn't set.
    if (serverTime.Year() < DateTime::UtcNow().Year()) {
        CriticalError(Localizer::GetText("NTPConnectionError"));
    } else {
        timeStamp = serverTime.ToUnix() - TIME_BUGFIX_1970_SECONDS;
        profile->SetLastVisit(0);
        profile->SetLastProfileSaveTimestamp(0);
    }
    GameTimerTick();
    CallEvery({this, &GameData::GameTimerTick}, 1, 1);
}
void GameData::GameTimerTick() {
    // Worked out from the base each time instead of adding a second, so late or missed ticks don't
    // add up to an error.
    currentTimeStamp = timeStamp + (World::Current().RealTime() - serverTimeReceiveSinceStart);
}

// With the component, this is the value of its last tick. Without it, the difference left by
// OnDestroy is used, and without a world the running time counts as zero.
double GameData::CurrentTimeStamp() {
    if (Instance) return currentTimeStamp;
    return deltaToRealTimeSinceStartup + (World::Exists() ? World::Current().RealTime() : 0);
}
double GameData::CorrectedCurrentTimeStamp() {
    // Adds back what was taken off when timeStamp was set, which gives the server's own Unix time
    // in whole seconds.
    return std::floor(CurrentTimeStamp() + TIME_BUGFIX_1970_SECONDS);
}
DateTime GameData::CurrentDateTime() {
    return DateTime::FromUnix(CurrentTimeStamp());
}
DateTime GameData::CorrectedDateTime() {
    return DateTime::FromUnix(CorrectedCurrentTimeStamp());
}

float GameData::GetCorrectedTime() {
    return static_cast<float>(World::Current().RealTime());
}

// --- The mode

void GameData::SetMode(GameMode mode) {
    // Before the tutorial is completed there is only Deathmatch, whatever is asked for. Later a
    // mode that the server doesn't offer becomes the first one offered, or Deathmatch when the
    // list is empty.
    if (!profile->IsBattleTutorialCompleted())
        mode = GameMode::Deathmatch;
    else if (std::find(gameModes.begin(), gameModes.end(), mode) == gameModes.end())
        mode = gameModes.empty() ? GameMode::Deathmatch : gameModes.front();
    if (mode == gameMode) return;
    // Set before the event is sent, so that listeners already read the new mode; an unchanged mode
    // sends nothing.
    gameMode = mode;
    Dispatcher::Send(EventId::GameModeChanged, EventInfo_SimpleEvent());
}
std::string GameData::GameModeLocalizationKey() {
    return Format("lbl{0}Mode", gameMode);
}

std::string GameData::FlagSprite() const {
    const std::string code = Culture::Invariant().Lower(countryCode);
    return code.empty() ? std::string(UNKNOWN_FLAG_NAME) : code;
}

void GameData::CriticalError(std::string_view text) {
    Instance->splashScreen->ShowWaitingIndicator(false);
    Instance->splashScreen->ShowAssetBundlesDownloadBar(false);  // nothing goes on behind the message
    // The start goes no further, so nothing is left to wait for.
    Instance->messageBox->Show(IMessageBox::Type::Critical, text, [](IMessageBox::Answer) { QuitGame(); });
    // Written at once, as the program is about to quit, so that the next start doesn't find this
    // entry again.
    Preferences::Current().Delete("CurrentServer");
    Preferences::Current().TryFlush();
}

// --- Derived from rules and catalogue

GameData::Sorted<EntityData> GameData::GetShopItems(ShopItemType type) {
    // A list of a derived record doesn't convert to a list of its base, so the elements are copied
    // into a new one. Their order by position is kept, and changing the result leaves the
    // catalogue's list as it is.
    const auto all = [](const auto& sorted) { return Sorted<EntityData>(sorted.begin(), sorted.end()); };
    switch (type) {
        case ShopItemType::Vehicle:
            return all(vehiclesSortedByPosition);
        case ShopItemType::Pattern:
            return all(patternsSortedByPosition);
        case ShopItemType::Decal:
            return all(decalsSortedByPosition);
        default:
            return {};
    }
}

void GameData::UpdateAvailableMaps() {
    // Built anew each time, so maps that were switched off disappear. The level is checked only
    // here; after it changes, this must be called again.
    availableMapsDic.Clear();
    for (const auto& [id, map] : allMapsDic) {
        if (id != MapId::random_map && map->isEnabled && map->IsAvailableByLevel())
            availableMapsDic.Set(id, map);
    }
}

std::optional<MapId> GameData::GetTutorialMapId() {
    for (const auto& [id, map] : allMapsDic) {
        if (map->isTutorialMap) return id;
    }
    LogError("Tutorial map not found!!!");
    // Falls back on the first map the player may use. There is no result only if that list is
    // empty too, so callers must expect none.
    if (availableMapsDic.IsEmpty()) return std::nullopt;
    return availableMapsDic.begin()->first;
}

int GameData::GetQuickDeliveryPrice(float minutes) {
    return QuickDeliveryPrice(minutes, moduleInventionTimes, moduleSpeedupPrices);
}

int GameData::RefillSecondsRemainingFull() {
    const IProfile& player = *Instance->profile;
    // The missing fuel times the time for one unit: with 5 at most, 3 left and 300 s each, 600 s
    // remain. A full tank gives 0.
    return Value(Round((player.MaxFuel() - player.Fuel()) * refuellingTime)).ToInt();
}

int GameData::MaxPing() {
    // The client's existence is checked first, because Current may only be asked for when there is
    // one. Outside a room the ordinary limit holds.
    return RoomClient::Exists() && RoomClient::Current().IsMaster() ? maxMasterPing : maxPing;
}

// --- The device and the program

bool GameData::IsMobilePlatform() {
    return mobilePlatformOverride.value_or(IsPhone());
}
bool GameData::IsAndroidGingerBread() {
    const std::string& system = Device().operatingSystem;
    // Looks for the version only behind the word Android; without that word the search starts past
    // the end and finds nothing. In "Android OS 2.3.6" the character after "2.3." is the digit 6,
    // which confirms it. If the text ends there, the part is empty and the answer is no.
    const std::size_t version = system.find("2.3.", system.find("Android"));
    return version != system.npos && ParseInteger(system.substr(version + 4, 1));
}
bool GameData::DeviceHasHyroscope() {
    return Device().kind == DeviceKind::Handheld;
}
std::string GameData::AndroidBundleId(Game edition) {
    const Game title = ClearGameFlags(edition);
    // Only these three titles have an Amazon id of their own. PombleAmazon thus ends in
    // "pombleam", while VelloaAmazon keeps the plain id ending in "velloa". The Xiaomi suffix
    // applies to any title, as in "velloa2.mi".
    const bool hasOwnAmazonId = IsGame(title, Game::Pelmora | Game::Quastel | Game::Pomble);
    const char* suffix = IsGame(edition, Game::XiaomiBuild)                     ? ".mi"
                         : IsGame(edition, Game::AmazonBuild) && hasOwnAmazonId ? "am"
                                                                                : "";
    return "com.vequor." + Culture::Invariant().Lower(NameOf(title)) + suffix;
}
std::string GameData::GetBundleId() {
    // What the installed package says of itself comes first; the derived id serves only where the
    // package names none.
    return OwnPackage().id.empty() ? AndroidBundleId(CurrentGame) : OwnPackage().id;
}
std::string GameData::GetBundleVersion() const {
    return OwnPackage().version.empty() ? playerBundleVersion : OwnPackage().version;
}
bool GameData::IsPackageIntalled(std::string_view packageId) {
    return IsInstalled(packageId);
}
void GameData::QuitGame() {
    World::Current().Quit();
}
std::string GameData::GetCultureSpecificFormatOfNumber(int number) {
    // Before OnCreate has chosen a culture, the number comes without separators between its groups
    // of digits.
    return cultureInfo ? Format(*cultureInfo, "{0:N0}", {number}) : std::to_string(number);
}
bool GameData::IsHangarScene() const {
    // Either sign is enough: the controller reports the hangar as open, or the active scene bears
    // its name.
    return hangar->IsOpen() || World::Current().ActiveScene().Name() == sceneLauncher->HangarSceneName();
}
