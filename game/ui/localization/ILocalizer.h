#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Enum.h"
#include "engine/base/Object.h"
#include "engine/scene/Task.h"

ENGINE_ENUM(LocalizationLanguage, Undefined = 0, Russian = 1, English = 2, German = 3, French = 4,
            Chinese = 5, Italian = 6, Spanish = 7, Korean = 8, Vietnamese = 9, Japanese = 10)

/// The language of the game's texts. The texts themselves come from Localizer::GetText.
class ILocalizer {
public:
    virtual ~ILocalizer() = default;
    /// Whether the full dictionary is loaded, not only the startup texts.
    virtual bool Loaded() const = 0;
    /// Merges the server's texts into the dictionary. Failures are only logged.
    virtual engine::Task<> LoadServerLocalization() = 0;
    /// The device's language.
    virtual LocalizationLanguage GetDefaultLanguage() const = 0;
    virtual LocalizationLanguage Language() const = 0;
    virtual void SetLanguage(LocalizationLanguage language) = 0;

protected:
    friend class Localizer;
    /// Empty for a missing key.
    virtual std::string GetText(std::string_view key, const std::vector<std::string>& parameters) const = 0;
    /// False while the dictionary loads.
    virtual bool ContainsKey(std::string_view key) const = 0;
};
