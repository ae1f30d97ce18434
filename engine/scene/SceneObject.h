// A named thing with a place in the tree of a scene.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/scene/Component.h"

namespace engine {

class Scene;

ENGINE_ENUM(KeepPlace, Local, World)

/// Scene objects own their components and children; a scene owns its roots. Everybody else holds a Handle.
class SceneObject final : public Object {
    ENGINE_CLASS(SceneObject)
public:
    /// A new active object at the end of `parent`'s children, or at the root of the active scene.
    static SceneObject& Create(std::string_view name, SceneObject* parent = nullptr);

    const std::string& Name() const { return name; }
    void SetName(std::string_view text) { name = text; }
    /// "/Root/Body/Turret", for logs.
    std::string Path() const;
    const std::string& Tag() const { return tag; }
    void SetTag(std::string_view text) { tag = text; }
    /// 0..31, see Layers.h.
    int Layer() const { return layer; }
    void SetLayer(int number) { layer = number; }
    bool IsStatic() const { return isStatic; }
    void SetStatic(bool on) { isStatic = on; }
    Scene& GetScene() const;

    // --- Active or not. Hooks run inside SetActive, those of the children too.
    bool IsActive() const { return active; }
    bool IsActiveInTree() const { return activeInTree; }
    void SetActive(bool on);

    // --- End. Whole until the end of the frame, then the hooks run and all handles read as none.
    void Destroy();
    void DestroyNow();
    bool IsDestroyed() const { return destroyed; }
    /// Detaches all children at once and destroys them: the parent can be filled again in the same call.
    void DestroyChildren();
    /// Scene changes leave it alone from now on; it moves to the root.
    void KeepAcrossScenes();

    // --- Tree
    SceneObject* Parent() const { return parent; }
    void SetParent(SceneObject* newParent, KeepPlace keep = KeepPlace::World);
    bool IsBelow(const SceneObject& ancestor) const;  // or the same
    std::span<SceneObject* const> Children() const { return children; }
    std::size_t ChildCount() const { return children.size(); }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void MoveToFront() { SetSiblingIndex(0); }
    void MoveToBack();
    /// A descendant by its path "Body/Turret"; null when there is none. Inactive ones count.
    SceneObject* Find(std::string_view path) const;
    /// The first one of that name at any depth, depth first.
    SceneObject* FindDeep(std::string_view name) const;

    // --- Components, by class or by an interface that they implement; null when there is none.
    template <class T>
    T& Add();
    Component& Add(const ClassInfo& componentClass);
    template <class T>
    T* Get() const;
    template <class T>
    T* GetInParents() const;  // this object first
    template <class T>
    T* GetInChildren(bool inactiveToo = false) const;  // this object first, then depth first
    template <class T>
    std::vector<T*> GetAll() const;
    template <class T>
    std::vector<T*> GetAllInChildren(bool inactiveToo = false) const;
    std::span<const std::unique_ptr<Component>> Components() const { return components; }

    // --- Place. Setting one also moves the children, and teleports a physics body.
    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);
    Vector3 Position() const;
    Quaternion Rotation() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPlace(Vector3 position, Quaternion rotation);
    Vector3 EulerAngles() const { return engine::EulerAngles(Rotation()); }
    Vector3 LocalEulerAngles() const { return engine::EulerAngles(localRotation); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    const Matrix4& LocalToWorld() const;
    Matrix4 WorldToLocal() const { return Inverse(LocalToWorld()); }
    /// Points move, turn and scale; vectors turn and scale; directions only turn.
    Vector3 PointToWorld(Vector3 local) const { return LocalToWorld().Point(local); }
    Vector3 PointToLocal(Vector3 world) const { return WorldToLocal().Point(world); }
    Vector3 VectorToWorld(Vector3 local) const { return LocalToWorld().Direction(local); }
    Vector3 DirectionToWorld(Vector3 local) const { return Rotation() * local; }
    Vector3 DirectionToLocal(Vector3 world) const { return engine::Inverse(Rotation()) * world; }
    void LookAt(Vector3 point, Vector3 up = Vector3::Up());
    /// Grows with every change of the place in the world: compare it instead of matrices.
    std::uint32_t PlaceVersion() const;

private:
    friend class Scene;
    friend class World;
    friend struct TreeBuilder;

    SceneObject() = default;
    ~SceneObject() override;
    friend std::default_delete<SceneObject>;

    // (owned by engine/scene; see SceneObject.cpp)
    std::string name, tag;
    Scene* scene = nullptr;
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;  // owned
    std::vector<std::unique_ptr<Component>> components;
    Vector3 localPosition, localScale = Vector3::One();
    Quaternion localRotation;
    mutable Matrix4 localToWorld;
    mutable std::uint32_t placeVersion = 1;
    mutable bool placeChanged = true;
    int layer = 0;
    bool isStatic = false, active = true, activeInTree = false, destroyed = false;
};

template <class T>
T& SceneObject::Add() {
    return static_cast<T&>(Add(T::Class()));
}
template <class T>
T* SceneObject::Get() const {
    for (const auto& component : components) {
        if (auto* found = dynamic_cast<T*>(component.get())) return found;
    }
    return nullptr;
}
template <class T>
T* SceneObject::GetInParents() const {
    for (const SceneObject* object = this; object; object = object->parent) {
        if (T* found = object->Get<T>()) return found;
    }
    return nullptr;
}
template <class T>
T* SceneObject::GetInChildren(bool inactiveToo) const {
    if (!inactiveToo && !activeInTree) return nullptr;
    if (T* found = Get<T>()) return found;
    for (const SceneObject* child : children) {
        if (T* found = child->GetInChildren<T>(inactiveToo)) return found;
    }
    return nullptr;
}
template <class T>
std::vector<T*> SceneObject::GetAll() const {
    std::vector<T*> found;
    for (const auto& component : components) {
        if (auto* match = dynamic_cast<T*>(component.get())) found.push_back(match);
    }
    return found;
}
template <class T>
std::vector<T*> SceneObject::GetAllInChildren(bool inactiveToo) const {
    if (!inactiveToo && !activeInTree) return {};
    std::vector<T*> found = GetAll<T>();
    for (const SceneObject* child : children) {
        const std::vector<T*> below = child->GetAllInChildren<T>(inactiveToo);
        found.insert(found.end(), below.begin(), below.end());
    }
    return found;
}

}  // namespace engine
