#include "engine/content/Template.h"

#include <unordered_map>

#include "engine/base/ActionList.h"
#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::Template, engine::Asset) {}

namespace engine {

NewTree::NewTree(std::unique_ptr<SceneObject> top) : components(top->GetAllInChildren<Component>(true)) {
    tops.push_back(std::move(top));
}

SceneObject& NewTree::Place(SceneObject* parent) {
    SceneObject& top = Root();
    if (parent)
        parent->AddChild(std::move(tops.front()));
    else
        World::Current().ActiveScene().AddRoot(std::move(tops.front()));
    tops.clear();
    return top;
}

void NewTree::Place(Scene& scene) {
    for (auto& top : tops)
        scene.AddRoot(std::move(top));
    tops.clear();
}

struct TreePlan {
    struct Field {
        void (*copy)(const void* from, void* to);
        const void* from;
        std::ptrdiff_t offset;
    };
    struct Part {
        const Component* original;
        bool enabled;
        std::size_t fieldsEnd;
    };
    struct Node {
        const SceneObject* original;
        std::size_t parent;
        std::size_t partsEnd;
    };
    struct Link {
        void (*relink)(void* field, const CopyMap& copies);
        std::size_t part;
        std::ptrdiff_t offset;
    };
    struct Place {
        bool isPart;
        std::size_t index;  // in `parts` or `nodes`
    };

    explicit TreePlan(const SceneObject& original) {
        AddNode(original, 0);
        AddLinks();
    }

    std::vector<Node> nodes;  // parents first
    std::vector<Part> parts;
    std::vector<Field> fields;
    std::vector<Link> links;
    std::unordered_map<const Object*, Place> places;  // of the originals

private:
    void AddNode(const SceneObject& original, std::size_t parent);
    void AddFields(const Component& original, const ClassInfo& info);
    void AddLinks();
    void AddLinks(const Component& original, const ClassInfo& info, std::size_t part);
};

namespace {

/// Finds out whether a field refers to anything that is copied.
struct LinkProbe final : CopyMap {
    explicit LinkProbe(const std::unordered_map<const Object*, TreePlan::Place>& places) : places(places) {}
    Object* CopyOf(Object* original) const override {
        found |= places.contains(original);
        return original;
    }
    const std::unordered_map<const Object*, TreePlan::Place>& places;
    mutable bool found = false;
};

struct Copies final : CopyMap {
    Copies(const TreePlan& plan, std::span<SceneObject* const> nodes, std::span<Component* const> parts)
        : plan(plan), nodes(nodes), parts(parts) {}
    Object* CopyOf(Object* original) const override {
        const auto found = plan.places.find(original);
        if (found == plan.places.end()) return original;
        const auto& [isPart, index] = found->second;
        return isPart ? static_cast<Object*>(parts[index]) : nodes[index];
    }
    const TreePlan& plan;
    std::span<SceneObject* const> nodes;
    std::span<Component* const> parts;
};

}  // namespace

void TreePlan::AddNode(const SceneObject& original, std::size_t parent) {
    const std::size_t node = nodes.size();
    places.insert({&original, {false, node}});
    for (const auto& component : original.Components()) {
        const ClassInfo& info = component->GetClass();
        if (!info.make) throw Error(component->Label() + " can't be copied");
        places.insert({component.get(), {true, parts.size()}});
        AddFields(*component, info);
        parts.push_back({component.get(), component->IsEnabled(), fields.size()});
    }
    nodes.push_back({&original, parent, parts.size()});
    for (const SceneObject* child : original.Children())
        AddNode(*child, node);
}

void TreePlan::AddFields(const Component& original, const ClassInfo& info) {
    if (info.base) AddFields(original, *info.base);
    for (const FieldMember& field : info.fields)
        fields.push_back({field.type->copy, field.In(&original), field.offset});
}

void TreePlan::AddLinks() {
    for (std::size_t part = 0; part < parts.size(); ++part)
        AddLinks(*parts[part].original, parts[part].original->GetClass(), part);
}

void TreePlan::AddLinks(const Component& original, const ClassInfo& info, std::size_t part) {
    if (info.base) AddLinks(original, *info.base, part);
    for (const FieldMember& field : info.fields) {
        if (!field.type->relink) continue;
        const FieldValue value(*field.type);
        field.type->copy(field.In(&original), value.Get());
        const LinkProbe probe(places);
        field.type->relink(value.Get(), probe);
        if (probe.found) links.push_back({field.type->relink, part, field.offset});
    }
}

TreeCopier::TreeCopier(const SceneObject& original) : plan(std::make_unique<TreePlan>(original)) {}
TreeCopier::~TreeCopier() = default;

NewTree TreeCopier::Copy() const {
    NewTree tree;
    tree.components.reserve(plan->parts.size());
    std::vector<SceneObject*> nodes;
    nodes.reserve(plan->nodes.size());
    std::size_t part = 0, field = 0;
    for (const TreePlan::Node& node : plan->nodes) {
        const SceneObject& original = *node.original;
        SceneObject* copy;
        if (nodes.empty()) {
            tree.tops.push_back(SceneObject::CreateDetached(original.Name()));
            copy = tree.tops.front().get();
        } else {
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
        for (; part < node.partsEnd; ++part) {
            Component& component = copy->Add(plan->parts[part].original->GetClass());
            tree.components.push_back(&component);
            for (; field < plan->parts[part].fieldsEnd; ++field) {
                const TreePlan::Field& stored = plan->fields[field];
                stored.copy(stored.from, reinterpret_cast<char*>(&component) + stored.offset);
            }
            component.SetEnabled(plan->parts[part].enabled);
        }
    }
    const Copies copies(*plan, nodes, tree.components);
    for (const TreePlan::Link& link : plan->links)
        link.relink(reinterpret_cast<char*>(tree.components[link.part]) + link.offset, copies);
    return tree;
}

Template::Template(NewTree tree)
    : original(std::move(tree)), copier(std::make_unique<TreeCopier>(original.Root())) {}

}  // namespace engine
