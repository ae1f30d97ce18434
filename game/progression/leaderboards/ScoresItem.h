// The rows of leaderboard pages.
#pragma once

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/model/records/Player.h"
#include "game/progression/leaderboards/Leagues.h"

class Avatar;
class ClansManager;
class ClanStateVisualizer;
class PlayerStateVisualizer;
class ScoresController;
class ScoresMenuBehaviourClan;
class ScoresMenuBehaviourPlayer;
class ScoresPage;
namespace engine {
class Container;
class Graphic;
class Label;
class SpriteAtlas;
class UIImage;
}  // namespace engine

class ScoresItem : public engine::Component {
    ENGINE_CLASS(ScoresItem)
public:
    class Factory {
    public:
        explicit Factory(engine::Container& container) : container(container) {}
        /// As the page's last child.
        ScoresItem& Create(ScoresPage& parent, const engine::Template& scoresItemTemplate) const;

    private:
        engine::Container& container;
    };

    /// 0 until it is numbered. Setting place or score shows it.
    int Place() const { return place; }
    void SetPlace(int value);
    /// None for a row without one, such as a header.
    std::optional<int> Score() const { return score; }
    void SetScore(int value);
    /// Whether it is the player's own, or his clan's.
    virtual bool IsHighlightedItem() const { return false; }
    /// Shows how many places it has climbed.
    void ShowDelta(int places) const;

protected:
    /// What follows the place in the name label.
    virtual std::string Caption() const { return {}; }
    void InitRow(int initialPlace, int initialScore);
    void UpdateNameLabel();

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;

private:
    int place = 0;
    std::optional<int> score;
    engine::Color colorName;  // of the own row's texts
    engine::Handle<engine::SceneObject> frame, deltaParent;
    engine::Handle<engine::Label> nameLabel, scoreLabel, lblDelta;
};

class ScoresItemPlayer : public ScoresItem {
    ENGINE_CLASS(ScoresItemPlayer)
public:
    /// Without a country code it shows no flag.
    void Init(VQ::Models::PlayerPtr rowPlayer, int place, std::string_view countryCode,
              ScoresMenuBehaviourPlayer* menu);
    const VQ::Models::Player& Player() const { return *player; }
    bool IsHighlightedItem() const override;
    /// Takes over his activity, social account and VIP flag.
    void UpdateData(const VQ::Models::Player& newer);
    void OnClick();

private:
    std::string Caption() const override;
    void ShowPlayerState(EventId = {}, EventInfo* = nullptr);
    void ChangePlayersNickName(EventId, EventInfo*);

    VQ::Models::PlayerPtr player;
    engine::Handle<engine::UIImage> sprFlag;
    engine::Handle<Avatar> avatar;
    engine::Handle<PlayerStateVisualizer> playerStateVisualizer;
    std::shared_ptr<engine::SpriteAtlas> flagsAtlas;
    engine::Handle<ScoresMenuBehaviourPlayer> scoresMenuBehaviourPlayer;
};

class ScoresItemClan : public ScoresItem {
    ENGINE_CLASS(ScoresItemClan)
public:
    void Init(const VQ::Models::Clan& rowClan, int place, ScoresMenuBehaviourClan* menu);
    /// Shows anew whether the row's clan is the player's own.
    void UpdateData();
    bool IsHighlightedItem() const override;
    void OnClick();

private:
    std::string Caption() const override { return " " + clan.Name; }

    VQ::Models::Clan clan;
    engine::Handle<engine::UIImage> sprClanImage;
    engine::Handle<ClanStateVisualizer> clanStateVisualizer;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
    engine::Handle<ScoresMenuBehaviourClan> scoresMenuBehaviourClan;
};

class ScoresItemLeagueHeader : public ScoresItem {
    ENGINE_CLASS(ScoresItemLeagueHeader)
public:
    void Init(League headerLeague, ScoresController& leaderboard);
    /// Shows the weekly prizes of its league.
    void OnClick();

private:
    void UpdateLabel(EventId = {}, EventInfo* = nullptr);

    engine::Handle<engine::Label> lblLeagueHeader;
    std::vector<engine::Handle<engine::Graphic>> imagesToPaint;
    League league = League::None;
    engine::Handle<ScoresController> window;
    const Leagues::Settings* leaguesSettings = nullptr;
};

class ScoresItemCreateClan : public ScoresItem {
    ENGINE_CLASS(ScoresItemCreateClan)
public:
    void OnScoresItemCreateClanClickHandler();

private:
    ClansManager* clansManager = nullptr;
};
