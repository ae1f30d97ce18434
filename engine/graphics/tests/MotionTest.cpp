/*
 * Drives particles, trails, animation clips and blended volumes through fixed time steps and
 * compares the outcome with values that can be worked out by hand. Most tests build a few scene
 * objects in the fixture's World, advance it with Step and read the components back, so step
 * lengths and step counts are part of each expectation. One test uses the GraphicsTest fixture
 * instead and judges the drawn pixels. Gauge and Weather give the clips and volumes something to
 * act on, and the member lists at the end of the file make their fields known by name.
 */
#include "engine/graphics/Animator.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Trail.h"
#include "engine/graphics/Volume.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace engine {
namespace {

// Google Test builds a new fixture for each test, so objects and elapsed time in this World never
// carry over from one test to the next.
struct Motion : testing::Test {
    World world;
};

TEST_F(Motion, ParticlesPlayUntilTheLastHasExpired) {
    SceneObject& object = SceneObject::Create("smoke");
    auto& smoke = object.Add<ParticleSystem>();
    smoke.Stop();
    smoke.looping = false;
    smoke.duration = 0.5f;
    smoke.rate = 20;
    smoke.lifetime = {1, 1};
    // A burst is a time in seconds and a number of particles. With 20 a second for 0.5 s the total
    // is 10 + 7 + 5 = 22, and as each lives for one second, none has expired when they are counted
    // below.
    smoke.bursts = {{0, 7}, {0.2f, 5}};
    EXPECT_FALSE(smoke.IsPlaying());
    smoke.Play();
    // Play itself emits the burst at time 0; no step has been made yet.
    EXPECT_EQ(smoke.Count(), 7);
    for (int i = 0; i < 10; ++i)
        world.Step(0.05);
    EXPECT_FALSE(smoke.IsEmitting());
    // The rate may round to one particle more or less at the end of the duration, hence the
    // tolerance.
    EXPECT_NEAR(smoke.Count(), 22, 1);
    EXPECT_TRUE(smoke.IsPlaying()) << "some are still there";
    // This brings the time to 1.6 s. The last particle appears at about 0.5 s and lives for 1 s,
    // so playing has to be over by then.
    for (int i = 0; i < 22; ++i)
        world.Step(0.05);
    EXPECT_FALSE(smoke.IsPlaying());

    smoke.Play();
    object.SetActive(false);
    EXPECT_FALSE(smoke.IsPlaying()) << "switching the object off ends it";
    // Switching on neither brings old particles back nor starts the system by itself: a new start
    // would show the 7 of the first burst.
    object.SetActive(true);
    EXPECT_EQ(smoke.Count(), 0);
}

TEST_F(Motion, ParticlesKeepTheirLimitAndTriggerSubEmitters) {
    auto& sparks = SceneObject::Create("sparks").Add<ParticleSystem>();
    auto& ashes = SceneObject::Create("ashes").Add<ParticleSystem>();
    // With both systems stopped and their own emission off, particles can only come from Emit or
    // from another system's deaths.
    for (ParticleSystem* system : {&sparks, &ashes})
        system->Stop(), system->emission = false;
    sparks.shape = ParticleShape::Point;
    sparks.speed = {10, 10};
    sparks.gravity = 1;
    sparks.maxParticles = 3;
    sparks.onDeath = {&ashes};
    sparks.Emit(5);
    EXPECT_EQ(sparks.Count(), 3) << "no more than fit";
    // The lifetime is left at its default, which has to end between 0.98 s (49 steps) and 1.04 s
    // (52 steps) for both checks to hold.
    for (int i = 0; i < 49; ++i)
        world.Step(0.02);
    EXPECT_EQ(ashes.Count(), 0);
    for (int i = 0; i < 3; ++i)
        world.Step(0.02);
    EXPECT_EQ(sparks.Count(), 0);
    // Each dying spark leaves one ash, even though the ashes are stopped and do not emit on their
    // own.
    EXPECT_EQ(ashes.Count(), 3);
}

TEST_F(GraphicsTest, ParticlesAndTrailsShow) {
    auto& fire = SceneObject::Create("fire").Add<ParticleSystem>();
    fire.Stop();
    fire.shape = ParticleShape::Point;
    fire.speed = {0, 0};
    fire.size = {1, 1};
    fire.colorOverLife.stops = {{0, {1, 0, 0}}, {0.5f, {0, 0, 1}}};
    fire.Emit(1);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
    // 0.6 s is past the stop at half of the life, and after the last stop its colour stays.
    for (int i = 0; i < 30; ++i)
        world.Step(0.02);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsBlue());
    fire.texture = std::make_shared<Texture>(Image(2, 2, {0, 255, 0, 255}));
    fire.colorOverLife.stops.clear();
    fire.Emit(1);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsGreen());
    fire.texture = std::make_shared<Texture>(Image(2, 2, {255, 0, 0, 255}));
    fire.Emit(100);
    world.Step(0.02);
    // The limit drops while about a hundred particles are alive. Drawing the next frame has to
    // cope with that and leave just five.
    fire.maxParticles = 5;
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed()) << "they had to become fewer";
    EXPECT_EQ(fire.Count(), 5);
    // With both flags set, the living particles vanish at once instead of playing to their end.
    fire.Stop(true, true);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
    fire.mesh = Mesh::Cube();
    fire.SetSharedMaterials({});
    fire.Emit(1);
    Environment::Get().ambient = 2;
    EXPECT_GT(RenderAndSample(0.5f, 0.5f).r, 60) << "meshes instead of billboards";
    fire.Stop(true, true);

    SceneObject& shell = SceneObject::Create("shell");
    shell.Add<Trail>().width = 0.5f;
    // The shell takes about 0.2 s to cross the picture, so the trail still reaches back over the
    // point sampled at 0.6. The point at 0.8 is above its width.
    for (float x = -1; x < 1; x += 0.1f) {
        shell.SetPosition({x, 0, 0});
        world.Step(0.01);
    }
    EXPECT_THAT(At(0.6f, 0.5f), IsBright());
    EXPECT_THAT(At(0.6f, 0.8f), IsDark());
    // The shell rests for 0.8 s, long enough for the whole trail to fade.
    for (int i = 0; i < 40; ++i)
        world.Step(0.02);
    EXPECT_THAT(At(0.6f, 0.5f), IsDark());
}

// A component for clips to animate. Its two public fields are registered directly, while shown is
// registered only through its getter and setter, so a clip has to go through SetShown to change
// it.
struct Gauge : Component {
    ENGINE_CLASS(Gauge)
public:
    float level = 0;
    Color color;
    void SetShown(float value) { shown = value; }
    float Shown() const { return shown; }
    float shown = 0;
};

TEST_F(Motion, ClipsAnimateTransformsFieldsAndProperties) {
    SceneObject& root = SceneObject::Create("tank");
    SceneObject& turret = SceneObject::Create("Turret", &root);
    auto& gauge = turret.Add<Gauge>();
    auto clip = std::make_shared<AnimationClip>();
    clip->SetPath("shots/recoil");
    // A track names an object below the player, a member and a curve given as start time, start
    // value, end time, end value. Halfway, at 0.5 s, the curves yield 2, 45, 2, 0.5 and 5, as
    // checked below.
    clip->tracks = {{"Turret", "Position.z", Curve::Linear(0, 0, 1, 4)},
                    {"Turret", "Rotation.y", Curve::Linear(0, 0, 1, 90)},
                    {"Turret", "Gauge.level", Curve::Linear(0, 1, 1, 3)},
                    {"Turret", "Gauge.color.a", Curve::Linear(0, 1, 1, 0)},
                    {"Turret", "Gauge.Shown", Curve::Linear(0, 0, 1, 10)}};
    auto& animation = root.Add<Animation>();
    animation.clips = {clip};
    EXPECT_FALSE(animation.Play("dance"));
    // The clip answers to the last part of its path, "recoil" of "shots/recoil".
    EXPECT_TRUE(animation.Play("recoil"));
    for (int i = 0; i < 5; ++i)
        world.Step(0.1);
    EXPECT_NEAR(turret.LocalPosition().z, 2, 0.01f);
    EXPECT_NEAR(turret.LocalEulerAngles().y, 45, 0.1f);
    EXPECT_NEAR(gauge.level, 2, 0.01f);
    EXPECT_NEAR(gauge.color.a, 0.5f, 0.01f);
    EXPECT_NEAR(gauge.shown, 5, 0.05f);
    EXPECT_TRUE(animation.IsPlaying());
    for (int i = 0; i < 6; ++i)
        world.Step(0.1);
    EXPECT_FALSE(animation.IsPlaying());
    // Time has run to 1.1 s, beyond the curve's end, yet the value is exactly the last key and
    // does not overshoot.
    EXPECT_EQ(turret.LocalPosition().z, 4) << "it ends on its last keys";
}

TEST_F(Motion, AClipMaySwitchOffItsPlayerOrStartAnother) {
    const auto clip = [](const char* name, std::vector<AnimationClip::Track> tracks) {
        auto made = std::make_shared<AnimationClip>();
        made->SetPath(name);
        made->tracks = std::move(tracks);
        return made;
    };
    const Curve off = Curve::Linear(0, 1, 0.1f, 0), forward = Curve::Linear(0, 0, 0.1f, 5);
    SceneObject& door = SceneObject::Create("door");
    auto& animation = door.Add<Animation>();
    animation.playOnEnable = true;
    // An empty object name means the player's own object. The first clip of the list is the one
    // that starts on enabling.
    animation.clips = {clip("open", {{"", "Position.y", forward}}),
                       clip("close", {{"", "Active", off}, {"", "Position.x", forward}})};
    animation.Play("close");
    world.Step(0.2);
    EXPECT_FALSE(door.IsActive());
    EXPECT_FALSE(animation.IsPlaying());

    // Shown again, it plays its usual clip, here while another is at its end.
    animation.Play(
        clip("blink", {{"", "Active", Curve::Linear(0, 0, 0.1f, 1)}, {"", "Position.x", forward}}));
    // Setting the time applies the tracks at once. Active becomes 1, which switches the door on
    // and starts "open" while "blink" is still being applied; its second track would have set x to
    // 5.
    animation.SetTime(0.1f);
    EXPECT_EQ(animation.Current(), animation.clips[0]);
    EXPECT_EQ(door.LocalPosition().x, 0) << "the rest of the first clip is over";
    world.Step(0.2);
    EXPECT_EQ(door.LocalPosition().y, 5);
}

TEST_F(Motion, ParametersChooseTheClip) {
    const auto clip = [](const char* name, float to) {
        auto made = std::make_shared<AnimationClip>();
        made->SetPath(name);
        made->tracks = {{"", "Position.x", Curve::Linear(0, 0, 0.2f, to)}};
        return made;
    };
    auto states = std::make_shared<AnimatorStates>();
    // A transition holds its target, whether it waits for the clip's end, and its conditions. A
    // speed of 0.2 is below the range from 0.5 and changes nothing, 0.8 opens the gate; without
    // conditions the way back depends on the clip alone.
    states->states = {{"closed", clip("close", 0), 1, {{"open", false, {{"speed", 0.5f, 1e9f}}}}},
                      {"open", clip("open", 1), 1, {{"closed", true, {}}}}};
    states->fromAny = {{"open", false, {{"knock"}}}};
    SceneObject& gate = SceneObject::Create("gate");
    gate.Add<Animation>();
    auto& animator = gate.Add<Animator>();
    animator.states = states;
    animator.SetState("closed");
    animator.SetFloat("speed", 0.2f);
    world.Step(0.05);
    EXPECT_EQ(animator.State(), "closed");
    animator.SetFloat("speed", 0.8f);
    world.Step(0.05);
    EXPECT_EQ(animator.State(), "open");
    // Speed has to leave the range, or the gate would open again as soon as it had closed. Eight
    // steps make 0.4 s, twice the length of the clip.
    animator.SetFloat("speed", 0);
    for (int i = 0; i < 8; ++i)
        world.Step(0.05);
    EXPECT_EQ(animator.State(), "closed") << "it follows when the clip has ended";
    animator.SetTrigger("knock");
    world.Step(0.05);
    EXPECT_EQ(animator.State(), "open");
    EXPECT_FALSE(animator.GetBool("knock")) << "a trigger is used up";
}

struct Weather : VolumeSettings {
    ENGINE_CLASS(Weather)
public:
    VolumeFloat wind{*this, 1, 0, 3};
    VolumeValue<Color> sky{*this, Color::White()};
    VolumeValue<bool> storm{*this, false};
};

TEST_F(Motion, VolumesBlendWhatTheySet) {
    EXPECT_EQ(VolumeStack::Get().Settings<Weather>().wind, 1.0f);
    auto windy = std::make_shared<Weather>(), stormy = std::make_shared<Weather>();
    windy->wind.Set(9);
    EXPECT_EQ(windy->wind, 3.0f) << "kept within its range";
    stormy->storm.Set(true);
    stormy->sky.Set(Color::Black());
    auto& everywhere = SceneObject::Create("everywhere").Add<Volume>();
    everywhere.settings = {windy};
    // Half of the way from the default 1 to the set 3 gives a wind of 2. The valley never sets
    // wind, so it leaves that value alone.
    everywhere.weight = 0.5f;
    auto& valley = SceneObject::Create("valley").Add<Volume>();
    valley.settings = {stormy};
    valley.isGlobal = false;
    valley.size = {10, 10, 10};
    // The box ends at x = 5 and the camera stands at 10, so it is 5 of 10 units into the blend and
    // the weight is 0.5. White and black meet at 0.5; storm has nothing in between and is taken
    // over whole.
    valley.blendDistance = 10;
    auto& camera = SceneObject::Create("eye").Add<Camera>();
    camera.GetObject().SetPosition({10, 0, 0});
    world.Step(0.02);
    const Weather& now = VolumeStack::Get().Settings<Weather>();
    EXPECT_EQ(now.wind, 2.0f);
    EXPECT_TRUE(now.storm);
    EXPECT_NEAR(now.sky.Get().r, 0.5f, 1e-4f);
    // At 45 units from the box the valley has no influence left, and storm falls back to its
    // default.
    camera.GetObject().SetPosition({50, 0, 0});
    world.Step(0.02);
    EXPECT_FALSE(VolumeStack::Get().Settings<Weather>().storm);
}

}  // namespace
}  // namespace engine

// Tracks such as "Gauge.color.a" find their target through these strings, so a changed name here
// has to be changed in the clips as well.
ENGINE_MEMBERS(engine::Gauge, engine::Component) {
    members.Field("level", &Gauge::level);
    members.Field("color", &Gauge::color);
    members.Property("Shown", &Gauge::Shown, &Gauge::SetShown);
}
ENGINE_MEMBERS(engine::Weather, engine::VolumeSettings) {
    members.Field("wind", &Weather::wind);
    members.Field("sky", &Weather::sky);
    members.Field("storm", &Weather::storm);
}
