#include "game/hud/status/HighPingInformer.h"

#include "engine/scene/SceneObject.h"
#include "game/app/Events.h"

ENGINE_MEMBERS(HighPingInformer, engine::Component) {}

void HighPingInformer::OnCreate() {
    GetObject().SetActive(false);
    subscriptions.Add(EventId::HighPingAlarm, {this, &HighPingInformer::OnHighPingAlarm});
    subscriptions.Add(EventId::BattleEnd, {this, &HighPingInformer::OnBattleEnd});
}

void HighPingInformer::OnHighPingAlarm(EventId, EventInfo* info) {
    GetObject().SetActive(info->As<SwitchEvent>().isOn);
}

void HighPingInformer::OnBattleEnd(EventId, EventInfo*) {
    GetObject().Destroy();
}
