/*
 * Lists the profile's kits in a bank tab and runs each entry's countdown. FillTab finds a template
 * by level and key, creates the entry from it and hands it the kit and its details page through
 * Initialize. From then on the entry lives by itself: it listens to the timer, and on a click it
 * opens the page and passes the kit on. The tab is refilled when the profile has loaded from the
 * server.
 */
#include "game/economy/kits/KitsBankTab.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/services/Container.h"
#include "game/economy/kits/KitInfoPage.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/Countdown.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/windows/UIFrame.h"

// The labels are used without a null check, hence Required; the renderer, preview and atlases are
// tested before use, so a template may leave them out.
ENGINE_MEMBERS(BankKits::KitBehaviour, engine::Component) {
    members.Required("lblTitle", &KitBehaviour::lblTitle);
    members.Required("lblTimeRemains", &KitBehaviour::lblTimeRemains);
    members.Field("priceRenderer", &KitBehaviour::priceRenderer);
    members.Field("preview", &KitBehaviour::preview);
    members.Field("atlases", &KitBehaviour::atlases);
    members.Operation("OpenDetails", &KitBehaviour::OpenDetails);
    members.Service(&KitBehaviour::uiFrame);
}

ENGINE_MEMBERS(KitsBankTab::KitTemplate) {
    members.Required("name", &KitTemplate::name);
    members.Required("type", &KitTemplate::type);
    members.Required("entryTemplate", &KitTemplate::entryTemplate);
    members.Required("detailsPageTemplate", &KitTemplate::detailsPageTemplate);
}

ENGINE_MEMBERS(KitsBankTab, BankTab) {
    members.Field("kitTemplates", &KitsBankTab::kitTemplates);
}

// --- An entry

namespace BankKits {
namespace {

/// The vehicle; in a kit without one, the camouflage or else the decal.
SpriteEntity PreviewOf(const VehicleKit& kit) {
    // The vehicle's sprite name comes straight from its id, padded to two digits (7 gives "07").
    // The paints below need their catalogue record, so an unknown camouflage falls through to the
    // decal.
    if (const auto id = kit.Find(Content::Vehicle))
        return {AtlasId::TanksPreview, engine::Format("{0:00}", *id)};
    if (const BodykitData* camouflage = kit.Camouflage())
        return {AtlasId::PatternIcons, camouflage->IdString()};
    if (const BodykitData* decal = kit.Decal()) return {AtlasId::DecalIcons, decal->IdString()};
    return {};
}

}  // namespace

void KitBehaviour::Initialize(std::shared_ptr<KitData> shown, std::shared_ptr<engine::Template> detailsPage) {
    kit = std::move(shown);
    page = std::move(detailsPage);
    lblTitle->SetText(Localizer::GetText(kit->KitEntity));
    // The kit's class decides what is filled in. A VIP kit matches neither cast and shows just its
    // title and countdown.
    if (const auto* money = dynamic_cast<const CurrencyKit*>(kit.get()); money && priceRenderer)
        priceRenderer->SetPrice({money->DisplayedAmount, money->Currency});
    if (const auto* vehicleKit = dynamic_cast<const VehicleKit*>(kit.get());
        vehicleKit && preview && atlases) {
        if (const auto sprite = atlases->sceneAtlases.Find(PreviewOf(*vehicleKit)))
            preview->SetSprite(sprite);
    }
    subscriptions.Add(EventId::TimerTick, {this, &KitBehaviour::OnTimerTick});
    // Fills the label now instead of at the first tick. The default argument, Manual, also gets it
    // written while the entry isn't active in the tree yet. The kit must be set by then.
    OnTimerTick();
}

void KitBehaviour::OnTimerTick(EventId id, EventInfo*) {
    // Comes before the visibility test, so an entry that expires while hidden is removed too.
    // Nothing may touch the entry after this.
    if (SecondsUntil(kit->AvailableTo) <= 0) return GetObject().Destroy();
    if (id == EventId::Manual || GetObject().IsActiveInTree())
        lblTimeRemains->SetText(Localizer::GetText("lblTimeRemains") + " " + CountdownText(kit->AvailableTo));
}

void KitBehaviour::OpenDetails() {
    uiFrame->OpenWindow(page, false);
    // The page exists only once the window is open, so the kit is handed over afterwards. Without
    // a window, or with one that has no KitInfoPage, nothing is passed.
    const WindowController* window = uiFrame->CurrentWindow();
    if (auto* info = window ? window->GetObject().Get<KitInfoPage>() : nullptr) info->SetKit(kit);
}

}  // namespace BankKits

// --- The list

void KitsBankTab::OnCreate() {
    RefillOn(EventId::ProfileInfoLoadedFromServer);
    BankTab::OnCreate();
}

const KitsBankTab::KitTemplate* KitsBankTab::GetKitTemplate(BankKits::Type type,
                                                            std::string_view name) const {
    // Both parts are compared because one key, such as the gold kit's, can occur at both levels.
    // The result points into kitTemplates and is valid only while that vector stays unchanged.
    const auto found = std::ranges::find_if(
        kitTemplates, [&](const KitTemplate& known) { return known.type == type && known.name == name; });
    return found == kitTemplates.end() ? nullptr : &*found;
}

void KitsBankTab::FillTab() {
    BankTab::FillTab();
    for (const auto& [level, kits] : profile->BankKits()) {
        for (const auto& [id, record] : kits) {
            // Records of another Kit class give null here and are skipped.
            const auto kit = std::dynamic_pointer_cast<BankKits::KitData>(record);
            if (!kit) continue;
            if (!kit->NeedToShow || !kit->IsAvailableNow()) return;
            if (const KitTemplate* look = GetKitTemplate(level, kit->KitEntity))
                instantiator->Create(look->entryTemplate, parentContainer.Get())
                    .Initialize(kit, look->detailsPageTemplate);
            else
                engine::LogError("The kits tab has no template for the {0} kit {1}", level, kit->KitEntity);
        }
    }
}
