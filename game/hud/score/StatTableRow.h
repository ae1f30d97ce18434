#pragma once

#include <string>
#include <string_view>

#include "game/hud/Widgets.h"

class IFriendsManager;
class IMessageBox;

/// One player in the score table.
class StatTableRow : public engine::Component {
    ENGINE_CLASS(StatTableRow)
public:
    bool IsBot = false;
    int ProfileId = 0;

    const std::string& PlayerName() const;
    void SetPlayerName(std::string_view name);
    void SetClanName(std::string_view name);
    void SetScore(int score);
    void SetKills(int kills);
    void SetDeaths(int deaths);
    void SetRank(int rank);
    void SetPremium(bool isVip);
    /// Without a sprite the flag keeps its old one.
    void SetFlag(bool showFlag, std::shared_ptr<engine::Sprite> flagSprite);
    /// Marks who last destroyed the own vehicle.
    void SetIsOffender(bool isOffender);
    /// Every second row has another background.
    void SetupInterlacedBackgrounds(int position);

    void OnAddToFriendsClick();

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    void AddToFriends();

    engine::Handle<engine::Label> lblRank, lblPlayerName, lblClanName, lblScore, lblKills, lblDeaths;
    engine::Handle<engine::SceneObject> vipIcon, killerIcon;
    engine::Handle<engine::UIImage> imgFlag;
    engine::Handle<engine::Button> btnAddToFriends;  // optional
    bool useInterlace = false;
    engine::Color interlaceColor, normalColor, vipColor;
    std::vector<engine::Handle<engine::Graphic>> objectsToColor;

    IProfile* profile = nullptr;
    IFriendsManager* friendsManager = nullptr;
    IMessageBox* messageBox = nullptr;
    engine::Color backgroundColor;  // of the template
};
