#pragma once

#include <memory>

#include "engine/base/Enum.h"
#include "engine/base/Value.h"

namespace Entities {

ENGINE_ENUM(EntityTypes, money = 0, consumable = 1, cam = 2, decal = 3, vip = 4, consumableKit = 5)

/// A reward of any kind.
class IEntity {
public:
    virtual ~IEntity() = default;
};

class IEntityFactory {
public:
    virtual ~IEntityFactory() = default;
    /// From its description; null for a kind that nobody knows.
    virtual std::shared_ptr<IEntity> Create(const engine::Value& description) = 0;
};

}  // namespace Entities
