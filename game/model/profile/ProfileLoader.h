/*
 * Declares the reader that fills a Profile from the server's documents. The three public methods
 * give a starting state, a full load and a partial update; the private ones are the steps behind
 * them, all working on the same referenced profile. The class keeps no document and no state of
 * its own between calls.
 */
#pragma once

#include <cstdint>

#include "engine/base/Value.h"

class JsonPrefs;

namespace VQ {

class Profile;

/// Reads the server's profile documents into a Profile. Invalid fields are logged and skipped.
class ProfileLoader {
public:
    explicit ProfileLoader(Profile& profile) : profile(profile) {}

    // --- See IProfile
    void LoadDefaults();
    bool LoadProfile(const engine::Value& profileData);
    void ApplyProfileChanges(const engine::Value& data);

private:
    bool LoadEssentials(const JsonPrefs& data);  // the mandatory fields
    void ForgetPlayer();
    void ApplyLoadedData(const JsonPrefs& data, std::int64_t timestamp);
    void LoadSettings(const JsonPrefs& data);
    void GetVehiclesFromDict(const engine::Value& dict);
    void ParseKits(const engine::Value& dict);
    void ParseKitsAwards(const engine::Value& list);
    void LoadInventory(const engine::Value& consumables);
    void LoadSuperWeaponsInventoryPanelItems(const engine::Value& list);
    void LoadAdsParameters(const JsonPrefs& ads);
    void LoadRouletteParams(const engine::Value& dict);
    void LoadTutorials(const engine::Value& dict);
    void LoadVequorOffers(const engine::Value& dict);
    void GetSocialActivity(const engine::Value& list);
    void GetDoubleExpVehiclesList(const engine::Value& list);
    void SetGameMode(const JsonPrefs& data);
    void NotifyAboutChanges();

    // Not owned: the profile has to outlive the loader, which merely refers to it.
    Profile& profile;
};

}  // namespace VQ
