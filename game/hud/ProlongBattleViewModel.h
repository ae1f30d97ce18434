#pragma once

/// The offer to prolong the battle.
class ProlongBattleViewModel {};
