#pragma once

#include <cmath>

#include "engine/scene/Component.h"
#include "game/socialnet/SocialService.h"
#include "game/socialnet/bridges/CallbackPool.h"

class IHostingPage;
class IProfile;
namespace Http {
class IManager;
}

/// The base of a network whose page hosts the game. The player is logged in there already, so LoginSucceed is the only
/// event. Waits for the page have no timeout unless they block the screen.
class PageService : public engine::Component, public SocialService {
    ENGINE_CLASS(PageService)
public:
    /// Takes the result of an upload, or the reason for its failure.
    using TextCallback = std::function<void(const std::string&)>;

protected:
    struct UploadResult {
        bool isSuccess = false;
        std::string text;
    };

    void OnCreate() override;

    /// Registers a handler for the page's response, and returns the id to give to the page.
    static std::int64_t Register(CallbackType type, Callback::Action action);
    /// Calls a REST method or a page function, and waits for its result; none after a timeout, in real seconds.
    engine::Routine CallPage(std::string function, engine::Value parameters, engine::Value& result,
                             float timeout = INFINITY);
    /// The page sends JSON either as it is or in a string. None when it is malformed.
    static engine::Value Decode(const engine::Value& result);
    /// Posts the image to the game server, which forwards it to `uploadUrl` if there is one.
    engine::Routine SendImage(std::string path, std::string uploadUrl, engine::Image image,
                              UploadResult& result);

    IHostingPage* page = nullptr;  // null outside of a page
    IProfile* profile = nullptr;

private:
    Http::IManager* http = nullptr;
};
