#pragma once

#include "engine/services/Lifecycle.h"

/// Tells when the screen changes its size.
class ScreenSizeObserver : public engine::Initializable {
public:
    /// It looks so many times a second.
    explicit ScreenSizeObserver(float observeRate) : observeRate(observeRate) {}
    void Initialize() override {}

    const float observeRate;
};
