// What a networked object is created from: typed views of the list in NetworkView::Payload().
//
//     const auto data = InstantiationDataBase::Parse<InstantiationDataBot>(view.Payload());
#pragma once

#include <memory>

#include "engine/base/Value.h"
#include "game/bots/BotBehaviours.h"

class TankData;
struct BonusInfo;
class InstantiationDataBot;
class InstantiationDataConsumableWeapon;
class InstantiationDataSuperWeapon;

class InstantiationDataBase {
public:
    virtual ~InstantiationDataBase() = default;
    virtual engine::Value GetObjectArray() const = 0;
    /// An engine::Error at the first element that has another type than the layout demands.
    virtual void Parse(const engine::Value& rawData) = 0;

    template <class T>
    static T Parse(const engine::Value& rawData) {
        T record;
        record.Parse(rawData);
        return record;
    }
};

/// [record, super weapon id, vehicle id]
class InstantiationDataPlayer : public InstantiationDataBase {
public:
    static InstantiationDataPlayer Create(std::shared_ptr<TankData> vehicleData, int superWeaponId,
                                          int vehicleId);
    engine::Value GetObjectArray() const override;
    void Parse(const engine::Value& rawData) override;

    bool HasSuperWeapon() const { return SuperWeaponId > 0; }
    /// An engine::Error for a player's payload.
    const InstantiationDataBot& AsBot() const;

    std::shared_ptr<TankData> VehicleData;
    int SuperWeaponId = 0;  // 0 for none
    int VehicleId = 0;      // in the catalogue
};

/// [record, behaviour, removal time, super weapon id, vehicle id]
class InstantiationDataBot : public InstantiationDataPlayer {
public:
    static InstantiationDataBot Create(std::shared_ptr<TankData> vehicleData, BotBehaviours botBehaviour,
                                       double kickBotAt, int superWeaponId, int vehicleId);
    engine::Value GetObjectArray() const override;
    void Parse(const engine::Value& rawData) override;

    BotBehaviours BotBehaviour = BotBehaviours::Target;
    double KickBotAt = 0;  // on the room service's clock
};

/// [owner id, consumable id]
class InstantiationDataConsumable : public InstantiationDataBase {
public:
    static InstantiationDataConsumable Create(int ownerId, int consumableId);
    engine::Value GetObjectArray() const override;
    void Parse(const engine::Value& rawData) override;

    /// An engine::Error for a payload of another kind.
    const InstantiationDataConsumableWeapon& AsConsumableWeapon() const;
    const InstantiationDataSuperWeapon& AsSuperWeapon() const;

    int OwnerId = 0;  // the player who used it
    int ConsumableId = 0;
};

/// [owner id, consumable id, target id, aim point]: the layout that both kinds of aimed items share.
class InstantiationDataAimed : public InstantiationDataConsumable {
public:
    engine::Value GetObjectArray() const override;
    void Parse(const engine::Value& rawData) override;

    int TargetId = 0;
    engine::Vector3 AimPointLocalToTarget;
};

class InstantiationDataConsumableWeapon : public InstantiationDataAimed {
public:
    static InstantiationDataConsumableWeapon Create(int ownerId, int consumableId, int targetId,
                                                    engine::Vector3 aimPointLocalToTarget);
};

class InstantiationDataSuperWeapon : public InstantiationDataAimed {
public:
    static InstantiationDataSuperWeapon Create(int ownerId, int consumableId, int targetId,
                                               engine::Vector3 aimPointLocalToTarget);
};

/// [record]
class InstantiationDataBonus : public InstantiationDataBase {
public:
    static InstantiationDataBonus Create(std::shared_ptr<::BonusInfo> bonusInfo);
    engine::Value GetObjectArray() const override;
    void Parse(const engine::Value& rawData) override;

    std::shared_ptr<::BonusInfo> BonusInfo;
};
