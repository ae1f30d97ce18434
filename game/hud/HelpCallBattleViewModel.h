#pragma once

/// The button that calls friends into the battle.
class HelpCallBattleViewModel {};
