/*
 * Exercises the container together with scene objects: services that are components, scenes and
 * vehicles with scopes of their own, installers, templates and pools. The tests build detached
 * objects, hand them to the project container, step the world and compare the noted events. Those
 * events show that injection precedes the hooks and that services end with their scene or object.
 * GameData and Profile need each other through members, and Model depends on GameData through its
 * constructor, so the three cover most orders of creation.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/ErrorOf.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/scene/World.h"
#include "engine/services/Installer.h"
#include "engine/services/Pool.h"

namespace engine::scene_services_test {

using testing::ElementsAre;

std::vector<std::string> events;
void Note(std::string event) {
    events.push_back(std::move(event));
}
// Gives the events so far and empties the list, so the next check starts afresh.
std::vector<std::string> Take() {
    return std::exchange(events, {});
}

struct IProfile {
    virtual ~IProfile() = default;
    // Leads from the bare interface back to the scene object, so tests can check where the
    // component was placed.
    virtual SceneObject& Place() const = 0;
};

/// Each of the two needs the other.
class Profile;
class GameData : public Component {
    ENGINE_CLASS(GameData)
public:
    IProfile* profile = nullptr;

private:
    void OnCreate() override { Note(profile ? "game data" : "game data too early"); }
    void OnDestroy() override { Note("game data ends"); }
};
class Profile : public Component, public IProfile {
    ENGINE_CLASS(Profile)
public:
    SceneObject& Place() const override { return GetObject(); }
    GameData* gameData = nullptr;

private:
    // Looks through gameData at its own counterpart, so it detects a circle that is only half
    // filled when the hook runs.
    void OnCreate() override { Note(gameData->profile ? "profile" : "profile too early"); }
};

struct Model : Initializable, Tickable, LateTickable, Disposable {
    explicit Model(GameData& gameData) : gameData(gameData) { Note("model"); }
    // Noted apart from Dispose, because a service can end some steps before it is deleted.
    ~Model() override { Note("model goes"); }
    void Initialize() override { Note("model starts"); }
    void Tick() override { Note("tick"); }
    void LateTick() override { Note("late tick"); }
    // Reads the name of the object that holds GameData, so that object must still be readable
    // here, even when GameData's own OnDestroy has already run.
    void Dispose() override { Note("model ends for " + gameData.GetObject().Name()); }
    GameData& gameData;
};

class SceneServicesTest : public testing::Test {
protected:
    SceneServicesTest() { events.clear(); }
    // Members are destroyed in reverse order, so the world goes before the project container.
    Container project;
    World world;
};

TEST_F(SceneServicesTest, ComponentsAreInjectedBeforeTheirHooksAndDependenciesRunFirst) {
    project.Bind<GameData>().AtStart();
    project.Bind<IProfile>().To<Profile>().OnNewObject("The profile");
    project.Bind<Model>().AtStart();
    project.Start();
    // The profile isn't marked AtStart, but GameData needs it, so it is created too and its hook
    // runs first.
    EXPECT_THAT(Take(), ElementsAre("profile", "game data", "model", "model starts"));

    const SceneObject& profile = project.Get<IProfile>().Place();
    EXPECT_EQ(profile.Path(), project.GetObject().Path() + "/The profile");
    // Services of the project survive a change of scene.
    world.ChangeScene("Next", [](Scene&) {});
    EXPECT_EQ(project.Get<GameData>().profile, &project.Get<IProfile>());

    world.Step(0.01);
    EXPECT_THAT(Take(), ElementsAre("tick", "late tick"));
}

/// Stands in scenes and vehicles, and names what it binds.
class TestInstaller : public Installer {
    ENGINE_CLASS(TestInstaller)
public:
    void InstallBindings(Container& container) override {
        // The installer is injected before this call, so it can already use services that were
        // passed in with the scene.
        Note(profile ? "install with extra profile" : "install");
        // FromScene takes a component that already stands in the scene instead of making one. Then
        // receives it once its members are filled.
        container.Bind<GameData>().FromScene().Then(
            [](GameData& found) { Note(found.profile ? "found with profile" : "found too early"); });
        container.Bind<Model>().AtStart();
    }
    IProfile* profile = nullptr;
};

// Builds an object outside the world, with components in the order of the list. Their hooks don't
// run until the object is placed.
std::unique_ptr<SceneObject> ObjectWith(std::string_view name,
                                        std::initializer_list<const ClassInfo*> classes) {
    auto object = SceneObject::CreateDetached(name);
    for (const ClassInfo* component : classes)
        object->Add(*component);
    return object;
}

TEST_F(SceneServicesTest, SceneServicesExistBeforeItsHooksAndEndWithIt) {
    auto top = ObjectWith("Top", {&GameData::Class(), &TestInstaller::Class()});
    auto hidden = ObjectWith("Hidden", {&Profile::Class()});
    // The inactive object is injected all the same, as the check of seen->gameData shows, but its
    // OnCreate doesn't run: no "profile" appears among the events.
    hidden->SetActive(false);
    const Handle<Profile> seen = hidden->Get<Profile>();
    top->AddChild(std::move(hidden));
    project.Start();

    // A profile that is no component and so has no object to give.
    struct Extra : IProfile {
        SceneObject& Place() const override { throw Error("nowhere"); }
    };
    project.OpenScene("Hangar", NewTree(std::move(top)),
                      [](Container& scene) { scene.Bind<IProfile>().Instance(std::make_shared<Extra>()); });
    // The extra binding is in place before the installer runs. The model is constructed before the
    // component's hook, but it starts only after that hook.
    EXPECT_THAT(Take(), ElementsAre("install with extra profile", "model", "found with profile", "game data",
                                    "model starts"));
    EXPECT_EQ(seen->gameData, world.Find<GameData>());
    EXPECT_EQ(project.Find<GameData>(), nullptr);

    project.OpenScene("Battle", NewTree(ObjectWith("Empty", {})));
    // The old scene ends as the next one opens. The test leaves open whether the component or the
    // model ends first.
    EXPECT_THAT(Take(), testing::UnorderedElementsAre("game data ends", "model ends for Top"));
    world.Step(0.01);
    world.Step(0.01);
    // The model was disposed when its scene closed, yet its destructor runs during the later
    // steps.
    EXPECT_THAT(Take(), ElementsAre("model goes"));
}

/// Changes the scene when it has started, or in its first frame.
struct Door : Initializable, Tickable {
    // The flag comes from Arguments in the binding, and the container is the scope the door was
    // made in.
    Door(bool isOpen, Container& scene) : isOpen(isOpen), scene(scene) {}
    void Initialize() override {
        // Leaves while the other services of the scene are still waiting to be started.
        if (isOpen) Leave();
    }
    void Tick() override { Leave(); }
    void Leave() { scene.OpenScene("Outside", NewTree(ObjectWith("Empty", {}))); }
    bool isOpen;
    Container& scene;
};

TEST_F(SceneServicesTest, NothingStartsOrTicksOnceItsSceneHasEnded) {
    project.Start();
    // With true, the door leaves in Initialize, so the model bound after it must not start: the
    // count is 0. With false, the model does start, but the door leaves in its first tick, ahead
    // of the model's, so "tick" must not appear.
    for (const bool isOpen : {true, false}) {
        project.OpenScene("Hall", NewTree(ObjectWith("Top", {&GameData::Class()})), [&](Container& scene) {
            scene.Bind<GameData>().FromScene();
            scene.Bind<IProfile>().To<Profile>();
            scene.Bind<Door>().Arguments(isOpen).AtStart();
            scene.Bind<Model>().AtStart();
        });
        world.Step(0.01);
        const std::vector<std::string> seen = Take();
        EXPECT_EQ(std::count(seen.begin(), seen.end(), "model starts"), isOpen ? 0 : 1);
        EXPECT_THAT(seen, testing::Not(testing::Contains("tick")));
    }
}

TEST_F(SceneServicesTest, ASceneWithAMissingServiceDoesNotOpen) {
    project.Start();
    // The profile in the scene needs GameData, which nothing binds yet. The failed opening must
    // leave no component behind in the world.
    EXPECT_THROW(project.OpenScene("Hangar", NewTree(ObjectWith("Top", {&Profile::Class()}))), Error);
    EXPECT_EQ(world.Find<Profile>(), nullptr);
    project.Bind<GameData>();
    project.Bind<IProfile>().To<Profile>();
    project.OpenScene("Hangar", NewTree(ObjectWith("Top", {&Profile::Class()})));
    // "profile" appears twice: the project makes a Profile of its own for its GameData, and the
    // one in the scene comes last, since it depends on that GameData.
    EXPECT_THAT(Take(), ElementsAre("profile", "game data", "profile"));
}

TEST_F(SceneServicesTest, AVehicleHasAScopeOfItsOwn) {
    Template vehicle(NewTree(ObjectWith("Tank", {&GameData::Class(), &Profile::Class()})));
    const auto install = [](Container& scope) {
        // OnOwnObject takes the component from the object that the scope belongs to, so two tanks
        // from the same template don't mix their services.
        scope.Bind<GameData>().OnOwnObject();
        scope.Bind<IProfile>().To<Profile>().OnOwnObject();
        scope.Bind<Model>().AtStart();
    };
    project.Start();
    SceneObject& first = project.PlaceWithScope(vehicle.Copy(), nullptr, install);
    SceneObject& second = project.PlaceWithScope(vehicle.Copy(), nullptr, install);
    EXPECT_EQ(first.Get<GameData>()->profile, first.Get<Profile>());
    EXPECT_EQ(second.Get<GameData>()->profile, second.Get<Profile>());
    // The bindings live in the scopes of the vehicles and stay invisible to the project.
    EXPECT_EQ(project.Find<IProfile>(), nullptr);
    EXPECT_THAT(Take(), ElementsAre("model", "game data", "profile", "model starts",  //
                                    "model", "game data", "profile", "model starts"));

    first.Destroy();
    world.Step(0.01);
    world.Step(0.01);
    // Destroy is deferred: both models still tick in the first step, and the first tank ends after
    // that. The second step ticks the remaining model alone.
    EXPECT_THAT(Take(), ElementsAre("tick", "tick", "late tick", "late tick", "game data ends",
                                    "model ends for Tank", "model goes", "tick", "late tick"));
}

TEST_F(SceneServicesTest, AScopeCreatesNothingAfterItsObjectWasDestroyed) {
    project.Start();
    Container* vehicle = nullptr;
    project
        .PlaceWithScope(NewTree(ObjectWith("Tank", {})), nullptr, [&](Container& scope) { vehicle = &scope; })
        .DestroyNow();
    // With its object gone, the scope gives neither the object nor new services. A binding is
    // still accepted, but asking for it throws.
    EXPECT_THROW(vehicle->GetObject(), Error);
    vehicle->Bind<GameData>();
    EXPECT_THROW(vehicle->Get<GameData>(), Error);
}

/// Binds itself when it is shown first.
class Shop : public Component {
    ENGINE_CLASS(Shop)
public:
    Container* container = nullptr;

private:
    // Relies on the container member being injected before the hook.
    void OnCreate() override { container->Bind<Shop>().Instance(*this); }
};

TEST_F(SceneServicesTest, AComponentCanBindItselfUntilItIsDestroyed) {
    EXPECT_EQ(project.Find<Shop>(), nullptr);
    // Covers a binding that was never asked for and one that was already resolved. In both cases
    // destroying the component must take its binding away, so that Find gives null and the next
    // shop can bind itself.
    for (const bool asked : {false, true}) {
        Shop& shop = project.Add<Shop>(SceneObject::Create("Shop"));
        if (asked) EXPECT_EQ(&project.Get<Shop>(), &shop);
        shop.GetObject().DestroyNow();
        EXPECT_EQ(project.Find<Shop>(), nullptr);
    }
}

class MessageBox : public Component {
    ENGINE_CLASS(MessageBox)
};

TEST_F(SceneServicesTest, AServiceMayBringAnotherWithIt) {
    // Binds and requests a further service while the project is still starting, and places it
    // below the object of the shop.
    project.Bind<Shop>().AtStart().Then([&](Shop& shop) {
        project.Bind<MessageBox>().Under(shop.GetObject());
        project.Get<MessageBox>();
    });
    project.Start();
    EXPECT_EQ(world.Find<MessageBox>()->GetObject().Parent(), &world.Find<Shop>()->GetObject());
}

/// Its setting comes from the content.
class ShopInstaller : public Installer {
    ENGINE_CLASS(ShopInstaller)
public:
    // The field has been read from the content by the time this runs, so it can serve as the
    // template's path.
    void InstallBindings(Container& container) override { container.Bind<Shop>().FromTemplate(shopTemplate); }
    std::string shopTemplate;
};

TEST_F(SceneServicesTest, InstallersAndServicesComeFromTheContent) {
    const SmallContent files = {
        {"resources/Project.template.json",
         R"({"components": {"scene_services_test::ShopInstaller": {"shopTemplate": "Shops/Day"}}})"},
        {"resources/Shops/Day.template.json", R"({"components": {"scene_services_test::Shop": {}}})"}};
    const Content content;
    project.Install("Project");
    // The new object is named after the last part of the template's path.
    EXPECT_EQ(project.Get<Shop>().GetObject().Path(), "/Services/Day");
    EXPECT_THROW(project.Install("Projekt"), Error);

    // Binding to a missing template is accepted; the error comes with the request.
    project.Bind<MessageBox>().FromTemplate("Shops/Night");
    EXPECT_THROW(project.Get<MessageBox>(), Error);
}

TEST_F(SceneServicesTest, AMissingSourceIsAClearError) {
    project.Bind<GameData>().FromScene();
    project.Bind<IProfile>().To<Profile>().FromTemplate(
        std::make_shared<Template>(NewTree(ObjectWith("Empty", {}))));
    const std::string here = "scene_services_test::";
    EXPECT_EQ(ErrorOf([&] { project.Make<Model>(); }),
              here + "Model asks for " + here + "GameData, but the scene has no " + here + "GameData");
    // The template goes by the name of its top object, "Empty", and the message names the concrete
    // Profile that was looked for in it.
    EXPECT_EQ(ErrorOf([&] { project.Get<IProfile>(); }),
              "the game asks for " + here + "IProfile, but its template Empty has no " + here + "Profile");
}

TEST_F(SceneServicesTest, PoolsReuseDespawnedObjectsUpToTheirMaxSize) {
    auto item = std::make_shared<Template>(NewTree(ObjectWith("Item", {&Shop::Class()})));
    // The third Spawn below succeeds, so maxSize doesn't limit how many objects are out at once.
    ComponentPool<Shop> pool(project, item, {.initialSize = 2, .maxSize = 2, .growth = PoolGrowth::Double});
    SceneObject& list = SceneObject::Create("List");
    std::vector<Shop*> items;
    for (int i = 0; i < 3; ++i)
        items.push_back(&pool.Spawn(list));
    EXPECT_EQ(list.ChildCount(), 3u);
    EXPECT_TRUE(items[2]->IsRunning());

    pool.Despawn(*items[0]);
    // An object that is already back in the pool can't be returned again.
    EXPECT_THROW(pool.Despawn(*items[0]), Error);
    EXPECT_FALSE(items[0]->IsRunning());
    // The same address shows that the returned object is reused.
    EXPECT_EQ(&pool.Spawn(list), items[0]);

    ObjectPool fixed(project, item, {.initialSize = 1, .growth = PoolGrowth::None});
    fixed.Spawn(list);
    // The only object is still out and the pool may not grow, so this throws.
    EXPECT_THROW(fixed.Spawn(list), Error);
}

}  // namespace engine::scene_services_test

ENGINE_MEMBERS(engine::scene_services_test::GameData, engine::Component) {
    members.Service(&engine::scene_services_test::GameData::profile);
}
ENGINE_MEMBERS(engine::scene_services_test::Profile, engine::Component) {
    members.Service(&engine::scene_services_test::Profile::gameData);
}
ENGINE_MEMBERS(engine::scene_services_test::TestInstaller, engine::Installer) {
    // Optional, so that the installer also works where no profile is passed in.
    members.OptionalService(&engine::scene_services_test::TestInstaller::profile);
}
ENGINE_MEMBERS(engine::scene_services_test::Shop, engine::Component) {
    members.Service(&engine::scene_services_test::Shop::container);
}
ENGINE_MEMBERS(engine::scene_services_test::MessageBox, engine::Component) {}
ENGINE_MEMBERS(engine::scene_services_test::ShopInstaller, engine::Installer) {
    members.Field("shopTemplate", &engine::scene_services_test::ShopInstaller::shopTemplate);
}
