/*
 * Hands the reports of VK's SDK on to the delegates stored in each listener, skipping a delegate
 * that is not set.
 */
#include "game/socialnet/vk/VkAndroidSdk.h"

#include "engine/base/Log.h"

using engine::LogError;

void VKListener::onReceiveNewToken() const {
    if (OnResult) OnResult();
}
void VKListener::onAccessDenied() const {
    if (OnAccessDenied) OnAccessDenied();
}

void VKRequestListener::onComplete() const {
    LogError("onComplete listener");
    if (OnComplete) OnComplete();
}
void VKRequestListener::onError(int errorCode) const {
    LogError("onError listener");
    if (OnCancel) OnCancel(errorCode);
}
// Shares the delegate with `onError`, so code 0 tells the receiver that the attempt failed without
// an error code.
void VKRequestListener::attemptFailed() const {
    LogError("attemptFailed listener");
    if (OnCancel) OnCancel(0);
}
// Progress is logged and reaches no delegate.
void VKRequestListener::onProgress() const {
    LogError("OnProgress listener");
}

void VKShareDialogListener::onVkShareComplete(int postId) const {
    if (OnComplete) OnComplete(postId);
}
void VKShareDialogListener::onVkShareCancel() const {
    if (OnCancel) OnCancel();
}
