#pragma once

#include "engine/interface/Label.h"

/// A badge with a short text, such as the number of unread messages.
class Indicator : public engine::Component {
    ENGINE_CLASS(Indicator)
public:
    const std::string& Value() const { return lblValue->GetText(); }
    /// An empty text hides the badge.
    void SetValue(std::string value);

private:
    engine::Handle<engine::TextGraphic> lblValue;
};
