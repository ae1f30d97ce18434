#pragma once

/// The top panel of the battle.
class MainBattleStateViewModel {};
