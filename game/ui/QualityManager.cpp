/*
 * Registers QualityManager with the engine as a component without listed members.
 */
#include "game/ui/QualityManager.h"

ENGINE_MEMBERS(QualityManager, engine::Component) {}
