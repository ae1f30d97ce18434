/*
 * Lets a template attach actions to the breaking of a joint.
 */
#include "game/vehicle/physics/JointHandler.h"

ENGINE_MEMBERS(JointHandler, engine::Component) {
    members.Event("onJointBreak", &JointHandler::onJointBreak);
}
