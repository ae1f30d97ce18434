#pragma once

#include "engine/content/Template.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIImage.h"

class GameData;
class IMessageBox;
namespace engine {
class Container;
}
namespace Http {
class Manager;
}

/// Asks for one to five stars. Five lead to the store page; fewer count as a refusal.
class RateThisGame : public engine::Component {
    ENGINE_CLASS(RateThisGame)
public:
    /// The star of that index, from 0, was pressed.
    void UpdateStars(int index);
    void OnRateClick();
    void OnRateCancelClick();
    void RedirectToMarket();

    engine::ActionList<> OnRate;  // the window is done

protected:
    void OnCreate() override;

private:
    /// Tells a star's button its index.
    struct Star {
        void OnClick() { window->UpdateStars(index); }
        RateThisGame* window;
        int index;
        engine::Handle<engine::UIImage> image;
    };

    engine::Handle<engine::SceneObject> starsWrapper;
    engine::TemplateOf<engine::Button> starTemplate;
    std::shared_ptr<engine::Sprite> sprStarActive, sprStarDefault;
    engine::Handle<engine::Button> rateButton;
    int starsCount = 5;
    std::vector<Star> stars;
    int rating = 0;

    GameData* gameData = nullptr;
    Http::Manager* http = nullptr;
    IMessageBox* messageBox = nullptr;
    engine::Container* instantiator = nullptr;
};
