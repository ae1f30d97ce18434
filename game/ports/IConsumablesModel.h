#pragma once

#include <memory>

#include "engine/base/OrderedMap.h"

class IConsumableInfoModel;

/// The catalogue of consumables.
class IConsumablesModel {
public:
    virtual ~IConsumablesModel() = default;
    using InfoModelMap = engine::OrderedMap<int, std::shared_ptr<IConsumableInfoModel>>;

    /// By id, in the server's order.
    virtual const InfoModelMap& InfoModels() const = 0;
    /// Null for an unknown id.
    IConsumableInfoModel* GetInfo(int consumableId) const {
        const auto* found = InfoModels().Find(consumableId);
        return found ? found->get() : nullptr;
    }
};
