/*
 * Keeps the quality level in a single component and passes changes on to the renderer, then to the
 * event bus. The static functions work through the instance that OnCreate registers.
 */
#include "game/settings/QualityManager.h"

#include "engine/graphics/Graphics.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"
#include "game/model/GameData.h"

using engine::Graphics;

ENGINE_MEMBERS(QualityManager, engine::Component) {}

void QualityManager::OnCreate() {
    // A later instance removes itself, so the level held by the first survives.
    if (instance) return Destroy();
    instance = this;
    if (Graphics::Exists()) currentQualityLevel = Graphics::Current().QualityLevel();
}

int QualityManager::FrameRateLimit() {
    return GameData::IsMobilePlatform() ? 30 : 0;
}

void QualityManager::SetQualityLevel(int newLevel) {
    // Stores the new level while comparing the old: 2 to 3 goes on, 3 to 3 stops here. Listeners
    // of the event thus already read the new level.
    if (!instance || std::exchange(instance->currentQualityLevel, newLevel) == newLevel) return;
    if (Graphics::Exists()) Graphics::Current().SetQualityLevel(newLevel);
    Dispatcher::Send(EventId::QualityLevelChanged, ItemEvent{newLevel});
}
