#pragma once

#include "game/ports/IConsumablesModel.h"
#include "game/ui/binding/ModelBase.h"

/// The catalogue of consumables; empty until the server's options arrive.
class ConsumablesModel : public ModelBase, public IConsumablesModel {
public:
    const InfoModelMap& InfoModels() const override { return infoModels; }
    void InitializeParameters(InfoModelMap catalogue) {
        infoModels = std::move(catalogue);
        OnPropertyChanged("InfoModels");
    }

private:
    InfoModelMap infoModels;
};
