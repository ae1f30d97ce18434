// The kinds of prizes, read from the server's descriptions:
//
//     {"type": "money", "backColor": "Gold", "money": {"currency": "Gold", "value": 5}, "vipMoney": {...}}
//     {"type": "consumable", "consumable": {"id": 3, "amount": 2, "vipAmount": 3}}
//     {"type": "cam", "camouflage": {"id": 7, "lifetime": 86400, "vipLifeTime": 172800}}      // "decal" likewise
#pragma once

#include "game/ports/IEntity.h"

class IConsumableInfoModel;
class IConsumablesModel;

namespace Entities {

class Entity : public IEntity {
public:
    class Factory : public IEntityFactory {
    public:
        explicit Factory(IConsumablesModel& consumablesModel) : consumablesModel(consumablesModel) {}
        std::shared_ptr<IEntity> Create(const engine::Value& description) override;

    private:
        IConsumablesModel& consumablesModel;
    };

protected:
    Entity(EntityTypes kind, const engine::Value& description);
    /// That icon of the atlas for its type.
    SpriteEntity Icon(std::string name) const;
};

class MoneyEntity : public Entity {
public:
    explicit MoneyEntity(const engine::Value& description);
    SpriteEntity Sprite() const override;
    std::string Text() const override { return price->LocalizedValue(); }
    std::string VipText() const override { return vipPrice->LocalizedValue(); }
};

class ConsumableEntity : public Entity {
public:
    ConsumableEntity(const engine::Value& description, const IConsumablesModel& consumablesModel);
    SpriteEntity Sprite() const override;
    std::string Text() const override { return Describe(amount, lifetime); }
    std::string VipText() const override { return Describe(vipAmount, vipLifetime); }

private:
    std::string Describe(int count, float hours) const;

    std::shared_ptr<IConsumableInfoModel> consumableInfoModel;
};

/// A camouflage or a decal, for a limited time.
class BodykitEntity : public Entity {
public:
    /// `kind` is cam or decal.
    BodykitEntity(EntityTypes kind, const engine::Value& description);
    SpriteEntity Sprite() const override;
    std::string Text() const override;
    std::string VipText() const override;
};

}  // namespace Entities
