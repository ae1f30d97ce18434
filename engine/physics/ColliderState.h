// What the simulation keeps of a collider. Internal to engine/physics.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/physics/Shape.h"
#include "engine/scene/SceneObject.h"

struct btDbvtNode;

namespace engine {

struct BodyState;
struct BroadPhaseTree;
struct Pair;

struct ColliderState {
    explicit ColliderState(Collider& owner) : owner(owner) {}

    Collider& owner;
    SceneObject* object = nullptr;  // the owner's, once it has been added: every step and query asks for it
    BodyState* body = nullptr;
    Shape shape;
    Vector3 scale;   // of the object when the shape was made
    Vector3 center;  // the shape's centre and rotation in the object's space
    Quaternion localRotation;
    std::uint32_t transformVersion = 0;  // 0 for none yet
    Pose pose;                           // in the world
    Pose local;                          // relative to the body
    Aabb box;
    Aabb sceneBox;  // SceneBox's last result
    std::uint32_t sceneBoxVersion = 0;
    btDbvtNode* leaf = nullptr;      // of one without a body, while it is in the broad phase
    BroadPhaseTree* tree = nullptr;  // that holds the leaf
    bool inBroadPhase = false;
    bool running = false;        // part of the simulation
    bool shapeChanged = true;    // it must be made again
    bool moved = true;           // needs a broad-phase query although no moving body owns it
    std::uint32_t searched = 0;  // the step that did so last
    std::vector<Pair*> pairs;

    SceneObject& Object() const { return object ? *object : owner.GetObject(); }
    bool IsDynamic() const;
    /// Rebuilds the shape if it is dirty.
    void UpdateShape();
    /// The object's current pose.
    Pose ScenePose() const;
    /// Its tight AABB at the object's current pose.
    const Aabb& SceneBox();
    /// Reads shape and transform from the scene; returns whether anything changed.
    bool Update();
    /// Its current pose relative to its body, if its shape is up to date and nothing in between is scaled.
    std::optional<Pose> RigidPoseInBody() const;
    /// Sets the pose and the box.
    void Place(const Pose& at);
};

}  // namespace engine
