#include "engine/scene/SceneObject.h"
#include "game/socialnet/SocialSettings.h"

/// Hides its button while there is no social network to use.
class SocialNetworkRequired : public engine::Component {
    ENGINE_CLASS(SocialNetworkRequired)
protected:
    void OnCreate() override {
        const bool canLogIn = offersLogIn && SocialSettings::IsAnyServiceAvailable();
        if (!SocialSettings::IsLoggedIn() && !canLogIn) GetObject().SetActive(false);
    }

private:
    bool offersLogIn = false;  // a press leads to the log-in when he isn't logged in
};

ENGINE_MEMBERS(SocialNetworkRequired, engine::Component) {
    members.Field("offersLogIn", &SocialNetworkRequired::offersLogIn);
}
