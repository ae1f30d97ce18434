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

Component* FindBelow(const SceneObject& object, const ClassInfo& wanted) {
    if (Component* found = FindAmong(object.Components(), wanted)) return found;
    for (const SceneObject* child : object.Children()) {
        if (Component* found = FindBelow(*child, wanted)) return found;
    }
    return nullptr;
}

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
    if (binding.prototype) return binding.prototype->Copy();
    const auto prototype = Content::Current().Resource<Template>(binding.name);
    if (!prototype) throw Error(context + ", but there is no template " + binding.name);
    return prototype->Copy();
}

/// Who asks for a component of a scene that is only starting gets it with its services.
ServiceInstance Found(Scope& scope, const Binding& binding, Component& component) {
    ServiceInstance service = binding.fromComponent(component);
    service.unfilled = scope.waiting.erase(&component) > 0;
    return service;
}

}  // namespace

ServiceInstance MakeComponent(Scope& scope, Binding& binding, const std::string& context,
                              BuildContext::Fresh& fresh) {
    if (!binding.component) throw Error(context + ", but nothing says what makes it");
    const ClassInfo& wanted = *binding.component;
    fresh.parent = binding.parent;
    if (!fresh.parent && !binding.atRoot) fresh.parent = scope.GetObject();

    Component* component = nullptr;
    switch (binding.source) {
        case Binding::Source::NewObject: {
            auto top = SceneObject::CreateDetached(binding.name.empty() ? wanted.name : binding.name);
            component = &top->Add(wanted);
            fresh.tree = NewTree(std::move(top));
            break;
        }
        case Binding::Source::Template:
            fresh.tree = CopyTemplate(binding, context);
            component = FindAmong(fresh.tree.Components(), wanted);
            if (!component)
                throw Error(context + ", but its template " + fresh.tree.Root().Name() + " has no " +
                            wanted.name);
            break;
        case Binding::Source::OwnObject: {
            SceneObject& own = scope.GetObject();
            component = FindAmong(own.Components(), wanted);
            if (component) return Found(scope, binding, *component);
            // Its hooks run within the call, so it must be known and have its services before.
            own.Add(wanted, [&](Component& added) {
                component = &added;
                scope.Record(binding, binding.fromComponent(added));
                scope.Fill(added);
            });
            break;
        }
        case Binding::Source::Scene:
            component = FindInScene(scope, wanted);
            if (!component) throw Error(context + ", but the scene has no " + wanted.name);
            return Found(scope, binding, *component);
    }
    return binding.fromComponent(*component);
}

}  // namespace engine
