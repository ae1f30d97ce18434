// The list of the family's other titles.
#pragma once

#include "engine/content/Template.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"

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
    IProfile* profile = nullptr;
};
