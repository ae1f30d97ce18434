/*
 * Gives page-hosted networks their two ways to wait for an answer: CallPage for the page and
 * SendImage for the game server. In both, a reply object lends out a callback, the request starts
 * with it, and the coroutine sleeps until the callback is called. An answer of the page finds its
 * handler through the number from Register.
 */
#include "game/socialnet/bridges/PageService.h"

#include "engine/base/Json.h"
#include "engine/graphics/Image.h"
#include "game/model/IProfile.h"
#include "game/server/IManager.h"
#include "game/socialnet/Networks.h"
#include "game/socialnet/bridges/IHostingPage.h"

using engine::Value;

ENGINE_MEMBERS(PageService, engine::Component) {
    members.OptionalService(&PageService::page);
    members.Service(&PageService::profile);
    members.Service(&PageService::http);
}

void PageService::OnCreate() {
    CallbackPool& callbackPool = *CallbackPool::Instance();
    // The page may respond after a scene change.
    callbackPool.GetObject().KeepAcrossScenes();
    // A derived class has to run this method before it registers a handler, since the rebuild
    // would discard it.
    callbackPool.initialize();
}

std::int64_t PageService::Register(CallbackType type, Callback::Action action) {
    Callback& callback = CallbackPool::Instance()->getCallback(type);
    callback.action = std::move(action);
    return callback.id();
}

engine::Routine PageService::CallPage(std::string function, Value parameters, Value& result, float timeout) {
    const Networks::Reply<Value> reply;
    const auto onResult = [done = reply.Callback()](const Value& delivered, Callback&) { done(delivered); };
    // Without a page the wait below still runs its full time, which is endless by default.
    if (page)
        page->Call(function, engine::WriteJson(parameters), Register(CallbackType::DISPOSABLE, onResult));
    co_await reply.Arrival(timeout);
    result = *reply;
}

Value PageService::Decode(const Value& result) {
    if (!result.IsText()) return result;
    try {
        return engine::ParseJson(result.ToText(), "the page's response");
    } catch (const engine::Error& error) {
        engine::LogWarning("{0}", error.what());
        return {};
    }
}

engine::Routine PageService::SendImage(std::string path, std::string uploadUrl, engine::Image image,
                                       UploadResult& result) {
    const auto request = http->CreateRequest(path);
    if (!uploadUrl.empty()) request->Form().Add("uploadUrl", uploadUrl);
    request->Form().Add("image", Networks::JpegAsBase64(image));

    Networks::Reply<UploadResult> reply;
    // Builds one handler for each outcome. Both deliver the response's text, so after a failure it
    // holds the reason.
    const auto finish = [done = reply.Callback()](bool isSuccess) {
        return [=](Http::IResponse& response) { done({isSuccess, response.Text()}); };
    };
    http->StartAsyncRequest(request, finish(true), finish(false));
    co_await reply.Arrival();
    result = *reply;
}
