#include "servers/rooms/GameServerSessions.h"

#include "engine/base/Log.h"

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
    std::erase_if(pending, [](const PendingCheck& check) {
        if (!check.request.IsDone()) return false;
        const int status = check.request.Status();
        if (status != 200 && status != 403)
            engine::LogError("The session check at the game server failed: {0}", check.request.Error());
        check.callback(status == 200);
        return true;
    });
}
