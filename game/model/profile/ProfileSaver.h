#pragma once

#include <vector>

#include "engine/base/Object.h"
#include "game/model/IProfile.h"

namespace VQ {

class Profile;

/// Saves a Profile to the server, one request at a time.
class ProfileSaver : public engine::Object {
public:
    using SaveCallback = IProfile::SaveCallback;

    explicit ProfileSaver(Profile& profile) : profile(profile) {}

    /// See IProfile.
    void SaveToServer(SaveCallback finishCallback = {});
    void SaveSoon();

private:
    void SaveNow() { SaveToServer(); }
    engine::Value PrepareForSave();
    struct Save;
    void SaveSucceeded(const Save& save, Http::IResponse& response);
    void SaveFailed(const Save& save, Http::IResponse& response);
    void SaveFinished(Http::IResponse& response, bool success, const SaveCallback& finished);

    Profile& profile;
    bool isSaveToServerActive = false, isSaveToServerRequired = false;
    std::vector<SaveCallback> awaitedSaveCallbacks;  // of saves requested while one is in flight
};

}  // namespace VQ
