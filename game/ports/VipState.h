#pragma once

struct VipState {
    /// The VIP status has changed, which needs the other hangar scene. Its start clears this.
    bool IsHangarReloadRequired = false;
};
