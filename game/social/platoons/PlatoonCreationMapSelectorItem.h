#pragma once

#include "game/hangar/mapselection/MapSelectorBase.h"

class HangarController;
class IBankServiceCoordinator;
class PlatoonsController;
class PlatoonSettings;
class PriceRenderer;
namespace VQ {
class ILogger;
}

/// A map on which to create a platoon: a click pays for it and takes its creator into the battle.
class PlatoonCreationMapSelectorItem : public MapSelectorBase {
    ENGINE_CLASS(PlatoonCreationMapSelectorItem)
public:
    void OnMapSelectorItemClick() override;

protected:
    void OnStart() override;

private:
    void Create();

    engine::Handle<PriceRenderer> platoonCreationPriceRenderer;
    PlatoonsController* platoonsController = nullptr;
    PlatoonSettings* settings = nullptr;
    engine::Handle<HangarController> hangarController;
    VQ::ILogger* logger = nullptr;
    IBankServiceCoordinator* bankServiceCoordinator = nullptr;
};
