// A sale every weekend, and what belongs to a season.
#include "servers/game/features/Sales.h"

#include "engine/base/DateTime.h"
#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "servers/game/Requests.h"

using engine::Value;

namespace {

/// The weekends take turns. Each discount ends with its weekend.
void AddWeekendSale(const Value& weekends, double now, Value& offers) {
    const double monday = kWeek.EndAfter(now);
    if (weekends.Size() == 0 || DayOf(monday) - DayOf(now) > 2) return;
    const auto week = static_cast<std::size_t>(monday / kWeek.seconds);
    offers.Set("endTime", static_cast<std::int64_t>(monday));
    for (const auto& [list, discounts] : weekends[week % weekends.Size()].Members()) {
        Value items = offers[list].IsList() ? offers[list] : Value::List();
        for (const Value& discount : discounts.Items()) {
            Value item = discount.Copy();
            item.Set("endTime", static_cast<std::int64_t>(monday));
            items.Add(item);
        }
        offers.Set(list, items);
    }
}

/// From and to are days such as "12-15". A season may last over the new year.
bool IsSeason(const Value& season, double now) {
    const engine::DateTime date = engine::DateTime::FromUnix(now).ToLocal();
    const std::string today = engine::Format("{0:D2}-{1:D2}", date.Month(), date.Day());
    const std::string_view from = season["from"].ToText(), to = season["to"].ToText();
    return from <= to ? from <= today && today <= to : from <= today || today <= to;
}

void OnOptions(Call& call, Player&, Value& options) {
    options.Set("DiscountOfferItems", OffersAt(call.catalogue, call.now));
}

/// So that a game that is open when a sale begins or ends hears of it.
void OnPlayerLoaded(Call& call, Player& player) {
    const Value offers = OffersAt(call.catalogue, call.now);
    // Compared as texts, because 4e9 comes back from the database as an integer.
    if (engine::WriteJson(player["DiscountOfferItems"]) != engine::WriteJson(offers))
        player.Set("DiscountOfferItems", offers);
}

const RegisterFeature sales({.name = "sales", .onOptions = OnOptions, .onPlayerLoaded = OnPlayerLoaded});

}  // namespace

Value OffersAt(const Catalogue& catalogue, double now) {
    Value offers = TableOrEmpty(catalogue.Rule("DiscountOfferItems")).Copy();
    const Value& sales = catalogue.File("sales");
    AddWeekendSale(sales["weekends"], now, offers);
    for (const Value& season : sales["seasons"].Items()) {
        if (IsSeason(season, now)) offers.Set(season["switch"].ToText(), true);
    }
    return offers;
}
