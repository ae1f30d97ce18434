#pragma once

#include "engine/content/Template.h"
#include "engine/interface/Selectable.h"
#include "game/app/Dispatcher.h"
#include "game/economy/wheel/RouletteItem.h"
#include "game/ui/binding/adapters/BuiltInAdapters.h"

class AudioDispatcher;
class FortuneWheelController;
class IMessageBox;
class ThirdPartyAdsManager;
namespace engine {
class Container;
}
namespace Http {
class IManager;
}

/// The fortune wheel. The server draws the sector; the wheel spins until that is known, then brakes evenly so that it
/// comes to rest there. Speeds are in degrees per physics step.
class FortunePage : public engine::Component {
    ENGINE_CLASS(FortunePage)
public:
    ENGINE_NESTED_ENUM(RouletteState, Stop = 0, Rotate = 1, Deceleration = 2)

    RouletteState State() const { return state; }
    /// The sector that is under the pointer now, from 1.
    int SectorUnderPointer() const;

    /// Spins, or stops early.
    void OnRotateClick();
    /// After a rewarded video, when there is one.
    void TakeAward(engine::Handle<engine::Button> button);

protected:
    void OnCreate() override;
    void OnPhysicsStep() override;

private:
    void OnChange(EventId, EventInfo*) { UpdateElements(); }
    void UpdateElements();
    void SetState(RouletteState next);
    void SpinTheRoulette();
    void OnSpinResponse(bool succeeded);
    void BeginDeceleration();
    void Turn(float degrees);
    void SetProgress(float degrees);
    /// Null when no prize is pending, or the wheel has no such sector.
    const RouletteItem* WonItem() const;
    void ShowAwardWindow();
    void RequestReward(engine::Handle<engine::Button> button);

    float minStartCircularVelocity = 20, maxStartCircularVelocity = 21.6f, stopCircularVelocity = 0.6f;
    float maxDeceleration = 5.2f;
    float minTimeToSpin = 1, maxTimeToSpin = 2, minTickSoundRepeatTime = 0.1f;  // seconds
    float targetRandomAngle = 5;
    engine::Color colorForStopButton = engine::Color::White();
    engine::TemplateOf<RouletteItem> itemTemplate;
    std::shared_ptr<SpriteEntityToStageUISpriteAdapterOptions> atlases;
    engine::Handle<engine::SceneObject> container, backButton, lockPanel, awardWindow;
    engine::Handle<engine::Button> btnRotate, btnTake, btnTakeWithVideo;
    engine::Handle<engine::UIImage> frame, awardImage;
    engine::Handle<engine::Label> lblRotate, lblAttempts, lblLockText, lblLockTime, lblAward;

    RouletteState state = RouletteState::Stop;
    std::vector<engine::Handle<RouletteItem>> items;
    float progress = 0;  // how far the wheel has turned clockwise, 0 to 360
    float decelerationSpeed = 0, deceleration = 0;
    double brakingTime = 0;  // real time from which it may brake
    bool isWaitingServerAnswer = false;

    FortuneWheelController* controller = nullptr;
    ThirdPartyAdsManager* adsManager = nullptr;
    AudioDispatcher* audioDispatcher = nullptr;
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
    engine::Container* instantiator = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
