/*
 * Declares the component behind ILocalizer, which holds the texts of one language at a time.
 */
#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "game/ui/ILocalizer.h"

/// So far it has only the texts that are built into the application.
class Localizer : public engine::Component, public ILocalizer {
    ENGINE_CLASS(Localizer)
public:
    bool Loaded() const override;
    std::string GetText(std::string_view key, const std::vector<std::string>& parameters) const override;
    bool ContainsKey(std::string_view key) const override;
    // Finishes at once, as it loads nothing.
    engine::Task<> LoadServerLocalization() override;
    LocalizationLanguage GetDefaultLanguage() const override;
    LocalizationLanguage Language() const override { return language; }
    void SetLanguage(LocalizationLanguage language) override;

protected:
    void OnCreate() override;

private:
    // Undefined only until OnCreate, since SetLanguage turns that value into a real language.
    LocalizationLanguage language = LocalizationLanguage::Undefined;
    // Emptied and refilled by SetLanguage, so texts of two languages don't mix.
    engine::OrderedMap<std::string, std::string> builtInDictionary;
};
