// What most events carry. Features declare the payloads of their own events, such as game/battle/BattleEvents.h.
#pragma once

#include "game/app/EventInfo.h"
#include "game/model/records/BonusType.h"

/// Events about one player or his vehicle: VehicleRespawned, VehicleExploded, PlayerDisconnected ...
struct PlayerEvent {
    int playerId = 0;

    using Payload = EventInfo_I;
    auto Fields() { return std::tie(playerId); }
};

/// Events about something chosen, bought or finished: VehicleSelected, DecalSelected, TutorialCompleted ...
struct ItemEvent {
    int id = 0;

    using Payload = EventInfo_I;
    auto Fields() { return std::tie(id); }
};

/// GoldAcquired, FuelUpdated, TimerTick (the seconds that the battle still lasts) and others that count something.
struct AmountEvent {
    int amount = 0;

    using Payload = EventInfo_I;
    auto Fields() { return std::tie(amount); }
};

/// Something was switched or shown: ZoomStateChanged, HighPingAlarm, OnStatTableChangeVisibility ...
struct SwitchEvent {
    bool isOn = false;

    using Payload = EventInfo_B;
    auto Fields() { return std::tie(isOn); }
};

/// RealtimeDisconnectWithCause, RewardedVideoClicked
struct TextEvent {
    std::string text;

    using Payload = EventInfo_S;
    auto Fields() { return std::tie(text); }
};

/// ProfileMoneyChange
struct MoneyEvent {
    int gold = 0, silver = 0;

    using Payload = EventInfo_II;
    auto Fields() { return std::tie(gold, silver); }
};

/// ItemTaken
struct ItemTakenEvent {
    BonusType type = BonusType::None;
    int amount = 0;
    int takerId = 0;

    using Payload = EventInfo_III;
    auto Fields() { return std::tie(type, amount, takerId); }
};

/// ConsumableUsed
struct ConsumableUsedEvent {
    int playerId = 0;
    int consumableId = 0;

    using Payload = EventInfo_II;
    auto Fields() { return std::tie(playerId, consumableId); }
};
