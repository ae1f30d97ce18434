/*
 * Keeps the cards and the discount label, both filled by UpdateElements from the model. The
 * controller is only passed on to the cards, which buy through it.
 */
#pragma once

#include "game/ui/binding/ViewModelBase.h"

class ConsumableKitsModel;
class IConsumableKitsController;

/// The kits page of the shop: one ConsumableKitsInfoViewModel for each kit.
class ConsumableKitsViewModel : public ViewModelBase {
    ENGINE_CLASS(ConsumableKitsViewModel)
public:
    ConsumableKitsViewModel(ConsumableKitsModel& consumableKitsModel,
                            IConsumableKitsController& consumableKitsController)
        : consumableKitsModel(&consumableKitsModel), consumableKitsController(consumableKitsController) {}

    const ViewModelList& ConsumableKitsInfoViewModels() const { return cards; }
    /// "25%"; empty without a running discount.
    const std::string& MaxDiscount() const { return maxDiscount; }

private:
    void UpdateElements();

    ViewModelList cards;
    std::string maxDiscount;
    // Registered as a source, so its InfoModels notification triggers UpdateElements.
    ConsumableKitsModel* consumableKitsModel;
    IConsumableKitsController& consumableKitsController;
};
