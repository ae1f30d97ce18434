#include "game/model/GameData.h"

#include "engine/base/DateTime.h"
#include "engine/base/OrderedMap.h"
#include "engine/system/Preferences.h"
#include "game/ui/IMessageBox.h"
#include "game/ui/ISplashScreen.h"

ENGINE_MEMBERS(GameData, engine::Component) {
    members.Construct(&GameData::Construct);
}

void GameData::Construct(ISplashScreen& splash, IMessageBox& box) {
    Instance = this;
    splashScreen = &splash;
    messageBox = &box;
}

std::string GameData::GetInterfaceShortName(Interface title) {
    static const engine::OrderedMap<Interface, const char*> initials{
        {Interface::Pelmora, "PL"}, {Interface::Quastel, "QS"},  {Interface::Pomble, "PM"},
        {Interface::Lorvex, "LX"},  {Interface::Trandel, "TN"},  {Interface::Skellan, "SK"},
        {Interface::Rotmire, "RT"}, {Interface::Velloa, "VL"},   {Interface::Durnik, "DR"},
        {Interface::Fenlow, "FN"},  {Interface::Merrowin, "MW"}, {Interface::Velloa2, "VL2"}};
    const auto* known = initials.Find(title);
    return known ? *known : "";
}

void GameData::CriticalError(std::string_view text) {
    Instance->splashScreen->ShowWaitingIndicator(false);
    Instance->messageBox->Show(IMessageBox::Type::Critical, text);
    engine::Preferences::Current().Delete("CurrentServer");
    engine::Preferences::Current().Flush();
}

double GameData::CorrectedCurrentTimeStamp() const {
    // The device's, as long as nobody asked the server.
    return engine::DateTime::UtcNow().ToUnix();
}
