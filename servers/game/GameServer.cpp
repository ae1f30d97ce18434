#include "servers/game/GameServer.h"

#include <algorithm>
#include <chrono>
#include <mutex>
#include <optional>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/system/Hash.h"
#include "servers/game/Catalogue.h"
#include "servers/game/Database.h"
#include "servers/game/HttpListener.h"
#include "servers/game/PlayersFile.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

using engine::Value;
using Answer = HttpListener::Answer;
using Question = HttpListener::Question;

namespace {

constexpr int kAnswersKept = 20;  // a client repeats a question at once or never

std::string Failure(Http::Error error) {
    return engine::Format("{{\"status\":0,\"error\":{0}}}", static_cast<int>(error));
}

}  // namespace

struct GameServer::Core {
    Settings settings;
    const Catalogue catalogue;
    std::mutex mutex;  // one request at a time: each looks at what the one before has left
    Database database;
    std::optional<HttpListener> listener;  // last, so it ends first

    explicit Core(Settings given)
        : settings(std::move(given)), catalogue(settings.catalogue), database(settings.file, kPlayersFile) {
        listener.emplace(settings.address, settings.port,
                         [this](const Question& question) { return Take(question); });
    }

    double Now() const {
        using namespace std::chrono;
        if (settings.clock) return settings.clock();
        return duration<double>(system_clock::now().time_since_epoch()).count();
    }

    Answer Take(const Question& question) {
        const Request* request = Requests::Find(question.path);
        if (request && request->access == Access::Anybody) return TakeOpen(*request, question);
        if (question.method != "POST")
            return {404, "This server has no such page. Close it to go on playing.", "text/plain"};
        const std::string expected = engine::Sha512(settings.key + question.body);
        if (!IsEqualSecret(expected, question.signature)) {
            engine::LogWarning("{0}: the signature is wrong", request ? request->path : "an unknown request");
            return {403, Failure(Http::Error::InternalInvalidParameters)};
        }
        Answer answer{
            200, request ? TakeSigned(*request, question) : Failure(Http::Error::InternalInvalidParameters)};
        answer.signature = engine::Sha512(settings.key + question.signature + answer.body);
        return answer;
    }

    Answer TakeOpen(const Request& request, const Question& question) {
        const Form form(question.method == "POST" ? question.body : question.query);
        const std::scoped_lock lock(mutex);
        Transaction all(database);
        Call call{form, database, catalogue, Now(), nullptr, ""};
        try {
            request.run(call);
        } catch (const Refusal&) {
            return {403, "This page is no longer valid. Open it from the game again.", "text/plain"};
        }
        all.Commit();
        if (!call.page.empty()) return {call.httpStatus, call.page, "text/html; charset=utf-8"};
        return {call.httpStatus, engine::WriteJson(call.answer)};
    }

    std::string TakeSigned(const Request& request, const Question& question) {
        const Form form(question.body);
        const std::scoped_lock lock(mutex);
        try {
            Transaction all(database);
            std::string answer = Run(request, form, question.signature);
            all.Commit();
            return answer;
        } catch (const Refusal& refusal) {
            return Failure(refusal.error);
        } catch (...) {
            engine::LogCurrentException(engine::Format("answering {0}", request.path).c_str());
            return Failure(Http::Error::InternalServerError);
        }
    }

    std::string Run(const Request& request, const Form& form, const std::string& signature) {
        const double now = Now();
        if (request.access == Access::Client) {
            Call call{form, database, catalogue, now, nullptr, ""};
            request.run(call);
            return Finish(call);
        }

        const std::string session = HashSecret(form["token"]);
        const Value known = database.First("SELECT player FROM sessions WHERE name = ?", {session});
        if (known.IsNone()) throw Refusal{Http::Error::PlayerUnknownToken};
        const std::int64_t number = std::max<std::int64_t>(form.Number("requestNum"), 0);
        const Value before = database.First(
            "SELECT question, answer FROM answers WHERE session = ? AND number = ?", {session, number});
        if (!before.IsNone()) {
            if (before["question"].ToText() != signature)
                throw Refusal{Http::Error::InternalInvalidParameters};
            return std::string(before["answer"].ToText());
        }
        Player player(database, catalogue, known["player"].ToLong(), now);
        Call call{form, database, catalogue, now, &player, session};
        request.run(call);
        if (player.Changes().Size() > 0) call.answer.Set("profileChanges", player.Changes());
        player.Save();
        std::string answer = Finish(call);
        database.Run("INSERT INTO answers (session, number, question, answer) VALUES (?, ?, ?, ?)",
                     {session, number, signature, answer});
        database.Run("DELETE FROM answers WHERE session = ? AND number <= ?",
                     {session, number - kAnswersKept});
        return answer;
    }

    static std::string Finish(Call& call) {
        if (!call.answer.Has("status")) call.answer.Set("status", 1);
        return engine::WriteJson(call.answer);
    }
};

GameServer::GameServer(Settings settings) : core(std::make_unique<Core>(std::move(settings))) {}
GameServer::~GameServer() = default;

int GameServer::Port() const {
    return core->listener->Port();
}
std::string GameServer::Url() const {
    return engine::Format("http://{0}:{1}", core->settings.address, Port());
}
