#pragma once

#include <memory>

#include "engine/base/Enum.h"
#include "game/ports/IEntity.h"

/// The colour behind a prize.
ENGINE_ENUM(BgType, None = 0, Silver = 1, Gold = 2, Green = 3, Red = 4)

/// A sector of the fortune wheel.
struct RoulettItemInfo {
    int sector = 0;  // from 1
    BgType bgType = BgType::None;
    std::shared_ptr<Entities::IEntity> entity;  // the prize
};
