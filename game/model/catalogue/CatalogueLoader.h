#pragma once

#include "engine/base/Value.h"

class IProfile;
class JsonPrefs;

/// Fills GameData's tables of vehicles, modules, camouflages, decals and battle items from the server's options. Invalid
/// records are logged and skipped.
class CatalogueLoader {
public:
    /// `vehiclesData` is the section "TanksData", from which it removes what it reads; `options` has the discounts.
    CatalogueLoader(engine::Value vehiclesData, const JsonPrefs& options, IProfile& profile)
        : vehiclesData(std::move(vehiclesData)), options(options), profile(profile) {}

    void Load();
    /// Those in the section "DiscountOfferItems" replace the earlier ones.
    static void ApplyDiscounts(const JsonPrefs& data);

private:
    void LoadVehicleInfos();
    void LoadModuleInfos();
    void LoadPatternInfos();
    void LoadDecalInfos();
    void LoadNonConsumableInfos();

    engine::Value vehiclesData;
    const JsonPrefs& options;
    IProfile& profile;
};
