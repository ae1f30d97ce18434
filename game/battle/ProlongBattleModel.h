#pragma once

/// What the prolongation of a battle costs and brings.
class ProlongBattleModel {};
