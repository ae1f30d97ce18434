/*
 * Presents a prize to bound cells by caching its sprite and both texts and announcing them by
 * property name.
 */
#include "game/economy/rewards/EntityViewModel.h"

#include "game/app/EventId.h"

ENGINE_MEMBERS(EntityViewModel, ViewModelBase) {
    members.Property("Image", &EntityViewModel::Image);
    members.Property("Amount", &EntityViewModel::Amount);
    members.Property("VipAmount", &EntityViewModel::VipAmount);
    members.Property("BgType", &EntityViewModel::BgType);
    // The texts are stored as finished strings, so a language change has to read them from the
    // entity again.
    members.Step("UpdateElements", &EntityViewModel::UpdateElements)
        .OnEvent({EventId::AfterHangarInit, EventId::OnLanguageChange});
}

EntityViewModel::EntityViewModel(std::shared_ptr<Entities::IEntity> entity) : entity(std::move(entity)) {
    UpdateElements();
}

void EntityViewModel::UpdateElements() {
    Set(image, entity->Sprite(), "Image");
    Set(amount, entity->Text(), "Amount");
    Set(vipAmount, entity->VipText(), "VipAmount");
}
