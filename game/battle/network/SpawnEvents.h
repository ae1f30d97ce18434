// The room events that create bots, pick-ups and battle items on every client, the sender included.
//
//     BotSpawnEvent{.viewId = client.AllocateRoomViewId(), .templateName = "03_VL2_bot", ...}.Raise();
//     BotSpawnEvent::Withdraw(viewId);  // when the bot is removed, so that later joiners don't create it
//
// `Parse` takes what another client sent: it raises an engine::Error for a missing key or a value of another type.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Value.h"
#include "game/bots/BotBehaviours.h"

class TankData;
struct BonusInfo;

struct BotSpawnEvent {
    void Raise() const;
    static void Withdraw(int viewId);
    static BotSpawnEvent Parse(const engine::Value& content);

    int viewId = 0;
    std::string templateName;
    std::shared_ptr<TankData> vehicleData;
    BotBehaviours behaviour = BotBehaviours::Target;
    double kickBotAt = 0;  // on the room service's clock
    int vehicleId = 0;
    engine::Vector3 position;
    engine::Quaternion rotation;
};

struct BonusSpawnEvent {
    void Raise() const;
    static void Withdraw(int viewId);
    static BonusSpawnEvent Parse(const engine::Value& content);

    int viewId = 0;
    std::string templateName;
    engine::Vector3 position;
    bool isMapBonus = false;
    std::shared_ptr<BonusInfo> info;
};

struct BattleItemSpawnEvent {
    /// `isCached`: later joiners create it too, until it is withdrawn.
    void Raise(bool isCached) const;
    static void Withdraw(int viewId);
    static BattleItemSpawnEvent Parse(const engine::Value& content);

    int viewId = 0;
    std::string templateName;
    engine::Vector3 position;
    engine::Quaternion rotation;
    engine::Value data;  // the array of an InstantiationDataConsumable
};

/// Whether the player whose number the record carries is in the room, and logged in under its profile id.
bool IsRecordOfItsPlayer(const TankData& record);
