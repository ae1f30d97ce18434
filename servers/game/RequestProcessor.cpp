#include "servers/game/RequestProcessor.h"

#include <algorithm>
#include <csignal>
#include <limits>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/system/Hash.h"
#include "game/server/StartFailure.h"
#include "servers/game/Schema.h"
#include "servers/game/Secret.h"
#include "servers/game/WebPage.h"

using engine::Value;

namespace {

constexpr std::size_t kResponsesKept = 50;  // per session
constexpr double kJobRetrySeconds = 60, kBackupCheckSeconds = 600;

std::string_view EncodedForm(const HttpRequest& http) {
    if (http.method != "POST") return http.query;
    if (http.contentType.starts_with("multipart/")) return http.query;  // the handler reads the body itself
    return http.body;
}

/// A hash of what a request asks for: equal when the player asks for the same again.
std::string HashRequest(const Call& call) {
    engine::WebForm own;
    for (const auto& [name, value] : call.form.Fields().Fields()) {
        if (name != "requestNum" && name != "revision") own.Add(name, value);
    }
    return engine::Sha512(call.http.path + "?" + own.Encoded());
}

Value RefusalBody(Refusal refusal) {
    Value body = Value::Table({{"status", 0}, {"error", static_cast<int>(refusal.error)}});
    if (refusal.isBanned) body.Set("banned", true);
    return body;
}

bool CanSalvage(const Backups& backups) {
    try {
        return backups.Salvage();
    } catch (const std::exception& error) {
        engine::LogWarning("{0}", error.what());
        return false;
    }
}

Database Open(const std::string& file, const Backups& backups, Restored& restored) {
    backups.FinishRepair();
    try {
        // Only a new database is empty, and that has no copies.
        if (engine::FileSize(file) == 0 && backups.Exist())
            throw StartError(StartFailure::DataDamaged, file + " is empty");
        return {file, kSchema};
    } catch (const StartError& error) {
        if (error.failure == StartFailure::DataDamaged) restored = backups.Restore();
        // The disk may read the rest tomorrow, so there is no way back to a copy.
        if (error.failure == StartFailure::DataUnreadable && CanSalvage(backups))
            restored = Restored::Players;
        if (restored == Restored::Nothing) throw;
        engine::LogWarning(restored == Restored::Copy ? "Some or all players go back to its latest copy"
                                                      : "All of its players have kept their progress");
    }
    return {file, kSchema};
}

}  // namespace

HttpResponse RefusalResponse(Access access, Refusal refusal) {
    if (access == Access::Player || access == Access::Client)
        return {200, engine::WriteJson(RefusalBody(refusal))};
    if (refusal.error == Http::Error::InternalServerError) return {500, "Try again later.", "text/plain"};
    return {403, "The request is not valid.", "text/plain"};
}

RequestProcessor::RequestProcessor(const std::string& databaseFile, const Catalogue& catalogue, double clock)
    : backups(databaseFile), database(Open(databaseFile, backups, restored)), state{database, catalogue} {
    for (const Feature& feature : Features())
        database.Migrate(feature.name, feature.migrations);
    time = database.First("SELECT time FROM latest")["time"].ToDouble();
    if (restored != Restored::Nothing) NoteRestoration(TimeAt(clock));
}

/// Deliveries, rentals and weeks must not wait for a time that has already been. So when the clock is put back, the server's
/// time runs on from the latest one, until the clock has caught up. Only after a clock that was more than a day ahead it goes
/// back too: waits that are longer than possible then end at once (IsOver).
double RequestProcessor::TimeAt(double clock) {
    constexpr double kMaxAhead = kDay.seconds;
    if (time - clock > kMaxAhead) {
        engine::LogWarning("The computer's clock has gone back by {0:0} hours since the last request",
                           (time - clock) / 3600);
        ahead = nextJobTime = nextBackupTime = 0;
    } else if (clock >= time) {
        ahead = 0;
    } else {
        ahead = std::max(ahead, time - clock);
    }
    return time = clock + ahead;
}

/// Clients may know later revisions than a copy's, so the numbers go on far beyond those, and each client gets its whole
/// player again.
void RequestProcessor::NoteRestoration(double now) {
    constexpr std::int64_t kLeap = 1'000'000'000;
    Transaction transaction(database);
    database.Run("UPDATE latest SET revision = revision + ?", {kLeap});
    ReadRevision();
    database.Run("UPDATE sessions SET since = ?", {state.revision});
    Call call(state, now);
    for (const Feature& feature : Features()) {
        if (restored == Restored::Copy && feature.onRestored) feature.onRestored(call);
    }
    Save(call);
    transaction.Commit();
}

void RequestProcessor::ReadRevision() {
    state.revision = database.First("SELECT revision FROM latest")["revision"].ToLong();
}

void RequestProcessor::BackUp(double clock) {
    const double now = TimeAt(clock);
    if (now < nextBackupTime) return;
    RunDueJobs(now);  // the copy has the prizes that they pay
    backups.Update(database, now);
    nextBackupTime = now + kBackupCheckSeconds;
}

void RequestProcessor::Process(std::vector<PendingRequest>& batch, double clock) {
    try {
        const double now = TimeAt(clock);
        RunDueJobs(now);
        Transaction transaction(database);
        ReadRevision();
        const std::int64_t writesBefore = database.WriteCount();
        const auto crashPoint = [&](Fault point) {
            if (fault == point && database.WriteCount() != writesBefore) std::raise(SIGKILL);
        };
        for (PendingRequest& pending : batch)
            Process(pending, now);
        crashPoint(Fault::CrashBeforeCommit);
        transaction.Commit();
        crashPoint(Fault::CrashAfterCommit);
    } catch (...) {
        engine::LogCurrentException("storing requests");
        for (PendingRequest& pending : batch)
            pending.response = RefusalResponse(pending.request->access, {Http::Error::InternalServerError});
    }
}

void RequestProcessor::Process(PendingRequest& pending, double now) {
    const Handler handle = [&pending](Call& call) {
        pending.finish ? pending.finish(call, pending.workResult) : pending.request->run(call);
    };
    const Handler handleOnce = [&](Call& call) { RunOnce(call, handle); };
    const Handler handlePage = [&](Call& call) { ServePage(call, handle); };
    const Access access = pending.request->access;
    try {
        Answer(pending, now,
               access == Access::Player    ? handleOnce
               : access == Access::Browser ? handlePage
                                           : handle);
    } catch (const Refusal& refusal) {
        Refuse(pending, now, refusal);
    } catch (...) {
        engine::LogCurrentException(engine::Format("handling {0}", pending.request->path).c_str());
        Refuse(pending, now, {Http::Error::InternalServerError});
    }
}

/// The request has changed nothing, but its response too brings the client up to date, or is a page for the player.
void RequestProcessor::Refuse(PendingRequest& pending, double now, Refusal refusal) {
    ReadRevision();  // one that it had made was rolled back
    const Access access = pending.request->access;
    if (access == Access::Player || access == Access::Browser) {
        try {
            return Answer(pending, now, [=](Call& call) {
                if (access == Access::Browser) return ShowRefusal(call, refusal);
                call.response = RefusalBody(refusal);
            });
        } catch (const Refusal&) {  // it is in no session, or no valid form
        } catch (...) {
            engine::LogCurrentException("refusing a request");
        }
    }
    pending.response = RefusalResponse(access, refusal);
}

/// Runs the handler in a savepoint, and composes the response.
void RequestProcessor::Answer(PendingRequest& pending, double now, const Handler& handle) {
    const Request& request = *pending.request;
    const Form form(EncodedForm(pending.http));
    Call call(state, now, pending.http, form);
    const std::string tail =
        request.path.ends_with('*') ? Form::Decode(pending.http.path.substr(request.path.size() - 1)) : "";
    call.pathTail = tail;

    Transaction savepoint(database);
    if (request.access == Access::Player) EnterSession(call);
    if (request.access == Access::Browser) EnterBrowserSession(call);
    handle(call);
    if (call.deferredWork) {  // rolled back: it runs again with the result
        pending.workKind = call.deferredKind;
        pending.work = std::move(call.deferredWork);
        pending.finish = std::move(call.deferredFinish);
        return;
    }
    Save(call);
    if (request.access == Access::Player) BringUpToDate(call);
    savepoint.Commit();
    if (!call.redirect.empty()) {
        pending.response = HttpResponse{
            .status = 303, .contentType = call.pageType, .location = call.redirect, .cookie = call.cookie};
        return;
    }
    if (!call.page.empty()) {
        pending.response = HttpResponse{call.httpStatus, std::move(call.page), call.pageType};
        return;
    }
    if (request.access != Access::Anybody && !call.response.Has("status")) call.response.Set("status", 1);
    pending.response = HttpResponse{call.httpStatus, engine::WriteJson(call.response)};
}

void RequestProcessor::EnterSession(Call& call) {
    call.session = HashSecret(call.form["token"]);
    const Value session = database.First("SELECT player, since FROM sessions WHERE name = ?", {call.session});
    Require(!session.IsNone(), Http::Error::PlayerUnknownToken);
    // What a client knows from before it became this player's is about another one.
    const std::int64_t known = call.form.Number("revision");
    if (known >= session["since"].ToLong() && known <= state.revision) call.knownRevision = known;
    call.LoadPlayer(session["player"].ToLong(), true);
    state.lastRequestTimes[call.player->Id()] = call.now;
}

void RequestProcessor::RunOnce(Call& call, const Handler& handle) {
    const Value unseen =
        database.Run("SELECT request, body FROM responses WHERE session = ? AND revision > ?",
                     {call.session, call.form.Number("revision")});
    if (unseen.Size() > 0) {
        const std::string request = HashRequest(call);
        for (const Value& response : unseen.Items()) {
            if (response["request"].ToText() != request) continue;
            call.response = engine::ParseJson(response["body"].ToText());
            return;
        }
        // It may repeat one whose response was deleted. Once the client is up to date, it may ask again.
        Require(unseen.Size() < kResponsesKept, Http::Error::InternalServerError);
    }

    // It was sent before a log-in or log-out, so it isn't meant for this player.
    Require(call.knownRevision > 0 || call.form.Number("revision") == 0, Http::Error::InternalServerError);
    handle(call);
    if (call.deferredWork || !Save(call)) return;
    database.Run("INSERT INTO responses (session, revision, request, body) VALUES (?, ?, ?, ?)",
                 {call.session, call.revision, HashRequest(call), engine::WriteJson(call.response)});
    database.Run(
        "DELETE FROM responses WHERE session = ?1 AND revision <= "
        "(SELECT revision FROM responses WHERE session = ?1 ORDER BY revision DESC LIMIT 1 OFFSET ?2)",
        {call.session, static_cast<std::int64_t>(kResponsesKept)});
}

void RequestProcessor::BringUpToDate(Call& call) {
    const Player& player = *call.player;
    Value changes = Value::Table();
    if (call.SendsProfile())
        call.response.Set("profile", player.Profile());
    else
        changes = player.ChangesSince(call.knownRevision);
    for (const Feature& feature : Features()) {
        if (feature.onChangesSent) feature.onChangesSent(call, changes);
    }
    if (changes.Size() > 0) {
        for (const Feature& feature : Features()) {
            for (const std::string_view key : feature.alwaysSent) {
                if (const Value& value = player[key]; !value.IsNone()) changes.Set(key, value);
            }
        }
        call.response.Set("profileChanges", changes);
    }
    call.response.Set("revision", state.revision);
    call.response.Set("time", static_cast<std::int64_t>(call.now));
}

bool RequestProcessor::Save(Call& call) {
    for (auto& [id, player] : call.players)
        player.Save();
    if (database.WriteCount() == call.writesBefore) return false;
    state.revision = call.revision;
    database.Run("UPDATE latest SET revision = ?, time = ?", {state.revision, time});
    return true;
}

void RequestProcessor::Run(const std::function<void(Call&)>& work, double clock) {
    const double now = TimeAt(clock);
    RunDueJobs(now);
    Transaction transaction(database);
    ReadRevision();
    Call call(state, now);
    work(call);
    Save(call);
    transaction.Commit();
}

void RequestProcessor::RunDueJobs(double now) {
    if (now < nextJobTime) return;
    nextJobTime = std::numeric_limits<double>::infinity();
    for (const Feature& feature : Features()) {
        for (const Job& job : feature.jobs) {
            try {
                nextJobTime = std::min(nextJobTime, CatchUp(job, now));
            } catch (...) {
                engine::LogCurrentException(engine::Format("running the job {0}", job.name).c_str());
                nextJobTime = std::min(nextJobTime, now + kJobRetrySeconds);
            }
        }
    }
}

/// Runs the job for every period that has ended, and returns when it is due next.
double RequestProcessor::CatchUp(const Job& job, double now) {
    Transaction transaction(database);
    ReadRevision();
    database.Run("INSERT OR IGNORE INTO jobs (name, due) VALUES (?, ?)",
                 {job.name, job.period.EndAfter(now)});
    double due = database.First("SELECT due FROM jobs WHERE name = ?", {job.name})["due"].ToDouble();
    due = job.period.EndAfter(due - job.period.seconds / 2);  // it was stored in another time zone
    due = std::min(due, job.period.EndAfter(now));            // or while the clock was wrong
    for (; due <= now; due = job.period.EndAfter(due)) {
        Call call(state, due);
        job.run(call);
        Save(call);
    }
    database.Run("UPDATE jobs SET due = ? WHERE name = ?", {due, job.name});
    transaction.Commit();
    return due;
}
