#pragma once

#include "game/model/Price.h"
#include "game/ui/binding/ModelBase.h"

class QuestsOptionsModel : public ModelBase {
public:
    /// For having claimed all quests of a day.
    const VQ::Price& Reward() const { return reward; }
    void InitializeParameters(const VQ::Price& value) { Set(reward, value, "Reward"); }

private:
    VQ::Price reward;
};
