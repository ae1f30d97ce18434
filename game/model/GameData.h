// The game's global configuration: its title, rules, catalogue and clock.
//
//     GameData::vehicleInfos.Find(id)      GameData::IsGame(Game::Tanks)      GameData::CurrentTimeStamp()
//
// Rules and catalogue start with defaults, are loaded from the server's options once at startup, and are read-only
// after that.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Value.h"
#include "engine/scene/Component.h"
#include "game/model/Game.h"
#include "game/model/GameRules.h"
#include "game/model/IServerClock.h"
#include "game/model/catalogue/ModuleType.h"
#include "game/model/catalogue/NonConsumableInfo.h"
#include "game/model/catalogue/ShopItemType.h"
#include "game/ports/ISceneLauncher.h"

class DecalData;
class EntityData;
class EditorOverridenSettings;
class IBankModel;
class IConsumablesModel;
class IHangarController;
class ILeagues;
class IMatchmakerSettings;
class IMessageBox;
class IPlatoonSettings;
class IProfile;
class IServerDataSource;
class ISplashScreen;
class IThirdPartyAdsManager;
class JsonPrefs;
class MapInfo;
class ModuleData;
class PatternData;
class VehicleInfo;
class VehicleUpgrades;
namespace Entities {
class IEntityFactory;
}
namespace engine {
class Culture;
}

class GameData : public engine::Component, public IServerClock, public GameRules {
    ENGINE_CLASS(GameData)
public:
    template <class T>
    using Records = engine::OrderedMap<int, std::shared_ptr<T>>;  // by their ids, in the server's order
    template <class T>
    using Sorted = std::vector<std::shared_ptr<T>>;  // by their position in the shop

    inline static engine::Handle<GameData> Instance;

    // --- The title
    static constexpr Game CurrentGame = Game::Velloa2;
    /// Whether this build is one of these titles.
    static constexpr bool IsGame(Game flags) { return engine::Has(flags, CurrentGame); }
    /// Whether the two sets share a title.
    static bool IsGame(Game sourceGame, Game requiredPlatform);
    /// Whether the value is a title without store flags; the next one strips the flags.
    static bool IsGameWithoutFlags(Game game) { return ClearGameFlags(game) == game; }
    static Game ClearGameFlags(Game game);
    /// The title's edition for a store.
    static Game GetGameForPlatform(Game sourceGame, Game platform);
    /// Maps by name; throws when there is no match.
    static Game InterfaceToGame(Interface title);
    static Interface GameToInterface(Game game);
    static Interface CurInterface() { return kThisInterface; }
    /// "VL2": scenes and vehicle templates are named by it.
    static std::string GetInterfaceShortName(Interface title);
    static std::string InterfaceShortName() { return GetInterfaceShortName(CurInterface()); }
    static std::string CurrentResourcesFolder();  // "Velloa2"
    static std::string AssetBundleName();
    static std::string AssetsProjectFolder();  // the folder of its sound settings
    static std::string CurrentVehicleTypeString();

    // --- Vehicles with a part in the rules
    static constexpr int TUTORIAL_BOT_VEHICLE_ID = 1;
    static const engine::OrderedMap<Game, int> freeVehicleIds, freeVehicleCamos;  // by title
    static int CurGameFreeVehicleId() { return freeVehicleIds.At(CurrentGame); }
    static int CurGameFreeVehicleCamoId() { return freeVehicleCamos.At(CurrentGame); }
    inline static float FreeVehicleCamoGain = 0;  // in percent
    static int CurrentTutorialVehicleId();
    static int CurrentTutorialCamoId();  // 0 for none
    /// Nearly full mobility upgrades, and no combat upgrades.
    static VehicleUpgrades CurrentTutorialVehicleUpgrades();

    // --- The mode of the next battle
    ENGINE_NESTED_ENUM(GameMode, Unknown = 0, Deathmatch = 1, Team = 2)
    static constexpr GameMode DefaultGameMode = GameMode::Deathmatch;
    static GameMode Mode() { return gameMode; }
    /// Falls back to an allowed mode when this one is not available to the player.
    void SetMode(GameMode mode);
    static bool IsMode(GameMode mode) { return gameMode == mode; }
    static bool IsTeamMode() { return IsMode(GameMode::Team); }
    static std::string GameModeLocalizationKey();
    static std::vector<GameMode> gameModes;  // those the server allows

    // --- What the server told at the start
    /// Also true when the response only demands an update.
    static bool ServerDataReceived() { return serverDataReceived; }
    static void SetServerDataReceived(bool isReceived) { serverDataReceived = isReceived; }
    const std::string& Version() const { return version; }  // empty for none
    void SetVersion(std::string_view text) { version = text; }
    bool ImportantUpdate() const { return importantUpdate; }
    void SetImportantUpdate(bool isImportant) { importantUpdate = isImportant; }
    const std::string& MarketURL() const { return marketURL; }
    void SetMarketURL(std::string_view url) { marketURL = url; }
    const std::string& CountryCode() const { return countryCode; }
    void SetCountryCode(std::string_view code) { countryCode = code; }
    std::string FlagSprite() const;

    /// Applies the options, for which the reader's group is open. Logs the reason and returns false when an
    /// essential section is missing. Errors inside a section are reported and skipped; when a whole section
    /// throws, all others are read before that is rethrown.
    bool LoadServerOptions(const JsonPrefs& options);
    /// Shows a fatal startup error and resets the server choice for the next start.
    static void CriticalError(std::string_view text);

    // --- The server's clock. Its time stamps count seconds since 1971-01-01 UTC.
    static constexpr double TIME_BUGFIX_1970_SECONDS = 31536000;  // from 1970 to 1971
    /// The server's time at this moment, in seconds since 1970.
    void SetServerTime(double unixSeconds);
    /// Puts the running clock right when the server's computer has another time now. The server said so at most `age` seconds ago.
    void FollowServerTime(double unixSeconds, double age);
    /// Starts the clock. Shows an error when the server's year is earlier than the device's.
    void InitTime();
    static double CurrentTimeStamp();             // advances once a second
    static double CorrectedCurrentTimeStamp();    // in whole seconds since 1970
    static engine::DateTime CurrentDateTime();    // one year behind the calendar, like the time stamps
    static engine::DateTime CorrectedDateTime();  // the true calendar date
    static engine::DateTime ServerTime() { return serverTime; }  // as it was received
    static bool TimeLoaded() { return timeLoaded; }
    /// Seconds since startup, including pauses.
    static float GetCorrectedTime();
    double Now() const override { return CorrectedCurrentTimeStamp(); }

    // --- The catalogue
    static Records<VehicleInfo> vehicleInfos;
    static Sorted<VehicleInfo> vehiclesSortedByPosition;
    static engine::OrderedMap<ModuleType, std::shared_ptr<ModuleData>> moduleInfos;
    static std::vector<float> moduleInventionTimes;  // in minutes, by the level being upgraded from
    static std::vector<float> moduleSpeedupPrices;   // gold for instant delivery
    static Records<PatternData> patternInfos;
    static Sorted<PatternData> patternsSortedByPosition;  // those that have textures
    static Records<DecalData> decalInfos;
    static Sorted<DecalData> decalsSortedByPosition;
    static engine::OrderedMap<int, NonConsumableInfo> nonConsumableInfos;
    static NonConsumableInfo nonConsumableInfo;  // parameters common to all of them
    static engine::OrderedMap<MapId, std::shared_ptr<MapInfo>> allMapsDic;
    static engine::OrderedMap<MapId, std::shared_ptr<MapInfo>> availableMapsDic;  // available to this player
    static engine::Value mapsList;                                                // as it was received
    /// Empty for types that are not sold individually.
    static Sorted<EntityData> GetShopItems(ShopItemType type);
    /// Call it whenever the player's level changes.
    static void UpdateAvailableMaps();
    /// None when there is no map at all.
    static std::optional<MapId> GetTutorialMapId();

    // --- What follows from rules and catalogue
    /// In gold, for a delivery with that many minutes left.
    static int GetQuickDeliveryPrice(float minutes);
    /// Seconds until the fuel tank is full.
    static int RefillSecondsRemainingFull();
    /// In milliseconds; the room's master has a limit of its own.
    static int MaxPing();

    // --- The device and the program
    static constexpr std::string_view UNKNOWN_FLAG_NAME = "unknown";
    static bool IsMobilePlatform();
    static bool IsAndroidGingerBread();  // version 2.3
    static bool DeviceHasHyroscope();
    static std::string GetBundleId();
    /// The package identifier of a title's edition for a store.
    static std::string AndroidBundleId(Game edition);
    std::string GetBundleVersion() const;
    /// Overrides the device id sent to the game server; empty for none.
    static std::string GetForcedGUID() { return Instance ? Instance->forcedGUID : ""; }
    static bool IsPackageIntalled(std::string_view packageId);
    static void QuitGame();
    /// Formats the number in the player's culture.
    static std::string GetCultureSpecificFormatOfNumber(int number);
    bool IsHangarScene() const;

    IBankModel& BankModel() const { return *bankModel; }
    IConsumablesModel& ConsumablesModel() const { return *consumablesModel; }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void Construct(ISplashScreen& splashScreen, IMessageBox& messageBox);
    void GameTimerTick();

    inline static GameMode gameMode = DefaultGameMode;
    inline static bool serverDataReceived = false;
    bool importantUpdate = false;
    std::string version, marketURL, countryCode;
    std::string playerBundleVersion;  // fallback when the system reports no version
    std::string forcedGUID;

    // The clock. Real time keeps running during pauses, independently of this object.
    inline static engine::DateTime serverTime;
    inline static bool timeLoaded = false;
    inline static double serverTimeReceiveSinceStart = 0;
    inline static double timeStamp = 0;  // of serverTime
    inline static double currentTimeStamp = 0, deltaToRealTimeSinceStartup = 0;
    inline static const engine::Culture* cultureInfo = nullptr;

    ISplashScreen* splashScreen = nullptr;
    IMessageBox* messageBox = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    IHangarController* hangar = nullptr;
    IProfile* profile = nullptr;
    IServerDataSource* serverDataSource = nullptr;
    IBankModel* bankModel = nullptr;
    IConsumablesModel* consumablesModel = nullptr;
    Entities::IEntityFactory* entityFactory = nullptr;
    IThirdPartyAdsManager* adsManager = nullptr;
    ILeagues* leagues = nullptr;
    IPlatoonSettings* platoonSettings = nullptr;
    IMatchmakerSettings* matchmakerSettings = nullptr;
    EditorOverridenSettings* overridenSettings = nullptr;
};
