#pragma once

#include <functional>
#include <optional>

#include "engine/scene/Component.h"

/// Localizes the label, input field or rich label on the same object. Parameters in a rich label are escaped, since
/// they may come from other players.
class LabelLocalizationAgent : public engine::Component {
    ENGINE_CLASS(LabelLocalizationAgent)
public:
    ENGINE_NESTED_ENUM(Formatting, None, FirstUppercase, AllUppercase, AllLowercase)

    /// The localization key; empty for the object's name.
    const std::string& Key() const { return key.key; }
    void SetKey(std::string_view text);
    /// The value of "%%0"; without one the text is left as it is.
    void SetParameter(std::optional<std::string> text);

    /// Shows a fixed text, until the key, the parameter or the language changes.
    void SetText(std::string_view text);
    void LocalizeLabel();
    std::string GetLocalizedString();

    /// Strips the placeholders, such as "%%0".
    static std::string DeleteParameters(std::string_view text);
    static std::string MakeFirstLetterBigAndSmallAnother(std::string_view text);
    std::string SetVariablesValues(std::string text) const;

    /// Lets labels name a value among their variables: `AddValue("GameData.maxPlayers", [] {...})`.
    static void AddValue(std::string_view name, std::function<std::string()> read);

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    std::string Literally(std::string text) const;

    engine::TextKey key;
    std::string parameter;  // set in the template
    std::optional<std::string> shownParameter;
    std::vector<std::string> variables;  // of "%%0" and on: texts, keys of texts, or names of values
    Formatting formatting = Formatting::None;
    bool ignoreParameters = false;
    bool runtimeDictionary = false;  // keep the label's initial text in every language
    bool isRich = false, wasEnabled = false;
};
