#include "engine/scene/SceneObject.h"
#include "game/socialnet/SocialSettings.h"

/// Hides its button while there is no social network to post to.
class ShareButton : public engine::Component {
    ENGINE_CLASS(ShareButton)
protected:
    void OnCreate() override {
        const ISocialSettings* social = ISocialSettings::Instance.Get();
        const bool canLogIn = offersLogIn && social && !social->AvailableSocialServices().empty();
        if (!SocialSettings::IsLoggedIn() && !canLogIn) GetObject().SetActive(false);
    }

private:
    bool offersLogIn = false;  // a press leads to the log-in when he isn't logged in
};

ENGINE_MEMBERS(ShareButton, engine::Component) {
    members.Field("offersLogIn", &ShareButton::offersLogIn);
}
