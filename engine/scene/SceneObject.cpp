/*
 * Keeps the tree of scene objects, their activity and their world transforms consistent while
 * component hooks, which may change the tree again, run in the middle. A move or adoption first
 * updates the links and dirty flags, then notifies parents, and last lets UpdateActive queue the
 * affected components on the frame loop and run their hooks. World transforms are cached: setters
 * mark a subtree dirty and the next read recomputes it from the parents down. Destroy only queues
 * an object that is in a scene, while DestroyNow runs the teardown hooks, unlinks the object and
 * gives it up for freeing.
 */
#include "engine/scene/SceneObject.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Timer.h"

ENGINE_MEMBERS(engine::SceneObject) {
    members.Property("Name", &engine::SceneObject::Name, &engine::SceneObject::SetName);
    members.Property("Active", &engine::SceneObject::IsActive, &engine::SceneObject::SetActive);
    members.Operation("SetActive", &engine::SceneObject::SetActive);
    members.Operation("Destroy", &engine::SceneObject::Destroy);
}

namespace engine {

SceneObject& SceneObject::Create(std::string_view name, SceneObject* parent) {
    auto object = CreateDetached(name);
    return parent ? parent->AddChild(std::move(object))
                  : World::Current().ActiveScene().AddRoot(std::move(object));
}

std::unique_ptr<SceneObject> SceneObject::CreateDetached(std::string_view name) {
    return std::unique_ptr<SceneObject>(new SceneObject(name));
}

SceneObject& SceneObject::AddChild(std::unique_ptr<SceneObject> tree) {
    // Ownership passes from the unique_ptr to the raw pointer in children, whose entries the
    // destructor deletes.
    SceneObject& child = *tree.release();
    child.parent = this;
    children.push_back(&child);
    child.MarkTransformDirty();
    NotifyChildrenChanged();
    child.UpdateActive();
    return child;
}

SceneObject::~SceneObject() {
    // A child's destructor leaves this list alone, so deleting while iterating works.
    for (SceneObject* child : children)
        delete child;
}

std::string SceneObject::Path() const {
    return (parent ? parent->Path() : "") + "/" + name;
}

const SceneObject& SceneObject::Root() const {
    const SceneObject* object = this;
    while (object->parent)
        object = object->parent;
    return *object;
}

// Only roots carry a scene pointer, so the question goes to the top of the tree.
bool SceneObject::IsDetached() const {
    return !Root().scene;
}

Scene& SceneObject::GetScene() const {
    if (Scene* scene = Root().scene) return *scene;
    throw Error(Path() + " is in no scene");
}

// --- Activation

void SceneObject::SetActive(bool on) {
    active = on;
    UpdateActive();
}

void SceneObject::UpdateActive() {
    // A child needs its own flag and a parent that is active in the tree and not in teardown; a
    // root needs an awake scene instead. Switching on a child below an inactive parent thus gives
    // false, equal to the cached value, and no hook runs.
    const bool now = active && (parent ? parent->activeInTree && !parent->ended : scene && scene->awake);
    if (now == activeInTree || ended) return;
    FrameLoop& loop = FrameLoop::Current();
    // The list is shared, and a hook can get here while entries of an outer call are still in it.
    // With 3 entries present, first is 3 and marks where this call's own begin.
    const std::size_t first = loop.changed.size();
    PropagateActive(now, loop.changed);
    loop.RunHooks(first);
}

void SceneObject::PropagateActive(bool on, std::vector<Handle<Component>>& changed) {
    activeInTree = on;
    for (const auto& component : components)
        changed.emplace_back(*component);
    for (SceneObject* child : children) {
        // A child whose own flag is off was already inactive in the tree, and so was all below it,
        // so its subtree needs no change.
        if (child->active) child->PropagateActive(on, changed);
    }
}

// Tests the flags of descendants only: the starting object is included even when it is inactive
// itself.
void SceneObject::CollectActiveComponents(std::vector<Handle<Component>>& list) const {
    for (const auto& component : components)
        list.emplace_back(*component);
    for (const SceneObject* child : children) {
        if (child->active) child->CollectActiveComponents(list);
    }
}

void SceneObject::CreateNow() {
    // Collected as handles before the first Create, since its hooks may alter the lists or destroy
    // components further on.
    std::vector<Handle<Component>> all;
    CollectActiveComponents(all);
    for (const auto& component : all) {
        if (component) component->Create();
    }
}

// --- Destruction

void SceneObject::Destroy() {
    if (IsDetached()) return DestroyNow();
    // A second call before the end of the frame must not queue the object twice.
    if (std::exchange(destroyed, true)) return;
    FrameLoop::Current().objectsToDestroy.emplace_back(*this);
}

void SceneObject::DestroyAfter(float seconds) {
    if (seconds <= 0) return Destroy();
    Timer::Start(seconds, [self = Handle<SceneObject>(this)] {
        if (self) self->Destroy();
    });
}

void SceneObject::DestroyNow() {
    if (ended) return;  // its own destruction hooks ask again
    // A unique_ptr outside the tree owns such a root, so freeing it here would delete it twice.
    if (!parent && !scene) throw Error(name + "  is a detached root, which only its owner can destroy");
    destroyed = true;
    End();
    if (!Exists(Id())) return;  // a hook ended its parent or the scene, and this with it
    SceneObject* const oldParent = DetachFromParent();
    // Comes before the old parent's hooks, so that they find neither the object among the children
    // nor a live handle into its subtree.
    InvalidateTree();
    if (oldParent) oldParent->NotifyChildrenChanged();
    FrameLoop::Free(std::unique_ptr<Object>(this));
}

void SceneObject::End() {
    // Set before any hook runs: from now on a nested DestroyNow returns at once, UpdateActive does
    // nothing and MoveTo refuses.
    ended = true;
    FrameLoop::EndAll(components);
    FrameLoop::EndAll(children);
}

void SceneObject::InvalidateTree() {
    InvalidateHandles();
    for (const auto& component : components)
        component->InvalidateHandles();
    for (SceneObject* child : children)
        child->InvalidateTree();
}

void SceneObject::DestroyChildren() {
    // A copy, because the moves below and the hooks change children during the loop.
    const std::vector<Handle<SceneObject>> old(children.begin(), children.end());
    for (const auto& child : old) {
        const auto isThere = [&] { return child && child->parent == this; };  // hooks may take it away
        if (isThere() && !IsDetached()) child->SetActive(false);
        if (!isThere()) continue;
        // Destroy is deferred in a scene, so the child is moved to the scene's root to empty this
        // list right away. In a detached tree Destroy acts immediately and no move is needed.
        if (!IsDetached()) child->MoveTo(nullptr, &GetScene(), KeepTransform::Local);
        if (child) child->Destroy();
    }
}

void SceneObject::KeepAcrossScenes() {
    MoveTo(nullptr, World::Current().Scenes().front().get(), KeepTransform::World);
}

// --- Tree

std::vector<SceneObject*>& SceneObject::Siblings() const {
    return parent ? parent->children : scene->roots;
}

SceneObject* SceneObject::DetachFromParent() {
    // Has to come before the two pointers are cleared, since Siblings reads them to choose the
    // list.
    std::erase(Siblings(), this);
    scene = nullptr;
    return std::exchange(parent, nullptr);
}

void SceneObject::NotifyChildrenChanged() {
    EachCreated("OnChildrenChanged", [](Component& component) { component.OnChildrenChanged(); });
}

void SceneObject::SetParent(SceneObject* newParent, KeepTransform keep) {
    if (newParent == parent) return;
    MoveTo(newParent, newParent ? nullptr : &GetScene(), keep);
}

void SceneObject::MoveTo(SceneObject* newParent, Scene* newScene, KeepTransform keep) {
    if (!parent && !scene) throw Error(name + "  is a detached root: attach it with AddChild");
    // A cycle would make Root and the other walks up the tree endless.
    if (newParent && newParent->IsDescendantOf(*this)) throw Error(Path() + " can't move below itself");
    if (ended || (newParent && newParent->ended)) {
        LogError("{0} can't move: it or its new parent is being destroyed", Path());
        return;
    }
    // Taken before detaching, because afterwards these would be computed from the new parent.
    const Matrix4 matrix = LocalToWorld();
    const Vector3 position = Position();
    const Quaternion rotation = Rotation();

    SceneObject* const oldParent = DetachFromParent();
    parent = newParent;
    scene = newScene;
    Siblings().push_back(this);
    MarkTransformDirty();
    if (keep == KeepTransform::World) {
        // With a local scale of one, the matrix read below holds just the scale that comes from
        // the new parent.
        localScale = Vector3::One();
        SetPose(position, rotation);
        // Preserves its world scale.
        const Matrix4 unscaled = LocalToWorld();
        const auto scale = [&](Vector3 axis) {
            const Vector3 now = unscaled.Direction(axis);
            // Projects the old world axis onto the new one. If the new parent scales by 2 and the
            // object had world scale 3, this is 6 / 4 = 1.5, and 1.5 * 2 gives 3 again. An axis
            // that the parent flattens to zero gets 1 instead of a division by zero.
            return now == Vector3() ? 1 : Dot(now, matrix.Direction(axis)) / Dot(now, now);
        };
        SetLocalScale({scale(Vector3::Right()), scale(Vector3::Up()), scale(Vector3::Forward())});
    }
    // Hooks run once it has arrived, since they may move or destroy it in their turn.
    if (oldParent) oldParent->NotifyChildrenChanged();
    if (newParent) newParent->NotifyChildrenChanged();
    UpdateActive();
}

bool SceneObject::IsDescendantOf(const SceneObject& ancestor) const {
    const SceneObject* object = this;
    while (object && object != &ancestor)
        object = object->parent;
    return object;
}

int SceneObject::SiblingIndex() const {
    if (!parent && !scene) return 0;
    const auto& siblings = Siblings();
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    if (!parent && !scene) return;
    auto& siblings = Siblings();
    const int last = static_cast<int>(siblings.size()) - 1, old = SiblingIndex();
    index = std::clamp(index, 0, last);
    if (index == old) return;
    siblings.erase(siblings.begin() + old);
    // The index refers to the list after the removal: moving A to 2 in A B C D leaves B C D, then
    // gives B C A D.
    siblings.insert(siblings.begin() + index, this);
    if (parent) parent->NotifyChildrenChanged();
}

SceneObject* SceneObject::Find(std::string_view path) const {
    const std::size_t end = path.find('/');
    for (SceneObject* child : children) {
        if (child->name != path.substr(0, end)) continue;
        // "Body/Turret" splits at 4 and goes on with "Turret" inside Body. Only the first child of
        // a matching name is searched, even if a later namesake has the rest of the path.
        return end == path.npos ? child : child->Find(path.substr(end + 1));
    }
    return nullptr;
}

SceneObject* SceneObject::FindDeep(std::string_view wanted) const {
    for (SceneObject* child : children) {
        if (child->name == wanted) return child;
        if (SceneObject* found = child->FindDeep(wanted)) return found;
    }
    return nullptr;
}

// --- Components

Component& SceneObject::Add(const ClassInfo& componentClass, const std::function<void(Component&)>& prepare) {
    std::unique_ptr<Object> made = componentClass.make ? componentClass.make() : nullptr;
    auto* component = dynamic_cast<Component*>(made.get());
    if (!component) throw Error(componentClass.name + " is not a component that can be added to an object");
    component->object = this;
    if (prepare) prepare(*component);
    // Until here `made` owns the component, so an exception from prepare destroys it and leaves
    // the list untouched.
    made.release();
    components.emplace_back(component);
    wantsTriggerStay |= componentClass.hooks.triggerStay;
    wantsCollisionStay |= componentClass.hooks.collisionStay;
    // On an inactive object creation waits for activation or CreateNow.
    if (activeInTree && !ended) {
        component->Create();
        component->UpdateRunning();
    }
    return *component;
}

// --- Transform

void SceneObject::MarkTransformDirty() {
    if (transformDirty) return;
    transformDirty = true;
    for (SceneObject* child : children)
        child->MarkTransformDirty();
}

void SceneObject::UpdateTransform() const {
    localToWorld = Matrix4::Compose(localPosition, localRotation, localScale);
    worldRotation = localRotation;
    if (parent) {
        // Reading the parent cleans it first, so a clean object has no dirty ancestor. The early
        // return in MarkTransformDirty depends on that.
        localToWorld = parent->LocalToWorld() * localToWorld;
        worldRotation = parent->Rotation() * localRotation;
    }
    transformDirty = false;
    // Counts recomputations, not writes: two setters without a read in between raise it once.
    ++transformVersion;
}

void SceneObject::SetLocalPosition(Vector3 position) {
    if (localPosition == position) return;
    localPosition = position;
    MarkTransformDirty();
}
void SceneObject::SetLocalRotation(Quaternion rotation) {
    if (localRotation == rotation) return;
    localRotation = rotation;
    MarkTransformDirty();
}
void SceneObject::SetLocalScale(Vector3 scale) {
    if (localScale == scale) return;
    localScale = scale;
    MarkTransformDirty();
}

void SceneObject::SetPosition(Vector3 position) {
    SetLocalPosition(parent ? parent->PointToLocal(position) : position);
}
void SceneObject::SetRotation(Quaternion rotation) {
    // Removes the parent's turn: with the parent at 90 degrees about an axis and 120 wanted about
    // the same one, the local rotation is 30.
    SetLocalRotation(parent ? engine::Inverse(parent->Rotation()) * rotation : rotation);
}
void SceneObject::SetPose(Vector3 position, Quaternion rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

Vector3 SceneObject::WorldScale() const {
    const Matrix4& matrix = LocalToWorld();
    // Measures each transformed axis along its rotated direction, so mirroring shows as a negative
    // scale. The LocalToWorld call above also refreshes worldRotation, which is read directly
    // here.
    const auto along = [&](Vector3 axis) { return Dot(matrix.Direction(axis), worldRotation * axis); };
    return {along(Vector3::Right()), along(Vector3::Up()), along(Vector3::Forward())};
}

void SceneObject::LookAt(Vector3 point, Vector3 up) {
    SetRotation(Quaternion::LookRotation(point - Position(), up));
}

}  // namespace engine
