/*
 * Asks the game server over HTTP whether a user's session is real. Check only sends the request
 * and queues it with its callback; Poll later finds the finished ones and runs their callbacks on
 * the thread that calls it. So no answer arrives until the owner calls Poll again.
 */
#include "servers/rooms/GameServerSessions.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"

// Cuts the slashes at the end, as Check appends a path that begins with one. An empty URL stays
// empty, since npos + 1 is 0.
GameServerSessions::GameServerSessions(std::string_view url)
    : gameServer(url.substr(0, url.find_last_not_of('/') + 1)) {}

void GameServerSessions::Check(const std::string& user, const std::string& token,
                               std::function<void(bool)> callback) {
    engine::WebForm form;
    form.Add("playerId", user);
    form.Add("token", token);
    auto request = engine::WebRequest::Post(gameServer + "/rooms/session", form);
    request.SetTimeouts(3, 3);
    request.Send();
    pending.push_back({std::move(request), std::move(callback)});
}

void GameServerSessions::Poll() {
    std::erase_if(pending, [this](const PendingCheck& check) {
        if (!check.request.IsDone()) return false;
        const int status = check.request.Status();
        const auto now = std::chrono::steady_clock::now();
        // Both 200 and 403 are proper answers. Anything else also refuses the user, but is logged
        // at most once a second, however many checks fail.
        if (status != 200 && status != 403 && now >= nextFailureLine) {
            nextFailureLine = now + std::chrono::seconds(1);
            engine::LogError("The session check at {0} failed, so nobody gets in: {1}", gameServer,
                             status > 0 ? engine::Format("it responds {0}", status) : check.request.Error());
        }
        check.callback(status == 200);
        return true;
    });
}
