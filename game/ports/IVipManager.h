#pragma once

class IVipManager {
public:
    /// The player became a VIP or is none any more: the other hangar has to be loaded.
    inline static bool IsHangarReloadRequired = false;
};
