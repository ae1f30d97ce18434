/*
 * Lets the player pay for a platoon on one map and then enter its battle. A click checks the
 * conditions, the bank coordinator decides when Create may run, and PlatoonsController reports
 * success or failure through callbacks. While that request runs, isWaitingForSaving is set on the
 * hangar, and either callback clears it.
 */
#include "game/social/platoons/PlatoonCreationMapSelectorItem.h"

#include "engine/scene/SceneObject.h"
#include "game/app/ILogger.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/mapselection/MapSelection.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/social/platoons/PlatoonMatchMaker.h"
#include "game/social/platoons/PlatoonSettings.h"
#include "game/social/platoons/PlatoonsController.h"
#include "game/ui/widgets/PriceRenderer.h"

ENGINE_MEMBERS(PlatoonCreationMapSelectorItem, MapSelectorBase) {
    members.Required("platoonCreationPriceRenderer",
                     &PlatoonCreationMapSelectorItem::platoonCreationPriceRenderer);
    members.Service(&PlatoonCreationMapSelectorItem::platoonsController);
    members.Service(&PlatoonCreationMapSelectorItem::settings);
    members.Service(&PlatoonCreationMapSelectorItem::logger);
    members.Service(&PlatoonCreationMapSelectorItem::bankServiceCoordinator);
    members.Service(&PlatoonCreationMapSelectorItem::hangarController);
}

void PlatoonCreationMapSelectorItem::OnStart() {
    // A missing price is shown like a default one here, but OnMapSelectorItemClick refuses to
    // create a platoon without a price.
    const VQ::Price price = settings->Price.value_or(VQ::Price());
    platoonCreationPriceRenderer->GetObject().SetActive(price.Value != 0);
    platoonCreationPriceRenderer->SetPrice(price);
    platoonCreationPriceRenderer->UpdateElements();
}

void PlatoonCreationMapSelectorItem::OnMapSelectorItemClick() {
    if (!platoonsController->MyPlatoons().empty())
        return logger->Verbose("Platoon was already created, returning");
    if (settings->Price && IsMapAvailableForPlay() && hangarController->HasFuelFor(MapInfo()->fuelRequired))
        bankServiceCoordinator->TriggerMoneyAvailabilityActions(*settings->Price, [this] { Create(); });
}

void PlatoonCreationMapSelectorItem::Create() {
    // Leaving the creation mode returns this entry to its pool, so the callback takes what it needs along.
    const MapId mapId = MapInfo()->id;
    // The cast shares ownership of the matchmaker, so it stays alive until the callback has run.
    // The hangar is captured as a handle and tested, since it may be gone by then.
    const auto enterBattle = [hangar = hangarController, platoons = platoonsController, logger = logger,
                              mapId, bindings = BattleBindings(),
                              platoonMatchMaker = std::dynamic_pointer_cast<PlatoonMatchMaker>(matchMaker)] {
        if (hangar) hangar->isWaitingForSaving = false;
        if (platoons->MyPlatoons().size() != 1)
            return logger->Error("Entering battle on platoon creation failed");
        if (!platoonMatchMaker) return logger->Error("platoonMatchMaker is null");
        // Must precede EnterBattle: without its platoon the matchmaker accepts no room and creates
        // none.
        platoonMatchMaker->PlatoonThatCreatedThisRoom = platoons->MyPlatoons().front();
        if (hangar && GameData::IsTeamMode()) hangar->EnterBattle(mapId, bindings);
    };
    // Set before the request, so that a callback that runs at once cannot have its reset
    // overwritten.
    hangarController->isWaitingForSaving = true;
    platoonsController->CreatePlatoon(mapId, enterBattle, [hangar = hangarController] {
        if (hangar) hangar->isWaitingForSaving = false;
    });
    // Comes last because mapId and the bindings must be read while this entry still belongs to its
    // map.
    GetObject().GetInParents<MapSelection>()->SetPlatoonCreationMode(false);
}
