#pragma once

#include <string>

#include "engine/base/Enum.h"

ENGINE_ENUM(AtlasId, Bank = 1, ClansImages = 2, DecalIcons = 3, HangarGui = 4, PatternIcons = 5,
            SplashScreens = 6, VequorAdsOffers = 7, TanksPreview = 8, BattleGui = 100, Consumables = 200,
            CountryFlags = 201, Universal = 202, Common = 300)

/// Identifies a sprite by name, so that view models need not hold assets. An empty name means no sprite.
struct SpriteEntity {
    ::AtlasId AtlasId = ::AtlasId::Common;
    std::string SpriteName;

    explicit operator bool() const { return !SpriteName.empty(); }
    friend bool operator==(const SpriteEntity&, const SpriteEntity&) = default;
};
