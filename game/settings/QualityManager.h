#pragma once

#include "engine/scene/Component.h"

/// Keeps the renderer's quality level and the frame rate limit. One for the whole application.
class QualityManager : public engine::Component {
    ENGINE_CLASS(QualityManager)
public:
    static constexpr std::string_view MIN_QUALITY_SUFFIX = "_min", MAX_QUALITY_SUFFIX = "_max";

    /// 0 (lowest) to 4.
    static int CurrentQualityLevel() {
        return instance ? instance->currentQualityLevel : kLevelWithoutRenderer;
    }
    /// A change is announced with QualityLevelChanged.
    static void SetQualityLevel(int newLevel);
    /// Ends the names of assets that come in a cheap and a full variant.
    static std::string_view QualitySuffix() {
        return CurrentQualityLevel() < 2 ? MIN_QUALITY_SUFFIX : MAX_QUALITY_SUFFIX;
    }
    /// Frames a second: 30 on a phone; 0 on a desktop, where the screen sets the pace.
    static int FrameRateLimit();

protected:
    void OnCreate() override;

private:
    static constexpr int kLevelWithoutRenderer = 2;
    inline static engine::Handle<QualityManager> instance;

    int currentQualityLevel = kLevelWithoutRenderer;
};
