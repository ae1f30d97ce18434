/*
 * Posts a text together with a picture of the finished frame.
 */
#include "game/progression/Sharing.h"

#include "engine/graphics/Image.h"
#include "game/ports/ISocialService.h"
#include "game/socialnet/SocialSettings.h"
#include "game/util/MiscTools.h"

// The text is taken by value because the routine outlives the call.
engine::Routine ShareWithScreenshot(std::string text) {
    co_await engine::EndOfFrame();
    if (SocialSettings::Instance && ISocialSettings::IsLoggedIn())
        SocialSettings::Instance->GetSocialService().Post(text, MiscTools::GetScreenshot());
}
