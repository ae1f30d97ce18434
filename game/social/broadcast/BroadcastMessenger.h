// Messages from one player to many, relayed by the game server: it decides who gets a message, and adds it to their next
// responses.
#pragma once

#include <array>
#include <span>

#include "engine/base/Delegate.h"
#include "game/server/IManager.h"
#include "game/social/broadcast/BroadcastMessage.h"

class JsonPrefs;

namespace VQ::Broadcast {

/// Where a message is sent from, and to whom.
ENGINE_ENUM(ActionArea, Battle = 0, Hangar = 1, Account = 2)
ENGINE_ENUM(Channel, Country = 0, Friends = 1, Clan = 2)
inline constexpr std::array kChannels{Channel::Country, Channel::Friends, Channel::Clan};

struct BroadcastActionAreaSettings {
    explicit BroadcastActionAreaSettings(const JsonPrefs& area);

    bool IsActive(Channel channel) const {
        return (ChannelsActivityMask >> static_cast<int>(channel) & 1) != 0;
    }
    std::vector<Channel> GetActiveChannelsList() const;
    std::string ToString() const;

    int LifeTime;  // in seconds; only the server uses it
    int ChannelsActivityMask = 0;
};

/// Disabled until the options enable it; while it is, it neither sends, receives nor takes subscriptions.
class BroadcastMessenger : public engine::Object {
public:
    using Handler = engine::Delegate<void(const BroadcastMessage&)>;
    using Messages = std::vector<BroadcastMessage>;

    static constexpr std::string_view MESSENGER_ROUTE = "/messenger/broadcast";

    explicit BroadcastMessenger(Http::IManager& http) : http(http) {}

    /// Takes the whole options tree.
    void ParseBroadcastSettings(const JsonPrefs& prefs);
    bool IsEnabled() const { return isEnabled; }
    bool IsChannelActive(ActionArea actionArea, Channel channel) const;
    std::vector<Channel> GetActiveActionAreaChannelsList(ActionArea actionArea) const;

    /// To those of the channels that the area allows. It does not retry.
    void SendMessage(Http::IManager::Callback successCallback, Http::IManager::Callback failCallback,
                     const BroadcastMessage& broadcastMessage, ActionArea actionArea,
                     const std::vector<Channel>& channels);

    /// Takes profile data or changes. Each message reaches the handlers of its channel once.
    void ParseBroadcastMessages(const JsonPrefs& prefs);
    void Subscribe(const Handler& eventHandler, const std::vector<Channel>& channels);
    void Unsubscribe(const Handler& eventHandler, const std::vector<Channel>& channels);

    // --- The messages that were received lately, oldest first
    Messages GetMessagesWithKey(Channel channel, std::string_view key) const;
    template <class T>
    Messages GetMessagesWithValue(Channel channel, std::string_view key, const T& value) const {
        Messages found = GetMessagesWithKey(channel, key);
        std::erase_if(found,
                      [&](const BroadcastMessage& message) { return message.GetValue<T>(key) != value; });
        return found;
    }
    std::optional<BroadcastMessage> GetFirstMessageWithKey(Channel channel, std::string_view key) const {
        return First(GetMessagesWithKey(channel, key));
    }
    template <class T>
    std::optional<BroadcastMessage> GetFirstMessageWithValue(Channel channel, std::string_view key,
                                                             const T& value) const {
        return First(GetMessagesWithValue(channel, key, value));
    }
    std::string ToString() const;
    std::string ToString(Channel channel) const;

    std::map<ActionArea, BroadcastActionAreaSettings> ActionAreaSettings;

private:
    static std::size_t Index(Channel channel) { return static_cast<std::size_t>(channel); }
    static std::optional<BroadcastMessage> First(const Messages& messages);
    void Receive(Channel channel, const engine::Value& entry);

    Http::IManager& http;
    bool isEnabled = false;
    std::array<Messages, kChannels.size()> channelMessages;
    std::array<engine::Event<const BroadcastMessage&>, kChannels.size()> eventSubscribeHandlers;
};

}  // namespace VQ::Broadcast
