/*
 * Registers SocialSettings under the interface ISocialSettings, made from a template and started
 * with the game rather than on demand.
 */
#include "game/socialnet/Bindings.h"

#include "engine/services/Container.h"
#include "game/socialnet/SocialSettings.h"

using engine::Container;

void BindSocialSettings(Container& c) {
    c.Bind<SocialSettings>()
        .WithInterfaces<ISocialSettings>()
        .FromTemplate("ProjectContextTemplates/SocialSettings")
        .AtStart();
}
