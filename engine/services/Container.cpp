/*
 * Implements the container's operations on top of its Scope and the build context that scopes
 * share. Placing or injecting opens a BuildTransaction, queues the work and finishes it, so an
 * exception before injection is complete discards the services created meanwhile. Bindings come
 * first, from installers or an `extra` callback; then the scope starts, and its initializers are
 * called last.
 */
#include "engine/services/Container.h"

#include "engine/content/Content.h"
#include "engine/services/BuildContext.h"
#include "engine/services/Installer.h"

namespace engine {

std::vector<Service> Resolve(Container& container, const ServiceRequest& request,
                             const Requester& requester) {
    return container.scope->ResolveRequest(request, requester);
}

Container::Container(Container* parent)
    : scope(std::make_unique<Scope>(*this, parent ? parent->scope.get() : nullptr)) {
    // Both instances are borrowed, because the scope must not delete the container it belongs to,
    // nor its own signals member.
    const Binder<Container> self(AddBinding(TypeKey::Of<Container>()));
    self.AddInterface<Container>();
    self.Instance(*this);
    const Binder<Signals> signals(AddBinding(TypeKey::Of<Signals>()));
    signals.AddInterface<Signals>();
    signals.Instance(scope->signals);
}

Container::~Container() = default;

Binding& Container::AddBinding(const TypeKey& type) {
    return scope->AddBinding(type);
}
Signals& Container::GetSignals() {
    return scope->signals;
}
SceneObject& Container::GetObject() {
    return scope->GetObject();
}

void Container::Install(std::string_view resource) {
    const auto prototype = Content::Current().Resource<Template>(resource);
    if (!prototype) throw Error("there is no template " + std::string(resource) + " to install");
    // Create returns before the loop begins, so the copy is queued for injection ahead of the
    // bindings that its installers add.
    for (Installer* installer : Create(*prototype, &GetObject()).GetAllInChildren<Installer>(true))
        installer->InstallBindings(*this);
}

void Container::Start() {
    if (!scope->outer && World::Exists()) GetObject();  // creates the object that drives Tick and LateTick
    scope->StartWith({});
    scope->CallInitialize();
}

SceneObject& Container::Create(const Template& prototype, SceneObject* parent) {
    return Place(prototype.Copy(), parent);
}

SceneObject& Container::Place(NewTree tree, SceneObject* parent) {
    // Taken before the tree is moved away. Inside another transaction the returned object is not
    // in the scene yet, as only the outermost Finish places it.
    SceneObject& root = tree.Root();
    BuildTransaction transaction(*this);
    scope->build->toInject.push_back({scope.get(), nullptr, {}, std::move(tree), parent});
    transaction.Finish();
    return root;
}

SceneObject& Container::PlaceWithScope(NewTree tree, SceneObject* parent, const ExtraBindings& extra) {
    SceneObject& root = tree.Root();
    BuildTransaction transaction(*this);
    Scope& inner = scope->AddInner(root);
    if (extra) extra(inner.container);
    inner.StartWith(tree.Components());
    // Goes straight to toPlace: the inner scope's StartWith has received the components, whereas
    // toInject would have them injected from the outer scope.
    scope->build->toPlace.push_back({scope.get(), nullptr, {}, std::move(tree), parent});
    transaction.Finish();
    inner.CallInitialize();
    return root;
}

Component& Container::Add(SceneObject& object, const ClassInfo& componentClass) {
    return object.Add(componentClass, [&](Component& added) { Inject(added); });
}

void Container::Inject(Object& object) {
    BuildTransaction transaction(*this);
    transaction.Add(*this, object);
    transaction.Finish();
}
void Container::InjectAtStart(Object& object) {
    scope->injectedAtStart.emplace_back(object);
}

Scene& Container::OpenScene(std::string_view name, NewTree objects, const ExtraBindings& extra,
                            bool additive) {
    // The new scope is attached to the outermost one, whichever scope the call comes from; from
    // the third level, two steps lead to the top.
    Scope* project = scope.get();
    while (project->outer)
        project = project->outer;
    Scope* opened = nullptr;
    Scene& scene = World::Current().ChangeScene(
        name,
        [&](Scene& scene) {
            SceneObject& object = scene.AddRoot(SceneObject::CreateDetached("Services"));
            opened = &project->AddInner(object);
            // Set before the scope starts, because FindInScene and PlaceAll use it to pick this
            // scene among several.
            opened->scene = scene;
            objects.Place(scene);
            if (extra) extra(opened->container);
            opened->StartWith(objects.Components());
        },
        additive);
    opened->CallInitialize();
    return scene;
}

}  // namespace engine
