/*
 * Collects the features that register during static initialization, finds the request that serves
 * a path, and gives handlers what they need while one call runs. A call borrows the server state
 * by reference, so page tokens, request times and counted attempts outlive it, while the players
 * it loads belong to it alone. Session and page tokens are looked up by their hash, and an unknown
 * one refuses the request.
 */
#include "servers/game/Requests.h"

#include <algorithm>

#include "engine/base/Object.h"
#include "servers/game/Secret.h"

namespace {

// Requests are copied into the map, whose nodes never move, so a pointer from FindRequest stays
// valid while later features shift the vector. The keys are views: the text of a path must live as
// long as the registry.
struct Registry {
    std::vector<Feature> features;
    std::map<std::string_view, Request> requests;
};

/// Constructed on first use, since features register during static initialization.
Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

// A call keeps references to its request and form, so those of a job need objects that outlive it.
const HttpRequest noRequest{};
const Form noForm("");

}  // namespace

RegisterFeature::RegisterFeature(Feature feature) {
    auto& [features, requests] = TheRegistry();
    for (const Request& request : feature.requests) {
        if (!requests.emplace(request.path, request).second)
            throw engine::Error("two features serve " + std::string(request.path));
    }
    // The first name that isn't smaller is either the duplicate or the place that keeps the order:
    // "chat" goes between "battle" and "shop".
    const auto place = std::ranges::lower_bound(features, feature.name, {}, &Feature::name);
    if (place != features.end() && place->name == feature.name)
        throw engine::Error("two features are named " + std::string(feature.name));
    features.insert(place, std::move(feature));
}

const std::vector<Feature>& Features() {
    return TheRegistry().features;
}

const Request* FindRequest(std::string_view path) {
    const auto& requests = TheRegistry().requests;
    if (const auto exact = requests.find(path); exact != requests.end()) return &exact->second;
    for (const auto& [pattern, request] : requests) {
        if (pattern.ends_with('*') && path.starts_with(pattern.substr(0, pattern.size() - 1)))
            return &request;
    }
    return nullptr;
}

// Takes the number after the latest revision, 42 after 41, without advancing the server's own.
Call::Call(ServerState& server, double now, const HttpRequest& http, const Form& form)
    : database(server.database),
      catalogue(server.catalogue),
      now(now),
      revision(server.revision + 1),
      http(http),
      form(form),
      server(server),
      writesBefore(database.WriteCount()) {}

Call::Call(ServerState& server, double now) : Call(server, now, noRequest, noForm) {}

// A client that knows some revision must have its player loaded by now; with 0 the pointer isn't
// touched.
bool Call::SendsProfile() const {
    return knownRevision == 0 || player->HasOtherSaveSince(knownRevision, session);
}

Player& Call::PlayerById(std::int64_t id) {
    return LoadPlayer(id, false);
}

Player& Call::LoadPlayer(std::int64_t id, bool isCaller) {
    // The hooks run only at the first load. The entry is in the map before them, so a hook that
    // asks for the same player gets this one, and references stay valid when others are loaded.
    const auto [entry, isNew] = players.try_emplace(id, *this, id);
    if (isCaller) player = &entry->second;  // before the hooks, which may ask
    if (isNew) {
        for (const Feature& feature : Features()) {
            if (feature.onPlayerLoaded) feature.onPlayerLoaded(*this, entry->second);
        }
    }
    return entry->second;
}

std::int64_t Call::PlayerIdOfToken(std::string_view token) {
    const engine::Value row =
        database.First("SELECT player FROM sessions WHERE name = ?", {HashSecret(token)});
    Require(!row.IsNone(), Http::Error::PlayerUnknownToken);
    return row["player"].ToLong();
}

std::string Call::NewPageToken() {
    constexpr double kSeconds = 60;
    // Old tokens are cleared only here, so TakePageToken must check the time itself.
    std::erase_if(server.pageTokens,
                  [this](const auto& entry) { return IsOver(entry.second.expires, now, kSeconds); });
    const std::string token = NewSecret();
    server.pageTokens[HashSecret(token)] = {std::string(form["token"]), now + kSeconds};
    return token;
}

std::string Call::TakePageToken(std::string_view token) {
    // Taking the entry out before the check spends the token even if it is refused. One made at
    // 1000 still works at 1059, but not at 1060.
    const auto taken = server.pageTokens.extract(HashSecret(token));
    Require(taken && now < taken.mapped().expires, Http::Error::PlayerUnknownToken);
    return taken.mapped().session;
}

double Call::LastRequestTime(std::int64_t playerId) const {
    const auto found = server.lastRequestTimes.find(playerId);
    return found == server.lastRequestTimes.end() ? 0 : found->second;
}

bool Call::CountAttempt(const std::string& key, RateLimit limit) {
    // The count is kept in memory, outside the database, so rolling back the request doesn't undo
    // it.
    return server.attempts.Take(key, limit, now);
}

void Call::Defer(std::function<engine::Value()> work, std::function<void(Call&, const engine::Value&)> finish,
                 WorkKind kind) {
    // Nothing runs yet. A second Defer in the same call replaces the first.
    deferredKind = kind;
    deferredWork = std::move(work);
    deferredFinish = std::move(finish);
}
