/*
 * Registers the component without members; the selection logic is a template in the header.
 */
#include "game/ui/widgets/state/StateVisualizer.h"

ENGINE_MEMBERS(StateVisualizer, engine::Component) {}
