#include "game/services/promotion/MoreGamesController.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/services/Container.h"
#include "engine/system/Device.h"
#include "engine/system/WebRequest.h"
#include "game/app/HelpTools.h"
#include "game/economy/PriceRenderer.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"

using engine::Platform;

ENGINE_MEMBERS(MoreGamesController::GamePromo) {
    members.Field("displayName", &GamePromo::displayName);
    members.Field("id", &GamePromo::id);
    members.Field("spriteName", &GamePromo::spriteName);
    members.Field("googleBundleId", &GamePromo::googleBundleId);
    members.Field("amazonBundleId", &GamePromo::amazonBundleId);
    members.Field("iosId", &GamePromo::iosId);
}

ENGINE_MEMBERS(MoreGamesController, engine::Component) {
    members.Required("promoItemTemplate", &MoreGamesController::promoItemTemplate);
    members.Required("spriteAtlas", &MoreGamesController::spriteAtlas);
    members.Required("container", &MoreGamesController::container);
    members.Field("gamesList", &MoreGamesController::gamesList);
    members.Service(&MoreGamesController::profile);
    members.Service(&MoreGamesController::instantiator);
}

ENGINE_MEMBERS(OurGamePromoItem, engine::Component) {
    members.Required("promoImage", &OurGamePromoItem::promoImage);
    members.Required("lblGameName", &OurGamePromoItem::lblGameName);
    members.Required("priceRenderer", &OurGamePromoItem::priceRenderer);
    members.Required("offerWrapper", &OurGamePromoItem::offerWrapper);
    members.Operation("OpenApp", &OurGamePromoItem::OpenApp);
}

const std::string& MoreGamesController::GamePromo::StoreId() const {
    return GameData::IsGame(Game::AmazonBuild) ? amazonBundleId : googleBundleId;
}

void MoreGamesController::OnCreate() {
    for (const GamePromo& promo : gamesList) {
        if (!promo.StoreId().empty())
            instantiator->Create(promoItemTemplate, container.Get())
                .Initialize(promo, *spriteAtlas, *profile);
    }
}

void OurGamePromoItem::Initialize(const MoreGamesController::GamePromo& title,
                                  const engine::SpriteAtlas& atlas, IProfile& player) {
    promo = title;
    profile = &player;
    promoImage->SetSprite(atlas.Find(promo.spriteName));
    lblGameName->SetText(promo.displayName);
    UpdateElements();
}

void OurGamePromoItem::UpdateElements() {
    offerWrapper->SetActive(false);
    const Platform platform = engine::CurrentPlatform();
    if (platform != Platform::Android && platform != Platform::IPhone) return;
    const std::string& package = platform == Platform::IPhone ? promo.iosId : promo.StoreId();
    const auto offer =
        std::ranges::find(GameData::gamesOffers, package, &Vequor::Offers::GameOffer::bundleId);
    if (offer == GameData::gamesOffers.end() || !offer->enabled || offer->award.Value <= 0) return;
    const VequorOffersStates* state = profile->VequorOffers().Find(offer->id);
    offerWrapper->SetActive(!state || *state != VequorOffersStates::Installed);
    priceRenderer->SetPrice(offer->award);
}

void OurGamePromoItem::OpenApp() {
    if (engine::StartPackage(promo.StoreId())) return engine::LogInfo("Intent was found, launching activity");
    engine::LogInfo("Launch Intent not found. Sending user to market");
    const char* const store =
        GameData::IsGame(Game::AmazonBuild) ? "amzn://apps/android?p=" : "market://details?id=";
    HelpTools::OpenURL(store + engine::UrlEncode(promo.StoreId()));
}
