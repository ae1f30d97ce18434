// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// What the prolongation of a battle costs and brings.
class ProlongBattleModel {};
