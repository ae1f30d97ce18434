// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The button that calls friends into the battle.
class HelpCallBattleViewModel {};
