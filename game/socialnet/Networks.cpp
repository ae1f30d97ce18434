/*
 * Supplies the network services with settings, ids and conversions. Base URLs are read from the
 * settings at each call. Group ids, lists and JSON come in as engine values and leave as plain
 * text or as None, so a missing entry or a malformed reply needs no exception handling by the
 * caller.
 */
#include "game/socialnet/Networks.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/graphics/Image.h"
#include "engine/system/Settings.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/util/Conversion.h"

using engine::Setting;
using engine::Value;

namespace Networks {

std::string VkApiUrl() {
    return Setting("vk_api");
}
std::string VkWebUrl() {
    return Setting("vk_web");
}
std::string FacebookWebUrl() {
    return Setting("facebook_web");
}
std::string FacebookGamingGraphUrl() {
    return Setting("facebook_gaming_graph");
}
std::string OkWebUrl() {
    return Setting("ok_web");
}
std::string MoimirAppsUrl() {
    return Setting("moimir_apps");
}

// A network without an entry gives an empty text, so a caller that compares ids must rule out
// empty ones itself.
std::string GameGroupId(std::string_view network) {
    const Value& id = GameData::socialGroups[network];
    return id.IsNone() ? "" : ToText(id);
}

bool HasDone(IProfile& profile, SocialAction action) {
    return std::ranges::count(profile.SocialActivity(), action) > 0;
}

std::vector<std::string> Texts(const Value& list) {
    std::vector<std::string> texts;
    for (const Value& item : list.Items())
        texts.push_back(ToText(item));
    return texts;
}

std::string JoinWithCommas(const std::vector<std::string>& texts) {
    std::string joined;
    // The first item is recognised by its address and gets no comma: "a" and "b" give "a,b", and
    // an empty list gives an empty text.
    for (const std::string& text : texts)
        joined += (&text == texts.data() ? "" : ",") + text;
    return joined;
}

Value ParseObject(std::string_view json) {
    try {
        const Value value = engine::ParseJson(json);
        // A bare number such as 5 is valid JSON but no table, so it yields None just as malformed
        // text does.
        return value.IsTable() ? value : Value();
    } catch (const engine::Error&) {
        return {};
    }
}

std::string JpegAsBase64(const engine::Image& image) {
    return engine::EncodeBase64(engine::EncodeJpeg(image));
}

}  // namespace Networks
