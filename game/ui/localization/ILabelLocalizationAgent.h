#pragma once

#include <string_view>

/// Keeps the label beside it in the player's language.
class ILabelLocalizationAgent {
public:
    virtual ~ILabelLocalizationAgent() = default;
    virtual void SetKey(std::string_view key) = 0;
    /// Writes the text of the key.
    virtual void LocalizeLabel() = 0;
};
