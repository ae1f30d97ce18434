/*
 * Sends messages to channels of players over HTTP, and hands received ones to the subscribers of
 * their channel. ParseBroadcastSettings has to enable it first; it also fills the settings of each
 * area, by which SendMessage narrows the requested channels. ParseBroadcastMessages passes the
 * entries to Receive, which drops repeats by uid, stores the message, starts the timer that
 * forgets it and then calls the handlers. The queries read the same store, so a message is no
 * longer found once its timer has run.
 */
#include "game/social/broadcast/BroadcastMessenger.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/scene/Timer.h"
#include "game/model/GameData.h"
#include "game/model/records/Player.h"
#include "game/util/JsonPrefs.h"

using engine::Value;
using VQ::Models::WireKey;

namespace VQ::Broadcast {

BroadcastActionAreaSettings::BroadcastActionAreaSettings(const JsonPrefs& area)
    : LifeTime(area.ValueInt("lifetime", 55)) {
    for (const Channel channel : kChannels) {
        // Each channel has the bit of its enum value. With Country and Clan active the mask is 1 |
        // 4 = 5, and IsActive(Friends) reads 5 >> 1 & 1 = 0.
        if (area.ValueBool(WireKey(channel))) ChannelsActivityMask |= 1 << static_cast<int>(channel);
    }
}

std::vector<Channel> BroadcastActionAreaSettings::GetActiveChannelsList() const {
    std::vector<Channel> active;
    std::ranges::copy_if(kChannels, std::back_inserter(active),
                         [this](Channel channel) { return IsActive(channel); });
    return active;
}

std::string BroadcastActionAreaSettings::ToString() const {
    std::string text = engine::Format("BroadcastActionAreaSettings\n{0} : {1}\n", "LifeTime", LifeTime);
    for (const Channel channel : kChannels)
        text += engine::Format("{0} : {1}\n", engine::NameOf(channel), IsActive(channel));
    return text;
}

void BroadcastMessenger::ParseBroadcastSettings(const JsonPrefs& prefs) {
    if (!prefs.Contains("BroadcastMessenger")) return;
    const JsonPrefs section(prefs.Value("BroadcastMessenger"));
    // Cleared before the switch is read, so that no area of earlier options outlives options that
    // disable the messenger. When the section is missing, everything stays as it was.
    ActionAreaSettings.clear();
    isEnabled = section.ValueBool("isEnabled");
    if (!isEnabled) return;
    for (const ActionArea area : {ActionArea::Battle, ActionArea::Hangar, ActionArea::Account})
        ActionAreaSettings.emplace(area, JsonPrefs(section.ValueObjectDict(WireKey(area))));
}

bool BroadcastMessenger::IsChannelActive(ActionArea actionArea, Channel channel) const {
    const auto settings = ActionAreaSettings.find(actionArea);
    return settings != ActionAreaSettings.end() && settings->second.IsActive(channel);
}

std::vector<Channel> BroadcastMessenger::GetActiveActionAreaChannelsList(ActionArea actionArea) const {
    const auto settings = ActionAreaSettings.find(actionArea);
    return settings == ActionAreaSettings.end() ? std::vector<Channel>()
                                                : settings->second.GetActiveChannelsList();
}

void BroadcastMessenger::SendMessage(Http::IManager::Callback successCallback,
                                     Http::IManager::Callback failCallback,
                                     const BroadcastMessage& broadcastMessage, ActionArea actionArea,
                                     const std::vector<Channel>& channels) {
    if (!isEnabled) return;
    Value allowed = Value::List();
    // Collects the channels that are both allowed and asked for, once each and in the order of
    // kChannels, even if the caller names one twice. An area with Country and Friends, asked for
    // Friends and Clan, gives [1].
    for (const Channel channel : GetActiveActionAreaChannelsList(actionArea)) {
        if (std::ranges::count(channels, channel) > 0) allowed.Add(static_cast<int>(channel));
    }
    // The uid goes into a copy, so that the caller's message keeps its content. Receive reads it
    // from there on the other side.
    Value payload = broadcastMessage.Payload().Copy();
    payload.Set("uid", broadcastMessage.UId());

    auto request = http.CreateRequest(MESSENGER_ROUTE);
    request->Form().Add("actionArea", std::to_string(static_cast<int>(actionArea)));
    request->Form().Add("channels", engine::WriteJson(allowed));
    request->Form().Add("payload", engine::WriteJson(payload));
    http.StartAsyncRequest(request, std::move(successCallback), std::move(failCallback));
}

void BroadcastMessenger::ParseBroadcastMessages(const JsonPrefs& prefs) {
    const Value received = prefs.Value("BroadcastMessages");
    if (!isEnabled || !received.IsTable()) return;
    for (const Channel channel : kChannels) {
        for (const Value& entry : received[WireKey(channel)].Items())
            Receive(channel, entry);
    }
}

void BroadcastMessenger::Receive(Channel channel, const Value& entry) {
    Value payload;
    try {
        // SendMessage writes the payload as JSON text, so it has to be parsed apart from the entry
        // that holds it.
        payload = engine::ParseJson(entry["payload"].ToText());
    } catch (const engine::Error&) {
        return;  // another client wrote it
    }
    // Without a uid a repeat could not be recognised, since the constructor would make up a new
    // one each time.
    if (!payload["uid"].IsText()) return;
    const BroadcastMessage message(payload, std::string(payload["uid"].ToText()));
    Messages& store = channelMessages[Index(channel)];
    if (std::ranges::count(store, message) > 0) return;
    store.push_back(message);

    // Remembered for twice the time in which the server may send it again.
    const double secondsLeft = entry["lifetime"].ToDouble() - GameData::CorrectedCurrentTimeStamp();
    // The entry's lifetime is a point in time, not a duration: with 50 seconds left until then,
    // the message is kept for 100. The handle covers the case that the messenger is gone when the
    // timer fires. The message is erased by its uid, since its position in the store may have
    // shifted.
    engine::Timer::Start(static_cast<float>(2 * secondsLeft),
                         [self = engine::Handle(this), channel, message] {
                             if (self) std::erase(self->channelMessages[Index(channel)], message);
                         });
    // Comes last, so that a handler that queries the store already finds the message there.
    eventSubscribeHandlers[Index(channel)](message);
}

void BroadcastMessenger::Subscribe(const Handler& eventHandler, const std::vector<Channel>& channels) {
    // A subscription made while disabled is dropped, not kept for later, so callers have to
    // subscribe after the settings were parsed.
    if (!isEnabled) return;
    for (const Channel channel : channels)
        eventSubscribeHandlers[Index(channel)].Add(eventHandler);
}

void BroadcastMessenger::Unsubscribe(const Handler& eventHandler, const std::vector<Channel>& channels) {
    if (!isEnabled) return;
    for (const Channel channel : channels)
        eventSubscribeHandlers[Index(channel)].Remove(eventHandler);
}

BroadcastMessenger::Messages BroadcastMessenger::GetMessagesWithKey(Channel channel,
                                                                    std::string_view key) const {
    // Filters a copy, so the result stays valid when a timer or a new message changes the store.
    Messages found = channelMessages[Index(channel)];
    std::erase_if(found, [key](const BroadcastMessage& message) { return !message.HasKey(key); });
    return found;
}

std::optional<BroadcastMessage> BroadcastMessenger::First(const Messages& messages) {
    // The front is the oldest, because Receive appends.
    return messages.empty() ? std::nullopt : std::optional(messages.front());
}

std::string BroadcastMessenger::ToString() const {
    std::string text;
    for (const Channel channel : kChannels)
        text += engine::Format("{0}:\n{1}", engine::NameOf(channel), ToString(channel));
    return text;
}

std::string BroadcastMessenger::ToString(Channel channel) const {
    std::string text;
    int number = 0;
    for (const BroadcastMessage& message : channelMessages[Index(channel)])
        text += engine::Format("Message{0}:\n[{1}, {2}]\n", number++, message.UId(), message.ToString());
    return text;
}

}  // namespace VQ::Broadcast
