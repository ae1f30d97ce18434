/*
 * Turns a vehicle's speed and yaw rate into moving tracks, in two ways. TankCaterpillar spreads
 * the work over three calls: SetCaterpillar stores the speeds, Calculate converts them to a scroll
 * speed, and UpdateView scrolls the texture and passes the wheels' travel to the material.
 * CaterpillarMotion does it all in SetCaterpillar, for both tracks and their wheels. In both, a
 * vehicle that hardly moves forward shows its turning instead.
 */
#include "game/vehicle/physics/Caterpillars.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/util/scene/SceneExtensions.h"
#include "game/vehicle/physics/wheels/Wheel.h"

using namespace engine;
using VQ::Physics::Tracks::TankCaterpillar;

void VQ::Physics::CaterpillarExtensions::SetAll(std::span<Caterpillars::ICaterpillar* const> caterpillars,
                                                float speed, float angularSpeed) {
    for (Caterpillars::ICaterpillar* caterpillar : caterpillars)
        caterpillar->SetCaterpillar(speed, angularSpeed);
}

// --- TankCaterpillar

ENGINE_MEMBERS(VQ::Physics::Tracks::TankCaterpillar, VQ::Physics::PhysicObject) {
    members.Field("textureOffsetScale", &TankCaterpillar::textureOffsetScale);
    members.Field("turningGain", &TankCaterpillar::turningGain);
}

void TankCaterpillar::OnCreate() {
    cachedMaterial = Handle(GetObject().Get<Renderer>())->OwnMaterial();
}

void TankCaterpillar::OnStart() {
    static const PropertyName kRoadWheels("_RoadWheels");
    const SceneObject& own = GetObject();
    for (const SceneObject* sibling : own.Parent()->Children()) {
        Wheel* const wheel = sibling->Get<Wheel>();
        // Equal signs of x mean the same side. A wheel at x = 0 belongs to neither track.
        const bool isOnThisSide = sibling->LocalPosition().x * own.LocalPosition().x > 0;
        if (wheel && isOnThisSide &&
            wheel->SuspensionPerformance() == Wheel::SuspensionPerformanceType::RaycastAndAnimation)
            roadWheels.emplace_back(wheel);
    }
    // FollowWheels has room for eight travels, and fewer than two wheels span no length. The empty
    // list keeps UpdateView from calling it.
    if (roadWheels.size() < 2 || roadWheels.size() > 8) return roadWheels.clear();
    const auto place = [](const Handle<Wheel>& wheel) { return wheel->GetObject().LocalPosition().z; };
    std::ranges::sort(roadWheels, {}, place);
    // In this order: z of the rearmost wheel, z of the foremost, the number of gaps between
    // wheels, and the height of the rearmost.
    cachedMaterial->SetVector(kRoadWheels, {place(roadWheels.front()), place(roadWheels.back()),
                                            static_cast<float>(roadWheels.size() - 1),
                                            roadWheels.front()->GetObject().LocalPosition().y});
}

void TankCaterpillar::FollowWheels() {
    static const PropertyName kTravel0("_WheelTravel0"), kTravel1("_WheelTravel1");
    // Slots without a wheel stay 0: with five wheels, the last three components of the second
    // vector.
    float travel[8] = {};
    for (std::size_t i = 0; i < roadWheels.size(); ++i)
        travel[i] = roadWheels[i]->Travel();
    cachedMaterial->SetVector(kTravel0, {travel[0], travel[1], travel[2], travel[3]});
    cachedMaterial->SetVector(kTravel1, {travel[4], travel[5], travel[6], travel[7]});
}

void TankCaterpillar::SetCaterpillar(float speed, float angularSpeed) {
    if (!IsEnabled()) return;
    trackSpeed = speed;
    angSpeed = angularSpeed;
}

void TankCaterpillar::Calculate() {
    if (!IsEnabled()) return;
    if (std::abs(trackSpeed) < kTurnOnTheSpotSpeed && std::abs(angSpeed) >= 1e-6f) {
        const float turning = angSpeed * turningGain;
        // At 0.5 radians per second, a gain of 2 gives turning 1 and a track speed of 2, while a
        // gain of -2 gives -1 for the other track.
        trackSpeed = turning > 0 ? 2 * turning : turning;  // the outer track runs faster
    }
    // From here on trackSpeed counts texture repeats per second. It is scaled in place, so each
    // Calculate needs a fresh SetCaterpillar before it, or the scale is applied twice.
    trackSpeed *= textureOffsetScale;
}

void TankCaterpillar::UpdateView(float deltaTime) {
    static const PropertyName mainTexID("_BaseMap");
    if (!IsEnabled()) return;
    // Comes before the check for standstill, because the suspension can also move while the track
    // doesn't.
    if (!roadWheels.empty()) FollowWheels();
    if (trackSpeed == 0) return;
    // fmod keeps the sign, so the offset stays between -50 and 50. The bound is a whole number of
    // repeats, so the wrap doesn't show on a repeating texture.
    uvPos = std::fmod(uvPos - trackSpeed * deltaTime, UV_BOUNDS);
    cachedMaterial->SetTextureOffset(mainTexID, {0, uvPos});
}

// --- CaterpillarMotion

ENGINE_MEMBERS(CaterpillarMotion, VQ::Physics::PhysicObject) {
    members.Required("caterpillarLeft", &CaterpillarMotion::caterpillarLeft);
    members.Required("caterpillarRight", &CaterpillarMotion::caterpillarRight);
    members.Required("wheelsLeft", &CaterpillarMotion::wheelsLeft);
    members.Required("wheelsRight", &CaterpillarMotion::wheelsRight);
    members.Field("perpendicular", &CaterpillarMotion::perpendicular);
    members.Field("trackSpinSpeed", &CaterpillarMotion::trackSpinSpeed);
    members.Field("turningGain", &CaterpillarMotion::turningGain);
    members.Field("wheelSpinSpeed", &CaterpillarMotion::wheelSpinSpeed);
}

void CaterpillarMotion::OnCreate() {
    const auto collect = [](Side& side, SceneObject& holder) {
        const std::vector<SceneObject*> all = TransformExtensions::GetAllChildrenRecursively(holder);
        // The list has to start with the holder. If that spun too, it would swing all the wheels
        // below it around its own origin.
        side.wheelTransforms.assign(all.begin() + 1, all.end());  // without the holder
    };
    collect(left, *wheelsLeft);
    collect(right, *wheelsRight);
}

void CaterpillarMotion::SetCaterpillar(float speed, float angularSpeed) {
    const bool turnsOnTheSpot = std::abs(speed) < kTurnOnTheSpotSpeed;
    // On the spot the tracks run against each other: 0.5 radians per second with a gain of 4 gives
    // 2 on the left and -2 on the right.
    Advance(left, *caterpillarLeft, turnsOnTheSpot ? turningGain * angularSpeed : speed);
    Advance(right, *caterpillarRight, turnsOnTheSpot ? -turningGain * angularSpeed : speed);
}

void CaterpillarMotion::Advance(Side& side, const Renderer& track, float speed) const {
    static const PropertyName mainTexID("_BaseTex");
    // Each call moves the track on by one time step, so a second call in the same step would
    // double the motion.
    const float distance = speed * World::Current().DeltaTime();
    side.trackPos += distance;
    const Vector2 direction = perpendicular ? Vector2{1, 0} : Vector2{0, 1};
    track.SharedMaterial()->SetTextureOffset(mainTexID, direction * (side.trackPos * trackSpinSpeed));

    const Quaternion roll = Quaternion::AngleAxis(wheelSpinSpeed * distance, Vector3::Right());
    // The roll is multiplied on the right, which turns the wheel about its own x axis. Normalizing
    // keeps rounding errors from adding up over many steps.
    for (const Handle<SceneObject>& wheel : side.wheelTransforms)
        wheel->SetLocalRotation(Normalized(wheel->LocalRotation() * roll));
}
