// What a feature of the game server is made of. A feature is one file in features/, which no other file has to name:
//
//     /// {tankId}
//     void BuyTank(Call& call) {
//         const Value& tank = call.catalogue.Tank(call.form.Number("tankId"));
//         Require(!tank.IsNone() && call.player->Level() >= tank["availabilityLevel"].ToInt());
//         call.player->Pay(tank["price"]);
//         ...
//     }
//     const RegisterFeature shop({.name = "shop", .requests = {{"/shop/buyTank", Access::Player, BuyTank}}});
//
// - A request is atomic: its changes are stored together with its response, or not at all. Repeated, it gets the stored
//   response and does not run again.
// - A request that changes nothing writes nothing, so clients may poll.
// - What a request changes in any player reaches his clients with their next response, without further code
//   (RequestProcessor.h says how).
// - Handlers and hooks run one at a time, on one thread.
//
// A feature's options, new-player values and other data are files of its own in content/server (see the README there).
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "servers/game/Catalogue.h"
#include "servers/game/Database.h"
#include "servers/game/Form.h"
#include "servers/game/Http.h"
#include "servers/game/Period.h"
#include "servers/game/Player.h"
#include "servers/game/RateLimiter.h"
#include "servers/game/Records.h"
#include "servers/game/Refusal.h"

/// What outlives a request.
struct ServerState {
    Database& database;
    const Catalogue& catalogue;
    std::int64_t revision = 0;  // of the latest change
    RateLimiter attempts = {};
    std::map<std::int64_t, double> lastRequestTimes = {};  // by player, since the server started
    struct PageToken {
        std::string session;  // its token
        double expires;
    };
    std::map<std::string, PageToken> pageTokens = {};  // by hash
};

/// Each kind of deferred work has its own thread, so that a slow remote host delays no log-in.
enum class WorkKind { Cpu, Network };

/// One request, or one run of a job.
class Call {
public:
    Call(ServerState& server, double now, const HttpRequest& http, const Form& form);
    /// Without a request.
    Call(ServerState& server, double now);

    Database& database;
    const Catalogue& catalogue;
    const double now;             // in seconds since 1970
    const std::int64_t revision;  // of what this call changes; see RequestProcessor.h
    const HttpRequest& http;
    const Form& form;
    std::string_view pathTail;  // what the "*" of the request's path stands for, decoded
    Player* player = nullptr;   // whose session it is; null when nobody is logged in
    std::string session;        // its key in the table of sessions
    /// Up to which revision this client knows its player; 0 when it hasn't got him yet.
    std::int64_t knownRevision = 0;
    /// Whether the response brings the whole player, because the client lacks him or another device's settings.
    bool SendsProfile() const;

    engine::Value response = engine::Value::Table();  // "status" and "profileChanges" are added to it

    // Only for Access::Browser and Access::Anybody:
    int httpStatus = 200;
    std::string page;  // sent in place of the response
    std::string pageType = "text/html; charset=utf-8";
    std::string redirect;  // the address at which the browser goes on (303)
    std::string cookie;    // for the browser to keep, with its attributes

    /// Any player, loaded once per call. His changes are stored with the call and delivered with the response to his next
    /// request. Refuses the request when there is no such player.
    Player& PlayerById(std::int64_t id);
    /// The id of the player whose session token this is. Refuses the request when the token is unknown.
    std::int64_t PlayerIdOfToken(std::string_view token);
    /// A token with which a browser enters this session: it works once, and for a minute.
    std::string NewPageToken();
    /// The token of the session that it opens. Refuses the request when it is unknown, used or old.
    std::string TakePageToken(std::string_view token);
    /// When his last request came, in seconds since 1970; 0 when none has since the server started.
    double LastRequestTime(std::int64_t playerId) const;

    /// Counts an attempt, also when the request is refused afterwards. False when the key has used up its limit.
    bool CountAttempt(const std::string& key, RateLimit limit);
    /// For slow work such as password hashing, which must not hold up other players: `work` runs on another thread, then
    /// `finish` completes the request as a new call. Capture by value, and change nothing before deferring.
    void Defer(std::function<engine::Value()> work,
               std::function<void(Call&, const engine::Value& result)> finish, WorkKind kind = WorkKind::Cpu);

private:
    friend class RequestProcessor;
    Player& LoadPlayer(std::int64_t id, bool isCaller);

    ServerState& server;
    const std::int64_t writesBefore;  // in the database, before this call
    std::map<std::int64_t, Player> players;
    WorkKind deferredKind = WorkKind::Cpu;
    std::function<engine::Value()> deferredWork;
    std::function<void(Call&, const engine::Value&)> deferredFinish;
};

enum class Access {
    Player,   // signed by a client, in a session
    Client,   // signed by a client, whoever plays
    Browser,  // a web page; see WebPage.h
    Anybody,  // other servers and programs, by GET or POST
};

struct Request {
    std::string_view path;  // a final "*" matches any rest
    Access access;
    void (*run)(Call& call);
};

/// Work that is due at the end of every period. It runs before any later request, with `call.now` at the period's end; after
/// the server was off, once for every period that has ended meanwhile.
struct Job {
    std::string_view name;  // stored: keep it
    Period period;
    void (*run)(Call& call);
};

/// A battle whose end the client has reported, after it was paid.
struct BattleOutcome {
    std::int64_t tankId = 0;
    int place = 0;             // from 1
    bool isProperEnd = false;  // the player stayed to the end
    bool isTraining = false;   // the battle tutorial
    double minutes = 0;
    // Limited to what is plausible in that time:
    std::int64_t kills = 0, damage = 0, experience = 0, silver = 0, gold = 0, revenges = 0;
    // What he has paid for, or had in stock:
    std::int64_t prolongations = 0, consumablesUsed = 0;
    // The client's own word:
    engine::Value start;     // the "json" of "/battle/start"
    engine::Value end;       // the event "/battle/end"
    engine::Value stats;     // "stats" of the response: "shoots", "hits", "deaths", "mileage", "heals", ...
    engine::Value byWeapon;  // "shoots" and "hits" of the gun alone, "shootsMachinegun", ...
};

struct Feature {
    std::string_view name;  // stored with the version of its tables: keep it
    std::vector<Request> requests = {};
    /// SQL that creates and later alters its tables. Each runs once, in order: append, never edit a released one.
    std::vector<const char*> migrations = {};
    std::vector<Job> jobs = {};
    /// Keys of the profile that the client decides and "/player/save" stores. Never anything of value.
    std::vector<std::string_view> savedByClient = {};
    /// Keys of the profile that are part of every "profileChanges".
    std::vector<std::string_view> alwaysSent = {};
    /// Adds what else `call.player` has not heard since `call.knownRevision`, for messages that are stored once for many.
    void (*onChangesSent)(Call& call, engine::Value& changes) = nullptr;

    /// Fills in options that depend on the time or the player, for "/options/load". `options` is a copy.
    void (*onOptions)(Call& call, Player& player, engine::Value& options) = nullptr;
    /// Applies what time alone changes, whenever a player is loaded. Keep it cheap, and Set only what has changed.
    void (*onPlayerLoaded)(Call& call, Player& player) = nullptr;
    /// The database was damaged, and has gone back to its latest copy.
    void (*onRestored)(Call& call) = nullptr;
    /// Once for each battle of `call.player`.
    void (*onBattleEnd)(Call& call, const BattleOutcome& battle) = nullptr;
};

/// Adds a feature when the program starts.
struct RegisterFeature {
    explicit RegisterFeature(Feature feature);
};

/// Sorted by name, so hooks run in the same order in every build.
const std::vector<Feature>& Features();
/// Null when no feature serves that path.
const Request* FindRequest(std::string_view path);
