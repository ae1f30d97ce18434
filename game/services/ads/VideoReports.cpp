/*
 * Posts the screen's name as a form field to one of two server paths, depending on how the video
 * ended, without waiting for the answer.
 */
#include "game/services/ads/VideoReports.h"

namespace {

void Report(Http::IManager& http, std::string_view path, std::string_view screen,
            Http::IManager::Callback accepted) {
    const auto request = http.CreateRequest(path);
    request->Form().Add("screen", screen);
    http.StartAsyncRequest(request, std::move(accepted));
}

}  // namespace

void ReportVideoFinished(Http::IManager& http, std::string_view screen, Http::IManager::Callback accepted) {
    Report(http, "/ads/watching/finished", screen, std::move(accepted));
}

void ReportVideoCanceled(Http::IManager& http, std::string_view screen) {
    // The empty callback means that nothing here reacts to the answer.
    Report(http, "/ads/watching/canceled", screen, {});
}
