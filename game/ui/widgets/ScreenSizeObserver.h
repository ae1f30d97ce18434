#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Timer.h"
#include "engine/services/Lifecycle.h"

/// Tells when the screen has got another size, and its size at the first time.
class ScreenSizeObserver : public engine::Initializable, public engine::Disposable {
public:
    /// Seconds between two looks.
    explicit ScreenSizeObserver(float observeRate) : observeRate(observeRate) {}
    void Initialize() override;
    void Dispose() override { timer.Cancel(); }

    static void CheckScreenSize();
    static void UpdateScreenSize();

private:
    void OnTimer();

    inline static engine::Vector2 screenSize;  // of the whole run
    const float observeRate;
    engine::Timer timer;
};
