// A scripted ad network.
#include "engine/scene/Timer.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/services/ads/AdClient.h"
#include "game/util/EnumExtensions.h"

using namespace engine;

namespace playtest {
namespace {

// These names are also the words that the "ads" command takes, since ToEnum looks them up by name.
// Renaming one changes what scripts have to say.
ENGINE_ENUM(AdEnding, Failed, Skipped, Finished, Error, Twice, Silent)

constexpr float kVideoSeconds = 2;

class ScriptedAdClient : public IAdClient {
public:
    bool IsSupported() const override { return true; }
    void AddListener(IAdListener& added) override { listener = &added; }
    void RemoveListener(IAdListener&) override { listener = nullptr; }
    void Initialize(std::string_view) override {}
    bool IsReady(std::string_view) const override { return true; }
    // Counts the request even for Silent, where the listener hears of neither a start nor an end.
    // Otherwise the ad starts at once and ends two seconds later; the id is copied because the
    // view may not outlive this call.
    void Show(std::string_view placementId) override {
        ++shown;
        if (ending == AdEnding::Silent) return;
        listener->OnStageAdsDidStart(placementId);
        Timer::Start(kVideoSeconds, [this, id = std::string(placementId)] { End(id); });
    }

    AdEnding ending = AdEnding::Finished;
    int shown = 0;

private:
    // Reads `ending` now and not at the start, so a command given while the video plays still
    // decides how it ends. Finished, Twice and also a late switch to Silent give the result
    // Finished.
    void End(const std::string& placementId) {
        if (!listener) return;
        if (ending == AdEnding::Error) return listener->OnStageAdsDidError("the scripted network fails");
        const AdResult result = ending == AdEnding::Failed    ? AdResult::Failed
                                : ending == AdEnding::Skipped ? AdResult::Skipped
                                                              : AdResult::Finished;
        listener->OnStageAdsDidFinish(placementId, result);
        if (ending == AdEnding::Twice) listener->OnStageAdsDidFinish(placementId, result);
    }

    IAdListener* listener = nullptr;
};

ScriptedAdClient network;  // a process has one client

const Command ads("ads", 1, [](Client& client, const Words& words) {
    // emplace succeeds once per client, so the network is reset and bound only by the first
    // command. A running game is tested first: it leaves the variable unclaimed, and a later
    // command before a launch can still bind. Bindings are read at launch.
    if (!client.IsRunning() && client.variables.emplace("ad-network", "1").second) {
        network = {};
        client.extraBindings.push_back(
            [](Container& container) { container.Bind<IAdClient>().Instance(network); });
    }
    network.ending = EnumExtensions::ToEnum<AdEnding>(words[0]);
});

const Probe adsShown("ads-shown", [](Client&, std::string_view) { return std::to_string(network.shown); });

}  // namespace
}  // namespace playtest
