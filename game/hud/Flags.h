#pragma once

#include <memory>
#include <string_view>

#include "engine/base/Culture.h"
#include "engine/graphics/Sprite.h"
#include "game/model/GameData.h"

/// The flag of a country code in either case; the sprite "unknown" for a country that the atlas lacks.
inline std::shared_ptr<engine::Sprite> FindFlag(const engine::SpriteAtlas& flags,
                                                std::string_view countryCode) {
    const auto flag = flags.Find(engine::Culture::Invariant().Lower(countryCode));
    return flag ? flag : flags.Find(GameData::UNKNOWN_FLAG_NAME);
}
