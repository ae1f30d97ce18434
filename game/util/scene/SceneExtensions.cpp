/*
 * Searches the scene graph and changes objects in place. The searches that return several objects
 * below a start share one recursive walk that takes a condition, while those that return a single
 * object stop at the first match. The setters for one coordinate or angle read the whole vector,
 * replace one part and write it back. Sorting works level by level, and the component helpers
 * compare classes by identity, so a derived class doesn't count as its base.
 */
#include "game/util/scene/SceneExtensions.h"

#include <algorithm>

#include "engine/base/Culture.h"
#include "game/util/math/GeometryExtensions.h"

using namespace engine;

namespace TransformExtensions {
namespace {

template <class Condition>
void Collect(SceneObject& object, const Condition& condition, std::vector<SceneObject*>& found) {
    // Adding the object before its children puts parents first. A match doesn't end the walk, so
    // matches below it are found too.
    if (condition(object)) found.push_back(&object);
    for (SceneObject* child : object.Children())
        Collect(*child, condition, found);
}
template <class Condition>
std::vector<SceneObject*> FindAll(SceneObject& object, const Condition& condition) {
    std::vector<SceneObject*> found;
    Collect(object, condition, found);
    return found;
}

}  // namespace

std::vector<SceneObject*> GetAllChildrenRecursively(SceneObject& object) {
    return FindAll(object, [](const SceneObject&) { return true; });
}
std::vector<SceneObject*> GetAllParentsRecursively(const SceneObject& object) {
    std::vector<SceneObject*> parents;
    for (SceneObject* parent = object.Parent(); parent; parent = parent->Parent())
        parents.push_back(parent);
    return parents;
}
SceneObject* FindInHierarchy(const SceneObject& object, std::string_view name) {
    // Direct children are tried before anything deeper, and the object's own name is never
    // compared. After that, the first child's whole subtree is searched before the second child's.
    SceneObject* found = object.Find(name);
    for (std::size_t i = 0; !found && i < object.ChildCount(); ++i)
        found = FindInHierarchy(*object.Children()[i], name);
    return found;
}
std::vector<SceneObject*> FindChildsInHierarchy(SceneObject& object, std::string_view name) {
    return FindAll(object, [&](const SceneObject& each) { return each.Name() == name; });
}
// An empty pattern matches every object in the subtree.
std::vector<SceneObject*> FindChildsInHierarchyContains(SceneObject& object, std::string_view pattern) {
    return FindAll(object,
                   [&](const SceneObject& each) { return each.Name().find(pattern) != std::string::npos; });
}
SceneObject* FindInParents(const SceneObject& object, std::string_view name) {
    SceneObject* parent = object.Parent();
    // Starts above the object, so its own name doesn't count; passing the root leaves null.
    while (parent && parent->Name() != name)
        parent = parent->Parent();
    return parent;
}
SceneObject* FindRecursive(SceneObject& object, std::string_view name) {
    // An inactive object ends the search of its whole branch. In the active ones the object itself
    // is tested first, then each child's subtree in turn, so a deep match under the first child
    // wins over the second child itself.
    if (!object.IsActiveInTree()) return nullptr;
    SceneObject* found = object.Name() == name ? &object : nullptr;
    for (std::size_t i = 0; !found && i < object.ChildCount(); ++i)
        found = FindRecursive(*object.Children()[i], name);
    return found;
}

void SortRecursively(SceneObject& object, bool byFolding, bool ascending) {
    // A copy is needed because SetSiblingIndex reorders the list of children while the loop below
    // runs.
    std::vector<SceneObject*> children(object.Children().begin(), object.Children().end());
    std::stable_sort(children.begin(), children.end(), [&](const SceneObject* a, const SceneObject* b) {
        // This comes before the direction is considered, so objects with children lead in
        // descending order too.
        if (byFolding && (a->ChildCount() > 0) != (b->ChildCount() > 0)) return a->ChildCount() > 0;
        const int order = Culture::Device().Compare(a->Name(), b->Name());
        // Equal names must compare as false both ways, as the sort requires; the stable sort then
        // keeps their present order.
        return ascending ? order < 0 : order > 0;
    });
    for (std::size_t i = 0; i < children.size(); ++i) {
        // Indices are filled from the front, so each move takes a child from this place or a later
        // one and leaves those already placed alone.
        children[i]->SetSiblingIndex(static_cast<int>(i));
        SortRecursively(*children[i], byFolding, ascending);
    }
}

void SetX(SceneObject& object, float value) {
    object.SetPosition(Vector3Extensions::SetX(object.Position(), value));
}
void SetY(SceneObject& object, float value) {
    object.SetPosition(Vector3Extensions::SetY(object.Position(), value));
}
void SetZ(SceneObject& object, float value) {
    object.SetPosition(Vector3Extensions::SetZ(object.Position(), value));
}
void SetLocalX(SceneObject& object, float value) {
    object.SetLocalPosition(Vector3Extensions::SetX(object.LocalPosition(), value));
}
void SetLocalY(SceneObject& object, float value) {
    object.SetLocalPosition(Vector3Extensions::SetY(object.LocalPosition(), value));
}
void SetLocalZ(SceneObject& object, float value) {
    object.SetLocalPosition(Vector3Extensions::SetZ(object.LocalPosition(), value));
}
void SetEulerAngleX(SceneObject& object, float value) {
    // The rotation is rebuilt from its Euler angles, with the other two kept as they were read.
    object.SetRotation(Quaternion::Euler(Vector3Extensions::SetX(object.EulerAngles(), value)));
}
void SetEulerAngleY(SceneObject& object, float value) {
    object.SetRotation(Quaternion::Euler(Vector3Extensions::SetY(object.EulerAngles(), value)));
}
void SetEulerAngleZ(SceneObject& object, float value) {
    object.SetRotation(Quaternion::Euler(Vector3Extensions::SetZ(object.EulerAngles(), value)));
}

Quaternion GetLookRotation(const SceneObject& object, Vector3 targetPosition, int axis) {
    // The full direction is turned into angles first, and only the chosen one replaces the
    // object's own. With axis 1, for example, the object turns in yaw and keeps its pitch and
    // roll. Any axis other than 0 or 1 takes the z angle.
    const Vector3 look = EulerAngles(Quaternion::LookRotation(targetPosition - object.Position()));
    return Quaternion::Euler(Vector3Extensions::SetAxes(object.EulerAngles(), axis,
                                                        axis == 0   ? look.x
                                                        : axis == 1 ? look.y
                                                                    : look.z));
}
void Reset(SceneObject& object, bool local) {
    ResetPosition(object, local);
    ResetRotation(object, local);
    // `local` selects the space for position and rotation only; the scale is set relative to the
    // parent in both cases.
    object.SetLocalScale(Vector3::One());
}
void ResetPosition(SceneObject& object, bool local) {
    local ? object.SetLocalPosition({}) : object.SetPosition({});
}
void ResetRotation(SceneObject& object, bool local) {
    local ? object.SetLocalRotation({}) : object.SetRotation({});
}

}  // namespace TransformExtensions

void SceneObjectExtensions::RemoveComponents(SceneObject& object,
                                             std::initializer_list<const ClassInfo*> ignore) {
    for (Component* component :
         object.GetAll<Component>()) {  // a template's components are destroyed immediately
        // Classes are compared by address, so a component derived from an ignored class is still
        // destroyed.
        if (std::find(ignore.begin(), ignore.end(), &component->GetClass()) == ignore.end())
            component->Destroy();
    }
}

Component& ScriptExtensions::CopyComponent(SceneObject& object, const Component& component) {
    const ClassInfo& copied = component.GetClass();
    Component* copy = nullptr;
    for (const auto& own : object.Components()) {
        // The first component of exactly this class is the target. If the source is itself that
        // component, it is copied onto itself and no second one is added.
        if (!copy && &own->GetClass() == &copied) copy = own.get();
    }
    if (!copy) copy = &object.Add(copied);
    // Runs after a component was found or added, so existing ones have their stored fields
    // overwritten.
    CopyFields(&component, copy, copied);
    return *copy;
}
