// The list of the family's other titles.
#pragma once

#include "engine/content/Template.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/model/records/GameOffer.h"

class IAndroidActivity;
class IProfile;
class OurGamePromoItem;
class PriceRenderer;
namespace engine {
class Container;
}

/// Lists those of its titles that are in this edition's store.
class MoreGamesController : public engine::Component {
    ENGINE_CLASS(MoreGamesController)
public:
    struct GamePromo {
        ENGINE_RECORD(GamePromo)
        /// Its package in the store of this edition; empty when it isn't sold there.
        const std::string& StoreId() const;
        /// The server's install offer for it on this platform; null when there is no enabled one.
        const Vequor::Offers::GameOffer* FindOffer() const;

        std::string displayName, id, spriteName, googleBundleId, amazonBundleId, iosId;
    };

    std::vector<GamePromo> gamesList;

protected:
    void OnCreate() override;

private:
    engine::TemplateOf<OurGamePromoItem> promoItemTemplate;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
    engine::Handle<engine::SceneObject> container;
    IProfile* profile = nullptr;
    engine::Container* instantiator = nullptr;
};

/// Hides the button that opens the list, unless the server promotes one of its titles.
class MoreGamesButton : public engine::Component {
    ENGINE_CLASS(MoreGamesButton)
protected:
    void OnCreate() override;

private:
    engine::TemplateOf<MoreGamesController> window;
};

/// One title of the list.
class OurGamePromoItem : public engine::Component {
    ENGINE_CLASS(OurGamePromoItem)
public:
    void Initialize(const MoreGamesController::GamePromo& promo, const engine::SpriteAtlas& atlas,
                    IProfile& profile);
    /// Shows a badge while installing the title would be rewarded.
    void UpdateElements();
    /// Starts the title, or else opens its store page.
    void OpenApp();

private:
    engine::Handle<engine::UIImage> promoImage;
    engine::Handle<engine::Label> lblGameName;
    engine::Handle<PriceRenderer> priceRenderer;
    engine::Handle<engine::SceneObject> offerWrapper;
    MoreGamesController::GamePromo promo;
    IAndroidActivity* activity = nullptr;
    IProfile* profile = nullptr;
};
