/*
 * Creates messages, with a new identity when none is given, and describes their content or a
 * failed read as text.
 */
#include "game/social/broadcast/BroadcastMessage.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace VQ::Broadcast {

// Here uid means the parameter, not the field, and it is tested for emptiness before it is moved.
BroadcastMessage::BroadcastMessage(engine::Value payload, std::string uid)
    : payload(std::move(payload)), uid(uid.empty() ? engine::NewGuid() : std::move(uid)) {}

std::string BroadcastMessage::ToString() const {
    std::string text = "BroadcastMessage:\nMessage:\n";
    for (const auto& [key, value] : payload.Members())
        text += engine::Format("{0} : {1}\n", key, ToText(value));
    return text;
}

void BroadcastMessage::LogFailure(std::string_view key, const std::string& type) const {
    engine::LogError("Cannot convert value of {0} to {1}", key, type);
    // Tells a missing key from a value of the wrong kind.
    engine::LogError("The value is {0}", HasKey(key) ? engine::NameOf(payload[key].GetKind()) : "missing");
}

}  // namespace VQ::Broadcast
