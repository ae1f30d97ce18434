#pragma once

#include <memory>

#include "game/ports/IEntity.h"

/// A sector of the fortune wheel.
struct RoulettItemInfo {
    int sector = 0;  // from 1
    BgType bgType = BgType::None;
    std::shared_ptr<Entities::IEntity> entity;  // the prize
};
