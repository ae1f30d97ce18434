#pragma once

#include <memory>

#include "engine/graphics/Mesh.h"
#include "engine/scene/Component.h"

/// Moves a mesh's wind data into its vertex colors: green from texture coordinate set 2, blue from the height. While
/// it is enabled, its renderer shows that copy, which all objects with the same mesh share.
class Foliage : public engine::Component {
    ENGINE_CLASS(Foliage)
public:
    /// For authoring: writes a bend factor (blue) and the distance from the origin (alpha) into the shown mesh.
    void AdjustMesh();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::shared_ptr<engine::Mesh> source;
};
