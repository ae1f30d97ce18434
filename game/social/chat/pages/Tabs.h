// The tabs of the chat window.
#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class ChatManager;
class Indicator;
class IProfile;
namespace engine {
class Label;
class SpriteAtlas;
class UIImage;
}  // namespace engine

class Tab : public engine::Component {
    ENGINE_CLASS(Tab)
protected:
    void OnCreate() override { OnIndicatorTextUpdated(""); }
    void OnEnable() override { UpdateLabels(); }
    virtual void UpdateLabels() {}
    void OnIndicatorTextUpdated(const std::string& text);
    void SetTitle(std::string_view title);

    ChatManager* chatManager = nullptr;

private:
    engine::Handle<Indicator> requestsIndicator;
    std::vector<engine::Handle<engine::Label>> tabNames;
};

/// Shows the country's name and flag once its room has arrived.
class CountryTab : public Tab {
    ENGINE_CLASS(CountryTab)
protected:
    void OnCreate() override;

private:
    void OnLanguageChange(EventId, EventInfo*);
    void UpdateCountryTab();

    engine::Handle<engine::UIImage> flag;
    std::shared_ptr<engine::SpriteAtlas> flagsAtlas;
    Dispatcher::Subscriptions subscriptions;
};

/// Shows the clan's name and emblem, and the number of requests to join. A player too new for clans has no such tab.
class ClanTab : public Tab {
    ENGINE_CLASS(ClanTab)
protected:
    void OnCreate() override;
    void UpdateLabels() override;

private:
    void OnClanChanged(EventId, EventInfo*) { UpdateLabels(); }

    engine::Handle<engine::UIImage> image;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

class FriendsTab : public Tab {
    ENGINE_CLASS(FriendsTab)
public:
    void ChangeLabelToFriendName(std::string_view friendName) { SetTitle(friendName); }

protected:
    void OnCreate() override;
};
