// Makes the objects of a packed tree: a template's original, or a scene.
//
// Packing has made one list of a tree, parents before their children, and turned each reference into a
// number:
//     [{"name": "Tank", "layer": 8, "components": [{"class": "Gun", "fields": {"target": 2}}]},
//      {"parent": 0, "name": "Turret", ...}]
// Objects and their components are counted together as they stand: here Tank 0, Gun 1, Turret 2.
#pragma once

#include "engine/content/Template.h"

namespace engine {

/// Templates, scenes and assets that are just their fields are packed as JSON text.
Value ParsePackedJson(std::span<const std::byte> bytes);

class TreeReader final : private FieldReader {
public:
    TreeReader(Value packed, FieldReader& assets);

    /// Makes the next object or fills the next component; false when all are done.
    bool Step();
    NewTree Take() { return std::move(tree); }
    /// All steps at once.
    NewTree ReadAll();

private:
    void MakeObject(const Value& stored);
    void FillComponent(const Value& stored, Component& component);
    Object* FindObject(const Value& reference, const WantedType& wanted) override;
    std::shared_ptr<Asset> FindAsset(const Value& reference, const WantedType& wanted) override;

    Value packed;
    FieldReader& assets;
    NewTree tree;
    std::vector<SceneObject*> objects;
    std::vector<Object*> referable;      // objects and components by their number
    std::vector<Value> componentValues;  // by component
    std::size_t filled = 0;
};

}  // namespace engine
