// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The top panel of the battle.
class MainBattleStateViewModel {};
