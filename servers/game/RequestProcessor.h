// Runs requests and jobs against the database, and keeps clients in step with it.
//
// Every request or job that changes something makes a new revision of the database: one growing number for all players.
// Each key of a player remembers the revision that changed it last.
//
// - A response carries the latest revision, and a request names the one that its client has ("revision").
// - So every response, also to a refused request, brings exactly what its client lacks: as "profileChanges", or as the whole
//   "profile" when it has none of this player yet. A lost response needs no recovery: the next one of any kind is enough.
// - A client ignores changes older than what it has. Responses may overtake each other.
// - A request runs once. When it comes again from a client that hasn't seen its effect, because the network repeated it or
//   the player pressed the button again, it gets the stored response.
// - What a client asks for before it knows that its player has changed is refused: it was meant for the former one.
// - "/player/save" stores settings, unless another device has saved some that this client hasn't seen: then it gets those,
//   and saves them again with its player's changes.
#pragma once

#include <atomic>
#include <functional>
#include <optional>

#include "servers/game/Backups.h"
#include "servers/game/Fault.h"
#include "servers/game/Requests.h"

/// A request on its way through the server.
struct PendingRequest {
    const Request* request;
    HttpRequest http;
    std::function<void(HttpResponse)> respond;

    /// Set by RequestProcessor::Process, unless the handler has deferred work.
    std::optional<HttpResponse> response = {};
    // See Call::Defer.
    WorkKind workKind = WorkKind::Cpu;
    std::function<engine::Value()> work = {};
    std::function<void(Call&, const engine::Value&)> finish = {};
    engine::Value workResult = {};
};

/// The response to a refused request.
HttpResponse RefusalResponse(Access access, Refusal refusal);

/// For one thread at a time. Each `clock` is the computer's, in seconds since 1970.
class RequestProcessor {
public:
    /// Opens the database, or what is left of a damaged one, and brings the tables of all features up to date.
    RequestProcessor(const std::string& databaseFile, const Catalogue& catalogue, double clock);

    /// Copies the database once a day. That may find damage.
    void BackUp(double clock);
    /// Runs the jobs that are due, then each request in a savepoint of its own, and commits once (group commit). Failures
    /// become responses.
    void Process(std::vector<PendingRequest>& batch, double clock);
    /// Runs the jobs that are due, then this like a job. Exceptions reach the caller.
    void Run(const std::function<void(Call&)>& work, double clock);

    /// Whether a request or the copy has met damage. It is best to open the database again then.
    bool HasDamagedDatabase() const { return database.IsDamaged(); }

    std::atomic<Fault> fault = Fault::None;  // any thread may set and read it

private:
    using Handler = std::function<void(Call&)>;
    void NoteRestoration(double now);
    double TimeAt(double clock);
    /// At the beginning of each transaction, since another process may have written to the file.
    void ReadRevision();
    void Process(PendingRequest& pending, double now);
    void Refuse(PendingRequest& pending, double now, Refusal refusal);
    void Answer(PendingRequest& pending, double now, const Handler& handle);
    void EnterSession(Call& call);
    void RunOnce(Call& call, const Handler& handle);
    void BringUpToDate(Call& call);
    /// Returns whether the call has changed anything.
    bool Save(Call& call);
    void RunDueJobs(double now);
    double CatchUp(const Job& job, double now);

    Backups backups;
    Restored restored = Restored::Nothing;
    Database database;
    ServerState state;
    double nextBackupTime = 0;
    double time = 0;   // the latest
    double ahead = 0;  // of the computer's clock
    double nextJobTime = 0;
};
