/*
 * Builds messages and requests from objects in which a player's keys lie beside the record's own,
 * so one JsonPrefs serves both. Messages with a known sender pass through the same constructor and
 * get their Sender afterwards.
 */
#include "game/social/records/Message.h"

#include "game/util/JsonPrefs.h"

using engine::Value;

namespace VQ::Models {

Message::Message(const Value& message) {
    const JsonPrefs prefs(message);
    Sender = Player::Create(prefs);
    Id = prefs.ValueInt("messageId");
    Content = prefs.ValueString("message");
    CreateTime = prefs.ValueLong("createTime");
    IsModerator = prefs.ValueBool("isModerator");
}

Message Message::Create(PlayerPtr sender, const Value& message) {
    Message result(message);
    // Replaces the player that the constructor made from the message's own keys.
    result.Sender = std::move(sender);
    return result;
}

Message Message::Create(PlayerPtr sender, const std::string& text) {
    return Create(std::move(sender), Value::Table({{"message", text}}));
}

RequestToJoinClan::RequestToJoinClan(const Value& request) {
    const JsonPrefs prefs(request);
    Id = prefs.ValueInt("requestId");
    CreateTime = prefs.ValueLong("createTime");
    Applicant = Player::Create(prefs);
}

RequestToAddAsFriend::RequestToAddAsFriend(const Value& request)
    : Sender(Player::Create(JsonPrefs(request))) {}

}  // namespace VQ::Models
