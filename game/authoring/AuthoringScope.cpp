/*
 * Turns a model recipe into a static ground object whose renderer and collider are made from the
 * same collision model, so that what is drawn and what rays hit agree in shape.
 */
#include "game/authoring/AuthoringScope.h"

#include "engine/content/Packing.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "engine/recipes/ModelRecipe.h"

using namespace engine;

void AuthoringScope::AddGround(PackSource& source, const std::string& modelFile) {
    const std::shared_ptr<Mesh> terrain =
        BuildCollisionModel(source.ReadFile(modelFile), FilesOf(source)).MakeMesh();
    SceneObject& ground = SceneObject::Create("Ground");
    ground.SetStatic(true);
    ground.Add<MeshRenderer>().SetSharedMesh(terrain);
    ground.Add<MeshCollider>().SetMesh(
        std::make_shared<CollisionMesh>(modelFile, terrain->Vertices(), terrain->Triangles()));
}
