// What scenes bring along so that ways can be planned in them.
#pragma once

#include <memory>

#include "engine/navigation/NavigationMesh.h"
#include "engine/scene/Component.h"

namespace engine {

class Planner;

/// The land of a scene. While it is switched on, all ways are planned on it.
class NavigationMap : public Component {
    ENGINE_CLASS(NavigationMap)
public:
    NavigationMap();
    ~NavigationMap() override;

    const std::shared_ptr<NavigationMesh>& Mesh() const { return mesh; }
    void SetMesh(std::shared_ptr<NavigationMesh> value);

    /// That of the running scene with all obstacles at their present places; null when there is none.
    static Planner* CurrentPlanner();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::shared_ptr<NavigationMesh> mesh;
    std::unique_ptr<Planner> planner;
};

/// A box that ways lead round while this is switched on, wherever it moves.
class NavigationObstacle : public Component {
    ENGINE_CLASS(NavigationObstacle)
public:
    Vector3 Center() const { return center; }
    void SetCenter(Vector3 value) { center = value; }
    Vector3 Size() const { return size; }
    void SetSize(Vector3 value) { size = value; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector3 center, size = Vector3::One();
};

/// Gives the ground of this object and of all below it to another area, when the scene is packed.
class NavigationSurface : public Component {
    ENGINE_CLASS(NavigationSurface)
public:
    /// "Not Walkable" closes it.
    const std::string& Area() const { return area; }

private:
    std::string area = "Walkable";
};

}  // namespace engine
