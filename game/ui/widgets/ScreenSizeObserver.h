#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Timer.h"
#include "engine/services/Lifecycle.h"

/// Reports the initial screen size and every change.
class ScreenSizeObserver : public engine::Initializable, public engine::Disposable {
public:
    /// The polling interval, in seconds.
    explicit ScreenSizeObserver(float observeRate) : observeRate(observeRate) {}
    void Initialize() override;
    void Dispose() override { timer.Cancel(); }

    static void CheckScreenSize();
    static void UpdateScreenSize();

private:
    void OnTimer();

    inline static engine::Vector2 screenSize;  // shared by all observers
    const float observeRate;
    engine::Timer timer;
};
