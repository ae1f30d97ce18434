#pragma once

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/socialnet/screens/LinkAccountPageItems.h"

class SocialSettings;

namespace engine {
class Container;
class SpriteAtlas;
}  // namespace engine

/// Offers a log-in with each available network, or shows the linked account and the game's groups on its network.
class LinkAccountPage : public engine::Component {
    ENGINE_CLASS(LinkAccountPage)
public:
    /// Rebuilds all rows.
    void Initialize();

protected:
    void OnStart() override;

private:
    void AddLoginItems();
    void AddAccountItems(ISocialService& service);
    std::shared_ptr<engine::Sprite> IconOf(const ISocialService& service) const;
    void OnLanguageChange(EventId, EventInfo*);

    engine::TemplateOf<LinkAccountPageLoginItem> loginItemTemplate;
    engine::TemplateOf<LinkAccountPageLogoutItem> logoutItemTemplate;
    engine::TemplateOf<LinkAccountPageGroupItem> groupItemTemplate;
    engine::Handle<engine::SceneObject> loginContainer, loggedOutPart, loggedInPart;
    std::shared_ptr<engine::SpriteAtlas> icons;
    Dispatcher::Subscriptions subscriptions;
    engine::Container* container = nullptr;
    SocialSettings* socialSettings = nullptr;
};
