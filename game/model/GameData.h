#pragma once

#include <string>
#include <string_view>

#include "engine/scene/Component.h"
#include "game/model/Game.h"
#include "game/model/IServerClock.h"

class IMessageBox;
class ISplashScreen;

/// What the whole game goes by: its title, its rules and what the server told at the start.
class GameData : public engine::Component, public IServerClock {
    ENGINE_CLASS(GameData)
public:
    inline static engine::Handle<GameData> Instance;

    // --- The title
    static constexpr Game CurrentGame = Game::Velloa2;
    /// Whether one of these titles is this one.
    static constexpr bool IsGame(Game flags) { return engine::Has(flags, CurrentGame); }
    static Interface CurInterface() { return Interface::Velloa2; }
    /// "VL2": scenes and vehicle templates are named by it.
    static std::string GetInterfaceShortName(Interface title);

    // --- What the server told at the start
    /// Also when it only asks for a newer version.
    static bool ServerDataReceived() { return serverDataReceived; }
    static void SetServerDataReceived(bool isReceived) { serverDataReceived = isReceived; }
    bool ImportantUpdate() const { return importantUpdate; }
    void SetImportantUpdate(bool isImportant) { importantUpdate = isImportant; }
    const std::string& MarketURL() const { return marketURL; }
    void SetMarketURL(std::string_view url) { marketURL = url; }

    /// Tells the player that the start can't go on. The next one asks for the server anew.
    static void CriticalError(std::string_view text);

    double CorrectedCurrentTimeStamp() const override;

private:
    void Construct(ISplashScreen& splashScreen, IMessageBox& messageBox);

    inline static bool serverDataReceived = false;
    ISplashScreen* splashScreen = nullptr;
    IMessageBox* messageBox = nullptr;
    bool importantUpdate = false;
    std::string marketURL;
};
