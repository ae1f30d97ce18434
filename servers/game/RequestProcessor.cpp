#include "servers/game/RequestProcessor.h"

#include <algorithm>
#include <csignal>
#include <limits>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "servers/game/Schema.h"
#include "servers/game/Secret.h"

using engine::Value;

namespace {

constexpr int kResponsesKept = 20;  // per session; a client repeats a request at once or never
constexpr double kJobRetrySeconds = 60;

std::string_view EncodedForm(const HttpRequest& http) {
    if (http.method != "POST") return http.query;
    if (http.contentType.starts_with("multipart/")) return http.query;  // the handler reads the body itself
    return http.body;
}

std::string SuccessBody(Call& call, Access access) {
    if (access != Access::Anybody && !call.response.Has("status")) call.response.Set("status", 1);
    return engine::WriteJson(call.response);
}

void AddProfileChanges(Call& call) {
    Value changes = call.player->TakeChanges();
    if (changes.Size() == 0) return;
    for (const Feature& feature : Features()) {
        for (const std::string_view key : feature.alwaysSent) {
            if (const Value& value = (*call.player)[key]; !value.IsNone()) changes.Set(key, value);
        }
    }
    call.response.Set("profileChanges", changes);
}

}  // namespace

HttpResponse RefusalResponse(Access access, Refusal refusal) {
    if (access == Access::Anybody) {
        if (refusal.error == Http::Error::InternalServerError) return {500, "Try again later.", "text/plain"};
        return {403, "This page is no longer valid. Open it from the game again.", "text/plain"};
    }
    Value body = Value::Table({{"status", 0}, {"error", static_cast<int>(refusal.error)}});
    if (refusal.isBanned) body.Set("banned", true);
    return {200, engine::WriteJson(body)};
}

RequestProcessor::RequestProcessor(const std::string& databaseFile, const Catalogue& catalogue)
    : database(databaseFile, kSchema), state{database, catalogue} {
    for (const Feature& feature : Features())
        database.Migrate(feature.name, feature.migrations);
}

void RequestProcessor::Process(std::vector<PendingRequest>& batch, double now) {
    try {
        RunDueJobs(now);
        Transaction transaction(database);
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
    const Request& request = *pending.request;
    try {
        const Form form(EncodedForm(pending.http));
        Call call(state, now, pending.http, form);
        const std::string tail = request.path.ends_with('*')
                                     ? Form::Decode(pending.http.path.substr(request.path.size() - 1))
                                     : "";
        call.pathTail = tail;

        Transaction savepoint(database);
        HttpResponse response;
        if (request.access == Access::Player) {
            response.body = RunInSession(pending, call);
        } else {
            RunHandler(pending, call);
            SavePlayers(call);
            response = call.page.empty() ? HttpResponse{call.httpStatus, SuccessBody(call, request.access)}
                                         : HttpResponse{call.httpStatus, std::move(call.page), call.pageType};
        }
        if (call.deferredWork) {  // rolled back: it runs again with the result
            pending.workKind = call.deferredKind;
            pending.work = std::move(call.deferredWork);
            pending.finish = std::move(call.deferredFinish);
            return;
        }
        savepoint.Commit();
        pending.response = std::move(response);
    } catch (const Refusal& refusal) {
        pending.response = RefusalResponse(request.access, refusal);
    } catch (...) {
        engine::LogCurrentException(engine::Format("handling {0}", request.path).c_str());
        pending.response = RefusalResponse(request.access, {Http::Error::InternalServerError});
    }
}

void RequestProcessor::RunHandler(PendingRequest& pending, Call& call) {
    pending.finish ? pending.finish(call, pending.workResult) : pending.request->run(call);
}

std::string RequestProcessor::RunInSession(PendingRequest& pending, Call& call) {
    call.session = HashSecret(call.form["token"]);
    const Value session = database.First("SELECT player FROM sessions WHERE name = ?", {call.session});
    Require(!session.IsNone(), Http::Error::PlayerUnknownToken);
    if (std::optional<std::string> stored = FindStoredResponse(call)) return *stored;

    const std::int64_t writesBefore = database.WriteCount();
    call.LoadPlayer(session["player"].ToLong(), true);
    state.lastRequestTimes[call.player->Id()] = call.now;
    RecoverLostChanges(call);
    RunHandler(pending, call);
    if (!call.form["lostRequests"].empty())
        call.response.Set("recoveredRequests", Form::Parse(call.form["lostRequests"]));
    AddProfileChanges(call);
    SavePlayers(call);
    std::string body = SuccessBody(call, Access::Player);
    if (database.WriteCount() != writesBefore) StoreResponse(call, body);
    return body;
}

/// None for a new request. Refuses one that reuses a number, or is so old that its response may have been deleted.
std::optional<std::string> RequestProcessor::FindStoredResponse(const Call& call) {
    const std::int64_t number = call.form.Number("requestNum");
    const Value next = database.First(
        "SELECT number, signature, body FROM responses WHERE session = ? AND number >= ? ORDER BY number "
        "LIMIT 1",
        {call.session, number});
    if (next.IsNone()) return {};
    if (next["number"].ToLong() == number) {
        Require(next["signature"].ToText() == call.http.signature);
        return std::string(next["body"].ToText());
    }
    const Value newer = database.First(
        "SELECT count(*) AS count FROM responses WHERE session = ? AND number > ?", {call.session, number});
    Require(newer["count"].ToInt() < kResponsesKept);
    return {};  // it was only overtaken
}

/// The client names the requests whose response it never got. What those changed is sent again, as it is now.
void RequestProcessor::RecoverLostChanges(const Call& call) {
    if (call.form["lostRequests"].empty()) return;
    const Value numbers = Form::Parse(call.form["lostRequests"]);
    const Value stored =
        database.Run("SELECT number, body FROM responses WHERE session = ? ORDER BY number", {call.session});
    for (const Value& response : stored.Items()) {
        const auto isThis = [&](const Value& number) {
            return number.ToLong() == response["number"].ToLong();
        };
        if (std::ranges::any_of(numbers.Items(), isThis))
            call.player->Resend(engine::ParseJson(response["body"].ToText())["profileChanges"]);
    }
}

void RequestProcessor::StoreResponse(const Call& call, const std::string& body) {
    database.Run("INSERT INTO responses (session, number, signature, body) VALUES (?, ?, ?, ?)",
                 {call.session, call.form.Number("requestNum"), call.http.signature, body});
    database.Run(
        "DELETE FROM responses WHERE session = ?1 AND number <= "
        "(SELECT number FROM responses WHERE session = ?1 ORDER BY number DESC LIMIT 1 OFFSET ?2)",
        {call.session, kResponsesKept});
}

void RequestProcessor::SavePlayers(Call& call) {
    for (auto& [id, player] : call.players)
        player.Save();
}

void RequestProcessor::Run(const std::function<void(Call&)>& work, double now) {
    RunDueJobs(now);
    Transaction transaction(database);
    Call call(state, now);
    work(call);
    SavePlayers(call);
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
    database.Run("INSERT OR IGNORE INTO jobs (name, due) VALUES (?, ?)",
                 {job.name, job.period.EndAfter(now)});
    double due = database.First("SELECT due FROM jobs WHERE name = ?", {job.name})["due"].ToDouble();
    for (; due <= now; due = job.period.EndAfter(due)) {
        Call call(state, due);
        job.run(call);
        SavePlayers(call);
    }
    database.Run("UPDATE jobs SET due = ? WHERE name = ?", {due, job.name});
    transaction.Commit();
    return due;
}
