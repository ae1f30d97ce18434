/*
 * Slides two doors apart or together in world space, one move at a time. OnStart takes the doors'
 * positions at that moment as closed and derives the open ones, so they must stand closed by then.
 * Move starts Transition as a routine, which advances once per frame and records the state it
 * reached. The flag inTransition is set by Move and cleared when Transition ends; requests in
 * between are dropped.
 */
#include "game/render/props/GateControl.h"

#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/World.h"
#include "engine/sound/SoundSource.h"

using namespace engine;

ENGINE_MEMBERS(GateControl, engine::Component) {
    members.Field("addTrigger", &GateControl::addTrigger);
    members.Field("leftDoor", &GateControl::leftDoor);
    members.Field("rightDoor", &GateControl::rightDoor);
    members.Field("travelDistance", &GateControl::travelDistance);
    members.Field("time", &GateControl::time);
    members.Field("direction", &GateControl::direction);
    members.Field("soundfxOpen", &GateControl::soundfxOpen);
    members.Field("soundfxClose", &GateControl::soundfxClose);
}
ENGINE_MEMBERS(GateTrigger, engine::Component) {
    members.Required("gate", &GateTrigger::gate);
}

void GateControl::Reset() {
    const auto children = GetObject().Children();
    if (children.size() > 0) leftDoor = children[0];
    if (children.size() > 1) rightDoor = children[1];
}

void GateControl::RemoveChildren() {
    // The removal has to take effect at once, because the loop runs until the count is zero.
    while (GetObject().ChildCount() > 0)
        GetObject().Children().back()->DestroyNow();
}

void GateControl::OnStart() {
    // With one door assigned, the gate stays single and the children aren't consulted.
    if (!leftDoor && !rightDoor) Reset();
    const Vector3 travel = GetObject().DirectionToWorld(direction) * travelDistance;
    if (leftDoor) closedLeft = leftDoor->Position();
    if (rightDoor) closedRight = rightDoor->Position();
    // The doors travel in opposite directions, so a distance of 2 widens the gap by 4.
    openLeft = closedLeft - travel;
    openRight = closedRight + travel;
    // Comes after Reset, which could otherwise take the trigger for a door.
    if (addTrigger) AddTrigger();
}

void GateControl::AddTrigger() {
    SceneObject& trigger = SceneObject::Create("Trigger", &GetObject());
    trigger.SetPosition(GetObject().Position() + Vector3::Up());
    trigger.SetLayer(kIgnoreRaycastLayer);  // shells would burst on it
    trigger.Add<GateTrigger>().gate = this;
    auto& sphere = trigger.Add<SphereCollider>();
    sphere.SetRadius(2);
    sphere.SetTrigger(true);
}

void GateControl::Move(bool opens) {
    // IsRunning is tested first: if the flag were set on a gate that isn't running, no routine
    // would follow to clear it.
    if (!IsRunning() || std::exchange(inTransition, true)) return;
    StartRoutine(Transition(opens));
}

Routine GateControl::Transition(bool opens) {
    const std::shared_ptr<SoundClip>& sound = opens ? soundfxOpen : soundfxClose;
    if (auto* source = GetObject().Get<SoundSource>(); source && sound) source->PlayOnce(sound);
    // Progress grows before it is used, so the last pass has a value above 1: steps of 0.25 make
    // five passes, from 0.25 to 1.25.
    for (float progress = 0; progress <= 1;) {
        progress += World::Current().DeltaTime() / time;
        const float eased = SmoothStep(progress);
        // Starts from the current position, so each step covers a share of what is left: at 0.5, a
        // remaining 2 becomes 1.
        if (leftDoor) leftDoor->SetPosition(Lerp(leftDoor->Position(), opens ? openLeft : closedLeft, eased));
        if (rightDoor)
            rightDoor->SetPosition(Lerp(rightDoor->Position(), opens ? openRight : closedRight, eased));
        co_await NextFrame();
    }
    open = opens;
    inTransition = false;
}
