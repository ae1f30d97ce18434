#pragma once

/// The slots for battle as their panel shows them.
class ConsumableInventoryPanelViewModel {};
