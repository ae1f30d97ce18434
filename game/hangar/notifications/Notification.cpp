/*
 * Reads one notification of the server, with its buttons and their actions, from a JSON value. The
 * image is not fetched here: texture stays null and loaded stays false.
 */
#include "game/hangar/notifications/Notification.h"

#include "engine/system/WebRequest.h"
#include "game/util/Conversion.h"

namespace Vequor::Notifications::Models {
namespace {

Action ParseAction(const engine::Value& json) {
    return {.type = ConvertToEnumOr<Type>(json["type"]),
            .value = ToText(json["value"]),
            .location = ConvertToEnumOr<Page>(json["location"]),
            .tab = ConvertToEnumOr<ShopTab>(json["tab"]),
            .productType = ConvertToEnumOr<ProductType>(json["tab"])};
}

}  // namespace

Notification Notification::Parse(const engine::Value& json) {
    Notification notification;
    notification.id = ConvertTo<int>(json["id"]).value_or(0);
    notification.header = ToText(json["header"]);
    notification.text = ToText(json["text"]);
    // Anything but a web URL is dropped, so a filled imageUri can be requested as it is.
    if (engine::IsWebUrl(json["imageUri"].ToText())) notification.imageUri = json["imageUri"].ToText();
    for (const engine::Value& button : json["buttons"].Items())
        notification.buttons.push_back(
            {ConvertToEnumOr<Button>(button["button"]), ParseAction(button["action"])});
    return notification;
}

}  // namespace Vequor::Notifications::Models
