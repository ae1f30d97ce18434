// What other features need of the shop: its prices, and its goods as rewards.
#pragma once

#include "servers/game/Requests.h"

/// The keys under which the catalogue, the offers and a vehicle's record hold one kind of body kit.
struct KitKind {
    std::string_view catalogueList, offerList, ownedList, idField;
};
inline constexpr KitKind kCamouflage = {"patterns", "PatternOffers", "ownedCamouflages", "camouflageId"};
inline constexpr KitKind kDecal = {"decals", "DecalOffers", "ownedDecals", "decalId"};

/// A client ends deliveries, rentals and the wheel's wait by its own clock, which may be so many seconds ahead.
inline constexpr double kClockDrift = 3;

/// Now on the clients' clock, on which ready times and ends of rentals are.
double ClientTime(const Call& call);

/// Refuses the request for a record that is missing, hidden, or only for VIP players unless he is one.
void RequireOnSale(const engine::Value& record, const Player& player);

/// For fuel and consumables: that of the group which the player's experience lies in, else of the last one.
std::int64_t PriceMultiplier(const Call& call);

/// Takes the price, after the discount that a list of the offers (Sales.h) gives that item now, if any. Never more than the
/// button showed ("price" in the request): that holds for a moment after a sale, and then refuses the request.
void Pay(Call& call, const engine::Value& price, std::string_view offerList = "", std::int64_t id = 0);

/// Rents a kit of the catalogue to an owned vehicle for free, and installs it. Without `seconds` it lasts as long as
/// the catalogue says. With them it is a prize, which never replaces what the vehicle wears. A running rental grows by
/// that time.
void GrantKit(Call& call, std::int64_t tankId, const KitKind& kind, std::int64_t kitId,
              std::optional<double> seconds = {});

/// Whether all vehicles of the player have all modules, or await the last.
bool HasAllModules(const Call& call, const Player& player);
/// Of the module that this vehicle of a player awaits.
double SecondsUntilDelivery(const Call& call, const engine::Value& tank);
/// The module that the vehicle awaits arrives now. Refuses the request when it awaits none.
void CompleteDelivery(Player& player, std::int64_t tankId);
