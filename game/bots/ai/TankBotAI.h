#pragma once

#include "engine/navigation/Navigation.h"
#include "game/bots/ai/BotAI.h"

/// Plans a path from the vehicle around all other vehicles.
void PlanPathFor(const VehicleController& vehicle, engine::Vector3 destination, std::uint32_t areas,
                 engine::NavigationPath& path);

/// Drives a tank along paths on the navigation mesh, and backs out where it is stuck.
class TankBotAI final : public BotAI {
public:
    TankBotAI(VehicleController& vehicle, BotBehaviours kind, BotDispatcher& dispatcher,
              BonusDispatcher& bonuses);

    std::span<const engine::Vector3> PathAhead() const override {
        return std::span(path.corners).subspan(std::min(currentWaypoint, path.corners.size()));
    }
    /// The steering (x) and throttle (y) that lead to a point, given in the tank's space. A tank turns on the spot for a
    /// point that is not ahead of it.
    static engine::Vector2 SteerTowards(engine::Vector3 localPoint);

private:
    engine::Vector3 FindRandomPointNearPosition(engine::Vector3 position, int radius) const override;
    bool FindPath() override;
    void FindPositionToMove() override;
    engine::Routine PathUpdating() override;
    engine::Routine CheckObstaclesAround() override;
    engine::Routine CheckingIfStuck() override;
    engine::Routine StateUpdating(BotState state) override;

    engine::Routine NormalStateUpdating();
    engine::Routine RevengeStateUpdating();
    engine::Routine StopStateUpdating();
    engine::Routine StuckStateUpdating();
    engine::Routine BreakingOut();
    engine::Routine PivotUntilThereIsRoom();

    /// Once a frame: counts how long the tank has been on one spot.
    void TrackSpot();
    bool MakesNoProgress() const;
    /// Whether the navigation mesh lets it leave the spot forwards (1) or backwards (-1) without a turn.
    bool CanDriveStraight(float direction) const;
    bool HasRoomToDrive() const;  // forwards or backwards
    /// One frame of driving along the path.
    void Move();
    /// One frame of turning on the spot; true when the tank is in line with the waypoint.
    bool RotateToWaypoint();
    engine::Vector3 Position() const;
    engine::Vector3 LocalWaypoint() const;

    const std::uint32_t walkableMask;
    const float stuckTime;  // seconds between two checks
    engine::NavigationPath path;
    std::size_t currentWaypoint = 0;
    engine::Vector3 currentWaypointPos;
    bool canMoveX = true, canMoveY = true;  // no obstacle on the side that it steers to; none ahead

    engine::Vector3 spot;
    float secondsOnSpot = 0;
    float breakOutDirection = -1;  // the throttle of the last attempt to leave one
};
