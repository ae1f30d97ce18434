// The quests window and its button for layouts without data binding. They show the same models as QuestsViewModel,
// which the hangar uses; their template is Progression/QuestsPage.
#pragma once

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/progression/quests/QuestsOptionsModel.h"
#include "game/progression/quests/QuestsProfileDataModel.h"

class Indicator;
class IProfile;
class IQuestsController;
class PriceRenderer;
class QuestsPage;
class SimpleProgressBar;
namespace Http {
class IManager;
}
namespace engine {
class Button;
class Container;
class Graphic;
class Label;
}  // namespace engine

class QuestsItemQuest : public engine::Component {
    ENGINE_CLASS(QuestsItemQuest)
public:
    void Init(QuestsPage& page, const QuestModel& quest, const IProfile& profile);

private:
    void OnClaim();

    engine::Handle<engine::Label> lblDescription;
    engine::Handle<engine::Graphic> background;
    engine::Handle<PriceRenderer> reward;
    engine::Handle<SimpleProgressBar> progressBar;
    engine::Handle<engine::Button> btnClaim;
    engine::Color activeColor{1, 0.5137f, 0.1764f, 1}, inactiveColor{1, 1, 1, 0.4f};
    engine::Handle<QuestsPage> page;
    int slotId = 0;
};

class QuestsPage : public engine::Component {
    ENGINE_CLASS(QuestsPage)
public:
    /// Rewards that wait, and quests that were not seen yet.
    inline static int CachedBadgeNumber = 0;
    inline static engine::Event<int> BadgeNumberUpdated;

    /// Without a slot, the reward for all quests. The button is disabled until the response.
    void Claim(std::optional<int> slotId, engine::Button& pressed);

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void OnClaimAll();
    void MarkSeen();
    void Rebuild(EventId = {}, EventInfo* = nullptr);
    void UpdateTimer(EventId = {}, EventInfo* = nullptr);
    void UpdateBadge() const;

    engine::TemplateOf<QuestsItemQuest> itemTemplate;
    engine::Handle<engine::SceneObject> itemsContainer;
    engine::Handle<PriceRenderer> allQuestsReward;
    engine::Handle<engine::Button> btnClaimAll;
    std::vector<engine::Handle<engine::SceneObject>> vipObjects;
    engine::Handle<engine::Label> lblTimer;

    QuestsProfileDataModel* quests = nullptr;
    QuestsOptionsModel* options = nullptr;
    IQuestsController* controller = nullptr;
    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
    engine::Container* container = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

class QuestsButton : public engine::Component {
    ENGINE_CLASS(QuestsButton)
protected:
    void OnCreate() override { QuestsPage::BadgeNumberUpdated.Add(this, &QuestsButton::ShowNumber); }
    void OnEnable() override { ShowNumber(QuestsPage::CachedBadgeNumber); }

private:
    void ShowNumber(int number);

    engine::Handle<Indicator> indicator;
};
