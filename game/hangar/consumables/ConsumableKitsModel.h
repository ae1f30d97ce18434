#pragma once

#include "game/ports/IConsumableKitsModel.h"
#include "game/ui/binding/ModelBase.h"

class ConsumableKitsModel : public ModelBase, public IConsumableKitsModel {
public:
    const InfoModelMap& InfoModels() const override { return infoModels; }
    /// Of the running discounts, in percent; 0 without one.
    int MaxConsumableKitsDiscount() const;

    void InitializeParameters(InfoModelMap kits);

private:
    InfoModelMap infoModels;
};
