#pragma once

class IVipManager {
public:
    /// Set when the VIP status has changed, which needs the other hangar scene.
    inline static bool IsHangarReloadRequired = false;
};
