// The input actions. Their key and touch bindings are in content/resources/input.
#pragma once

#include "engine/input/InputPlayer.h"

namespace KeymapActions {

using engine::ActionName;

// Weapons and consumables
inline const ActionName FIRE_PRIMARY("Fire Primary");
// Being inline, each action is one object for the whole program, however many files include it.
inline const ActionName AIM_FIRE_PRIMARY("Aim Fire Primary");
inline const ActionName USUAL("Usual");
inline const ActionName AIM_USUAL("Aim Usual");
// These three are separate constants, and nothing here maps a number to one of them.
inline const ActionName USE_CONSUMABLE_1("Use Consumable 1");
inline const ActionName USE_CONSUMABLE_2("Use Consumable 2");
inline const ActionName USE_CONSUMABLE_3("Use Consumable 3");
inline const ActionName USE_SUPER_WEAPON("Use Super Weapon");
// An axis is read with InputWrapper::GetAxis, which gives a signed value; the GetButton functions
// only tell whether an action is pressed.
inline const ActionName CONSUMABLE_AXIS_X("Consumable Axis X");
inline const ActionName CONSUMABLE_AXIS_Y("Consumable Axis Y");
inline const ActionName CONSUMABLE_ATTACK("Consumable Attack");
inline const ActionName AIM_CONSUMABLE_ATTACK("Aim Consumable Attack");
inline const ActionName LAUNCH_FLARE("Launch Flare");

// Turret and camera
inline const ActionName CENTER_TURRET("Center Turret");
inline const ActionName TURRET_ROTATION("Turret Rotation");
inline const ActionName TURRET_ROTATION_Y("Turret Rotation Y");
inline const ActionName ZOOM("Zoom");
inline const ActionName ZOOM_IN("Zoom In");
inline const ActionName ZOOM_OUT("Zoom Out");
inline const ActionName CAMERA_MOVEMENT_HORIZONTAL("Camera Movement Horizontal");
inline const ActionName CAMERA_MOVEMENT_VERTICAL("Camera Movement Vertical");

// Driving
inline const ActionName TURN_LEFT_RIGHT("Turn Left/Right");
inline const ActionName TURN_UP_DOWN("Turn Up/Down");
// An action that covers two directions can have a key for each, so KeyHint needs a direction
// besides the action to name the right one.
inline const ActionName MOVE_FORWARD_BACKWARD("Move Forward/Backward");
inline const ActionName STRAFE_LEFT_RIGHT("Strafe Left/Right");
inline const ActionName TURN_AROUND("Turn Around");
inline const ActionName UPSHIFT("Upshift");
inline const ActionName DOWNSHIFT("Downshift");
// Here each direction is an action of its own, unlike in "Turn Left/Right".
inline const ActionName STEERING_LEFT("Steering Left");
inline const ActionName STEERING_RIGHT("Steering Right");
inline const ActionName STABILIZATION("Stabilization");
inline const ActionName ACCELERATOR("Accelerator");
inline const ActionName CRUISE_CONTROL("Cruise Control");

// Interface
inline const ActionName SINGLE_TAP("Single Tap");
// InputWrapper::GetDoubleTap doesn't read this action: it asks for a double press of SINGLE_TAP
// and rejects one that follows a swipe.
inline const ActionName DOUBLE_TAP("Double Tap");
inline const ActionName BACK("Back");
inline const ActionName HASTEN_RESPAWN("Hasten Respawn");
inline const ActionName UNLOCK_CURSOR("Unlock Cursor");
inline const ActionName FULL_SCREEN("Full Screen");

}  // namespace KeymapActions
