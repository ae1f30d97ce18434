// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

namespace InputWrapper {

/// Whether the mouse steers the vehicle: switches that rule of the player's controls.
void ApplyMouseBattleInputRules(bool enabled);

}  // namespace InputWrapper
