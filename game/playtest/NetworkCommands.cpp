// The command "social-network": a scripted Facebook SDK, on which the player is Ada Lovell and has no friends.
#include "engine/services/Container.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/socialnet/facebook/FacebookClient.h"
#include "game/util/EnumExtensions.h"

using namespace engine;

ENGINE_ENUM(LoginEnding, Granted = 0, Refused = 1, Silent = 2)

namespace playtest {
namespace {

class ScriptedNetwork : public IFacebookClient {
public:
    void Init(std::function<void()> onComplete) override { onComplete(); }
    bool IsInitialized() const override { return true; }
    std::string AppId() const override { return "1"; }
    std::string GraphApiVersion() const override { return "v1"; }

    void LogInWithReadPermissions(const std::vector<std::string>& permissions,
                                  std::function<void()> onComplete) override {
        if (ending == LoginEnding::Granted) token = FacebookAccessToken{"1001", "scripted", permissions};
        if (ending != LoginEnding::Silent) onComplete();
    }
    void LogOut() override { token.reset(); }
    bool IsLoggedIn() const override { return token.has_value(); }
    std::optional<FacebookAccessToken> CurrentAccessToken() const override { return token; }

    void GraphGet(std::string_view, ResultCallback onComplete) override {
        onComplete({.data = Value::Table({{"first_name", "Ada"}, {"last_name", "Lovell"}})});
    }
    void AppRequest(std::string_view, ResultCallback onComplete) override { onComplete({}); }
    void FeedShare(std::string_view, std::function<void(const FacebookShareResult&)> onComplete) override {
        onComplete({});
    }
    void GetAppLink(std::function<void(const std::string&)> onComplete) override { onComplete(""); }

    LoginEnding ending = LoginEnding::Granted;

private:
    std::optional<FacebookAccessToken> token;
};

ScriptedNetwork network;  // a process has one client

const Command socialNetwork("social-network", 1, [](Client& client, const Words& words) {
    if (!client.IsRunning() && client.variables.emplace("social-network", "1").second) {
        network = {};
        client.extraBindings.push_back(
            [](Container& container) { container.Bind<IFacebookClient>().Instance(network); });
    }
    network.ending = EnumExtensions::ToEnum<LoginEnding>(words[0]);
});

}  // namespace
}  // namespace playtest
