/*
 * Shows the module selected in the shop and offers to buy it, speed up its delivery or get it by
 * watching a video. The buttons pass their clicks to the shop or the ads manager. UpdateElements
 * reads the installed vehicle's upgrades, decides which buttons are visible, and then has
 * ShowDelivery or the buy price and ShowTexts fill in the rest. Timer ticks repeat this while the
 * awaited module is in view, which keeps the countdown current.
 */
#include "game/hangar/modules/HangarModuleWindow.h"

#include "engine/base/Culture.h"
#include "engine/graphics/Sprite.h"
#include "game/app/Events.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/modules/ModuleShop.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/services/ads/ThirdPartyAdsManager.h"
#include "game/services/ads/VideoReports.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/widgets/SimpleProgressBar.h"
#include "game/util/MiscTools.h"

using namespace engine;

namespace {

// Used by ShowTexts to turn a level into the tier number within the localization keys.
constexpr int kLevelsPerTier = 5;  // a tier has its own name and description

constexpr std::string_view kVideoScreen = "delivery";

}  // namespace

ENGINE_MEMBERS(HangarModuleWindow, engine::Component) {
    members.Required("shop", &HangarModuleWindow::shop);
    members.Required("moduleImage", &HangarModuleWindow::moduleImage);
    members.Required("modulesAtlas", &HangarModuleWindow::modulesAtlas);
    members.Field("lblTitle", &HangarModuleWindow::lblTitle);
    members.Required("lblLevel", &HangarModuleWindow::lblLevel);
    members.Field("lblDescription", &HangarModuleWindow::lblDescription);
    members.Required("btnBuy", &HangarModuleWindow::btnBuy);
    members.Required("btnBuyPriceRenderer", &HangarModuleWindow::btnBuyPriceRenderer);
    members.Required("btnDeliver", &HangarModuleWindow::btnDeliver);
    members.Required("btnDeliverPriceRenderer", &HangarModuleWindow::btnDeliverPriceRenderer);
    members.Required("btnDeliveryTimeRemaining", &HangarModuleWindow::btnDeliveryTimeRemaining);
    members.Required("deliverProgressBar", &HangarModuleWindow::deliverProgressBar);
    members.Required("btnDeliverFree", &HangarModuleWindow::btnDeliverFree);
    members.Required("btnInstalled", &HangarModuleWindow::btnInstalled);
    members.Required("deliveryTimer", &HangarModuleWindow::deliveryTimer);
    members.Field("objectsToHideWhenBtnDeliveryForAdsViewingShown",
                  &HangarModuleWindow::objectsToHideWhenBtnDeliveryForAdsViewingShown);
    members.Operation("OnBuyButtonClick", &HangarModuleWindow::OnBuyButtonClick);
    members.Operation("OnDeliverButtonClick", &HangarModuleWindow::OnDeliverButtonClick);
    members.Operation("OnFreeDeliverButtonClick", &HangarModuleWindow::OnFreeDeliverButtonClick);
    members.Service(&HangarModuleWindow::profile);
    members.Service(&HangarModuleWindow::thirdPartyAdsManager);
    members.Service(&HangarModuleWindow::http);
    members.Service(&HangarModuleWindow::hangarController);
}

void HangarModuleWindow::OnCreate() {
    subscriptions.Add(EventId::TimerTick, {this, &HangarModuleWindow::OnTimerTick});
    for (const EventId id :
         {EventId::VehiclesUpgradesReceived, EventId::ModuleSelected, EventId::ModuleReceived})
        subscriptions.Add(id, {this, &HangarModuleWindow::OnChanged});
}

void HangarModuleWindow::OnBuyButtonClick() {
    shop->TryBuySelectedModule();
}
void HangarModuleWindow::OnDeliverButtonClick() {
    // Passes on the price the button displays, as ShowDelivery last set it, so the player is asked
    // for what they saw.
    shop->DeliverModule(btnDeliverPriceRenderer->Price());
}

void HangarModuleWindow::OnFreeDeliverButtonClick() {
    // Taken now: the player may select another module before the response arrives.
    const auto delivered = [shop = shop, vehicleId = profile->InstalledVehicle(),
                            type = shop->AwaitedModule()](Http::IResponse&) {
        // The shop may be gone by the time the response arrives.
        if (shop) shop->OnModuleReceived(vehicleId, type);
    };
    // Both callbacks hold their own copies of what they need and don't use the window, which may
    // have closed while the video played.
    thirdPartyAdsManager->ShowRewardedVideo(
        [http = http, delivered] { ReportVideoFinished(*http, kVideoScreen, delivered); },
        [http = http] { ReportVideoCanceled(*http, kVideoScreen); });
    // Sent for the click itself, whether or not the video is watched to its end.
    Dispatcher::Send(EventId::RewardedVideoClicked, TextEvent{"Module Delivery"});
}

void HangarModuleWindow::OnTimerTick(EventId, EventInfo*) {
    // The check for None matters: with nothing awaited and nothing in view, the two types would
    // match as well.
    if (hangarController->IsInitialized() && shop->AwaitedModule() != ModuleType::None &&
        shop->AwaitedModule() == shop->ModuleInViewType())
        UpdateElements();
}

void HangarModuleWindow::UpdateElements() {
    const auto upgrades = profile->InstalledVehicleUpgrades();
    // Both are needed below: the upgrades for the module's state, the selected item for its type
    // and data.
    if (!upgrades || !shop->SelectedShopItem) return;  // it has never been open
    if (!shop->ModuleInViewData()) return LogError("moduleShop error");

    const ModuleType type = shop->ModuleInViewType();
    const bool isDelivering = upgrades->IsWaitingForNeededModule(type);
    const bool isMaxed = upgrades->IsModuleUpgradedMaximally(type);
    // The profile's offer applies to the awaited module, so the free button stays hidden while
    // another module is in view.
    const bool isFree =
        profile->IsNeededToShowBtnModuleDeliveryForAdsViewing() && type == upgrades->awaitedModule;
    // Visibility comes first, because ShowDelivery may hide the deliver button again.
    btnDeliver->SetActive(isDelivering);
    deliveryTimer->SetActive(isDelivering);
    btnBuy->SetActive(!isDelivering && !isMaxed);
    btnInstalled->SetActive(isMaxed);
    btnDeliverFree->SetActive(isFree);
    // The free offer replaces the description and the listed objects; they return as soon as it
    // ends.
    if (lblDescription) lblDescription->GetObject().SetActive(!isFree);
    MiscTools::SetObjectsActivity(objectsToHideWhenBtnDeliveryForAdsViewingShown, !isFree);

    if (isDelivering)
        ShowDelivery(*upgrades);
    else if (!isMaxed)
        btnBuyPriceRenderer->SetPrice(shop->ModuleInViewData()->GetPriceForNextUpgrade());
    ShowTexts(type, upgrades->GetModuleLevel(type), isMaxed);
}

void HangarModuleWindow::ShowDelivery(const VehicleUpgrades& upgrades) {
    const float remaining = upgrades.AwaitedModuleDeliveryProgress();
    btnDeliverPriceRenderer->SetPrice(upgrades.GetQuickDeliveryPrice());
    btnDeliveryTimeRemaining->SetText(upgrades.GetRemainingTimeString());
    deliverProgressBar->SetProgress(remaining);
    // With nothing left to wait for there is nothing to speed up, so this undoes the activation in
    // UpdateElements. The timer object stays visible. The tolerance absorbs rounding in the float.
    if (std::abs(remaining) < 1e-6f) btnDeliver->SetActive(false);
}

void HangarModuleWindow::ShowTexts(ModuleType type, int level, bool isMaxed) {
    if (auto* agent = lblLevel->GetObject().Get<LabelLocalizationAgent>()) {
        // Names the level the player would get next: at level 3 it shows 4, but a module at its
        // maximum shows the level it has.
        agent->SetParameter(std::to_string(isMaxed ? level : level + 1));
        agent->LocalizeLabel();
    }
    const std::string prefix = Format("Module_{0}", type);
    // Levels 1 to 5 give tier 1 and level 6 gives tier 2. Level 0 also gives 1, since integer
    // division takes -1 / 5 to 0.
    const int tier = (level - 1) / kLevelsPerTier + 1;
    // Case conversion mustn't follow the device's language: Turkish rules, for one, change the
    // letter i, and the sprite's name below would no longer match.
    const Culture& culture = Culture::Invariant();
    if (lblTitle) lblTitle->SetText(culture.Upper(Localizer::GetText(Format("{0}{1}_Name", prefix, tier))));
    if (lblDescription)
        lblDescription->SetText(Localizer::GetText(Format("{0}{1}_Description", prefix, tier)));
    // The picture depends on the module type alone, not on the tier. If the atlas has none, the
    // previous picture stays.
    if (const auto sprite = modulesAtlas->Find(culture.Lower(prefix))) moduleImage->SetSprite(sprite);
}
