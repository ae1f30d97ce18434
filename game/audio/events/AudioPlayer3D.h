#pragma once

#include <optional>

#include "engine/scene/SceneObject.h"

/// Describes a positional play request: where it sounds, what it follows, and how soon it may sound again.
class AudioPlayer3D {
public:
    explicit AudioPlayer3D(float coolDown) : coolDown(coolDown) {}
    explicit AudioPlayer3D(std::optional<engine::Vector3> position = {}) : pos(position) {}
    explicit AudioPlayer3D(engine::SceneObject& parent) : pos(parent.Position()), parent(parent) {}

    AudioPlayer3D& SetCoolDown(float seconds) {
        coolDown = seconds;
        return *this;
    }
    AudioPlayer3D& SetPosition(engine::Vector3 position) {
        pos = position;
        return *this;
    }
    AudioPlayer3D& SetParent(engine::SceneObject* object) {
        parent = object;
        return *this;
    }

    /// True when it has cooled down at this game time, or has never played.
    bool isCoolDown(float time) const { return startCoolDown == 0 || time - startCoolDown >= coolDown; }

    std::optional<engine::Vector3> pos;
    engine::Handle<engine::SceneObject> parent;
    float coolDown = 0;
    float startCoolDown = 0;  // game time of the last play
};
