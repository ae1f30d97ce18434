// Prizes of the daily bonus, the fortune wheel and the consumable kits. They are descriptions only; the server grants
// them.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"
#include "game/model/Price.h"
#include "game/ui/binding/SpriteEntity.h"

/// The colour behind a prize.
ENGINE_ENUM(BgType, None = 0, Silver = 1, Gold = 2, Green = 3, Red = 4)

namespace Entities {

ENGINE_ENUM(EntityTypes, money = 0, consumable = 1, cam = 2, decal = 3, vip = 4, consumableKit = 5)

/// A prize of any kind; immutable.
class IEntity {
public:
    virtual ~IEntity() = default;

    EntityTypes Type() const { return type; }
    ::BgType BgType() const { return bgType; }
    /// In its catalogue; 0 for money.
    int Id() const { return id; }
    /// The amount of a money prize; for other kinds, the price given in the description.
    const std::optional<VQ::Price>& Price() const { return price; }
    const std::optional<VQ::Price>& VipPrice() const { return vipPrice; }
    /// Of consumables.
    int Amount() const { return amount; }
    int VipAmount() const { return vipAmount; }
    /// Seconds for camouflages and decals, hours for super weapons.
    float LifeTime() const { return lifetime; }
    float VipLifeTime() const { return vipLifetime; }

    // --- How it is shown
    virtual SpriteEntity Sprite() const { return {}; }
    virtual std::string Text() const { return {}; }
    virtual std::string VipText() const { return {}; }

protected:
    EntityTypes type = EntityTypes::money;
    ::BgType bgType = ::BgType::None;
    int id = 0, amount = 0, vipAmount = 0;
    float lifetime = 0, vipLifetime = 0;
    std::optional<VQ::Price> price, vipPrice;
};

class IEntityFactory {
public:
    virtual ~IEntityFactory() = default;
    /// Throws an engine::Error for a kind that can't be a prize, and for an unknown consumable.
    virtual std::shared_ptr<IEntity> Create(const engine::Value& description) = 0;
};

}  // namespace Entities
