#pragma once

/// The mouse steers the vehicle, or moves the cursor.
struct MouseInputAllowedSignal {
    bool InputAllowed = false;
};
