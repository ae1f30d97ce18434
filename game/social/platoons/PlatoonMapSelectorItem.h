#pragma once

#include "game/hangar/mapselection/PlayerCountMapSelector.h"
#include "game/social/platoons/Platoon.h"

class HangarController;

/// The entry that leads into the room of a platoon. It leaves the list when the platoon expires.
class PlatoonMapSelectorItem : public PlayerCountMapSelector {
    ENGINE_CLASS(PlatoonMapSelectorItem)
public:
    using PlayerCountMapSelector::Initialize;
    void Initialize(const Parameters& parameters) override;
    const PlatoonPtr& Platoon() const { return platoon; }
    /// Straight into the battle, without the consumables screen.
    void OnMapSelectorItemClick() override;
    using PlayerCountMapSelector::UpdateRoomStatus;
    /// A platoon's matchmaker has no matchmaking group to update.
    void UpdateRoomStatus(bool showWaitingIndicator) { UpdateRoomStatus(showWaitingIndicator, false); }
    void Despawn() override;

protected:
    void OnDestroy() override { StopTimer(); }

private:
    void OnExpired() { Despawn(); }
    void StopTimer();

    engine::Handle<engine::Label> lblCreator;
    PlatoonPtr platoon;
    VQ::ILogger* logger = nullptr;
    HangarController* hangarController = nullptr;
};
