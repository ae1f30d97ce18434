#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/social/helpcalls/IHelpCallController.h"

namespace engine {
class UIImage;
}

struct HelpCallGameModeSticker {
    ENGINE_RECORD(HelpCallGameModeSticker)
    GameData::GameMode GameMode = GameData::GameMode::Unknown;
    engine::Handle<engine::UIImage> Sprite;
};

/// Shows a sticker for each game mode in which a live help call fits the installed vehicle.
class HelpCallMapSelectionTab : public engine::Component {
    ENGINE_CLASS(HelpCallMapSelectionTab)
protected:
    void OnCreate() override;

private:
    void OnNewHelpCall(const HelpCallPtr&) { Refresh(); }
    void OnExpired(HelpCall&) { Refresh(); }
    void Refresh(EventId = {}, EventInfo* = nullptr);

    std::vector<HelpCallGameModeSticker> helpCallGameModeStickers;
    IHelpCallController* helpCallController = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
