/*
 * Declares the window that loads and shows one player's public record. Show starts a load and a
 * private step fills the labels from the answer. The loaded player is kept for the button
 * handlers, which act on him.
 */
#pragma once

#include "engine/scene/Component.h"
#include "game/model/records/Player.h"

class Avatar;
class ClansManager;
class FriendsManager;
class IMessageBox;
class IProfile;
namespace Http {
class IManager;
}
namespace engine {
class Button;
class Label;
class SpriteAtlas;
class UIImage;
}  // namespace engine

/// The window with another player's public record.
class PlayerInfo : public engine::Component {
    ENGINE_CLASS(PlayerInfo)
public:
    // Set on creation, so it is empty until the window's component exists.
    inline static engine::Handle<PlayerInfo> Instance;

    /// Empties the window and loads that player. The caller opens the window.
    void Show(int playerId, const std::string& playerName);

    // These three use the loaded player without checking for null, so they may run only after a
    // load has finished; ShowClanInfo also needs him to have a clan.
    void Friend();
    void Unfriend();
    void ShowClanInfo();

protected:
    void OnCreate() override { Instance = this; }

private:
    using LabelRef = engine::Handle<engine::Label>;

    void Fill(const engine::Value& record, int playerId, const std::string& playerName);
    // Call this after each change of player or of his place in the friends list.
    void UpdateFriendButtons();

    LabelRef nicknameValueLabel, levelValueLabel, statusValueLabel, countryValueLabel, regionValueLabel,
        tanksValueLabel;
    LabelRef battlesCountValueLabel, maxKillsInARowValueLabel, shootsValueLabel, hitsValueLabel,
        accuracyValueLabel, fragsValueLabel, mileageValueLabel, deathsValueLabel;
    LabelRef clanName;
    engine::Handle<engine::UIImage> clanImage;
    engine::Handle<Avatar> avatar;
    engine::Handle<engine::Button> btnFriend, btnUnfriend;
    engine::Handle<engine::SceneObject> clanInfoBtn;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;

    VQ::Models::PlayerPtr player;  // null while he is loading
    int requestNumber = 0;         // only the last request's response is shown
    ClansManager* clansManager = nullptr;
    FriendsManager* friendsManager = nullptr;
    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
};
