// What the chat's rooms hold: messages and requests.
#pragma once

#include "engine/base/Value.h"
#include "game/model/records/Player.h"

namespace VQ::Models {

struct Message {
    /// From a message object, which also holds its sender's keys.
    explicit Message(const engine::Value& message);
    /// From a message object without them.
    static Message Create(PlayerPtr sender, const engine::Value& message);
    /// A line that the client makes up, with id 0.
    static Message Create(PlayerPtr sender, const std::string& text);

    PlayerPtr Sender;
    int Id = 0;  // higher for a newer message
    std::string Content;
    std::int64_t CreateTime = 0;  // in seconds since 1970
    bool IsModerator = false;
};

struct RequestToJoinClan {
    explicit RequestToJoinClan(const engine::Value& request);
    bool operator==(const RequestToJoinClan& other) const { return Id == other.Id; }

    int Id = 0;
    std::int64_t CreateTime = 0;
    PlayerPtr Applicant;
};

struct RequestToAddAsFriend {
    explicit RequestToAddAsFriend(const engine::Value& request);
    bool operator==(const RequestToAddAsFriend& other) const { return Sender->Id == other.Sender->Id; }

    PlayerPtr Sender;
};

}  // namespace VQ::Models
