/*
 * Raises the events of the bridge in use as the static events of the same names, so listeners need
 * not know the bridge.
 */
#include "game/socialnet/vk/VKSdk.h"

namespace Vkontakte {

void VKSdk::SetBridge(VkontakteBase& used) {
    bridge = used;
    used.InitializationFinished.Add(+[] { InitializationFinished(); });
    used.LoginSucceed.Add(+[] { LoginSucceed(); });
    used.LoginFail.Add(+[] { LoginFail(); });
    used.LogoutSucceed.Add(+[] { LogoutSucceed(); });
}

}  // namespace Vkontakte
