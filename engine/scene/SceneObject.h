// A node of the scene graph: a name, a transform, components and children.
#pragma once

#include <climits>
#include <functional>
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

ENGINE_ENUM(KeepTransform, Local, World)

/// Scene objects own their components and children; a scene owns its roots. Everybody else holds a Handle.
class SceneObject final : public Object {
    ENGINE_CLASS(SceneObject)
public:
    /// A new active object at the end of `parent`'s children, or at the root of the active scene.
    static SceneObject& Create(std::string_view name, SceneObject* parent = nullptr);
    /// The root of a tree outside of all scenes: a template, or something under construction. No hooks run in
    /// it until AddChild or Scene::AddRoot adopts it.
    static std::unique_ptr<SceneObject> CreateDetached(std::string_view name);
    /// Adopts a detached tree as the last child, keeping its local transform. Then the hooks of its active
    /// objects run: all OnCreate, then all OnEnable, parents first.
    SceneObject& AddChild(std::unique_ptr<SceneObject> tree);

    const std::string& Name() const { return name; }
    void SetName(std::string_view text) { name = text; }
    /// "/Root/Body/Turret", for logs.
    std::string Path() const;
    std::string Label() const override { return Path(); }
    const std::string& Tag() const { return tag; }
    void SetTag(std::string_view text) { tag = text; }
    /// 0..31, see Layers.h.
    int Layer() const { return layer; }
    void SetLayer(int number) { layer = number; }
    bool IsStatic() const { return isStatic; }
    void SetStatic(bool on) { isStatic = on; }
    /// Throws in a detached tree.
    Scene& GetScene() const;
    bool IsDetached() const;

    // --- Activation. Hooks run inside SetActive, those of the children too.
    bool IsActive() const { return active; }
    bool IsActiveInTree() const { return activeInTree; }
    void SetActive(bool on);
    /// Runs the outstanding OnCreate hooks of this subtree, skipping objects that are themselves inactive:
    /// for code that uses an object before it was ever active in the tree.
    void CreateNow();

    // --- Destruction. Deferred to the end of the frame; then the hooks run and all handles become null.
    void Destroy();
    void DestroyAfter(float seconds);
    void DestroyNow();
    bool IsDestroyed() const { return destroyed; }
    /// Deactivates, detaches and destroys all children, so that the parent can be refilled in the same call.
    void DestroyChildren();
    /// Makes it survive scene changes; it moves to the root.
    void KeepAcrossScenes();

    // --- Tree
    SceneObject* Parent() const { return parent; }
    /// Null moves it to the root of its scene.
    void SetParent(SceneObject* newParent, KeepTransform keep = KeepTransform::World);
    bool IsDescendantOf(const SceneObject& ancestor) const;  // true for the object itself too
    std::span<SceneObject* const> Children() const { return children; }
    std::size_t ChildCount() const { return children.size(); }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstChild() { SetSiblingIndex(0); }
    void SetAsLastChild() { SetSiblingIndex(INT_MAX); }
    /// A descendant by its path "Body/Turret"; null when there is none. Inactive ones count.
    SceneObject* Find(std::string_view path) const;
    /// The first one of that name at any depth, depth first.
    SceneObject* FindDeep(std::string_view name) const;

    // --- Components, by class or by an interface that they implement; null when there is none.
    template <class T>
    T& Add();
    /// `prepare` fills it in before any of its hooks run.
    Component& Add(const ClassInfo& componentClass, const std::function<void(Component&)>& prepare = {});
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
    /// Runs a public hook on all components that were created, also those that are not enabled:
    /// `object.Notify(&Component::OnTriggerEnter, collider)`.
    template <class... Args>
    void Notify(void (Component::*hook)(Args...), std::type_identity_t<Args>... args);
    /// Whether a component that overrides OnTriggerStay, or OnCollisionStay, was ever added. Those events would
    /// otherwise visit every component of all that touches, at every physics step.
    bool WantsTriggerStay() const { return wantsTriggerStay; }
    bool WantsCollisionStay() const { return wantsCollisionStay; }

    // --- Transform. Setting it also moves the children, and teleports a physics body.
    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);
    Vector3 Position() const { return LocalToWorld().Translation(); }
    Quaternion Rotation() const { return LocalToWorld(), worldRotation; }
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPose(Vector3 position, Quaternion rotation);
    /// Along its own axes; approximate when a rotated parent has non-uniform scale.
    Vector3 WorldScale() const;
    Vector3 EulerAngles() const { return engine::EulerAngles(Rotation()); }
    Vector3 LocalEulerAngles() const { return engine::EulerAngles(localRotation); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    Vector3 Right() const { return Rotation() * Vector3::Right(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    const Matrix4& LocalToWorld() const {
        if (transformDirty) UpdateTransform();
        return localToWorld;
    }
    Matrix4 WorldToLocal() const { return Inverse(LocalToWorld()); }
    /// Points are translated, rotated and scaled; vectors rotated and scaled; directions only rotated.
    Vector3 PointToWorld(Vector3 local) const { return LocalToWorld().Point(local); }
    Vector3 PointToLocal(Vector3 world) const { return WorldToLocal().Point(world); }
    Vector3 VectorToWorld(Vector3 local) const { return LocalToWorld().Direction(local); }
    Vector3 DirectionToWorld(Vector3 local) const { return Rotation() * local; }
    Vector3 DirectionToLocal(Vector3 world) const { return engine::Inverse(Rotation()) * world; }
    void LookAt(Vector3 point, Vector3 up = Vector3::Up());
    /// Changes whenever the world transform does: cheaper to compare than matrices. Systems that move
    /// objects, like physics, record it after writing to detect writes by others.
    std::uint32_t TransformVersion() const { return LocalToWorld(), transformVersion; }

private:
    friend class Component;
    friend class FrameLoop;
    friend class Scene;
    friend class World;
    friend std::default_delete<SceneObject>;

    explicit SceneObject(std::string_view name) : name(name) {}
    ~SceneObject() override;

    template <class T>
    void AppendAll(std::vector<T*>& found) const;
    template <class T>
    void AppendAllInChildren(std::vector<T*>& found, bool inactiveToo) const;
    const SceneObject& Root() const;
    std::vector<SceneObject*>& Siblings() const;
    /// Returns the former parent, which still has to be notified.
    SceneObject* DetachFromParent();
    template <class Action>
    void EachCreated(const char* hook, Action action);
    void NotifyChildrenChanged();
    void CollectActiveComponents(std::vector<Handle<Component>>& list) const;
    void UpdateActive();
    void PropagateActive(bool on, std::vector<Handle<Component>>& changed);
    void MoveTo(SceneObject* newParent, Scene* newScene, KeepTransform keep);
    void End();
    void InvalidateTree();
    void MarkTransformDirty();
    void UpdateTransform() const;

    std::string name, tag;
    Scene* scene = nullptr;  // of a root
    SceneObject* parent = nullptr;
    std::vector<SceneObject*> children;  // owned
    std::vector<std::unique_ptr<Component>> components;
    Vector3 localPosition, localScale = Vector3::One();
    Quaternion localRotation;
    mutable Matrix4 localToWorld;
    mutable Quaternion worldRotation;
    mutable std::uint32_t transformVersion = 0;
    mutable bool transformDirty = true;  // implies that all descendants are dirty too
    bool wantsTriggerStay = false, wantsCollisionStay = false;
    int layer = 0;
    bool isStatic = false;
    bool active = true, activeInTree = false;
    bool destroyed = false;  // Destroy was called
    bool ended = false;      // its teardown hooks are running or have run
};

template <class Action>
void SceneObject::EachCreated(const char* hook, Action action) {
    for (std::size_t i = 0; i < components.size();) {
        Component* component = components[i].get();
        if (component->created && !component->ended) component->Guard(hook, [&] { action(*component); });
        if (i < components.size() && components[i].get() == component) ++i;  // else it removed itself
    }
}
template <class... Args>
void SceneObject::Notify(void (Component::*hook)(Args...), std::type_identity_t<Args>... args) {
    EachCreated("a contact or visibility hook", [&](Component& component) { (component.*hook)(args...); });
}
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
    AppendAll(found);
    return found;
}
template <class T>
void SceneObject::AppendAll(std::vector<T*>& found) const {
    for (const auto& component : components) {
        if (auto* match = dynamic_cast<T*>(component.get())) found.push_back(match);
    }
}
template <class T>
std::vector<T*> SceneObject::GetAllInChildren(bool inactiveToo) const {
    std::vector<T*> found;
    AppendAllInChildren(found, inactiveToo);
    return found;
}
template <class T>
void SceneObject::AppendAllInChildren(std::vector<T*>& found, bool inactiveToo) const {
    if (!inactiveToo && !activeInTree) return;
    AppendAll(found);
    for (const SceneObject* child : children)
        child->AppendAllInChildren(found, inactiveToo);
}

}  // namespace engine
