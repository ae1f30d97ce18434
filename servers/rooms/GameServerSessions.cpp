#include "servers/rooms/GameServerSessions.h"

#include "engine/base/Log.h"

void GameServerSessions::Ask(const std::string& user, const std::string& token,
                             std::function<void(bool)> answer) {
    engine::WebForm form;
    form.Add("playerId", user);
    form.Add("token", token);
    auto request = engine::WebRequest::Post(gameServer + "/rooms/session", form);
    request.SetTimeLimits(3, 3);
    request.Send();
    questions.push_back({std::move(request), std::move(answer)});
}

void GameServerSessions::TakeAnswers() {
    std::erase_if(questions, [](const Question& question) {
        if (!question.request.IsDone()) return false;
        const int status = question.request.Status();
        if (status != 200 && status != 403)
            engine::LogError("The game server can't tell whose sessions are real: {0}",
                             question.request.Error());
        question.answer(status == 200);
        return true;
    });
}
