/*
 * Exercises the service container: which object a request gets, how long it lives, and which error
 * a failed request gives. The tests bind contracts, ask for them through Get, Make, Find or
 * Inject, and compare addresses to tell shared objects from fresh ones. Helper types append to one
 * global event list, whose order shows when things are made, started, ticked and ended. The member
 * tables at the end let Mirror and GameData receive services after construction, while the other
 * helpers take theirs in constructors.
 */
#include <gmock/gmock.h>

#include "engine/base/Members.h"
#include "engine/base/tests/ErrorOf.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"

namespace engine::container_test {

using testing::ElementsAre;

/// What happened, in order.
std::vector<std::string> events;
void Note(std::string event) {
    events.push_back(std::move(event));
}

struct IBank {
    virtual ~IBank() = default;
};
struct IShop {
    virtual ~IShop() = default;
    virtual bool IsOpen() const = 0;
};
struct Bank : IBank, IShop {
    bool IsOpen() const override { return true; }
};
struct OtherBank : IBank {};

/// Asks in every way that a constructor can.
struct Window {
    // The parameter type decides the request: a reference must be bound, a pointer may stay null,
    // a vector collects the bindings without an id, a shared pointer shares ownership, and Named
    // picks a binding by its id. The plain int comes from the caller of the factory.
    Window(int number, IBank& bank, const IShop* shop, std::vector<IBank*> banks,
           std::shared_ptr<IBank> shared, Named<"old", IBank> old)
        : number(number),
          bank(&bank),
          shop(shop),
          banks(std::move(banks)),
          shared(std::move(shared)),
          old(&old.service) {}
    int number;
    IBank* bank;
    const IShop* shop;
    std::vector<IBank*> banks;
    std::shared_ptr<IBank> shared;
    IBank* old;
};

class ContainerTest : public testing::Test {
protected:
    // The list is global and outlives the fixture that is built for each test, so leftovers of the
    // previous test have to go.
    ContainerTest() { events.clear(); }
    Container container;
};

TEST_F(ContainerTest, OneObjectServesAllItsContracts) {
    container.Bind<Bank>().WithInterfaces<IBank, IShop>();

    Bank& bank = container.Get<Bank>();
    EXPECT_EQ(&container.Get<IBank>(), &bank);
    // The comparison converts the Bank pointer to its IShop base first, so it holds even though
    // that base may lie at another address than the Bank.
    EXPECT_EQ(&container.Get<IShop>(), &bank);
}

TEST_F(ContainerTest, ConstructorsGetArgumentsThenServices) {
    container.Bind<IBank>().To<Bank>();
    OtherBank old;
    container.Bind<IBank>().Instance(old).Id("old");
    container.Bind<Factory<Window, int>>();

    const auto window = container.Get<Factory<Window, int>>().Create(7);
    EXPECT_EQ(window->number, 7);
    EXPECT_EQ(window->bank, &container.Get<IBank>());
    // Bank implements IShop too, but it is bound as IBank alone, so the optional pointer stays
    // null.
    EXPECT_EQ(window->shop, nullptr);
    // The instance with the id "old" is left out of the list, and it doesn't make the plain
    // request for IBank ambiguous either.
    EXPECT_THAT(window->banks, ElementsAre(window->bank));
    EXPECT_EQ(window->shared.get(), window->bank);
    EXPECT_EQ(window->old, &old);
}

struct MapItem {
    explicit MapItem(std::shared_ptr<IBank> bank) : bank(std::move(bank)) {}
    std::shared_ptr<IBank> bank;
};
// Derives from MapItem to show that a condition on the base doesn't cover the derived requester.
struct OtherMapItem : MapItem {
    using MapItem::MapItem;
};

TEST_F(ContainerTest, BindingsCanBeConditionalOrTransient) {
    // For a MapItem this conditional binding takes precedence over the plain one below, so the two
    // don't clash. Being transient, it gives the two items different banks.
    container.Bind<IBank>().To<OtherBank>().Transient().WhenInjectedInto<MapItem>();
    container.Bind<IBank>().To<Bank>();

    const auto first = container.Make<MapItem>(), second = container.Make<MapItem>();
    EXPECT_NE(first->bank, second->bank);
    EXPECT_TRUE(dynamic_cast<OtherBank*>(first->bank.get()));
    EXPECT_EQ(container.Make<OtherMapItem>()->bank.get(), &container.Get<IBank>());
}

TEST_F(ContainerTest, InnerScopesInheritBindingsAndAreDisposedFirst) {
    container.Bind<IBank>().To<Bank>();
    Container scene(&container);
    IBank& outer = scene.Get<IBank>();
    // The scene has no binding of its own yet, so the request falls through to the outer
    // container, and both share the one object.
    EXPECT_EQ(&outer, &container.Get<IBank>());

    // From here on the inner binding hides the outer one for Get, while GetAll still lists both,
    // the outer first.
    scene.Bind<IBank>().To<OtherBank>();
    scene.Bind<IShop>().To<Bank>();
    EXPECT_NE(&scene.Get<IBank>(), &outer);
    EXPECT_THAT(scene.GetAll<IBank>(), ElementsAre(&outer, &scene.Get<IBank>()));
    // Lookups go outwards only, so the project can't see what the scene binds.
    EXPECT_EQ(container.Find<IShop>(), nullptr);
}

TEST_F(ContainerTest, ExtraBindingsKeepTheirObjectAliveInTheNextScene) {
    auto hangar = std::make_unique<Container>(&container);
    hangar->Bind<IBank>().To<Bank>().Transient();
    auto item = hangar->Make<MapItem>();
    // The lambda holds a copy of the shared pointer. That copy keeps the bank alive once the item
    // and the hangar are gone, until the next scene binds it as an instance.
    const auto extra = [bank = item->bank](Container& battle) { battle.Bind<IBank>().Instance(bank); };
    const std::weak_ptr<IBank> alive = item->bank;
    item.reset();
    hangar.reset();

    Container battle(&container);
    extra(battle);
    // Had the bank died with the hangar, lock() would give null and the comparison would fail.
    EXPECT_EQ(&battle.Get<IBank>(), alive.lock().get());
}

// Notes each stage of its life with its number, so one event list can show how several services
// interleave.
template <int number>
struct Step : Initializable, Tickable, LateTickable, Disposable {
    Step() { Note("make " + std::to_string(number)); }
    void Initialize() override { Note("start " + std::to_string(number)); }
    void Tick() override { Note("tick " + std::to_string(number)); }
    void LateTick() override { Note("late " + std::to_string(number)); }
    void Dispose() override { Note("end " + std::to_string(number)); }
};
// The argument must exist before the Step<1> base is constructed, so "make 3" comes ahead of "make
// 1".
struct NeedsThird : Step<1> {
    explicit NeedsThird(Step<3>&) {}
};

TEST_F(ContainerTest, ServicesStartInTheOrderOfTheirBindingsAndEndInReverse) {
    {
        World world;
        // Start makes the services marked AtStart along with what they need. Step<3> is thus made
        // early as a dependency, while Step<4> waits until it is asked for.
        container.Bind<NeedsThird>().AtStart();
        container.Bind<Step<2>>().AtStart();
        container.Bind<Step<3>>();
        container.Bind<Step<4>>();
        container.Start();
        // All three are made before the first one starts, and they start in the order they were
        // made: 3, 1, 2. The exchange empties the list, so the next check sees new events only.
        EXPECT_THAT(std::exchange(events, {}),
                    ElementsAre("make 3", "make 1", "make 2", "start 3", "start 1", "start 2"));
        // The container has already started, so a service made now is initialized at once and
        // joins the ticks behind the others.
        container.Get<Step<4>>();
        EXPECT_THAT(std::exchange(events, {}), ElementsAre("make 4", "start 4"));
        world.Step(0.01);
        EXPECT_THAT(std::exchange(events, {}), ElementsAre("tick 3", "tick 1", "tick 2", "tick 4", "late 3",
                                                           "late 1", "late 2", "late 4"));
    }
    // The world has gone at the brace above while the container still exists, and that is what
    // ends the services. The order made was 3, 1, 2, 4, so they end as 4, 2, 1, 3.
    EXPECT_THAT(events, ElementsAre("end 4", "end 2", "end 1", "end 3"));
}

/// Asks through its members, so it may stand in a circle.
struct Profile;
class GameData : public Object {
    ENGINE_CLASS(GameData)
public:
    // Called by the container through the member table. The note records whether the profile
    // member had been filled by then.
    void Construct(const std::vector<IBank*>& all, Container& scope) {
        Note(profile ? "construct with profile" : "construct too early");
        banks = all;
        container = &scope;
    }
    Profile* profile = nullptr;
    IShop* shop = nullptr;
    std::vector<IBank*> banks;
    Container* container = nullptr;
};
struct Profile {
    explicit Profile(GameData& gameData) : gameData(gameData) { Note("profile"); }
    GameData& gameData;
};

TEST_F(ContainerTest, MemberInjectionResolvesCycles) {
    container.Bind<Profile>();
    container.Bind<GameData>();
    container.Bind<IBank>().To<Bank>();

    Profile& profile = container.Get<Profile>();
    EXPECT_EQ(profile.gameData.profile, &profile);
    EXPECT_THAT(profile.gameData.banks, ElementsAre(&container.Get<IBank>()));
    EXPECT_EQ(profile.gameData.container, &container);
    // Profile needs GameData in its constructor, so GameData is made first. Its Construct is held
    // back until Profile exists and the member can be set, which closes the circle.
    EXPECT_THAT(events, ElementsAre("profile", "construct with profile"));
}

TEST_F(ContainerTest, AnObjectOfTheProjectBorrowsServicesOfTheScene) {
    container.Bind<GameData>().AtStart();
    container.Bind<Profile>();
    container.Start();
    GameData& gameData = container.Get<GameData>();
    {
        Container hangar(&container);
        hangar.Bind<IShop>().To<Bank>();
        // The object belongs to the project, yet the hangar fills its shop member from its own
        // bindings when it starts.
        hangar.InjectAtStart(gameData);
        hangar.Start();
        EXPECT_EQ(gameData.shop, &hangar.Get<IShop>());
    }
    // The end of the hangar clears the borrowed pointer, so the longer-lived object isn't left
    // pointing at a destroyed shop.
    EXPECT_EQ(gameData.shop, nullptr);
    EXPECT_EQ(gameData.container, &container);
}

TEST_F(ContainerTest, OptionalMembersFollowLateBindings) {
    container.Bind<Profile>();
    container.Bind<GameData>();
    GameData early, late;
    // Inject fills an object that the container didn't make. It looks at the bindings of that
    // moment: a shop bound afterwards doesn't reach this object.
    container.Inject(early);
    Bank shop;
    container.Bind<IShop>().Instance(shop);
    container.Inject(late);
    EXPECT_EQ(early.shop, nullptr);
    EXPECT_EQ(late.shop, &shop);
}

struct Chicken;
// Egg and Chicken need each other in their constructors, so neither can be made first.
struct Egg {
    explicit Egg(Chicken&) {}
};
struct Chicken {
    explicit Chicken(Egg&) {}
};
class Mirror : public Object {
    ENGINE_CLASS(Mirror)
public:
    std::shared_ptr<Mirror> opposite;
};
// Asks for Step<1> ahead of the shop, so a missing shop is noticed when Step<1> has already been
// made.
struct Broken {
    explicit Broken(Step<1>&, IShop&) {}
};

TEST_F(ContainerTest, ErrorsNameTheRequesterAndTheContract) {
    container.Bind<Chicken>();
    container.Bind<Egg>();
    container.Bind<IBank>().To<Bank>();
    container.Bind<IBank>().To<OtherBank>();
    container.Bind<MapItem>();
    // An interface bound without a target is accepted here; the error comes when it is asked for.
    container.Bind<IShop>().Id("night");
    container.Bind<Profile>();
    // Each transient Mirror needs a further new one as its opposite, so this circle can't be
    // closed by sharing one object.
    container.Bind<Mirror>().Transient();

    // Messages print type names without the leading engine namespace.
    const std::string here = "container_test::";
    EXPECT_EQ(ErrorOf([&] { container.Get<Chicken>(); }),
              here + "Egg asks for " + here +
                  "Chicken, whose constructor depends on it: use member injection in one of them");
    EXPECT_EQ(ErrorOf([&] { container.Get<MapItem>(); }), here + "MapItem asks for " + here +
                                                              "IBank, but both " + here + "Bank and " + here +
                                                              "OtherBank are bound to it");
    EXPECT_EQ(ErrorOf([&] { container.Get<Profile>(); }),
              here + "Profile asks for " + here + "GameData, but nothing is bound to it");
    // "the game" stands for the requester when a call asks directly and no service is being built.
    EXPECT_EQ(ErrorOf([&] { container.Get<IShop>("day"); }),
              "the game asks for " + here + "IShop 'day', but nothing is bound to it");
    EXPECT_EQ(ErrorOf([&] { container.Get<IShop>("night"); }),
              "the game asks for " + here +
                  "IShop 'night', but its binding has no factory and no injectable constructor");
    EXPECT_EQ(ErrorOf([&] { container.Get<Mirror>(); }),
              here + "Mirror asks for " + here + "Mirror, and its transient dependencies recurse endlessly");
}

TEST_F(ContainerTest, AFailedRequestIsRolledBack) {
    container.Bind<Step<1>>();
    container.Bind<Broken>();
    EXPECT_THROW(container.Get<Broken>(), Error);
    // The Step<1> made for the failed request is disposed at once and isn't kept.
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("make 1", "end 1"));

    container.Bind<IShop>().To<Bank>();
    container.Get<Broken>();
    // A second "make 1" shows that the retry builds a fresh Step<1>.
    EXPECT_THAT(events, ElementsAre("make 1"));
}

struct Locked {
    bool on;
};
struct Camera {
    void OnLocked(const Locked& signal) { Note(signal.on ? "locked" : "free"); }
};
void OnAnyLocked(const Locked&) {
    Note("heard");
}

TEST_F(ContainerTest, SignalsReachInnerScopesUntilTheseEnd) {
    container.DeclareSignal<Locked>();
    Camera camera;
    {
        Container scene(&container);
        scene.GetSignals().Add<Locked>({&camera, &Camera::OnLocked});
        container.GetSignals().Add<Locked>(&OnAnyLocked);
        // Fired through the scene, the signal reaches the scene's listener and then the one added
        // to the outer container.
        scene.Get<Signals>().Fire(Locked{true});
        EXPECT_THAT(std::exchange(events, {}), ElementsAre("locked", "heard"));
    }
    // The scene has ended and taken its listener along, so the camera hears nothing although it
    // still exists. The one "heard" below comes from this call, as the listener is removed before
    // the next.
    container.GetSignals().Fire(Locked{false});
    container.GetSignals().Remove<Locked>(&OnAnyLocked);
    container.GetSignals().Fire(Locked{false});
    EXPECT_THAT(events, ElementsAre("heard"));
    // No signal of type int was declared, so firing one throws.
    EXPECT_THROW(container.GetSignals().Fire(0), Error);
}

}  // namespace engine::container_test

ENGINE_MEMBERS(engine::container_test::Mirror) {
    members.Service(&engine::container_test::Mirror::opposite);
}
ENGINE_MEMBERS(engine::container_test::GameData) {
    using T = engine::container_test::GameData;
    members.Service(&T::profile);
    members.OptionalService(&T::shop);
    members.Construct(&T::Construct);
}
