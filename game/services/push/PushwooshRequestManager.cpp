/*
 * Sends requests to the push service as JSON over HTTP POST, through one shared routine. The
 * public calls build the body, and Post wraps it in a "request" table, waits for the answer
 * without blocking the game, logs it and stores it if asked. Setting tags identifies the
 * application by its code alone, while creating and deleting messages also carry the API token and
 * end early when it is empty.
 */
#include "game/services/push/PushwooshRequestManager.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/system/Preferences.h"
#include "engine/system/Settings.h"
#include "engine/system/WebRequest.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/IManager.h"

using engine::Routine;
using engine::Value;

ENGINE_MEMBERS(PushwooshRequestManager, engine::Component) {
    members.Field("host", &PushwooshRequestManager::host);
    members.Service(&PushwooshRequestManager::profile);
    members.Service(&PushwooshRequestManager::http);
}

constexpr std::string_view PUSHWOOSH_API_PATH = "/json/1.3";

void PushwooshRequestManager::OnCreate() {
    // The component's own host stays in force when the setting is absent.
    host = engine::Setting("push_host", host);
}

void PushwooshRequestManager::SetTagsAsync(std::string_view hwid) {
    const Value tags = Value::Table({{"playerId", std::to_string(profile->ID())},
                                     {"playerLevel", profile->Level()},
                                     {"region", engine::NameOf(http->Region())}});
    engine::LogInfo("Setting tags for {0}, {1}.\nTags: {2}", GameData::pushwooshAppCode, hwid,
                    engine::WriteJson(tags));
    // Starts the request and returns without waiting; the outcome shows up only in the log.
    StartRoutine(
        Post("/setTags",
             Value::Table({{"application", GameData::pushwooshAppCode}, {"hwid", hwid}, {"tags", tags}}),
             "setTags"));
}

Routine PushwooshRequestManager::CreateMessage(Value notifications) {
    if (GameData::pushwooshApiToken.empty()) co_return;
    const Value request = Value::Table({{"application", GameData::pushwooshAppCode},
                                        {"auth", GameData::pushwooshApiToken},
                                        {"notifications", notifications}});
    co_await Post("/createMessage", request, "creating message,", "prevPushwooshResponse");
}

Routine PushwooshRequestManager::DeleteMessageApiRequest(std::string message) {
    if (GameData::pushwooshApiToken.empty()) co_return;
    // Only the message code is logged, because the request itself contains the API token.
    engine::LogInfo("pushwoosh messageCode to delete: {0}", message);
    const Value request = Value::Table({{"auth", GameData::pushwooshApiToken}, {"message", message}});
    co_await Post("/deleteMessage", request, "deleting message,");
}

// The strings come by value because a coroutine can outlive its caller's temporaries; references
// would dangle after the first wait.
Routine PushwooshRequestManager::Post(std::string method, Value request, std::string action,
                                      std::string preferenceKey) const {
    if (host.empty()) co_return;
    auto web = engine::WebRequest::Post(engine::Format("{0}{1}{2}", host, PUSHWOOSH_API_PATH, method),
                                        engine::WriteJson(Value::Table({{"request", request}})),
                                        "text/json; charset=utf-8");
    web.Send();
    co_await engine::Until([&] { return web.IsDone(); });
    engine::LogInfo("pushwoosh {0} response: {1}", action, web.Body());
    if (web.HasFailed()) engine::LogError("pushwoosh {0} error: {1}", action, web.Error());
    // A failed request gets here too, so its body, possibly empty, replaces the stored one.
    if (!preferenceKey.empty()) engine::Preferences::Current().SetText(preferenceKey, web.Body());
}
