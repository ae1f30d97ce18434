// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/model/records/BonusType.h"

/// The short messages in battle.
class Notifier : public engine::Component {
    ENGINE_CLASS(Notifier)
public:
    void ShowBonus(BonusType, int) {}
    void ShowBonus(std::string_view, int, const std::vector<std::string>&) {}
};
