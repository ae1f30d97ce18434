// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Hands out the pools of shells.
class ShellPoolManager {};
