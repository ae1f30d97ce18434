// The components with which scenes provide navigation.
#pragma once

#include <memory>

#include "engine/navigation/NavigationMesh.h"
#include "engine/scene/Component.h"

namespace engine {

class Planner;

/// A scene's navigation mesh. While it is enabled, all paths are planned on it.
class NavigationMap : public Component {
    ENGINE_CLASS(NavigationMap)
public:
    NavigationMap();
    ~NavigationMap() override;

    const std::shared_ptr<NavigationMesh>& Mesh() const { return mesh; }
    void SetMesh(std::shared_ptr<NavigationMesh> value);

    /// The planner of the running scene, with the obstacles up to date; null when there is none.
    static Planner* CurrentPlanner();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::shared_ptr<NavigationMesh> mesh;
    std::unique_ptr<Planner> planner;
};

/// A box that is carved out of the mesh while this is enabled, wherever it moves.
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

/// Assigns the geometry of this subtree to another area when the scene is packed.
class NavigationSurface : public Component {
    ENGINE_CLASS(NavigationSurface)
public:
    /// "Not Walkable" closes it.
    const std::string& Area() const { return area; }

private:
    std::string area = "Walkable";
};

}  // namespace engine
