#pragma once

#include <string>
#include <vector>

#include "game/consumables/ConsumableItemModel.h"
#include "game/model/Price.h"
#include "game/ui/binding/SpriteEntity.h"

ENGINE_ENUM(SuperWeaponType, None = 0, MachineGun = 1, AGS = 2, ATGW = 3)
/// Who receives a consumable's effects; None is its user.
ENGINE_ENUM(ConsumableTargetType, None = 0, Friend = 1, Enemy = 2)

/// One entry of the server's "consumables".
struct ConsumableRecord {
    int id = 0;
    std::string name = {}, localizationKey = {}, icon = {}, templateName = {};
    int position = 0, availabilityLevel = 0;
    bool isHidden = false, isVip = false, isSpecial = false, isSuperWeapon = false, isTutorial = false;
    VQ::Price price = {};
    int countToBuy = 0, maxInBattle = 0, lifetime = 0;
    ConsumableTargetType target = ConsumableTargetType::None;
    float firstDelay = 0, reloadTime = 0, duration = 0;
    std::vector<VehicleEffect> effects = {};
    ConsumableItemModel item{};
};

/// A consumable of the catalogue. Immutable: new options replace the whole catalogue.
class IConsumableInfoModel {
public:
    virtual ~IConsumableInfoModel() = default;

    int Id() const { return record.id; }
    const std::string& Name() const { return record.name; }
    ::AtlasId AtlasId() const { return ::AtlasId::Consumables; }
    const std::string& Icon() const { return record.icon; }
    const std::string& LocalizationKey() const { return record.localizationKey; }
    /// In the player's language. The description may quote the effects.
    virtual std::string LocalizedDescription() const = 0;
    virtual std::string LocalizedBonus() const = 0;

    // --- In the shop
    /// Of one pack, for this player.
    virtual VQ::Price Price() const = 0;
    int CountToBuy() const { return record.countToBuy; }
    /// Hours for which a super weapon is rented.
    int Lifetime() const { return record.lifetime; }
    int Position() const { return record.position; }
    int AvailabilityLevel() const { return record.availabilityLevel; }
    bool IsHidden() const { return record.isHidden; }
    bool IsSpecial() const { return record.isSpecial; }
    bool IsVip() const { return record.isVip; }
    virtual bool IsEnabledByVipStatus() const = 0;

    // --- In battle; times in seconds
    int MaxInBattle() const { return record.maxInBattle; }
    float FirstDelay() const { return record.firstDelay; }
    float ReloadTime() const { return record.reloadTime; }
    float Duration() const { return record.duration; }
    ConsumableTargetType TargetType() const { return record.target; }
    const std::vector<VehicleEffect>& Effects() const { return record.effects; }
    /// Its effect on that parameter of a friend or an enemy; null when it has none, or affects only its user.
    const VehicleEffect* FindTargetedEffect(VehicleEffect::ParameterType parameter) const;
    /// Its only effect is on the vehicle's health.
    bool IsHealthKit() const;
    /// Of its battle item; empty without one.
    const std::string& TemplateName() const { return record.templateName; }
    const ConsumableItemModel& Item() const { return record.item; }
    /// A super weapon needs a target, and is not used up.
    bool IsSuperWeapon() const { return record.isSuperWeapon; }
    ::SuperWeaponType SuperWeaponType() const;
    /// Lent to the player for the battle tutorial.
    bool IsTutorial() const { return record.isTutorial; }

protected:
    explicit IConsumableInfoModel(ConsumableRecord record) : record(std::move(record)) {}

    const ConsumableRecord record;
};
