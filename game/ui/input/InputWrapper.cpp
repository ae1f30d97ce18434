#include "game/ui/input/InputWrapper.h"

#include "engine/input/InputPlayer.h"

void InputWrapper::ApplyMouseBattleInputRules(bool enabled) {
    engine::InputPlayer& player = engine::InputPlayer::Get();
    engine::MapRule* rule = player.FindRule("MouseInputEnable", "BattleInputEnable");
    if (!rule || rule->enabled == enabled) return;
    rule->enabled = enabled;
    player.ApplyRules();
}
