/*
 * Shows or hides the sale mark and fills its label. The header's templates format the values and
 * use the helpers here, so a wrong format or an absent label ends in a log entry.
 */
#include "game/economy/SaleSticker.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

ENGINE_MEMBERS(SaleSticker, engine::Component) {
    members.Required("sticker", &SaleSticker::sticker);
    members.Field("lblSaleText", &SaleSticker::lblSaleText);
    members.Field("formatString", &SaleSticker::formatString);
}

void SaleSticker::SetActive(bool activate) {
    sticker->SetActive(activate);
}

std::string SaleSticker::FormatString() const {
    // A stored "Sale\n{0}" thus becomes two lines, before the values are filled in.
    return engine::ReplaceAll(formatString, "\\n", "\n");
}

void SaleSticker::LogFormatError(const engine::Error& error) const {
    engine::LogError("{0}: {1} on {2}", "GetTextWithFormatString", error.what(), GetObject().Path());
}

void SaleSticker::SetText(std::string_view text) {
    if (lblSaleText)
        lblSaleText->SetText(text);
    else
        engine::LogError("lblSaleText is not defined on object {0}", GetObject().Path());
}
