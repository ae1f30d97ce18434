#include "game/playtest/battle/Autopilot.h"

#include "engine/graphics/Camera.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/UIRect.h"
#include "game/battle/BattleController.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/bots/ai/TankBotAI.h"
#include "game/model/GameData.h"
#include "game/playtest/Screen.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

namespace playtest {
namespace {

constexpr float kFightingDistance = 30, kGunRange = 90;  // metres
constexpr float kMissBy = 20;                            // degrees

Vector3 PositionOf(const VehicleController& vehicle) {
    return vehicle.GetObject().Position();
}

float YawOf(Vector3 direction) {
    return std::atan2(direction.x, direction.z) * kDegrees;
}

bool CanSee(const VehicleController& own, const VehicleController& enemy) {
    return Distance(PositionOf(own), PositionOf(enemy)) < kGunRange && AreInSight(own, enemy);
}

}  // namespace

void Autopilot::Play() {
    const VehicleController* own =
        BattleController::PlayerInBattle() ? BattleController::MyVehicle() : nullptr;
    if (own && collectsPickUps) return Collect(*own);
    const VehicleController* enemy = own && own->IsAvailable() ? ChooseEnemy(*own) : nullptr;
    Fire(false);
    if (!enemy) {
        lastProgress = World::Current().Time();
        Steer(0, 0);
        Turn(0);
        return;
    }
    Drive(*own, PositionOf(*enemy),
          Distance(PositionOf(*own), PositionOf(*enemy)) < kFightingDistance && CanSee(*own, *enemy));
    Shoot(*own, *enemy);
}

const VehicleController* Autopilot::ChooseEnemy(const VehicleController& own) const {
    const VehicleController* best = nullptr;
    float bestCost = INFINITY;
    for (const auto& enemy : BattleController::vehicles->GetMyEnemies()) {
        if (!enemy || !enemy->IsAvailable()) continue;
        const float cost =
            Distance(PositionOf(own), PositionOf(*enemy)) + (CanSee(own, *enemy) ? 0 : kGunRange);
        if (cost < bestCost) best = enemy.Get(), bestCost = cost;
    }
    return best;
}

void Autopilot::Collect(const VehicleController& own) {
    const auto& items = BonusDispatcher::Instance->BonusItems();
    const auto nearest = std::ranges::min_element(
        items, {}, [&](const auto& item) { return Distance(PositionOf(own), item->GetObject().Position()); });
    nearest == items.end() ? Steer(0, 0) : Drive(own, (*nearest)->GetObject().Position(), false);
}

void Autopilot::Drive(const VehicleController& own, Vector3 destination, bool isInPosition) {
    const double now = World::Current().Time();
    if (isInPosition || Distance(PositionOf(own), progressPosition) > 2) {
        progressPosition = PositionOf(own);
        lastProgress = now;
    } else if (now - lastProgress > 4) {
        lastProgress = reverseUntil = now + 1.5;
    }
    if (now < reverseUntil) return Steer(-1, 1);
    if (isInPosition) return Steer(0, 0);

    if (now >= nextPlan) {
        PlanPathFor(own, destination, kAllNavigationAreas, path);
        waypoint = 1;
        nextPlan = now + 1;
    }
    while (waypoint < path.corners.size() && Distance(PositionOf(own), path.corners[waypoint]) < 3)
        ++waypoint;
    const Vector3 goal = waypoint < path.corners.size() ? path.corners[waypoint] : destination;
    const float turn = DeltaAngle(YawOf(own.GetObject().Forward()), YawOf(goal - PositionOf(own)));
    Steer(std::abs(turn) < 45 ? 1 : 0, std::abs(turn) > 10 ? turn : 0);
}

void Autopilot::Shoot(const VehicleController& own, const VehicleController& enemy) {
    const bool isLoaded = own.WeaponReloadingProgress() >= 1;
    if (std::exchange(wasLoaded, isLoaded) && !isLoaded)
        aimError = random.Fraction() < accuracy ? 0 : kMissBy;

    const float yaw = YawOf(PositionOf(enemy) - PositionOf(own)) + aimError;
    TurnGun(own, yaw);
    const bool isOnAim =
        aimError == 0 ? own.TargetAimed() : std::abs(DeltaAngle(YawOf(own.Turret()->Forward()), yaw)) < 4;
    if (isLoaded && isOnAim && CanSee(own, enemy)) Fire(true);
}

void Autopilot::TurnGun(const VehicleController& own, float yaw) {
    Devices& devices = Devices::Get();
    if (devices.windowRequests.cursorLocked) {
        // The turret follows the camera, and the camera the mouse.
        constexpr float kPixelsPerDegree = 1.5f, kMaxPixels = 40;
        const float turn = DeltaAngle(YawOf(Camera::Main()->GetObject().Forward()), yaw);
        devices.MoveMouse(devices.GetMouse().position,
                          {Clamp(turn * kPixelsPerDegree, -kMaxPixels, kMaxPixels), 0});
        return;
    }
    const float turn = DeltaAngle(YawOf(own.Turret()->Forward()), yaw);
    Turn(std::abs(turn) > 3 ? turn : 0);
}

void Autopilot::Turn(float turn) {
    if (GameData::IsMobilePlatform()) return Hold(aiming, turn != 0, {turn, 0});
    Hold(Key::E, turn > 0);
    Hold(Key::Q, turn < 0);
}

void Autopilot::Steer(float throttle, float steering) {
    if (GameData::IsMobilePlatform())
        return Hold(driving, throttle != 0 || steering != 0, {std::clamp(steering, -1.f, 1.f), throttle});
    Hold(Key::W, throttle > 0);
    Hold(Key::S, throttle < 0);
    Hold(Key::D, steering > 0);
    Hold(Key::A, steering < 0);
}

void Autopilot::Fire(bool isPressed) {
    GameData::IsMobilePlatform() ? Hold(firing, isPressed) : Hold(Key::Space, isPressed);
}

void Autopilot::Hold(Key key, bool isHeld) {
    Devices& devices = Devices::Get();
    if (devices.Keys().IsHeld(key) != isHeld) isHeld ? devices.Press(key) : devices.Release(key);
}

void Autopilot::Hold(Finger& finger, bool isHeld, Vector2 direction) {
    Devices& devices = Devices::Get();
    const auto touch = std::ranges::find(devices.Touches(), finger.id, &Touch::id);
    const bool isDown = touch != devices.Touches().end() && touch->phase != TouchPhase::Ended;
    if (!isHeld) {
        if (isDown) devices.TouchUp(finger.id, touch->position);
        return;
    }
    if (!finger.control) {
        const auto found = FindElements(finger.name);
        if (found.empty()) return;
        finger.control = *found.front();
    }
    const Vector2 center = UIRect::Of(*finger.control)->ScreenRect().Center();
    const float far = InterfaceLoop::ScreenSize().y;  // further than any stick reaches
    isDown ? devices.TouchMove(finger.id, center + direction * far) : devices.TouchDown(finger.id, center);
}

}  // namespace playtest
