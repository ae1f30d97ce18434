// Game data and profile among neighbours that do next to nothing, with a clock that the test moves.
#pragma once

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/Dispatcher.h"
#include "game/battle/IBattleStatistics.h"
#include "game/battle/IMatchmakerSettings.h"
#include "game/economy/IBankModel.h"
#include "game/economy/IEntity.h"
#include "game/hangar/IHangarController.h"
#include "game/model/GameData.h"
#include "game/model/Profile.h"
#include "game/model/ServerDataSource.h"
#include "game/model/tests/Catalogue.h"
#include "game/progression/ILeagues.h"
#include "game/server/IManager.h"
#include "game/services/IAppMetricaWrapper.h"
#include "game/services/IThirdPartyAdsManager.h"
#include "game/social/IClansManager.h"
#include "game/social/IPlatoonSettings.h"
#include "game/start/ISceneLauncher.h"
#include "game/ui/ILocalizer.h"
#include "game/ui/IMessageBox.h"
#include "game/ui/ISplashScreen.h"
#include "game/util/JsonPrefs.h"
#include "game/weapons/IConsumableInventoryPanelModel.h"
#include "game/weapons/IConsumableKitsModel.h"
#include "game/weapons/IConsumablesModel.h"

/// A kit with its own name.
struct NamedKit : BankKits::Kit {
    // The member is set from the parameter of the same name and owns its text, as ID hands out a
    // reference to it.
    explicit NamedKit(std::string_view id) : id(id) {}
    const std::string& ID() const override { return id; }
    std::string id;
};

// One object stands in for all these interfaces, so a method that several of them declare alike,
// such as Load, is overridden once for all. Most methods do nothing; the others keep what they
// were given in a public field for the test to read.
struct Neighbours : engine::Object,
                    ISplashScreen,
                    IMessageBox,
                    ISceneLauncher,
                    IBankModel,
                    IConsumablesModel,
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
    // The box never answers by itself. A test calls answered when the player should choose, and
    // the next box replaces that callback while the texts pile up.
    void Show(Type, std::string_view text, std::function<void(Answer)> callback) override {
        messages.emplace_back(text);
        answered = std::move(callback);
    }
    std::vector<std::string> messages;
    std::function<void(Answer)> answered;  // of the last one

    // Scenes aren't loaded, only counted, here in restarts and below in returns.
    void GotoLoadingScene() override { ++restarts; }
    void EnterBattle(MapId, ExtraBindings) override {}
    void ReturnToHangar() override { ++returns; }
    std::string HangarSceneName() const override { return "hangar"; }
    int returns = 0, restarts = 0;

    bool Loaded() const override { return true; }
    // Gives back the key itself, so tests can compare with keys in any language.
    std::string GetText(std::string_view key, const std::vector<std::string>&) const override {
        return std::string(key);
    }
    bool ContainsKey(std::string_view) const override { return true; }
    engine::Task<> LoadServerLocalization() override { co_return; }
    // Differs from the Undefined that language starts with, so a default that was taken can be
    // told from no choice at all.
    LocalizationLanguage GetDefaultLanguage() const override { return LocalizationLanguage::French; }
    LocalizationLanguage Language() const override { return language; }
    void SetLanguage(LocalizationLanguage chosen) override { language = chosen; }
    LocalizationLanguage language = LocalizationLanguage::Undefined;

    // Economy
    const engine::OrderedMap<std::string, std::shared_ptr<VequorProduct>>& ProductCatalog() const override {
        return products;
    }
    const std::vector<std::string>& VipOffers() const override { return vipOffers; }
    bool IsCurrencySaleGoing() const override { return false; }
    engine::OrderedMap<std::string, std::shared_ptr<VequorProduct>> products;
    std::vector<std::string> vipOffers;
    // The description is ignored: each call makes a new plain entity.
    std::shared_ptr<Entities::IEntity> Create(const engine::Value&) override {
        return std::make_shared<Entities::IEntity>();
    }
    // Only the name is kept, which is enough to tell which kit was asked for.
    std::shared_ptr<BankKits::Kit> Get(BankKits::Type, std::string_view id, const engine::Value&) override {
        return std::make_shared<NamedKit>(id);
    }
    const engine::OrderedMap<int, std::shared_ptr<IConsumableKitsInfoModel>>& InfoModels() const override {
        return kits;
    }
    engine::OrderedMap<int, std::shared_ptr<IConsumableKitsInfoModel>> kits;
    const std::vector<int>& ItemsIds() const override { return consumables; }
    std::vector<int> consumables{4, -1};

    // Services
    void ShowInterstitialVideo(AdsShowingMode, std::function<void()> closed) override { closed(); }
    void SetupService(std::string_view, const engine::Value&) override {}
    bool HasRewardedVideos() const override { return true; }
    void ReportUserProfile() override {}
    void ReportEvent(std::string_view, std::initializer_list<std::string_view>) override {}

    // Battles and social play
    void Load(const engine::Value&) override {}
    void SetMatchmakerRules(const engine::Value&) override {}
    // Kept as received, so a test can see what the options passed on.
    void SetSpecialCountries(const engine::Value& codes) override { countries = codes; }
    engine::Value countries;
    std::optional<VQ::Models::Clan> ClanInfoFromDict(const engine::Value& description) const override {
        // An empty description means no clan; any other gives a clan with nothing but its name
        // filled in.
        if (description.Size() == 0) return std::nullopt;
        VQ::Models::Clan clan;
        clan.Name = description["name"].ToText();
        return clan;
    }
    void OpenClansWebPage() override {}
    void ResetBattleStats() override {}
    // Both kinds of statistics are the same counters, so what is added to one shows in the other.
    Counters& BattleStats() override { return overall; }
    Counters& OverallBattleStats() override { return overall; }
    // The text is stored unread and doesn't change the counters.
    void SetOverallBattleStatsDictionary(std::string_view json) override { statistics = json; }
    std::string GetOverallBattleStatStringSafely(std::string_view) const override { return ""; }
    Counters overall;
    std::string statistics;
};

/// A game server that answers when the test says so.
class FakeServer : public Http::IManager {
public:
    struct Request : Http::IRequest {
        const std::string& Url() const override { return url; }
        engine::WebForm& Form() override { return form; }
        // Takes the first field of that name. The answer for a missing one is a text of its own,
        // so it can't be mistaken for a field that was sent empty.
        std::string operator[](std::string_view name) const {
            for (const auto& [key, value] : form.Fields()) {
                if (key == name) return value;
            }
            return "(missing)";
        }
        std::string url;
        engine::WebForm form;
        Callback success, fail;
    };
    struct Response : Http::IResponse {
        // Members are built in the order of their declaration, so prefs has to stay above data,
        // which is read from it.
        explicit Response(std::string_view json) : text(json), prefs(json), data(prefs.Value("/")) {}
        // A response reports success even when Answer passes it to the fail callback; the choice
        // of the callback is the only sign of failure.
        bool HaveErrors() const override { return false; }
        bool IsNetworkError() const override { return false; }
        Http::Error ServerError() const override { return Http::Error::NoError; }
        const std::string& ErrorText() const override { return text; }
        int HttpStatusCode() const override { return 200; }
        // An answer that doesn't mention a status counts as status 1.
        std::int64_t Status() const override { return prefs.ValueLong("status", 1); }
        const std::string& Text() const override { return text; }
        const engine::Value& Data() const override { return data; }
        JsonPrefs& Prefs() override { return prefs; }
        std::string text;
        JsonPrefs prefs;
        engine::Value data;
    };

    WorldRegion Region() const override { return WorldRegion::Europe; }
    // Only makes the request. It joins the list in StartAsyncRequest, so one that was never
    // started can't be answered.
    std::shared_ptr<Http::IRequest> CreateRequest(std::string_view path) override {
        auto request = std::make_shared<Request>();
        request->url = path;
        return request;
    }
    void StartAsyncRequest(std::shared_ptr<Http::IRequest> request, Callback success,
                           Callback fail) override {
        // The cast isn't checked, so the request has to come from CreateRequest above. Nothing is
        // called back here; both callbacks wait for Answer.
        requests.push_back(std::static_pointer_cast<Request>(request));
        requests.back()->success = std::move(success);
        requests.back()->fail = std::move(fail);
    }
    void ReportStats(std::string_view, std::string_view action,
                     const engine::OrderedMap<std::string, std::string>&) override {
        reports.emplace_back(action);
    }
    std::string LocalizeServerErrCode(int) const override { return ""; }
    void OpenURL(std::string_view) override {}

    /// Answers the oldest request.
    void Answer(std::string_view json = "{}", bool isSuccess = true) {
        // At least one request has to be waiting, as front of an empty vector is undefined.
        const auto request = requests.front();
        // Taken off the list before its callback runs, because the callback may start another
        // request. The pointer above keeps this one alive until the end.
        requests.erase(requests.begin());
        Response response(json);
        (isSuccess ? request->success : request->fail)(response);
    }

    std::vector<std::shared_ptr<Request>> requests;
    std::vector<std::string> reports;
};

/// All of it put together, with the fake server or with what else is bound as one.
class ModelWorld {
public:
    // Binds the neighbours, then the server, then the real source, profile and game data, and
    // starts the container last. A caller that passes bindServer has to bind Http::IManager in it,
    // as the fake server is left out then.
    explicit ModelWorld(const engine::ExtraBindings& bindServer = {}) {
        // Code that reaches the localizer through this static pointer needs it before the
        // container starts to build objects.
        ILocalizer::Instance = &neighbours;
        container.Bind<ISplashScreen>().Instance(neighbours);
        container.Bind<IMessageBox>().Instance(neighbours);
        container.Bind<ISceneLauncher>().Instance(neighbours);
        container.Bind<IBankModel>().Instance(neighbours);
        container.Bind<IConsumablesModel>().Instance(neighbours);
        container.Bind<Entities::IEntityFactory>().Instance(neighbours);
        container.Bind<IThirdPartyAdsManager>().Instance(neighbours);
        container.Bind<ILeagues>().Instance(neighbours);
        container.Bind<IPlatoonSettings>().Instance(neighbours);
        container.Bind<IMatchmakerSettings>().Instance(neighbours);
        container.Bind<BankKits::IFactory>().Instance(neighbours);
        container.Bind<IClansManager>().Instance(neighbours);
        container.Bind<IConsumableKitsModel>().Instance(neighbours);
        container.Bind<IConsumableInventoryPanelModel>().Instance(neighbours);
        container.Bind<IBattleStatistics>().Instance(neighbours);
        container.Bind<IAppMetricaWrapper>().Instance(neighbours);
        container.Bind<ILocalizer>().Instance(neighbours);
        if (bindServer)
            bindServer(container);
        else
            container.Bind<Http::IManager>().Instance(server);
        container.Bind<IServerDataSource>().To<ServerDataSource>();
        container.Bind<VQ::Profile>().WithInterfaces<IProfile>().AtStart();
        container.Bind<GameData>().AtStart();
        // Builds what was bound with AtStart, so all bindings have to stand above this line.
        container.Start();
        gameData = &container.Get<GameData>();
        profile = &container.Get<VQ::Profile>();
        // Added after the start, so log and errors hold nothing that was logged while the objects
        // were built.
        engine::AddLogListener({this, &ModelWorld::Hear});
        engine::SetLogToConsole(false);
    }
    // The log and the dispatcher are reached without an object and outlast this world, so they
    // must not keep callbacks into it.
    ~ModelWorld() {
        engine::RemoveLogListener({this, &ModelWorld::Hear});
        for (const EventId id : listened)
            Dispatcher::Unsubscribe(id, {this, &ModelWorld::OnEvent});
    }

    // The default is parsed anew on each call, so changes made by one test to its tree don't reach
    // another load.
    bool LoadOptions(const engine::Value& options = engine::ParseJson(OPTIONS)) {
        // The options are wrapped in a table and the reader is moved into that group, so game data
        // finds its sections from the top, as in "GameData".
        JsonPrefs reader(engine::Value::Table({{"options", options}}));
        reader.BeginGroup("options");
        return gameData->LoadServerOptions(reader);
    }
    /// The options with another value at "GameData/maxPing".
    static engine::Value With(engine::Value tree, std::string_view path, engine::Value value) {
        // A copy of a Value refers to the same tree. Changes made through at therefore show in
        // tree, and in the caller's own value too.
        engine::Value at = tree;
        // Goes down one name at a time and cuts it off the path. For "TanksData/modules" at ends
        // up as the "TanksData" table and path as "modules".
        for (std::size_t slash; (slash = path.find('/')) != path.npos; path.remove_prefix(slash + 1))
            at = engine::Value(at[path.substr(0, slash)]);
        // An empty value removes the entry, which is how tests take away a whole section.
        if (value.IsNone())
            at.Remove(path);
        else
            at.Set(path, std::move(value));
        return tree;
    }
    void LoadAll() {
        // The options are loaded first, and the profile isn't tried when they are refused. The
        // error ends the test there, before it checks a model that is half loaded.
        if (!LoadOptions() || !profile->LoadProfile(engine::ParseJson(PROFILE)))
            throw engine::Error("the tests' answers are refused");
    }
    /// Starts the server's clock now; time stamps then begin at this number.
    double StartClock() {
        // The next whole second, so 100.3 gives 101. Whole numbers of this size are exact in a
        // double, and a test may compare the stamps with EXPECT_EQ.
        const double now = std::floor(engine::DateTime::UtcNow().ToUnix()) + 1;
        gameData->SetServerTime(now);
        gameData->InitTime();
        // Game data counts its stamps from a later point than Unix time, so the result is shifted
        // to match CurrentTimeStamp.
        return now - GameData::TIME_BUGFIX_1970_SECONDS;
    }
    void Pass(double seconds) {
        // Steps of a quarter of a second have no rounding error: 10.5 seconds are exactly 42
        // steps. Other lengths are rounded up, 0.3 to two steps, and zero or less makes none.
        for (; seconds > 0; seconds -= 0.25)
            world.Step(0.25);
    }

    /// What was sent on the bus since the last call, "FuelUpdated 7".
    void Listen(std::initializer_list<EventId> ids) {
        for (const EventId id : ids) {
            Dispatcher::Subscribe(id, {this, &ModelWorld::OnEvent});
            // Remembered for the destructor, which has to unsubscribe each of them.
            listened.push_back(id);
        }
    }
    // Hands over the events and leaves the list empty, so the next call returns only what came
    // later.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    // Finds the text anywhere in the log, even inside a longer word. The log grows until a test
    // clears it.
    bool WasLogged(std::string_view text) const { return log.find(text) != log.npos; }

    engine::Container container;
    engine::World world;
    Neighbours neighbours;
    FakeServer server;
    // Both objects belong to the container; these are only shortcuts to them.
    GameData* gameData = nullptr;
    VQ::Profile* profile = nullptr;
    std::string log, errors;  // errors stand in both

private:
    void Hear(engine::LogLevel level, std::string_view line) {
        // Each line ends with a line break, so a search can't match across two lines by accident.
        log.append(line).append("\n");
        if (level == engine::LogLevel::Error) errors.append(line).append("\n");
    }
    void OnEvent(EventId id, EventInfo* info) {
        std::string line(engine::NameOf(id));
        // An event without info passes a null pointer, on which dynamic_cast gives null again, so
        // only its name is noted. With one number the line reads "FuelUpdated 7".
        if (auto* one = dynamic_cast<EventInfo_I*>(info)) line += " " + std::to_string(one->int1);
        if (auto* two = dynamic_cast<EventInfo_II*>(info))
            line += " " + std::to_string(two->int1) + " " + std::to_string(two->int2);
        heard.push_back(line);
    }
    std::vector<std::string> heard;
    std::vector<EventId> listened;
};
