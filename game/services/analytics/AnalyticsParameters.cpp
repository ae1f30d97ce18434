/*
 * Fills the records that describe events, purchases, earnings, errors and timings, and turns them
 * into text or tables. Event texts all pass through one private Set, which joins the words of an
 * enum value, a subject and an id. Purchases and errors are plain fields until ToDictionary names
 * them. Earnings refuse a repeated name, and a timing is checked by Validate before use. Enum
 * values become readable words as they are stored, except the error type, which is converted in
 * ToDictionary.
 */
#include "game/services/analytics/AnalyticsParameters.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/World.h"
#include "game/util/EnumExtensions.h"

using namespace AnalyticsEnums;
using EnumExtensions::ToFriendlyString;

// --- Events

AnalyticsEventParameters& AnalyticsEventParameters::SetCategory(Category category, Subject subject, Id id) {
    return Set(kCategory, engine::NameOf(category), subject, id);
}

AnalyticsEventParameters& AnalyticsEventParameters::SetCategory(Subject subject, Id id) {
    // The empty enum name leaves out both the leading words and the blank after them, so the text
    // starts with the subject.
    return Set(kCategory, {}, subject, id);
}

AnalyticsEventParameters& AnalyticsEventParameters::SetAction(Action action, Subject subject, Id id) {
    return Set(kAction, engine::NameOf(action), subject, id);
}

AnalyticsEventParameters& AnalyticsEventParameters::SetAction(Subject subject, Id id) {
    return Set(kAction, {}, subject, id);
}

AnalyticsEventParameters& AnalyticsEventParameters::SetLabel(Label label, Subject subject, Id id) {
    return Set(kLabel, engine::NameOf(label), subject, id);
}

AnalyticsEventParameters& AnalyticsEventParameters::SetLabel(Subject subject, Id id) {
    return Set(kLabel, {}, subject, id);
}

AnalyticsEventParameters& AnalyticsEventParameters::Set(Slot slot, std::string_view enumName, Subject subject,
                                                        const Id& id) {
    // The blank after the enum's words stays even when nothing follows: the service's stored reports have it.
    std::string text = enumName.empty() ? "" : ToFriendlyString(enumName) + " ";
    // `BattleLessons` as category with no subject stays "Battle Lessons ", while the action
    // `Bought` with the subject `Quest` and the id 7 becomes "Bought Quest 7".
    if (subject != Subject::None) text += ToFriendlyString(subject);
    // Tests whether an id was given, not its value, so an id of 0 is still written as " 0".
    if (id) text += engine::FormatInvariant(" {0}", {*id});
    // Replaces the slot's whole text and leaves its name, which lets one record be sent several
    // times with different labels.
    aEParameters[slot].param = std::move(text);
    return *this;
}

AnalyticsEventParameters& AnalyticsEventParameters::SetValue(std::int64_t number) {
    value = number;
    return *this;
}

std::string AnalyticsEventParameters::ToString() const {
    std::string text;
    // The three texts come first, then the number, in the form eventCategory="Daily Bonus ";
    // eventAction="Taken "; eventLabel="Day 3"; eventValue="12".
    for (const AEParameter& parameter : aEParameters)
        text += engine::Format(R"({0}="{1}"; )", parameter.name, parameter.param);
    return text + engine::Format(R"({0}="{1}")", valueName, value);
}

// --- Purchases

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetId(std::string_view id) {
    buyingId = id;
    return *this;
}

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetType(Category category) {
    buyingType = ToFriendlyString(category);
    // The blanks belong to the patterns, so none is left behind: "Vehicle Buying" becomes
    // "Vehicle". This works on words, which is why the category is made friendly first.
    for (const std::string_view excludePostfix : {" Type", " Buying"})
        buyingType = engine::ReplaceAll(buyingType, excludePostfix, "");
    return *this;
}

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetType(Category category,
                                                              const std::vector<std::string>& subTypes) {
    // Overwrites the old type, so the sub types are not added to those of an earlier call.
    SetType(category);
    // With no sub types the text still ends in a blank: "Vehicle " here, against "Vehicle" from
    // the overload without a list.
    if (subTypes.empty()) buyingType += " ";
    for (const std::string& subType : subTypes)
        buyingType += " " + subType;
    return *this;
}

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetType(std::string_view type) {
    buyingType = type;
    return *this;
}

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetAmount(int amount) {
    buyingAmount = amount;
    return *this;
}

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetPrice(int price) {
    buyingPrice = price;
    return *this;
}

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetCurrency(VQ::PriceCurrency currency) {
    buyingCurrency = ToFriendlyString(currency);
    return *this;
}

AnalyticsBuyingParameters& AnalyticsBuyingParameters::SetCurrencyAndPrice(const VQ::Price& price) {
    // Only the price and its currency change; the amount bought is set apart from them.
    return SetPrice(price.Value).SetCurrency(price.Currency);
}

engine::Value AnalyticsBuyingParameters::ToDictionary() const {
    return engine::Value::Table({{"buyingId", buyingId},
                                 {"buyingType", buyingType},
                                 {"buyingAmount", buyingAmount},
                                 {"buyingPrice", buyingPrice},
                                 {"buyingCurrency", buyingCurrency}});
}

// --- Earnings

AnalyticsCurrencyParameters& AnalyticsCurrencyParameters::SetCurrency(VQ::PriceCurrency currency,
                                                                      int amount) {
    // The currency's friendly name is the key, so it shares one set of names with AddItem and
    // SetExperience.
    return AddItem(ToFriendlyString(currency), amount);
}

AnalyticsCurrencyParameters& AnalyticsCurrencyParameters::AddItem(std::string_view name, int amount) {
    // Checked before the map is touched, so the amounts added earlier survive the throw.
    if (currencysDictionary.Has(name)) throw engine::Error(engine::Format("{0} was already added", name));
    currencysDictionary.Set(name, amount);
    return *this;
}

AnalyticsCurrencyParameters::Amounts AnalyticsCurrencyParameters::ResultWithoutZero() const {
    Amounts amounts;
    for (const auto& [name, amount] : currencysDictionary) {
        // Drops only exact zeros; a negative amount is kept. The record itself does not change.
        if (amount != 0) amounts.Set(name, amount);
    }
    return amounts;
}

// --- Errors

AnalyticsErrorParameters::AnalyticsErrorParameters() {
    // Errors can be reported before there is a world or after it is gone; the scene then stays
    // empty unless SetScene fills it.
    if (engine::World::Exists()) errorScene = engine::World::Current().ActiveScene().Name();
}

AnalyticsErrorParameters& AnalyticsErrorParameters::SetType(AnalyticsErrorType type) {
    errorType = type;
    return *this;
}

AnalyticsErrorParameters& AnalyticsErrorParameters::SetObject(const engine::SceneObject& object) {
    // Only the name is kept, so the object may be destroyed before the error is sent.
    return SetObject(object.Name());
}

AnalyticsErrorParameters& AnalyticsErrorParameters::Set(std::string& field, std::string_view text) {
    field = text;
    return *this;
}

engine::Value AnalyticsErrorParameters::ToDictionary() const {
    // The type goes out as words, not as its number; fields that were not set go out as empty
    // texts.
    return engine::Value::Table({{"ErrorType", ToFriendlyString(errorType)},
                                 {"ErrorScript", errorScript},
                                 {"ErrorMethod", errorMethod},
                                 {"ErrorObject", errorObject},
                                 {"ErrorMessage", errorMessage},
                                 {"ErrorScene", errorScene}});
}

// --- Timings

AnalyticsTimingParameters& AnalyticsTimingParameters::SetTimingCategory(std::string_view text) {
    timingCategory = text;
    return *this;
}

AnalyticsTimingParameters& AnalyticsTimingParameters::SetTimingName(std::string_view text) {
    timingName = text;
    return *this;
}

AnalyticsTimingParameters& AnalyticsTimingParameters::SetTimingLabel(std::string_view text) {
    timingLabel = text;
    return *this;
}

AnalyticsTimingParameters& AnalyticsTimingParameters::SetTimingInterval(std::int64_t milliseconds) {
    timingInterval = milliseconds;
    return *this;
}

const AnalyticsTimingParameters* AnalyticsTimingParameters::Validate() const {
    // The category is the one field a timing cannot do without. Callers have to test the result
    // for null before they use it.
    if (timingCategory.empty()) {
        engine::LogError("No timing category provided - Timing hit cannot be sent");
        return nullptr;
    }
    // A zero interval is noted in the log but still accepted.
    if (timingInterval == 0) engine::LogInfo("Interval in timing hit is 0.");
    return this;
}
