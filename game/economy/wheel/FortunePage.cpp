/*
 * Runs the fortune wheel: it spins, asks the server for the result, brakes onto the won sector and
 * lets the player take the prize. A spin goes from Stop through Rotate and Deceleration back to
 * Stop, and SetState switches the controls along with it. The wheel keeps full speed until the
 * server has answered, because braking needs the target sector. At rest UpdateElements shows the
 * button, the lock or the award window, as the controller reports. The spin and reward requests
 * share isWaitingServerAnswer, so a click during either sends no second one.
 */
#include "game/economy/wheel/FortunePage.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/Clock.h"
#include "game/app/Events.h"
#include "game/audio/AudioDispatcher.h"
#include "game/economy/wheel/FortuneWheelController.h"
#include "game/model/GameData.h"
#include "game/server/ShowError.h"
#include "game/services/ads/ThirdPartyAdsManager.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;

namespace {

// Shifts the ticks against the sectors' centres: with 12 items they fall at 15, 45, 75 degrees of
// progress and so on.
constexpr float kFirstTickAngle = 45;

/// "500" beside coins explains itself, but "6 h" beside a pattern doesn't: a body kit is named.
std::string PrizeText(const Entities::IEntity& prize) {
    switch (prize.Type()) {
        case Entities::EntityTypes::cam:
            return Localizer::GetText("lblPrizeCamouflage", prize.Text());
        case Entities::EntityTypes::decal:
            return Localizer::GetText("lblPrizeDecal", prize.Text());
        default:
            return prize.Text();
    }
}

// Brings an angle into a single turn, also a negative one: -30 gives 330, where fmod would keep
// the sign.
float Wrapped(float degrees) {
    return degrees - 360 * std::floor(degrees / 360);
}

}  // namespace

ENGINE_MEMBERS(FortunePage, engine::Component) {
    members.Field("minStartCircularVelocity", &FortunePage::minStartCircularVelocity);
    members.Field("maxStartCircularVelocity", &FortunePage::maxStartCircularVelocity);
    members.Field("stopCircularVelocity", &FortunePage::stopCircularVelocity);
    members.Field("maxDeceleration", &FortunePage::maxDeceleration);
    members.Field("minTimeToSpin", &FortunePage::minTimeToSpin);
    members.Field("maxTimeToSpin", &FortunePage::maxTimeToSpin);
    members.Field("minTickSoundRepeatTime", &FortunePage::minTickSoundRepeatTime);
    members.Field("targetRandomAngle", &FortunePage::targetRandomAngle);
    members.Field("colorForStopButton", &FortunePage::colorForStopButton);
    members.Required("itemTemplate", &FortunePage::itemTemplate);
    members.Required("atlases", &FortunePage::atlases);
    members.Required("container", &FortunePage::container);
    members.Required("backButton", &FortunePage::backButton);
    members.Required("lockPanel", &FortunePage::lockPanel);
    members.Required("awardWindow", &FortunePage::awardWindow);
    members.Required("btnRotate", &FortunePage::btnRotate);
    members.Required("btnTake", &FortunePage::btnTake);
    members.Required("btnTakeWithVideo", &FortunePage::btnTakeWithVideo);
    members.Required("frame", &FortunePage::frame);
    members.Required("awardImage", &FortunePage::awardImage);
    members.Required("lblRotate", &FortunePage::lblRotate);
    members.Required("lblAttempts", &FortunePage::lblAttempts);
    members.Required("lblLockText", &FortunePage::lblLockText);
    members.Required("lblLockTime", &FortunePage::lblLockTime);
    members.Required("lblAward", &FortunePage::lblAward);
    members.Property("SectorUnderPointer", &FortunePage::SectorUnderPointer);
    members.Operation("OnRotateClick", &FortunePage::OnRotateClick);
    members.Operation("TakeAward", &FortunePage::TakeAward);
    members.Service(&FortunePage::controller);
    members.Service(&FortunePage::adsManager);
    members.Service(&FortunePage::audioDispatcher);
    members.Service(&FortunePage::http);
    members.Service(&FortunePage::messageBox);
    members.Service(&FortunePage::instantiator);
}

// --- At rest

void FortunePage::OnCreate() {
    for (const RoulettItemInfo& info : GameData::rouletteItems) {
        // The order of this list is the sector numbering: WonItem takes sector n from items[n -
        // 1].
        RouletteItem& item = instantiator->Create(itemTemplate, container.Get());
        item.Initialize(info, atlases->sceneAtlases.Find(info.entity->Sprite()));
        items.emplace_back(item);
    }
    for (const EventId id :
         {EventId::SettingsSubmited, EventId::TimerTick, EventId::ProfileInfoLoadedFromServer})
        subscriptions.Add(id, {this, &FortunePage::OnChange});
    // Done before SetState, whose UpdateElements already shows the attempts and the waiting time.
    if (controller->IsNewDaySinceLastSpin()) controller->RefreshTimeout();
    SetState(RouletteState::Stop);
}

void FortunePage::UpdateElements() {
    // Timer and profile events also come during a spin; drawing then could show the award before
    // the wheel stands still.
    if (state != RouletteState::Stop) return;
    const bool isUsedUp = controller->IsAllAttemptsUsed(), isLocked = !controller->CanSpinTheRoulette();
    lblAttempts->GetObject().SetActive(!isUsedUp);
    lblAttempts->SetText(Format("{0} / {1}", controller->CurAttempt(), GameData::rouletteAttemptsCount));
    lblRotate->SetText(Localizer::GetText("lblRotate"));
    lockPanel->SetActive(isLocked);
    btnRotate->GetObject().SetActive(!isLocked);
    if (isLocked) {
        lblLockText->SetText(
            Localizer::GetText(isUsedUp ? "lblFortunePageAllAttemptsUsed" : "lblFortunePageLockedText"));
        lblLockTime->SetText(isUsedUp ? "" : Clock::GetTimerString(controller->TimeToNextAttempt(), false));
    }
    // Opens the window after a won spin, and also for a prize left untaken earlier.
    controller->IsAwardObtained() ? awardWindow->SetActive(false) : ShowAwardWindow();
}

void FortunePage::SetState(RouletteState next) {
    state = next;
    const bool isAtRest = next == RouletteState::Stop;
    // The component is enabled only while the wheel moves, as OnPhysicsStep has nothing to do at
    // rest.
    SetEnabled(!isAtRest);
    backButton->SetActive(isAtRest);
    // Locked from the start of a spin until OnSpinResponse frees it.
    btnRotate->SetInteractable(isAtRest);
    frame->SetColor(isAtRest ? Color::White() : colorForStopButton);
    btnRotate->GetObject().Get<UIImage>()->SetColor(frame->GetColor());
    if (!isAtRest) lblRotate->SetText(Localizer::GetText("lblStop"));
    UpdateElements();
}

// --- Spinning

void FortunePage::OnRotateClick() {
    if (isWaitingServerAnswer) return;
    // A second click brakes early; once the wheel is braking, clicks do nothing.
    if (state == RouletteState::Rotate) return BeginDeceleration();
    if (state != RouletteState::Stop) return;
    // The wheel brakes by itself from this moment on, or later if the answer is late.
    brakingTime = World::Current().RealTime() + Random::Shared().Float(minTimeToSpin, maxTimeToSpin);
    SetState(RouletteState::Rotate);
    SpinTheRoulette();
}

void FortunePage::SpinTheRoulette() {
    isWaitingServerAnswer = true;
    // The waits are kept also when the hangar has been left meanwhile.
    const auto onResponse = [page = Handle(this), wheel = Handle(controller)](Http::IResponse& response) {
        // The controller is told first, so that the page then reads its state with the spin
        // already counted.
        if (wheel && !response.HaveErrors()) wheel->OnSpun();
        if (!page) return;
        page->OnSpinResponse(!response.HaveErrors());
        if (response.HaveErrors()) Http::ShowErrorUnlessExplained(response, *page->http, *page->messageBox);
    };
    http->StartAsyncRequest(http->CreateRequest("/gamble/wheel/roll"), onResponse, onResponse);
}

void FortunePage::OnSpinResponse(bool succeeded) {
    isWaitingServerAnswer = false;
    // Null covers both a failed request and a sector number outside the list; either way the wheel
    // returns to its starting angle and stops.
    const RouletteItem* won = succeeded ? WonItem() : nullptr;
    if (!won) {
        if (succeeded) LogError("The fortune wheel has no sector {0}", controller->Sector());
        controller->RefreshTimeout();
        SetProgress(0);
        return SetState(RouletteState::Stop);
    }
    btnRotate->SetInteractable(true);  // as a stop button
    Dispatcher::Send(EventId::FortuneWheelRolled, ItemEvent{static_cast<int>(won->Data().entity->Type())});
}

void FortunePage::OnPhysicsStep() {
    if (state == RouletteState::Rotate) {
        // Speeds are degrees per physics step, not per second.
        if (isWaitingServerAnswer || World::Current().RealTime() < brakingTime)
            return Turn(maxStartCircularVelocity);
        BeginDeceleration();
    }
    decelerationSpeed -= deceleration;
    // The spin ends by speed, not by angle; BeginDeceleration has chosen the deceleration so that
    // the speed runs out near the target.
    if (decelerationSpeed < stopCircularVelocity) return SetState(RouletteState::Stop);
    Turn(decelerationSpeed);
}

void FortunePage::BeginDeceleration() {
    SetState(RouletteState::Deceleration);
    decelerationSpeed = minStartCircularVelocity;
    const RouletteItem* won = WonItem();
    // Up to half of targetRandomAngle to either side of CirclePos. An angle wider than a sector
    // could let the wheel rest on a neighbour of the won one.
    const float offset = Random::Shared().Float(-targetRandomAngle / 2, targetRandomAngle / 2);
    // The way forward to the target: from progress 300 to a CirclePos of 90 without an offset it
    // is Wrapped(-210), so 150 degrees.
    float distance = Wrapped((won ? won->CirclePos() : 0) - progress + offset);

    // v² = 2as, with as many extra turns as the hardest braking needs.
    const float squares =
        std::abs(decelerationSpeed * decelerationSpeed - stopCircularVelocity * stopCircularVelocity);
    // Slowing from 10 to 2 with a maxDeceleration of 0.5 gives squares of 96 and a shortest way of
    // 96. A distance of 50 then gets one more turn and becomes 410, and the deceleration is 96 /
    // 820, about 0.12 and within the limit.
    const float shortest = squares / (2 * maxDeceleration);
    if (distance < shortest) distance += std::ceil((shortest - distance) / 360) * 360;
    deceleration = squares / (2 * distance);
}

void FortunePage::Turn(float degrees) {
    // Numbers the stretch between two ticks that an angle lies in. The end of the step isn't
    // wrapped, so a tick near 360 degrees is noticed like the others.
    const auto peg = [&](float at) { return std::floor((at + kFirstTickAngle) * float(items.size()) / 360); };
    if (peg(progress) != peg(progress + degrees))
        audioDispatcher->PlayClip(UIHangarSoundEnum::WheelOfFortuneTick, minTickSoundRepeatTime);
    SetProgress(progress + degrees);
}

void FortunePage::SetProgress(float degrees) {
    progress = Wrapped(degrees);
    container->SetLocalRotation(Quaternion::Euler({0, 0, -progress}));
}

int FortunePage::SectorUnderPointer() const {
    constexpr float sector = RouletteItem::kSectorAngle;
    // With sectors of 30 degrees, progress 0 gives 15 / 30, cut to 0, so sector 1. Progress 30
    // gives 345 / 30, cut to 11, so sector 12: the number falls as progress grows.
    return static_cast<int>(Wrapped(sector / 2 - progress) / sector) + 1;
}

// --- The prize

const RouletteItem* FortunePage::WonItem() const {
    // Counted from 1; a number outside the list gives null, which callers must check.
    const int sector = controller->Sector();
    return sector >= 1 && sector <= std::ssize(items) ? items[sector - 1].Get() : nullptr;
}

void FortunePage::ShowAwardWindow() {
    // Exactly one of the two buttons is shown. UpdateElements repeats this on timer ticks while a
    // prize waits, so it must bear being called again.
    btnTakeWithVideo->GetObject().SetActive(adsManager->HasRewardedVideos());
    btnTake->GetObject().SetActive(!adsManager->HasRewardedVideos());
    if (const RouletteItem* won = WonItem()) {
        // Without a sprite the previous picture stays.
        if (const auto sprite = atlases->sceneAtlases.Find(won->Data().entity->Sprite()))
            awardImage->SetSprite(sprite);
        lblAward->SetText(PrizeText(*won->Data().entity));
    }
    awardWindow->SetActive(true);  // last: its amount counts up from there
}

void FortunePage::TakeAward(Handle<Button> button) {
    if (!adsManager->HasRewardedVideos()) return RequestReward(button);
    button->SetInteractable(false);
    // The page or the button may be gone when the video ends, hence the handles. The first
    // callback asks for the reward, the second just gives the button back.
    adsManager->ShowRewardedVideo(
        [page = Handle(this), button] {
            if (page) page->RequestReward(button);
        },
        [button] {
            if (button) button->SetInteractable(true);
        });
}

void FortunePage::RequestReward(Handle<Button> button) {
    // Sets the flag and leaves if it was set already, so that one request runs at a time.
    if (std::exchange(isWaitingServerAnswer, true)) return;
    button->SetInteractable(false);
    const auto onResponse = [page = Handle(this), button](Http::IResponse& response) {
        if (!page) return;
        page->isWaitingServerAnswer = false;
        button->SetInteractable(true);
        // Closes the window if the controller now counts the award as obtained; otherwise it stays
        // open for another try.
        page->UpdateElements();
        if (response.HaveErrors()) Http::ShowErrorUnlessExplained(response, *page->http, *page->messageBox);
    };
    http->StartAsyncRequest(http->CreateRequest("/gamble/wheel/reward"), onResponse, onResponse);
}
