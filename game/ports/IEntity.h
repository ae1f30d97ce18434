#pragma once

#include <memory>

#include "engine/base/Value.h"

namespace Entities {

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
