/*
 * Binds a map entry to one existing platoon and leads into its room. Initialize hands the platoon
 * to the entry's matchmaker and subscribes to its expiration, which despawns the entry. Since
 * entries are reused, the subscription is dropped before a new one is made and again on despawn or
 * destruction.
 */
#include "game/social/platoons/PlatoonMapSelectorItem.h"

#include "engine/interface/Label.h"
#include "engine/scene/SceneObject.h"
#include "game/app/ILogger.h"
#include "game/app/VequorTimer.h"
#include "game/hangar/HangarController.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/social/platoons/PlatoonMatchMaker.h"

ENGINE_MEMBERS(PlatoonMapSelectorItem, PlayerCountMapSelector) {
    members.Required("lblCreator", &PlatoonMapSelectorItem::lblCreator);
    members.Service(&PlatoonMapSelectorItem::logger);
    members.Service(&PlatoonMapSelectorItem::hangarController);
}

void PlatoonMapSelectorItem::Initialize(const Parameters& parameters) {
    PlayerCountMapSelector::Initialize(parameters);
    platoon = parameters.platoon;
    auto* platoonMatchMaker = dynamic_cast<PlatoonMatchMaker*>(matchMaker.get());
    if (!platoonMatchMaker || !platoon)
        return logger->Error("platoonMatchMaker is null: {0}, platoon: {1}", GetObject().Name(),
                             platoon ? platoon->ToString() : "");
    // The matchmaker accepts only rooms with this platoon's ID, so the entry counts and joins no
    // others.
    platoonMatchMaker->PlatoonThatCreatedThisRoom = platoon;
    GetObject().SetName("Platoon " + platoon->MapName);
    lblCreator->SetText(platoon->Player->NickName);
    // A reused entry may still wait for its former platoon, whose expiration would despawn the new
    // one.
    StopTimer();
    VequorTimer::Subscribe(platoon->ExpirationTime, {this, &PlatoonMapSelectorItem::OnExpired});
}

void PlatoonMapSelectorItem::OnMapSelectorItemClick() {
    if (!IsMapAvailableForPlay()) return;
    profile->SetLastMapId(static_cast<int>(MapInfo()->id));
    logger->Verbose("matchMaker.PreviousRoom in Callback: {0}", matchMaker->PreviousRoom());
    hangarController->EnterBattle(MapInfo()->id, BattleBindings());
}

void PlatoonMapSelectorItem::Despawn() {
    StopTimer();
    PlayerCountMapSelector::Despawn();
}

void PlatoonMapSelectorItem::StopTimer() {
    // The pair of object and method must equal the one given to Subscribe. This also runs when
    // nothing was subscribed.
    VequorTimer::Unsubscribe({this, &PlatoonMapSelectorItem::OnExpired});
}
