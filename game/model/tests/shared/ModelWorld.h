// Game data and profile among neighbours that do next to nothing, with a clock that the test moves.
#pragma once

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/Dispatcher.h"
#include "game/consumables/ConsumablesModel.h"
#include "game/economy/bank/BankModel.h"
#include "game/model/GameData.h"
#include "game/model/ServerDataSource.h"
#include "game/model/profile/Profile.h"
#include "game/model/tests/shared/Catalogue.h"
#include "game/ports/IAppMetricaWrapper.h"
#include "game/ports/IBattleController.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IClansManager.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/ports/IConsumableKitsModel.h"
#include "game/ports/IEntity.h"
#include "game/ports/IHangarController.h"
#include "game/ports/ILeagues.h"
#include "game/ports/IMatchmakerSettings.h"
#include "game/ports/IPlatoonSettings.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ports/IStatTable.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/server/IManager.h"
#include "game/ui/localization/ILocalizer.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/util/JsonPrefs.h"

// One object implements all these interfaces, so calls made through different ones meet in the
// same public fields, which a test reads or sets directly. Overrides with an empty body drop the
// call; others record the argument, count the call or give a fixed answer.
struct Neighbours : engine::Object,
                    ISplashScreen,
                    IMessageBox,
                    ISceneLauncher,

                    Entities::IEntityFactory,
                    IThirdPartyAdsManager,
                    ILeagues,
                    IPlatoonSettings,
                    IMatchmakerSettings,
                    BankKits::IFactory,
                    IClansManager,
                    IConsumableKitsModel,
                    IConsumableInventoryPanelModel,
                    IBattleStatistics,
                    IAppMetricaWrapper,
                    ILocalizer {
    // What the player sees
    void SetActive(bool, std::string_view) override {}
    void ShowWaitingIndicator(bool) override {}
    void ShowAssetBundlesDownloadBar(bool) override {}
    void SetDownloadInfo(float, std::string_view) override {}
    // Keeps the text and the callback instead of showing a box, and answers nothing by itself:
    // code that waits for a choice goes on only when the test calls `answered`. The type of the
    // box is dropped. With two boxes in a row both texts stay in `messages`, but the second
    // callback replaces the first.
    void Show(Type, std::string_view text, std::function<void(Answer)> callback) override {
        messages.emplace_back(text);
        answered = std::move(callback);
    }
    std::vector<std::string> messages;
    std::function<void(Answer)> answered;  // of the last one

    // No scene changes here. A jump to the loading scene and a return to the hangar are counted
    // apart, so a test can tell which of the two ways was taken.
    void GotoLoadingScene() override { ++restarts; }
    void EnterBattle(MapId, ExtraBindings) override {}
    void ReturnToHangar() override { ++returns; }
    std::string HangarSceneName() const override { return "hangar"; }
    int returns = 0, restarts = 0;

    bool Loaded() const override { return true; }
    // Gives back the key itself and drops the parameters, so tests compare keys rather than
    // translated text: a key "Fuel" with the parameter "3" still reads "Fuel".
    std::string GetText(std::string_view key, const std::vector<std::string>&) const override {
        return std::string(key);
    }
    // Has to agree with GetText, which has an answer for each key. Code that asks here first
    // therefore never takes its branch for a missing text.
    bool ContainsKey(std::string_view) const override { return true; }
    engine::Task<> LoadServerLocalization() override;
    // Differs from the Undefined that `language` starts with, so a test can see whether the
    // default was really passed to SetLanguage.
    LocalizationLanguage GetDefaultLanguage() const override { return LocalizationLanguage::French; }
    LocalizationLanguage Language() const override { return language; }
    void SetLanguage(LocalizationLanguage chosen) override { language = chosen; }
    LocalizationLanguage language = LocalizationLanguage::Undefined;

    // Economy
    Bank::BankModel bank;
    ::ConsumablesModel catalogue;
    std::shared_ptr<Entities::IEntity> Create(const engine::Value&) override;
    /// One that knows its name.
    std::shared_ptr<BankKits::Kit> Get(BankKits::Type, std::string_view id, const engine::Value&) override;
    // Hands out the field by reference, so kits that a test adds later also show through a
    // reference that was taken before.
    const engine::OrderedMap<int, std::shared_ptr<ConsumableKitsInfoModel>>& InfoModels() const override {
        return kits;
    }
    engine::OrderedMap<int, std::shared_ptr<ConsumableKitsInfoModel>> kits;
    const std::vector<int>& ItemsIds() const override { return consumables; }
    std::vector<int> consumables{4, -1};

    // Services
    void ShowInterstitialVideo(AdsShowingMode, std::function<void()> closed) override { closed(); }
    void SetupService(std::string_view, const engine::Value&) override {}
    bool HasRewardedVideos() const override { return true; }
    void ReportUserProfile() override {}

    // Battles and social play
    void Load(const engine::Value&) override {}
    void SetMatchmakerRules(const engine::Value&) override {}
    // Stores the codes as they came, without reading them; a further call replaces them.
    void SetSpecialCountries(const engine::Value& codes) override { countries = codes; }
    engine::Value countries;
    /// Reads the name alone.
    std::optional<VQ::Models::Clan> ClanInfoFromDict(const engine::Value& description) const override;
    void OpenClansWebPage() override {}
    void ResetBattleStats() override {}
    // The same counters serve as those of the current battle and as the overall ones, so a change
    // made through one shows in the other. ResetBattleStats does not clear them; a test that needs
    // zeros sets `overall` itself.
    Counters& BattleStats() override { return overall; }
    void UpdateBattleStats() override {}
    Counters& OverallBattleStats() override { return overall; }
    void CalcOverallBattleStatistics() override {}
    // Lists each battle separately and leaves `overall` alone: after two calls `added` has two
    // entries, and OverallBattleStats still returns what was there before.
    void AddToOverallBattleStats(const Counters& battle) override { added.push_back(battle); }
    // Keeps the raw text of the last call. It is not parsed, so neither `overall` nor the
    // statistics by name follow from it.
    void SetOverallBattleStatsDictionary(std::string_view json) override { statistics = json; }
    std::string GetOverallBattleStatStringSafely(std::string_view) const override { return ""; }
    Counters overall;
    std::vector<Counters> added;
    std::string statistics;
};

/// No battle, as between two of them.
struct FakeBattle : IBattleController, IStatTable {
    // A test opens the battle through this flag alone. The other answers do not depend on it, so
    // an open battle here still has no vehicle, no time left and the player id -1.
    bool IsOpen() const override { return isOpen; }
    bool isOpen = false;
    double TimeRemaining() const override { return 0; }
    // Null even while `isOpen` is true, so code under test has to check the vehicle before it uses
    // it.
    IVehicleController* MyVehicle() const override { return nullptr; }
    int MyPlayerId() const override { return -1; }
    float TimeInBattleStage() const override { return 0; }
    float TimeInBattleRealtime() const override { return 0; }
    bool IsTeamMode() const override { return false; }
    int MyVehicleRank() const override { return 100; }
    bool IsEnoughPlayers() const override { return false; }
};

// One flag answers both IsOpen and IsInitialized, so a hangar that is open but not ready yet can't
// be set up with it. `refuelled` holds the seconds of the last call, not a sum: 5 and then 3 leave
// 3.
struct FakeHangar : IHangarController {
    bool IsOpen() const override { return isOpen; }
    bool IsInitialized() const override { return isOpen; }
    void RefuelByTime(double seconds) override { refuelled = seconds; }
    void OnBackButtonClick() override {}
    void QuitGame(IMessageBox::Answer) override {}
    void ShowAdsAndQuitGame() override {}
    bool isOpen = false;
    double refuelled = 0;
};

/// A game server that answers when the test says so.
class FakeServer : public Http::IManager {
public:
    // Keeps the address, the form and both callbacks in public fields, so a test can look at them
    // while the request is still open. Form() returns a reference, so what a sender adds lands in
    // this very object.
    struct Request : Http::IRequest {
        const std::string& Url() const override { return url; }
        engine::WebForm& Form() override { return form; }
        /// What the form says under that name, or "(missing)".
        std::string operator[](std::string_view name) const;
        std::string url;
        engine::WebForm form;
        Callback success, fail;
    };
    // Reports a healthy connection whatever the JSON says: no errors and the HTTP code 200. What a
    // test can vary is the content, such as the status.
    struct Response : Http::IResponse {
        explicit Response(std::string_view json);
        bool HaveErrors() const override { return false; }
        bool IsNetworkError() const override { return false; }
        Http::Error ServerError() const override { return Http::Error::NoError; }
        const std::string& ErrorText() const override { return text; }
        int HttpStatusCode() const override { return 200; }
        // Falls back to 1 when the answer names no status, so the default answer "{}" has the
        // status 1.
        std::int64_t Status() const override { return prefs.ValueLong("status", 1); }
        const std::string& Text() const override { return text; }
        const engine::Value& Data() const override { return data; }
        // Handed out for changes too. Status reads the same object and follows them, while Text is
        // a string of its own and does not.
        JsonPrefs& Prefs() override { return prefs; }
        std::string text;
        JsonPrefs prefs;
        engine::Value data;
    };

    WorldRegion Region() const override { return WorldRegion::Europe; }
    std::shared_ptr<Http::IRequest> CreateRequest(std::string_view path) override;
    void StartAsyncRequest(std::shared_ptr<Http::IRequest> request, Callback success, Callback fail) override;
    void ReportStats(std::string_view category, std::string_view action,
                     const engine::OrderedMap<std::string, std::string>&) override;
    std::string LocalizeServerErrCode(Http::Error) const override { return ""; }
    void OpenURL(std::string_view) override {}

    /// Answers the oldest request.
    void Answer(std::string_view json = "{}", bool isSuccess = true);

    // Shared with whoever made the request, so an entry stays valid here after the sender has let
    // go of it.
    std::vector<std::shared_ptr<Request>> requests;
    std::vector<std::string> reports;
    // Not owned, and null until it is set.
    VQ::Profile* profile = nullptr;  // takes over what the answers bring
};

/// All of it put together, with the fake server or with what else is bound as one.
class ModelWorld {
public:
    explicit ModelWorld(const engine::ExtraBindings& bindServer = {});
    ~ModelWorld();

    // The default is parsed anew at each call that leaves it out, so such a call starts from a
    // fresh tree and not from one that an earlier call has used.
    bool LoadOptions(const engine::Value& options = engine::ParseJson(kOptions));
    /// The options with another value at "GameData/maxPing".
    static engine::Value With(engine::Value tree, std::string_view path, engine::Value value);
    void LoadAll();
    /// Starts the server's clock now; time stamps then begin at this number.
    double StartClock();
    void Pass(double seconds);

    /// What was sent on the bus since the last call, "FuelUpdated 7".
    void Listen(std::initializer_list<EventId> ids);
    // Moves the list out and leaves an empty one, so an event is reported once. Calling it and
    // dropping the result forgets what came before the step under test.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    // Searches all that `log` holds, not just what was added since the last check as Heard does,
    // so an earlier line with this text counts as well. Errors are found here too, since they
    // stand in both strings.
    bool WasLogged(std::string_view text) const { return log.find(text) != log.npos; }

    // Declared first and therefore destroyed last: the world, the neighbours and the fakes below
    // are gone when its own destructor runs. Whatever it holds that still needs them at its end
    // has to be released before that.
    engine::Container container;
    engine::World world;
    Neighbours neighbours;
    FakeBattle noBattle;
    FakeHangar hangar;
    FakeServer server;
    // Neither this pointer nor `profile` owns its object, and both are null until they are set.
    GameData* gameData = nullptr;
    VQ::Profile* profile = nullptr;
    std::string log, errors;  // errors stand in both

private:
    void Hear(engine::LogLevel level, std::string_view line);
    void OnEvent(EventId id, EventInfo* info);

    std::vector<std::string> heard;
    std::vector<EventId> listened;
};
