#include "game/progression/Sharing.h"

#include "engine/graphics/Image.h"
#include "game/ports/ISocialService.h"
#include "game/ports/ISocialSettings.h"
#include "game/util/MiscTools.h"

engine::Routine ShareWithScreenshot(std::string text) {
    co_await engine::EndOfFrame();
    if (ISocialSettings::Instance && ISocialSettings::IsLoggedIn())
        ISocialSettings::Instance->GetSocialService().Post(text, MiscTools::GetScreenshot());
}
