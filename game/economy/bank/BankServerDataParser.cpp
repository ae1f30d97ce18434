/*
 * Turns the server's options into BankData, and a profile into offers and discount limits. The
 * catalog is read first, because bank and VIP offers are kept only for active products found in
 * it. Lists go through ForEachRecord, where a record that throws is logged and left out while the
 * rest still load. The functions keep no state between calls.
 */
#include "game/economy/bank/BankServerDataParser.h"

#include "engine/base/Log.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"

using namespace engine;
using CollectionExtensions::TablesIn;

namespace Bank::BankServerDataParser {
namespace {

/// Calls `read` with each record of a list.
void ForEachRecord(const JsonPrefs& options, std::string_view path,
                   const std::function<void(const JsonPrefs&)>& read) {
    for (const Value& record : TablesIn(options.ValueObjectList(path), path)) {
        // The try stands inside the loop, so that a parser can reject a single record by throwing
        // an Error.
        try {
            read(JsonPrefs(record));
        } catch (const Error& error) {
            LogError("A record of {0} is left out: {1}: {2}", path, error.what(),
                     CollectionExtensions::ToJsonString(record));
        }
    }
}

// The initializers must follow the order in which VequorProduct declares its fields, as C++
// demands of designated initializers.
VequorProduct ParseProduct(const JsonPrefs& record) {
    return {
        .ID = record.ValueString("id"),
        .IsActive = record.ValueBool("isActive"),
        .IDInt = record.ValueInt("idInt"),
        .Type = MiscTools::GetParsedEnumValue(record.ValueString("type"), ProductType::Silver, false, true),
        .Title = record.ValueString("title"),
        .SpriteName = record.ValueString("spriteName"),
        .VIPSeconds = record.ValueInt("vipSeconds"),
        .TrialInSeconds = record.ValueInt("trialVipSeconds"),
        .Price = record.ValuePrice("price"),
        .BonusPrice = record.ValuePrice("bonusPrice"),
        .TrialPrice = record.ValuePrice("trialPrice"),
        .ShowBonusPrice = record.ValueBool("showBonusPrice"),
        .Animated = record.ValueBool("animated"),
        .ForCash = record.ValueBool("forCash"),
        .CostForPlayer = record.ValueDouble("costForPlayer"),
        .Currency = record.ValueString("currency")};
}

void ParseDonateCatalog(const JsonPrefs& options, BankData& bank) {
    // Without this key the catalog stays empty, and then no bank or VIP offer passes
    // IsActiveProduct either.
    if (!options.Contains("DonateCatalog"))
        return LogError("GameData.LoadServerOptions: 'DonateCatalog' key not found");
    ForEachRecord(options, "DonateCatalog", [&](const JsonPrefs& record) {
        const auto product = std::make_shared<VequorProduct>(ParseProduct(record));
        // The first record with an id wins: of two records named "a", the second is logged and
        // dropped. Offers refer to products by id, so an empty one is refused too.
        if (product->ID.empty() || bank.productCatalog.Has(product->ID))
            throw Error("it has no id of its own");
        bank.productCatalog.Set(product->ID, product);
    });
}

// An unknown product counts as inactive.
bool IsActiveProduct(const BankData& bank, std::string_view id) {
    const auto* product = bank.productCatalog.Find(id);
    return product && (*product)->IsActive;
}

void ParseBankOffersData(const JsonPrefs& options, BankData& bank) {
    ForEachRecord(options, "DiscountOfferItems/BankOffers", [&](const JsonPrefs& record) {
        const std::string id = record.ValueString("id");
        const auto price = record.ValuePrice("price");
        if (!price) throw Error("it has no price");
        // An offer for an inactive product is skipped silently, while one without a price is
        // logged as an error.
        if (IsActiveProduct(bank, id)) bank.bankOffers.Set(id, {id, *price});
    });
}

void ParseVipRenewalsData(const JsonPrefs& options, BankData& bank) {
    if (!options.Contains("VIPRenewal")) return;
    const Value items = options.Value("VIPRenewal/items");
    if (!items.IsTable()) return LogError("Error while parsing VIPRenewal data : \"items\" is no object");
    for (const auto& [id, duration] : items.Members()) {
        // Going through text lets a number and a string of digits be read alike. A duration that
        // doesn't convert is passed over without a log entry.
        if (const auto seconds = ConvertTo<int>(ToText(duration))) bank.vipRenewals.push_back({id, *seconds});
    }
}

void ParseDiscountOffers(const JsonPrefs& options, BankData& bank) {
    // Without this group the end time and the flags keep what `bank` already holds.
    if (!options.Contains("DiscountOfferItems")) return;
    // The fallback of -1 lies before the current time, so a missing end time means that the offers
    // are over.
    bank.offersEndTime = options.ValueLong("DiscountOfferItems/endTime", -1);
    bank.isBlackFriday = options.ValueBool("DiscountOfferItems/isBlackFriday");
    bank.isNewYear = options.ValueBool("DiscountOfferItems/isNewYear");
    const Value group = options.ValueObjectDict("DiscountOfferItems");
    for (const auto& [name, value] : group.Members()) {
        // Takes any boolean member of the group, so isBlackFriday and isNewYear land here too when
        // they are sent as booleans.
        if (value.GetKind() == Value::Kind::Bool) bank.offerCheckboxes.Set(name, value.ToBool());
    }
    ForEachRecord(options, "DiscountOfferItems/VIPOffers", [&](const JsonPrefs& record) {
        const VIPOffer offer{record.ValueString("id"), record.ValueInt("durationDiff")};
        // An offer that adds no time, with a difference of zero or less, is dropped.
        if (offer.DurationDiff > 0 && IsActiveProduct(bank, offer.ID)) bank.vipOffers.push_back(offer);
    });
}

}  // namespace

BankData ParseData(const Value& optionsDict) {
    // The braces matter: with parentheses this line would declare a function.
    const JsonPrefs options{Value(optionsDict)};
    BankData bank;
    ParseDonateCatalog(options, bank);
    ParseBankOffersData(options, bank);
    ParseVipRenewalsData(options, bank);
    ParseDiscountOffers(options, bank);
    bank.battlesCountToShowKits = options.ValueInt("Kits/kitsAfterBattleShowingRate");
    return bank;
}

// Works on its own copy of the bank. Catalog, renewals and the battle count for kits stay as they
// were, and the catalog decides which of the new offers are kept.
BankData WithOffers(BankData bank, const Value& profileDict) {
    const JsonPrefs data{Value(profileDict)};
    // The parsers below add to these collections, so without clearing them former offers would
    // remain beside the new ones.
    bank.bankOffers.Clear();
    bank.vipOffers.clear();
    bank.offerCheckboxes.Clear();
    ParseBankOffersData(data, bank);
    ParseDiscountOffers(data, bank);
    return bank;
}

BankProfileDataModel::Limits ParseProfileData(const Value& profileDict) {
    // These starting values remain for limits that the profile doesn't mention.
    BankProfileDataModel::Limits reached{true, true, true};
    CollectionExtensions::Extract(profileDict, "IsGoldDiscountLimitReached", reached.gold);
    CollectionExtensions::Extract(profileDict, "IsSilverDiscountLimitReached", reached.silver);
    CollectionExtensions::Extract(profileDict, "IsVipDiscountLimitReached", reached.vip);
    return reached;
}

}  // namespace Bank::BankServerDataParser
