#pragma once

#include <string>

#include "engine/base/Format.h"
#include "engine/interface/Label.h"

/// The sale mark of cells and windows.
class SaleSticker : public engine::Component {
    ENGINE_CLASS(SaleSticker)
public:
    void SetActive(bool activate);

    /// Empty, with a logged error, for a format that doesn't fit the values.
    template <class... Values>
    std::string GetTextWithFormatString(const Values&... values) const {
        try {
            return engine::Format(FormatString(), values...);
        } catch (const engine::Error& error) {
            LogFormatError(error);
            return {};
        }
    }
    template <class... Values>
    void SetTextWithFormatString(const Values&... values) {
        SetText(GetTextWithFormatString(values...));
    }

private:
    std::string FormatString() const;
    void LogFormatError(const engine::Error& error) const;
    void SetText(std::string_view text);

    engine::Handle<engine::SceneObject> sticker;
    engine::Handle<engine::Label> lblSaleText;
    std::string formatString;  // a backslash and an "n" stand for a line break
};
