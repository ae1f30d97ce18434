#pragma once

#include "game/ports/IEntity.h"
#include "game/ui/binding/ViewModelBase.h"

/// A prize as a cell shows it. Its owner knows which of the two amounts is the player's.
class EntityViewModel : public ViewModelBase {
    ENGINE_CLASS(EntityViewModel)
public:
    explicit EntityViewModel(std::shared_ptr<Entities::IEntity> entity);

    const SpriteEntity& Image() const { return image; }
    const std::string& Amount() const { return amount; }
    const std::string& VipAmount() const { return vipAmount; }
    ::BgType BgType() const { return entity->BgType(); }

private:
    void UpdateElements();

    const std::shared_ptr<Entities::IEntity> entity;
    SpriteEntity image;
    std::string amount, vipAmount;
};
