// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The offer to prolong the battle.
class ProlongBattleViewModel {};
