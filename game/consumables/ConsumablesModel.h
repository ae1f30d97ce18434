// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IConsumablesModel.h"

/// The catalogue of consumables.
class ConsumablesModel : public IConsumablesModel {
public:
    const InfoModelMap& InfoModels() const override { return infoModels; }

private:
    InfoModelMap infoModels;
};
