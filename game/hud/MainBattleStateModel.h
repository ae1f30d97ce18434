#pragma once

/// The state of the battle that the top panel shows.
class MainBattleStateModel {};
