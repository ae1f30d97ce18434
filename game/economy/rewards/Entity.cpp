/*
 * Turns server descriptions of prizes into entities with a sprite and two texts, one for ordinary
 * players and one for VIPs. The factory reads the type and picks the class, and the constructors
 * copy what they need from the description, so that later calls work on stored values. A missing
 * required table is logged and leaves defaults, while an unsupported type or an unknown consumable
 * throws.
 */
#include "game/economy/rewards/Entity.h"

#include <cmath>

#include "game/app/Clock.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/model/GameData.h"
#include "game/ports/IConsumablesModel.h"
#include "game/ui/binding/AtlasesManager.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::Extract;
using CollectionExtensions::ExtractOrDefault;
using engine::Value;

namespace Entities {
namespace {

/// Logs an error and returns an empty table when the key is missing.
Value RequiredTable(const Value& description, std::string_view key) {
    Value table = Value::Table();
    Extract(description, key, table);
    return table;
}

std::string DurationText(float seconds) {
    return Clock::GetTimerString(std::llrint(seconds), true);
}

}  // namespace

std::shared_ptr<IEntity> Entity::Factory::Create(const Value& description) {
    // Stays in force when the description has no type, which makes the prize a money prize.
    EntityTypes kind = EntityTypes::money;
    Extract(description, "type", kind);
    switch (kind) {
        case EntityTypes::money:
            return std::make_shared<MoneyEntity>(description);
        case EntityTypes::consumable:
            return std::make_shared<ConsumableEntity>(description, consumablesModel);
        case EntityTypes::cam:
        case EntityTypes::decal:
            return std::make_shared<BodykitEntity>(kind, description);
        default:
            throw engine::Error(engine::Format("A prize of type {0} is not implemented", kind));
    }
}

Entity::Entity(EntityTypes kind, const Value& description) {
    type = kind;
    Extract(description, "backColor", bgType, false);
    // An optional price; MoneyEntity replaces it with the prize's own sum.
    if (description["price"].IsTable()) price = VQ::Price::FromDictionary(description["price"]);
}

SpriteEntity Entity::Icon(std::string name) const {
    return {AtlasesManager::GetAtlasIdForEntity(type), std::move(name)};
}

// --- Money

MoneyEntity::MoneyEntity(const Value& description) : Entity(EntityTypes::money, description) {
    const auto read = [](const Value& money) {
        // A missing or empty table becomes a default price, so Text and VipText have something to
        // dereference.
        return money.Size() > 0 ? VQ::Price::FromDictionary(money) : VQ::Price();
    };
    price = read(RequiredTable(description, "money"));
    vipPrice = read(description["vipMoney"]);
}

SpriteEntity MoneyEntity::Sprite() const {
    return Icon(price->GetBankSpriteByPriceRange());
}

// --- Consumables

ConsumableEntity::ConsumableEntity(const Value& description, const IConsumablesModel& consumablesModel)
    : Entity(EntityTypes::consumable, description) {
    const Value consumable = RequiredTable(description, "consumable");
    id = ExtractOrDefault<int>(consumable, "id");
    // The same number is a count for ordinary consumables and hours for super weapons, so it is
    // read as a double and kept in both forms: 2.5 gives an amount of 2 and a lifetime of 2.5.
    const auto ordinary = ExtractOrDefault<double>(consumable, "amount");
    const auto forVip = ExtractOrDefault<double>(consumable, "vipAmount");
    amount = Value(std::trunc(ordinary)).ToInt();
    vipAmount = Value(std::trunc(forVip)).ToInt();
    lifetime = static_cast<float>(ordinary);
    vipLifetime = static_cast<float>(forVip);

    const auto* record = consumablesModel.InfoModels().Find(id);
    // Sprite and Describe use the model unchecked, so an entity without one must not come into
    // being.
    if (!record)
        throw engine::Error(
            engine::Format("ConsumableEntity: Can't find consumableInfoModel with id {0}", id));
    consumableInfoModel = *record;
}

SpriteEntity ConsumableEntity::Sprite() const {
    return Icon(consumableInfoModel->Icon());
}

std::string ConsumableEntity::Describe(int count, float hours) const {
    // Hours become seconds here: 2.5 hours are shown as a duration of 9000 seconds.
    return consumableInfoModel->IsSuperWeapon() ? DurationText(hours * Clock::HOUR_SECONDS)
                                                : GameData::GetCultureSpecificFormatOfNumber(count);
}

// --- Camouflages and decals

BodykitEntity::BodykitEntity(EntityTypes kind, const Value& description) : Entity(kind, description) {
    const Value kit = RequiredTable(description, kind == EntityTypes::cam ? "camouflage" : "decal");
    id = ExtractOrDefault<int>(kit, "id");
    // Already in seconds, unlike a consumable's hours: 86400 is one day.
    lifetime = static_cast<float>(ExtractOrDefault<int>(kit, "lifetime"));
    vipLifetime = static_cast<float>(ExtractOrDefault<int>(kit, "vipLifeTime"));
}

SpriteEntity BodykitEntity::Sprite() const {
    return Icon(engine::Format("{0:00}", id));
}
std::string BodykitEntity::Text() const {
    return DurationText(lifetime);
}
std::string BodykitEntity::VipText() const {
    return DurationText(vipLifetime);
}

}  // namespace Entities
