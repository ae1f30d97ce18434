#pragma once

#include "game/progression/leaderboards/animation/ScoresAnimation.h"

class HangarController;
class ISocialSettings;
class LabelLocalizationAgent;
namespace engine {
class Button;
}

namespace Vequor::Scores::Animation {

/// The window that shows the ScoresAnimationManager's climb on a copy of its page. Closing it ends the animation.
class ScoresAnimationController : public engine::Component {
    ENGINE_CLASS(ScoresAnimationController)
public:
    void OnShareButtonClick();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    engine::Routine Show();
    /// Builds the page and sets the animation up; null when the data holds no row of the player.
    ScoresAnimation* Init(const engine::Value& scoresData, const engine::Value& friendsScoresData);
    ScoresItem* RowAtNewPlace() const;
    void ShowTitle(const std::string& placeName);
    void SetInputEnabled(bool isEnabled);

    std::shared_ptr<engine::Template> scoresPagePlayersTemplate, scoresPageClanTemplate;
    engine::Handle<AdvancedScrollRect> scrollRect;
    engine::Handle<LabelLocalizationAgent> lblPlaceIncrease;
    engine::Handle<ScoresAnimation> changingPlaceAnimation, transitionNumbersAnimation;
    engine::Handle<engine::Label> leaderboardArea, regionLabel;
    engine::Handle<ScoresMenuBehaviour> playerMenuBehaviour, clanMenuBehaviour;
    engine::Handle<engine::Button> btnOk, btnShare;

    LeaderboardDelta delta;
    engine::Handle<ScoresPage> scoresPage;
    engine::Handle<ScoresItem> scoresItemToMove;
    Leagues* leagues = nullptr;
    HangarController* hangarController = nullptr;
    ISocialSettings* socialSettings = nullptr;
    ScoresPage::Factory* scoresPageFactory = nullptr;
};

}  // namespace Vequor::Scores::Animation
