#pragma once

#include <string>
#include <string_view>

#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

/// The strip at the top of the HUD: remaining time, nickname and flag, the experience of this battle, and the player's money.
/// Without a HUD the static operations do nothing.
class TopPanelValues : public engine::Component {
    ENGINE_CLASS(TopPanelValues)
public:
    inline static engine::Handle<TopPanelValues> Instance;

    static void SetEarnedGold(int gold);
    static void SetEarnedSilver(int silver);
    static std::string NickName();
    static void SetNickName(std::string_view name);
    static void SetTimer(std::string_view text);

    static bool CriticalTime() { return Instance && Instance->criticalTime; }
    /// Starts or stops the timer's animation.
    static void ShowCriticalTime(bool showCritTime, int displayedPrice);
    static bool CanBuyProlong();

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    bool IsTimerPulsing() const { return criticalTime; }
    void SetTimerPulsing(bool isPulsing);
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnExperienceAcquired(EventId, EventInfo* info);
    void OnProfileMoneyChange(EventId, EventInfo* info);
    void OnFlagSettingsChanged(EventId, EventInfo*);
    void OnTimerTick(EventId, EventInfo*);

    engine::Handle<engine::Label> earnedExperience, earnedGold, earnedSilver, lblTimer, nickName;
    engine::Handle<engine::UIImage> countryFlag;
    std::shared_ptr<engine::SpriteAtlas> flagsAtlas;

    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
    int earnedExperienceInt = 0;
    bool criticalTime = false;
    bool hasVehicleAppeared = false;
};
