// Runs requests and jobs against the database: sessions, replay protection, rollback, "profileChanges".
#pragma once

#include <atomic>
#include <functional>
#include <optional>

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

/// For one thread at a time.
class RequestProcessor {
public:
    /// Opens the database and brings the tables of all features up to date.
    RequestProcessor(const std::string& databaseFile, const Catalogue& catalogue);

    /// Runs the jobs that are due, then each request in a savepoint of its own, and commits once (group commit). Failures
    /// become responses.
    void Process(std::vector<PendingRequest>& batch, double now);
    /// Runs the jobs that are due, then this like a job. Exceptions reach the caller.
    void Run(const std::function<void(Call&)>& work, double now);

    std::atomic<Fault> fault = Fault::None;  // any thread may set and read it

private:
    void Process(PendingRequest& pending, double now);
    void RunHandler(PendingRequest& pending, Call& call);
    std::string RunInSession(PendingRequest& pending, Call& call);
    std::optional<std::string> FindStoredResponse(const Call& call);
    void RecoverLostChanges(const Call& call);
    void StoreResponse(const Call& call, const std::string& body);
    void RunDueJobs(double now);
    double CatchUp(const Job& job, double now);
    static void SavePlayers(Call& call);

    Database database;
    ServerState state;
    double nextJobTime = 0;
};
