#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/model/Price.h"

/// One camouflage or decal of the catalogue as stored fields, for tools that author the catalogue.
class BodykitInEditor : public engine::Component {
    ENGINE_CLASS(BodykitInEditor)
public:
    engine::Value ToDictionary() const;
    /// What is missing becomes 0.
    void LoadFromDictionary(const engine::Value& dict);

    int id = 0, availabilityLevel = 0, position = 0;
    bool isHidden = false, isVip = false;
    double lifetime = 0;  // in hours
    float damageGain = 0, rocketDamageGain = 0, speedGain = 0, armorGain = 0, rofGain = 0, ircmRofGain = 0;
    std::vector<VQ::Price> pricesToGroups;
};
