// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IConsumableKitsModel.h"

/// The kits of consumables that are sold.
class ConsumableKitsModel : public IConsumableKitsModel {
public:
    const engine::OrderedMap<int, std::shared_ptr<IConsumableKitsInfoModel>>& InfoModels() const override {
        return infoModels;
    }

    engine::OrderedMap<int, std::shared_ptr<IConsumableKitsInfoModel>> infoModels;
};
