/*
 * Registers the state lists of both visualizers with the engine under the name "States".
 */
#include "game/services/avatars/StateVisualizers.h"

ENGINE_MEMBERS(PlayerStateVisualizer, StateVisualizer) {
    members.Field("States", &PlayerStateVisualizer::States);
}

ENGINE_MEMBERS(ClanStateVisualizer, StateVisualizer) {
    members.Field("States", &ClanStateVisualizer::States);
}
