// What a new bot wears and carries, drawn by the weights that the server gives its kind.
#pragma once

#include "engine/base/OrderedMap.h"
#include "game/bots/BotBehaviours.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/model/records/BotBehaviourType.h"

class IConsumablesModel;

namespace VQ::Bots {

/// 0 for none.
int GetCamouflageRandomId(const BotBehaviourType& type);
int GetDecalsRandomId(const BotBehaviourType& type);
/// Up to three different ones, each with its full count for a battle, by id.
engine::OrderedMap<int, int> GetRandomConsumables(const BotBehaviourType& type,
                                                  const IConsumablesModel& catalogue);
/// The vehicle's parameters with the modules and the strength that bots of this kind have.
VehicleInfo::Parameters GetParameters(const VehicleInfo& vehicle, BotBehaviours kind,
                                      const BotBehaviourType& type);

}  // namespace VQ::Bots
