// The records that features fill in for AnalyticsWrapper. All setters chain.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Format.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Value.h"
#include "game/model/Price.h"
#include "game/services/analytics/AnalyticsEnums.h"

namespace engine {
class SceneObject;
}

/// One text parameter of an event.
struct AEParameter {
    // A view, not a copy: the text behind it has to outlive the parameter, as the string literals
    // below do.
    std::string_view name;
    std::string param = {};
};

/// One event: three texts, each made of an enum value, a subject and an id, and a number.
class AnalyticsEventParameters {
public:
    using Subject = AnalyticsEnums::Subject;
    /// A number, a text or an enum value.
    using Id = std::optional<engine::FormatArg>;

    // The number's name stands apart because the number is not one of the text parameters.
    static constexpr std::string_view valueName = "eventValue";

    // A subject of None and a missing id add nothing. Each call replaces the slot's whole text, so
    // this overload and the next do not add up.
    AnalyticsEventParameters& SetCategory(AnalyticsEnums::Category category, Subject subject = {},
                                          Id id = {});
    AnalyticsEventParameters& SetCategory(Subject subject, Id id = {});
    AnalyticsEventParameters& SetAction(AnalyticsEnums::Action action, Subject subject = {}, Id id = {});
    // For actions that have no enum word: `Region` with the id "west" gives "Region west".
    AnalyticsEventParameters& SetAction(Subject subject, Id id = {});
    AnalyticsEventParameters& SetLabel(AnalyticsEnums::Label label, Subject subject = {}, Id id = {});
    AnalyticsEventParameters& SetLabel(Subject subject, Id id = {});
    AnalyticsEventParameters& SetValue(std::int64_t number);

    // The full text with subject and id, not just the category's word; empty until a category is
    // set.
    const std::string& GetCategory() const { return aEParameters[kCategory].param; }
    // In the order category, action, label.
    const std::array<AEParameter, 3>& Parameters() const { return aEParameters; }
    std::int64_t Value() const { return value; }
    std::string ToString() const;

private:
    // These values index aEParameters, so their order has to match its initializer.
    enum Slot { kCategory, kAction, kLabel };
    // All overloads above end here; an empty `enumName` means the text has no enum word.
    AnalyticsEventParameters& Set(Slot slot, std::string_view enumName, Subject subject, const Id& id);

    std::array<AEParameter, 3> aEParameters = {{{"eventCategory"}, {"eventAction"}, {"eventLabel"}}};
    // Sent as 0 by the formats that put the player's level in a text instead.
    std::int64_t value = 0;
};

/// A purchase with game money.
class AnalyticsBuyingParameters {
public:
    // Ids are kept as text, so 42 and "42" give the same record.
    AnalyticsBuyingParameters& SetId(int id) { return SetId(std::to_string(id)); }
    AnalyticsBuyingParameters& SetId(std::string_view id);
    /// The category's words without " Type" and " Buying": `VehicleBuying` gives "Vehicle".
    AnalyticsBuyingParameters& SetType(AnalyticsEnums::Category category);
    // Each sub type follows after a blank: `ModuleBuying` with {"Engine", "Light"} gives "Module
    // Engine Light".
    AnalyticsBuyingParameters& SetType(AnalyticsEnums::Category category,
                                       const std::vector<std::string>& subTypes);
    // Takes the text as it is; no words are removed from it.
    AnalyticsBuyingParameters& SetType(std::string_view type);
    AnalyticsBuyingParameters& SetAmount(int amount);
    AnalyticsBuyingParameters& SetPrice(int price);
    AnalyticsBuyingParameters& SetCurrency(VQ::PriceCurrency currency);
    AnalyticsBuyingParameters& SetCurrencyAndPrice(const VQ::Price& price);

    const std::string& GetId() const { return buyingId; }
    const std::string& GetType_() const { return buyingType; }
    const std::string& GetCurrency() const { return buyingCurrency; }
    int GetAmount() const { return buyingAmount; }
    int GetPrice() const { return buyingPrice; }
    engine::Value ToDictionary() const;

private:
    std::string buyingId, buyingType, buyingCurrency;
    // A purchase counts as one piece unless SetAmount says otherwise.
    int buyingAmount = 1, buyingPrice = 0;
};

/// Amounts earned, by currency. Adding the same one twice throws.
class AnalyticsCurrencyParameters {
public:
    using Amounts = engine::OrderedMap<std::string, int>;

    AnalyticsCurrencyParameters& SetCurrency(VQ::PriceCurrency currency, int amount);
    // Two prices in the same currency have to be summed before they are added, since the second
    // call would throw.
    AnalyticsCurrencyParameters& SetCurrency(const VQ::Price& price) {
        return SetCurrency(price.Currency, price.Value);
    }
    // Experience is stored next to the currencies, under a name of its own.
    AnalyticsCurrencyParameters& SetExperience(int amount) { return AddItem("Experience", amount); }
    AnalyticsCurrencyParameters& AddItem(std::string_view name, int amount);

    // Counts entries, not amounts: after SetExperience(0) this is true while IsAnyNotZero is
    // false.
    bool IsNotEmpty() const { return !currencysDictionary.IsEmpty(); }
    bool IsAnyNotZero() const { return !ResultWithoutZero().IsEmpty(); }
    // Refers to the record's own map, so it must not be used after the record is gone, and later
    // additions show in it.
    const Amounts& Result() const { return currencysDictionary; }
    // Builds a new map on each call, which the caller owns.
    Amounts ResultWithoutZero() const;

private:
    Amounts currencysDictionary;
};

ENGINE_ENUM(AnalyticsErrorType, Unknown = 0, AABB = 1, Instantiate = 2, Request = 3)

class AnalyticsErrorParameters {
public:
    /// Starts with the name of the active scene.
    AnalyticsErrorParameters();

    AnalyticsErrorParameters& SetType(AnalyticsErrorType type);
    // The text setters copy their argument, so it may be a temporary.
    AnalyticsErrorParameters& SetScript(std::string_view text) { return Set(errorScript, text); }
    AnalyticsErrorParameters& SetMethod(std::string_view text) { return Set(errorMethod, text); }
    AnalyticsErrorParameters& SetObject(std::string_view text) { return Set(errorObject, text); }
    AnalyticsErrorParameters& SetObject(const engine::SceneObject& object);
    AnalyticsErrorParameters& SetMessage(std::string_view text) { return Set(errorMessage, text); }
    // Replaces the scene name that the constructor found.
    AnalyticsErrorParameters& SetScene(std::string_view text) { return Set(errorScene, text); }
    engine::Value ToDictionary() const;

private:
    // The shared body of the text setters; `field` is always a member of this same record.
    AnalyticsErrorParameters& Set(std::string& field, std::string_view text);

    AnalyticsErrorType errorType = AnalyticsErrorType::Unknown;
    std::string errorScript, errorMethod, errorObject, errorMessage, errorScene;
};

// One measured duration with three texts that describe it. Only the category is required; the name
// and the label may stay empty.
class AnalyticsTimingParameters {
public:
    AnalyticsTimingParameters& SetTimingCategory(std::string_view text);
    AnalyticsTimingParameters& SetTimingName(std::string_view text);
    AnalyticsTimingParameters& SetTimingLabel(std::string_view text);
    // The unit is not stored, so callers have to convert to milliseconds first.
    AnalyticsTimingParameters& SetTimingInterval(std::int64_t milliseconds);

    const std::string& GetTimingCategory() const { return timingCategory; }
    const std::string& GetTimingName() const { return timingName; }
    const std::string& GetTimingLabel() const { return timingLabel; }
    std::int64_t GetTimingInterval() const { return timingInterval; }
    // Gives the record itself without the check that Validate makes, and never a copy.
    const AnalyticsTimingParameters& GetThis() const { return *this; }
    /// Null, with a logged error, when the category is missing.
    const AnalyticsTimingParameters* Validate() const;

private:
    std::string timingCategory, timingName, timingLabel;
    // Zero can also mean that no interval was set; Validate cannot tell the two apart.
    std::int64_t timingInterval = 0;
};
