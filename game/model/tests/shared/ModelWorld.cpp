#include "game/model/tests/shared/ModelWorld.h"

#include <cmath>

#include "game/ports/VipState.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;

Task<> Neighbours::LoadServerLocalization() {
    co_return;
}

std::shared_ptr<Entities::IEntity> Neighbours::Create(const Value&) {
    return std::make_shared<Entities::IEntity>();
}
std::shared_ptr<BankKits::Kit> Neighbours::Get(BankKits::Type, std::string_view id, const Value&) {
    struct NamedKit : BankKits::Kit {
        // The id is copied into a string, because the view may end before the kit does.
        explicit NamedKit(std::string_view id) : id(id) {}
        const std::string& ID() const override { return id; }
        std::string id;
    };
    return std::make_shared<NamedKit>(id);
}

std::optional<VQ::Models::Clan> Neighbours::ClanInfoFromDict(const Value& description) const {
    // Covers an empty description as well as null, which is how a profile says that the player has
    // no clan.
    if (description.Size() == 0) return std::nullopt;
    VQ::Models::Clan clan;
    clan.Name = description["name"].ToText();
    return clan;
}

// --- FakeServer

FakeServer::Response::Response(std::string_view json) : text(json), prefs(json), data(prefs.Value("/")) {}
std::string FakeServer::Request::operator[](std::string_view name) const {
    for (const auto& [key, value] : form.Fields()) {
        if (key == name) return value;
    }
    // A text instead of an exception, so a failed comparison shows that the field wasn't sent.
    return "(missing)";
}
std::shared_ptr<Http::IRequest> FakeServer::CreateRequest(std::string_view path) {
    auto request = std::make_shared<Request>();
    request->url = path;
    return request;
}
void FakeServer::StartAsyncRequest(std::shared_ptr<Http::IRequest> request, Callback success, Callback fail) {
    // Only stores the request and its callbacks. Nothing is called before Answer, so a test can
    // act while the request is under way. The cast holds because CreateRequest makes nothing but
    // this type.
    requests.push_back(std::static_pointer_cast<Request>(request));
    requests.back()->success = std::move(success);
    requests.back()->fail = std::move(fail);
}
void FakeServer::ReportStats(std::string_view, std::string_view action,
                             const OrderedMap<std::string, std::string>&) {
    reports.emplace_back(action);
}
void FakeServer::Answer(std::string_view json, bool isSuccess) {
    const auto request = requests.front();
    // Taken off the list before a callback runs, since callbacks may start the next request, which
    // then stands first. The local pointer keeps this one alive until the end.
    requests.erase(requests.begin());
    Response response(json);
    // The profile reads the answer before the caller is told, also when the request is to fail. An
    // answer that the profile refuses turns a success into a failure.
    const bool isLoaded = profile->Update(response.Data());
    (isSuccess && isLoaded ? request->success : request->fail)(response);
}

// --- ModelWorld

ModelWorld::ModelWorld(const ExtraBindings& bindServer) {
    Localizer::TakeTextsFrom(&neighbours);
    container.Bind<ISplashScreen>().Instance(neighbours);
    container.Bind<IMessageBox>().Instance(neighbours);
    container.Bind<ISceneLauncher>().Instance(neighbours);
    container.Bind<IBankModel>().Instance(neighbours.bank);
    container.Bind<IConsumablesModel>().Instance(neighbours.catalogue);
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
    container.Bind<IBattleController>().Instance(noBattle);
    container.Bind<IStatTable>().Instance(noBattle);
    container.Bind<IHangarController>().Instance(hangar);
    container.Bind<VipState>().Instance(VipState());
    // A test can bind a server of its own. Otherwise the fake one is used, and only that one works
    // with Answer.
    if (bindServer)
        bindServer(container);
    else
        container.Bind<Http::IManager>().Instance(server);
    container.Bind<IServerDataSource>().To<ServerDataSource>();
    container.Bind<VQ::Profile>().WithInterfaces<IProfile>().AtStart();
    container.Bind<GameData>().AtStart();
    // Creates the objects bound with AtStart, so the bindings they need have to stand above this
    // line and the calls of Get below it.
    container.Start();
    gameData = &container.Get<GameData>();
    server.profile = profile = &container.Get<VQ::Profile>();
    // Added after the start, so log lines from the start aren't collected.
    AddLogListener({this, &ModelWorld::Hear});
    SetLogToConsole(false);
}
ModelWorld::~ModelWorld() {
    // The log and the dispatcher outlive this world and hold a pointer to it, so both have to let
    // go of it here.
    RemoveLogListener({this, &ModelWorld::Hear});
    for (const EventId id : listened)
        Dispatcher::Unsubscribe(id, {this, &ModelWorld::OnEvent});
}

bool ModelWorld::LoadOptions(const Value& options) {
    // The reader works on named groups, so the options are wrapped in a table and that group is
    // entered first.
    JsonPrefs reader(Value::Table({{"options", options}}));
    reader.BeginGroup("options");
    return gameData->LoadServerOptions(reader);
}
// Sets the value at a path such as \"data/Gold\", or removes it if the value is none. The loop
// goes down one table per slash, here into \"data\", and leaves \"Gold\" as the last key. A copied
// Value refers to the same table, so the caller's tree is changed too, not only the returned one.
Value ModelWorld::With(Value tree, std::string_view path, Value value) {
    Value at = tree;
    for (std::size_t slash; (slash = path.find('/')) != path.npos; path.remove_prefix(slash + 1))
        at = Value(at[path.substr(0, slash)]);
    if (value.IsNone())
        at.Remove(path);
    else
        at.Set(path, std::move(value));
    return tree;
}
void ModelWorld::LoadAll() {
    // The options go first because the profile refers to the catalogue in them. A refusal throws,
    // so that no test goes on with a half-loaded player.
    if (!LoadOptions() || !profile->LoadProfile(ParseJson(kProfile)))
        throw Error("the tests' answers are refused");
}
double ModelWorld::StartClock() {
    // A whole number, so that ends computed from it can be compared exactly. The result is shifted
    // by the constant to the scale on which modules and bodykits keep their ends.
    const double now = std::floor(DateTime::UtcNow().ToUnix()) + 1;
    gameData->SetServerTime(now);
    gameData->InitTime();
    return now - GameData::TIME_BUGFIX_1970_SECONDS;
}
void ModelWorld::Pass(double seconds) {
    // Steps of a quarter second add up without rounding errors: Pass(10) makes exactly 40. A time
    // in between is rounded up to the next step.
    for (; seconds > 0; seconds -= 0.25)
        world.Step(0.25);
}

void ModelWorld::Listen(std::initializer_list<EventId> ids) {
    for (const EventId id : ids) {
        Dispatcher::Subscribe(id, {this, &ModelWorld::OnEvent});
        // Remembered for the destructor, which unsubscribes by this list.
        listened.push_back(id);
    }
}
void ModelWorld::Hear(LogLevel level, std::string_view line) {
    log.append(line).append("\n");
    // Errors are kept a second time on their own, and the full log has them too.
    if (level == LogLevel::Error) errors.append(line).append("\n");
}
void ModelWorld::OnEvent(EventId id, EventInfo* info) {
    std::string line(NameOf(id));
    // The numbers follow the name, as in \"ProfileMoneyChange 50 700\". An event without numbers
    // fits neither cast and leaves just its name.
    if (auto* one = dynamic_cast<EventInfo_I*>(info)) line += " " + std::to_string(one->IntAt(0));
    if (auto* two = dynamic_cast<EventInfo_II*>(info))
        line += " " + std::to_string(two->IntAt(0)) + " " + std::to_string(two->IntAt(1));
    heard.push_back(line);
}
