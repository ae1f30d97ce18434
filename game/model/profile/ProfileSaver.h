#pragma once

#include <vector>

#include "engine/base/Object.h"
#include "engine/base/Value.h"
#include "game/model/IProfile.h"

namespace VQ {

class Profile;

/// Saves a Profile to the server, one request at a time.
///
/// The server refuses what a client saves before it has seen another device's save, and returns the whole player instead.
/// What was changed on this device since its own last save is then applied on top (a three-way merge) and saved again.
class ProfileSaver : public engine::Object {
public:
    using SaveCallback = IProfile::SaveCallback;

    explicit ProfileSaver(Profile& profile) : profile(profile) {}

    /// See IProfile.
    void SaveToServer(SaveCallback finishCallback = {});
    void SaveSoon();

    /// The server's document of this player, with his unsaved changes on top.
    engine::Value Merge(const engine::Value& stored) const;
    /// After the profile was loaded from `merged`.
    void Merged(const engine::Value& stored, const engine::Value& merged);
    bool HasUnsavedChanges() const;
    /// Of a player who is no longer here.
    void ForgetChanges() { saved = sent = {}; }

private:
    void SaveNow() { SaveToServer(); }
    engine::Value PlayersChoices() const;
    engine::Value PrepareForSave(const engine::Value& choices) const;
    struct Save;
    void SaveSucceeded(const Save& save, Http::IResponse& response);
    void SaveFailed(const Save& save, Http::IResponse& response);
    void SaveFinished(Http::IResponse& response, bool success, const SaveCallback& finished);

    Profile& profile;
    bool isSaveToServerActive = false, isSaveToServerRequired = false;
    std::vector<SaveCallback> awaitedSaveCallbacks;  // of saves requested while one is in flight
    engine::Value saved;  // the choices as the server has them; none before the first profile
    engine::Value sent;   // the choices in flight; none when another profile has come since
};

}  // namespace VQ
