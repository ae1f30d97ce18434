/*
 * Decides once, at scene start, whether its object should leave the scene. The flags set in the
 * scene are compared with the current platform, and the object is then destroyed or deactivated.
 */
#include "game/app/scenery/ConditionalActivator.h"

#include "engine/system/Device.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Utils::ConditionalActivator, engine::Component) {
    members.Field("mobile", &ConditionalActivator::mobile);
    members.Field("android", &ConditionalActivator::android);
    members.Field("ios", &ConditionalActivator::ios);
    members.Field("standalone", &ConditionalActivator::standalone);
    members.Field("pc", &ConditionalActivator::pc);
    members.Field("mac", &ConditionalActivator::mac);
    members.Field("webGL", &ConditionalActivator::webGL);
    members.Field("releaseBuild", &ConditionalActivator::releaseBuild);
    members.Field("destroy", &ConditionalActivator::destroy);
}

namespace VQ::Utils {

// Group flags and single flags add up: on a Mac either standalone or mac is enough, while pc alone
// does not match. Linux has just the group flag.
bool ConditionalActivator::IsOnPlatform() const {
    switch (CurrentPlatform()) {
        case Platform::Android:
            return mobile || android;
        case Platform::IPhone:
            return mobile || ios;
        case Platform::Web:
            return webGL;
        case Platform::Windows:
            return standalone || pc;
        case Platform::MacOs:
            return standalone || mac;
        case Platform::Linux:
            return standalone;
    }
    return false;
}

void ConditionalActivator::OnStart() {
    // The component is not needed after this one check, even when the object stays.
    Destroy();
    // With releaseBuild set, the platform flags no longer matter.
    if (!releaseBuild && !IsOnPlatform()) return;
    if (destroy)
        GetObject().Destroy();
    else
        GetObject().SetActive(false);
}

}  // namespace VQ::Utils
