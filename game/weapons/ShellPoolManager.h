#pragma once

/// Hands out the pools of shells.
class ShellPoolManager {};
