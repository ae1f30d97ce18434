/*
 * Turns a component binding into a service instance, by creating the component, copying a
 * template, or searching the scope's own object or its scene. CreateComponent leaves new trees in
 * `pending`, to be injected and placed later by BuildContext. Components that already exist go
 * through Adopt, while one added to the own object is recorded and injected on the spot.
 */
#include "engine/services/Components.h"

#include "engine/content/Content.h"

namespace engine {
namespace {

template <class Components>
Component* FindAmong(const Components& components, const ClassInfo& wanted) {
    for (const auto& component : components) {
        if (component->GetClass().Is(wanted)) return &*component;
    }
    return nullptr;
}

// Searches depth first: an object's own components win over those of its children, and an earlier
// child's whole subtree wins over a later child.
Component* FindBelow(const SceneObject& object, const ClassInfo& wanted) {
    if (Component* found = FindAmong(object.Components(), wanted)) return found;
    for (const SceneObject* child : object.Children()) {
        if (Component* found = FindBelow(*child, wanted)) return found;
    }
    return nullptr;
}

// A scope without a scene defers to its outer scopes in turn; if none has one, the outermost
// searches the world's scenes in order.
Component* FindInScene(const Scope& scope, const ClassInfo& wanted) {
    if (!scope.scene && scope.outer) return FindInScene(*scope.outer, wanted);
    for (const auto& scene : World::Current().Scenes()) {
        if (scope.scene && scene.get() != scope.scene.Get()) continue;
        for (const SceneObject* root : scene->Roots()) {
            if (Component* found = FindBelow(*root, wanted)) return found;
        }
    }
    return nullptr;
}

NewTree CopyTemplate(const Binding& binding, const std::string& context) {
    // A given prototype takes precedence over a name.
    if (binding.prototype) return binding.prototype->Copy();
    const auto prototype = Content::Current().Resource<Template>(binding.name);
    if (!prototype) throw Error(context + ", but there is no template " + binding.name);
    return prototype->Copy();
}

/// A component that is requested while its scene starts is injected ahead of its turn.
ServiceInstance Adopt(Scope& scope, const Binding& binding, Component& component) {
    ServiceInstance service = binding.fromComponent(component);
    // erase returns 1 for a component that was still waiting, which also takes it off the list so
    // that its turn does not come again; 0 means that no injection is due.
    service.needsInjection = scope.uninjected.erase(&component) > 0;
    return service;
}

}  // namespace

ServiceInstance CreateComponent(Scope& scope, Binding& binding, const std::string& context,
                                BuildContext::Pending& pending) {
    if (!binding.component)
        throw Error(context + ", but its binding has no factory and no injectable constructor");
    const ClassInfo& wanted = *binding.component;
    pending.parent = binding.parent;
    // A null parent stands for the root of the scope's scene, so atRoot leaves it null; a parent
    // given with Under wins over atRoot.
    if (!pending.parent && !binding.atRoot) pending.parent = scope.GetObject();

    Component* component = nullptr;
    switch (binding.source) {
        case Binding::Source::NewObject: {
            auto root = SceneObject::CreateDetached(binding.name.empty() ? wanted.name : binding.name);
            component = &root->Add(wanted);
            pending.tree = NewTree(std::move(root));
            break;
        }
        case Binding::Source::Template:
            pending.tree = CopyTemplate(binding, context);
            component = FindAmong(pending.tree.Components(), wanted);
            if (!component)
                throw Error(context + ", but its template " + pending.tree.Root().Name() + " has no " +
                            wanted.name);
            break;
        case Binding::Source::OwnObject: {
            SceneObject& own = scope.GetObject();
            component = FindAmong(own.Components(), wanted);
            if (component) return Adopt(scope, binding, *component);
            // Its hooks run within the call, so it must be recorded and injected before.
            own.Add(wanted, [&](Component& added) {
                component = &added;
                scope.Record(binding, binding.fromComponent(added));
                scope.Inject(added);
            });
            break;
        }
        case Binding::Source::Scene:
            component = FindInScene(scope, wanted);
            if (!component) throw Error(context + ", but the scene has no " + wanted.name);
            return Adopt(scope, binding, *component);
    }
    // needsInjection stays false here: InjectAll injects the components of pending.tree anyway,
    // and the callback above has already injected the one on the own object.
    return binding.fromComponent(*component);
}

}  // namespace engine
