#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"

namespace engine {
class SoundClip;
}

/// Two doors that slide apart. A request that comes while they move is dropped.
class GateControl : public engine::Component {
    ENGINE_CLASS(GateControl)
public:
    void Open() { Move(true); }
    void Close() { Move(false); }
    bool IsOpen() const { return open; }

    /// For authoring: takes the first two children as the doors.
    void Reset();
    /// For authoring: destroys all children at once.
    void RemoveChildren();

protected:
    void OnStart() override;
    void OnDisable() override { inTransition = false; }

private:
    void AddTrigger();
    void Move(bool opens);
    engine::Routine Transition(bool opens);

    bool addTrigger = true;
    engine::Handle<engine::SceneObject> leftDoor, rightDoor;  // the first two children when neither is set
    float travelDistance = 2.7f;
    float time = 1;                                     // of a transition, in seconds
    engine::Vector3 direction = engine::Vector3::Up();  // of the right door, in the gate's space
    std::shared_ptr<engine::SoundClip> soundfxOpen, soundfxClose;

    engine::Vector3 closedLeft, closedRight, openLeft, openRight;
    bool open = false, inTransition = false;
};

/// Opens its gate when something enters, and closes it when something leaves.
class GateTrigger : public engine::Component {
    ENGINE_CLASS(GateTrigger)
public:
    void OnTriggerEnter(engine::Collider&) override { gate->Open(); }
    void OnTriggerLeave(engine::Collider&) override {
        if (gate) gate->Close();
    }

    engine::Handle<GateControl> gate;
};
