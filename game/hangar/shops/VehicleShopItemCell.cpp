/*
 * Fills one cell of the vehicle list from a catalogue record and redraws it when a vehicle is
 * bought. Init passes the record to the base class and sets the parts that stay fixed,
 * SetVehicleType colours the type icon, and UpdateElements refreshes what depends on the profile.
 * The record has to be a vehicle before SetVehicleType runs, since that method reads it unchecked.
 */
#include "game/hangar/shops/VehicleShopItemCell.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/VehicleInfo.h"

using namespace engine;

ENGINE_MEMBERS(VehicleShopItemCell, ShopItemCell) {
    members.Required("descriptionLabel", &VehicleShopItemCell::descriptionLabel);
    members.Required("tankTypeImage", &VehicleShopItemCell::tankTypeImage);
    members.Field("sprDoubleExp", &VehicleShopItemCell::sprDoubleExp);
    members.Field("waitingIndicator", &VehicleShopItemCell::waitingIndicator);
}

void VehicleShopItemCell::OnCreate() {
    subscriptions.Add(EventId::VehicleBought, {this, &VehicleShopItemCell::OnVehicleBought});
}

// Null when the cell has no record or its record is some other kind of EntityData.
std::shared_ptr<VehicleInfo> VehicleShopItemCell::Info() const {
    return std::dynamic_pointer_cast<VehicleInfo>(Data());
}

bool VehicleShopItemCell::HasDoubleExp() const {
    return std::ranges::count(profile->DoubleExpVehicles(), Data()->Id()) > 0;
}

void VehicleShopItemCell::Init(std::shared_ptr<EntityData> record, const SpriteAtlas* atlas) {
    ShopItemCell::Init(std::move(record), atlas);
    if (!Info() || !atlas) return;
    // Id 3 becomes "03", so the object is named btnVehicle_03 and the preview is looked up under
    // the same two digits.
    const std::string number = Format("{0:00}", Info()->Id());
    GetObject().SetName("btnVehicle_" + number);
    ShowWaitingIndicator(false);
    if (!SetPreview(*atlas, number)) LogError("Preview sprite with id: {0} not found!", number);
}

void VehicleShopItemCell::SetVehicleType(std::span<const Color> colorsForGroups,
                                         std::span<const std::shared_ptr<Sprite>> vehicleTypeSprites) {
    const auto type = static_cast<std::size_t>(Info()->tankType);
    // Groups count from 1 and colours from 0. A group of 0 wraps to a huge unsigned number, which
    // the size check below turns away.
    const auto group = static_cast<std::size_t>(Info()->vehicleGroup - 1);
    if (type < vehicleTypeSprites.size()) tankTypeImage->SetSprite(vehicleTypeSprites[type]);
    if (group < colorsForGroups.size()) tankTypeImage->SetColor(colorsForGroups[group]);
}

void VehicleShopItemCell::UpdateElements() {
    if (!CanDraw()) return;
    const auto info = Info();
    if (!info->Description().empty()) descriptionLabel->SetText(info->Description());
    // A coming vehicle hides its preview only when the locked image has a sprite to take its
    // place.
    sprImage->GetObject().SetActive(!info->IsComingSoon() || !sprLockedImage->GetSprite());
    sprLockedImage->GetObject().SetActive(info->IsComingSoon());
    DoubleExpSetActive(HasDoubleExp());
    DrawMarks(info->IsPurchased());
}
