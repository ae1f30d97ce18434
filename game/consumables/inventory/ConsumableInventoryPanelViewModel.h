// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The slots for battle as their panel shows them.
class ConsumableInventoryPanelViewModel {};
