/*
 * MoreGamesController creates an item for each title with a store id, and the item fills itself
 * from its GamePromo. FindOffer ties a title to the server's list in GameData; its result decides
 * both whether MoreGamesButton stays visible and whether an item can show a reward. Pressing an
 * item hands the title's package to LaunchOrOpenStore. An item needs Initialize before its other
 * methods, as they use the title and profile set there.
 */
#include "game/services/promotion/MoreGamesController.h"

#include <algorithm>

#include "engine/services/Container.h"
#include "engine/system/Device.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/services/promotion/AppLauncher.h"
#include "game/ui/widgets/PriceRenderer.h"

using engine::Platform;
using Vequor::Offers::GameOffer;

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

ENGINE_MEMBERS(MoreGamesButton, engine::Component) {
    members.Required("window", &MoreGamesButton::window);
}

ENGINE_MEMBERS(OurGamePromoItem, engine::Component) {
    members.Required("promoImage", &OurGamePromoItem::promoImage);
    members.Required("lblGameName", &OurGamePromoItem::lblGameName);
    members.Required("priceRenderer", &OurGamePromoItem::priceRenderer);
    members.Required("offerWrapper", &OurGamePromoItem::offerWrapper);
    members.Operation("OpenApp", &OurGamePromoItem::OpenApp);
    members.Service(&OurGamePromoItem::activity);
}

const std::string& MoreGamesController::GamePromo::StoreId() const {
    return GameData::IsGame(Game::AmazonBuild) ? amazonBundleId : googleBundleId;
}

const GameOffer* MoreGamesController::GamePromo::FindOffer() const {
    const std::string& package = engine::CurrentPlatform() == Platform::IPhone ? iosId : StoreId();
    // An empty package is refused before the search, so it can't match an offer whose bundle id is
    // empty as well.
    if (!engine::IsPhone() || package.empty()) return nullptr;
    // The first offer with this bundle id decides: if it is disabled, the result is null even if
    // an enabled one follows. The pointer leads into GameData's list and is good only while that
    // list is unchanged.
    const auto offer = std::ranges::find(GameData::gamesOffers, package, &GameOffer::bundleId);
    return offer != GameData::gamesOffers.end() && offer->enabled ? &*offer : nullptr;
}

void MoreGamesButton::OnCreate() {
    // The titles are read from the window's template, so the window need not be created for this.
    // A null offer counts as false, and an empty list hides the button too.
    if (std::ranges::none_of(window->gamesList, &MoreGamesController::GamePromo::FindOffer))
        GetObject().SetActive(false);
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
    // The title is copied, so the item doesn't depend on the controller's list. The profile is
    // kept as a pointer and must outlive the item.
    promo = title;
    profile = &player;
    promoImage->SetSprite(atlas.Find(promo.spriteName));
    lblGameName->SetText(promo.displayName);
    UpdateElements();
}

void OurGamePromoItem::UpdateElements() {
    // Hidden first, so that the early return below can't leave a badge from a previous call.
    offerWrapper->SetActive(false);
    const GameOffer* offer = promo.FindOffer();
    if (!offer || offer->award.Value <= 0) return;
    const VequorOffersStates* state = profile->VequorOffers().Find(offer->id);
    // A title the profile has no state for counts as not installed and keeps its badge; of the
    // known states, Installed alone removes it.
    offerWrapper->SetActive(!state || *state != VequorOffersStates::Installed);
    priceRenderer->SetPrice(offer->award);
}

void OurGamePromoItem::OpenApp() {
    // StoreId makes the same edition test, so the package and the store it is looked up in match.
    LaunchOrOpenStore(*activity, promo.StoreId(), GameData::IsGame(Game::AmazonBuild));
}
