/*
 * Activates the objects listed for the requested type and deactivates those of the other types.
 */
#include "game/ui/widgets/state/BgChanger.h"

#include "game/util/MiscTools.h"

ENGINE_MEMBERS(BgChanger::BgTypePair) {
    members.Field("type", &BgTypePair::type);
    members.Field("bgComponents", &BgTypePair::bgComponents);
}

ENGINE_MEMBERS(BgChanger, engine::Component) {
    members.Field("bgTypeList", &BgChanger::bgTypeList);
    members.Operation("SetBg", &BgChanger::SetBg);
}

void BgChanger::SetBg(std::string bgType) {
    bool isKnown = false;
    for (const BgTypePair& pair : bgTypeList) {
        // An object listed in two pairs ends up in the state that the later pair gives it.
        MiscTools::SetObjectsActivity(pair.bgComponents, pair.type == bgType);
        isKnown |= pair.type == bgType;
    }
    // For an unknown type the loop has switched every pair off, so the first serves as the
    // default.
    if (!isKnown && !bgTypeList.empty()) MiscTools::SetObjectsActivity(bgTypeList.front().bgComponents, true);
}
