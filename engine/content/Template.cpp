/*
 * Copies trees of scene objects by a plan that is worked out once per original. TreePlan flattens
 * the tree into arrays of nodes, components and fields, and notes which fields refer into the tree
 * itself. TreeCopier::Copy walks these arrays in step to build detached objects, then points the
 * noted fields at the new ones. A NewTree owns the result until Place hands its roots to a parent
 * or a scene. The plan holds raw pointers into the original and reads field values through them at
 * each copy.
 */
#include "engine/content/Template.h"

#include <unordered_map>

#include "engine/base/ActionList.h"
#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::Template, engine::Asset) {}

namespace engine {

// The initializer runs before the body, so `root` still holds the tree while its components are
// gathered. Their pointers stay valid, because moving a unique_ptr doesn't move the objects.
NewTree::NewTree(std::unique_ptr<SceneObject> root) : components(root->GetAllInChildren<Component>(true)) {
    roots.push_back(std::move(root));
}

// The reference is taken first, because the move leaves a null pointer in `roots`. That is cleared
// afterwards, so Root() must not be called once the tree is placed.
SceneObject& NewTree::Place(SceneObject* parent) {
    SceneObject& root = Root();
    if (parent)
        parent->AddChild(std::move(roots.front()));
    else
        World::Current().ActiveScene().AddRoot(std::move(roots.front()));
    roots.clear();
    return root;
}

void NewTree::Place(Scene& scene) {
    for (auto& root : roots)
        scene.AddRoot(std::move(root));
    roots.clear();
}

/// The flattened original: what to create, which fields to copy, and which of those refer to the tree itself.
struct TreePlan {
    // `from` points into the original's component. `offset` counts from the start of that
    // component, so it finds the same field in a copy.
    struct Field {
        void (*copy)(const void* from, void* to);
        const void* from;
        std::ptrdiff_t offset;
    };
    struct ComponentPlan {
        const Component* original;
        bool enabled;
        // One past this component's last entry in `fields`; the first is where the previous
        // component ended. Components with 2 and 3 fields have the ends 2 and 5.
        std::size_t fieldsEnd;
    };
    struct Node {
        const SceneObject* original;
        // An index in `nodes`. The root has 0, which is itself, but Copy creates the first node
        // apart and doesn't read it.
        std::size_t parent;
        std::size_t componentsEnd;
    };
    struct Link {
        void (*relink)(void* field, const CopyMap& copies);
        std::size_t componentIndex;
        std::ptrdiff_t offset;
    };
    struct Location {
        bool isComponent;
        std::size_t index;  // in `components` or `nodes`
    };

    // The links come second: a field may refer to an object further down the tree, so `locations`
    // has to be complete before any field is probed.
    explicit TreePlan(const SceneObject& original) {
        AddNode(original, 0);
        AddLinks();
    }

    std::vector<Node> nodes;  // parents first
    std::vector<ComponentPlan> components;
    std::vector<Field> fields;
    std::vector<Link> links;
    std::unordered_map<const Object*, Location> locations;  // of the originals

private:
    void AddNode(const SceneObject& original, std::size_t parent);
    void AddFields(const Component& original, const ClassInfo& info);
    void AddLinks();
    void AddLinks(const Component& original, const ClassInfo& info, std::size_t componentIndex);
};

namespace {

/// Finds out whether a field refers to anything that is copied.
struct LinkProbe final : CopyMap {
    explicit LinkProbe(const std::unordered_map<const Object*, TreePlan::Location>& locations)
        : locations(locations) {}
    Object* CopyOf(Object* original) const override {
        found |= locations.contains(original);
        return original;
    }
    const std::unordered_map<const Object*, TreePlan::Location>& locations;
    mutable bool found = false;
};

struct Copies final : CopyMap {
    Copies(const TreePlan& plan, std::span<SceneObject* const> nodes, std::span<Component* const> components)
        : plan(plan), nodes(nodes), components(components) {}
    // An object outside the tree stays as it is, so a copy shares it with the original.
    Object* CopyOf(Object* original) const override {
        const auto found = plan.locations.find(original);
        if (found == plan.locations.end()) return original;
        const auto& [isComponent, index] = found->second;
        return isComponent ? static_cast<Object*>(components[index]) : nodes[index];
    }
    const TreePlan& plan;
    std::span<SceneObject* const> nodes;
    std::span<Component* const> components;
};

}  // namespace

void TreePlan::AddNode(const SceneObject& original, std::size_t parent) {
    // Taken before the children are added, as they need it as their parent. The order is depth
    // first: the root is 0, its first child 1, a child of that 2, and the root's second child 3.
    const std::size_t node = nodes.size();
    locations.insert({&original, {false, node}});
    for (const auto& component : original.Components()) {
        const ClassInfo& info = component->GetClass();
        if (!info.make) throw Error(component->Label() + " can't be copied");
        locations.insert({component.get(), {true, components.size()}});
        AddFields(*component, info);
        components.push_back({component.get(), component->IsEnabled(), fields.size()});
    }
    nodes.push_back({&original, parent, components.size()});
    for (const SceneObject* child : original.Children())
        AddNode(*child, node);
}

void TreePlan::AddFields(const Component& original, const ClassInfo& info) {
    // The fields of base classes come first. `offset` needs no adjusting between the levels, as
    // `original` is passed on unchanged.
    if (info.base) AddFields(original, *info.base);
    for (const FieldMember& field : info.fields)
        fields.push_back({field.type->copy, field.In(&original), field.offset});
}

void TreePlan::AddLinks() {
    for (std::size_t componentIndex = 0; componentIndex < components.size(); ++componentIndex)
        AddLinks(*components[componentIndex].original, components[componentIndex].original->GetClass(),
                 componentIndex);
}

void TreePlan::AddLinks(const Component& original, const ClassInfo& info, std::size_t componentIndex) {
    if (info.base) AddLinks(original, *info.base, componentIndex);
    for (const FieldMember& field : info.fields) {
        if (!field.type->relink) continue;
        // relink may write to the field it is given, so it gets a temporary copy of the value and
        // the original stays untouched.
        const FieldValue value(*field.type);
        field.type->copy(field.In(&original), value.Get());
        const LinkProbe probe(locations);
        field.type->relink(value.Get(), probe);
        if (probe.found) links.push_back({field.type->relink, componentIndex, field.offset});
    }
}

TreeCopier::TreeCopier(const SceneObject& original) : plan(std::make_unique<TreePlan>(original)) {}
TreeCopier::~TreeCopier() = default;

NewTree TreeCopier::Copy() const {
    NewTree tree;
    tree.components.reserve(plan->components.size());
    std::vector<SceneObject*> nodes;
    nodes.reserve(plan->nodes.size());
    // Both indices run on through the whole tree and are never reset. AddNode stored components
    // and fields in the same order as the nodes, so each end index closes the stretch of one
    // owner.
    std::size_t componentIndex = 0, field = 0;
    for (const TreePlan::Node& node : plan->nodes) {
        const SceneObject& original = *node.original;
        SceneObject* copy;
        if (nodes.empty()) {
            tree.roots.push_back(SceneObject::CreateDetached(original.Name()));
            copy = tree.roots.front().get();
        } else {
            // The parent is already in `nodes`, because the plan lists parents first.
            copy = &SceneObject::Create(original.Name(), nodes[node.parent]);
        }
        nodes.push_back(copy);
        copy->SetTag(original.Tag());
        copy->SetLayer(original.Layer());
        copy->SetStatic(original.IsStatic());
        copy->SetActive(original.IsActive());
        copy->SetLocalPosition(original.LocalPosition());
        copy->SetLocalRotation(original.LocalRotation());
        copy->SetLocalScale(original.LocalScale());
        for (; componentIndex < node.componentsEnd; ++componentIndex) {
            Component& component = copy->Add(plan->components[componentIndex].original->GetClass());
            tree.components.push_back(&component);
            for (; field < plan->components[componentIndex].fieldsEnd; ++field) {
                const TreePlan::Field& stored = plan->fields[field];
                stored.copy(stored.from, reinterpret_cast<char*>(&component) + stored.offset);
            }
            component.SetEnabled(plan->components[componentIndex].enabled);
        }
    }
    // Until now the copied fields still refer to the original's objects. They are remapped only
    // when the whole tree exists, as a field may refer to a later object.
    const Copies copies(*plan, nodes, tree.components);
    for (const TreePlan::Link& link : plan->links)
        link.relink(reinterpret_cast<char*>(tree.components[link.componentIndex]) + link.offset, copies);
    return tree;
}

// `original` is declared before `copier`, so it is filled first, and the name in the second
// initializer means the member, not the parameter that was moved from.
Template::Template(NewTree tree)
    : original(std::move(tree)), copier(std::make_unique<TreeCopier>(original.Root())) {}

}  // namespace engine
