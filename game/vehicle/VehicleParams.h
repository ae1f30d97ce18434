#pragma once

/// The ids of bindings in the scopes of the battle and of a vehicle.
namespace VehicleParams {

inline constexpr char CameraTransform[] = "CameraTransform";  // the camera rig, an engine::SceneObject
inline constexpr char YAxisModifier[] = "YAxisModifier";      // every IValueModifier of the throttle

}  // namespace VehicleParams
