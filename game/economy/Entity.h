// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IEntity.h"

namespace Entities {

/// A reward as the server describes it.
class Entity : public IEntity {
public:
    class Factory : public IEntityFactory {
    public:
        std::shared_ptr<IEntity> Create(const engine::Value& description) override {
            return std::make_shared<Entity>(description);
        }
    };

    explicit Entity(engine::Value description) : description(std::move(description)) {}

    const engine::Value description;
};

}  // namespace Entities
