/*
 * Registers the object's activity as a property that can be read and written.
 */
#include "game/ui/widgets/ActivityStateHandler.h"

ENGINE_MEMBERS(ActivityStateHandler, engine::Component) {
    members.Property("ObjectActivityState", &ActivityStateHandler::ObjectActivityState,
                     &ActivityStateHandler::SetObjectActivityState);
}
