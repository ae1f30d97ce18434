#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "game/model/Game.h"
#include "game/model/catalogue/EntityData.h"
#include "game/model/catalogue/ModuleType.h"

/// A vehicle of the catalogue.
class VehicleInfo : public EntityData {
public:
    /// Armor is the vehicle's health, RoF its rate of fire, IRCMRoF that of its countermeasures.
    ENGINE_NESTED_ENUM(VehicleParameter, None = 0, Armor = 1, Damage = 2, Speed = 3, RoF = 4, Count = 5,
                       RocketDamage = 6, IRCMRoF = 7)
    ENGINE_NESTED_ENUM(TankType, Light = 0, Medium = 1, Heavy = 2, Killer = 3)

    /// One number for each parameter.
    class Parameters {
    public:
        float& operator[](VehicleParameter parameter) { return values[static_cast<std::size_t>(parameter)]; }
        float operator[](VehicleParameter parameter) const {
            return values[static_cast<std::size_t>(parameter)];
        }
        friend bool operator==(const Parameters&, const Parameters&) = default;

    private:
        std::array<float, 8> values{};
    };
    /// The parameters of a vehicle, in display order.
    static constexpr VehicleParameter kAllParameters[] = {
        VehicleParameter::Armor, VehicleParameter::Damage, VehicleParameter::RocketDamage,
        VehicleParameter::Speed, VehicleParameter::RoF,    VehicleParameter::IRCMRoF};

    /// What one level of a module adds to the parameters of its kind, compared with level 0.
    struct ModuleUpgrade {
        static ModuleUpgrade FromDictionary(const engine::Value& dict);
        engine::Value ToDictionary() const;

        float primaryGain = 0, secondaryGain = 0;
    };

    /// Throws when it has no name.
    VehicleInfo(const JsonPrefs& data, IProfile& profile);

    ShopItemType Type() const override { return ShopItemType::Vehicle; }
    std::string Description() const override { return vehicleName; }
    /// An owned vehicle is never locked.
    bool LockCondition() const override;
    bool IsPurchased() const;

    /// The steps of a module; the first one leads to level 1.
    std::span<const ModuleUpgrade> ModuleUpgrades(ModuleType type) const;
    int ModuleUpgradesMaxLevel(ModuleType type) const {
        return static_cast<int>(ModuleUpgrades(type).size());
    }

    std::string HangarShopItemSprite() const;
    /// Its models are "07_VL2_hangar", "07_VL2_battle" and "07_VL2_bot".
    std::string TemplateName() const;
    std::string TemplateNameHangar() const { return TemplateNameFor("hangar"); }
    std::string TemplateNameBattle() const { return TemplateNameFor("battle"); }
    std::string TemplateNameBot() const { return TemplateNameFor("bot"); }
    /// False in the titles whose templates still have their legacy names.
    static bool UseProperTemplateName(Game title);
    /// TemplateName with that suffix, or the title's legacy name with a logged warning.
    std::string TemplateNameFor(std::string_view suffix, Game title) const;
    std::string TemplateNameFor(std::string_view suffix) const;

    /// The localization key of a parameter's name.
    static std::string GetParameterLocKey(VehicleParameter parameter);

    std::string vehicleName;  // with non-breaking spaces
    int vehicleGroup;
    bool isIgnoringCritHits;
    TankType tankType;
    Parameters baseParams;

private:
    engine::OrderedMap<ModuleType, std::vector<ModuleUpgrade>> moduleUpgrades;
};
