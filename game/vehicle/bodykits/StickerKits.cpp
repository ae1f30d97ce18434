/*
 * Shows or hides the stickers of a model for a given decal id, in four ways that share one rule:
 * id 0 hides everything. StickerKit compares with its own id, StickerKitSK shifts the texture by a
 * listed offset, and StickerKitFN computes the offset from a grid. StickerKitDR isn't a component:
 * ParseList builds such kits from the names of the objects, and each then switches its group.
 */
#include "game/vehicle/bodykits/StickerKits.h"

#include <algorithm>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "game/model/GameData.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

namespace {

const PropertyName MAIN_TEXTURE("_MainTex"), ALPHA_TEXTURE("_AlphaTex");
constexpr std::string_view STICKERS_PATTERN = "tickers_";  // after an "S" of either case

}  // namespace

ENGINE_MEMBERS(StickerKit, engine::Component) {
    members.Field("id", &StickerKit::id);
}
ENGINE_MEMBERS(StickerKitSK::StickerOffset) {
    members.Field("id", &StickerOffset::id);
    members.Field("value", &StickerOffset::value);
}
ENGINE_MEMBERS(StickerKitSK, StickerKit) {
    members.Field("offsets", &StickerKitSK::offsets);
}
ENGINE_MEMBERS(StickerKitFN, StickerKit) {
    members.Field("unlitDiffuseCutoutReference", &StickerKitFN::unlitDiffuseCutoutReference);
    members.Field("mainTexture", &StickerKitFN::mainTexture);
    members.Field("alphaTexture", &StickerKitFN::alphaTexture);
    members.Field("scaleTex", &StickerKitFN::scaleTex);
    members.Field("offsetTex", &StickerKitFN::offsetTex);
    members.Field("sizeGrid", &StickerKitFN::sizeGrid);
    members.Field("directionCell", &StickerKitFN::directionCell);
    members.Field("stickerMaterialName", &StickerKitFN::stickerMaterialName);
    members.Service(&StickerKitFN::gameData);
}

// The test for 0 matters when the kit's own id is 0 too: without it, removing the decal would show
// the kit.
void StickerKit::TryActivate(int stickerId) {
    GetObject().SetActive(stickerId != 0 && stickerId == id);
}

// An id without an offset hides the object. `offset` may be the end of the list, so it is read
// only when isKnown is true.
void StickerKitSK::TryActivate(int stickerId) {
    const auto offset = std::ranges::find(offsets, stickerId, &StickerOffset::id);
    const bool isKnown = stickerId != 0 && offset != offsets.end();
    GetObject().SetActive(isKnown);
    auto* renderer = GetObject().Get<MeshRenderer>();
    if (isKnown && renderer) renderer->OwnMaterial()->SetTextureOffset(MAIN_TEXTURE, offset->value);
}

// Shows any id other than 0, without a list to check it against. The material is made once and
// recognised later by the start of its name; after that only the offset changes.
void StickerKitFN::TryActivate(int stickerId) {
    GetObject().SetActive(stickerId != 0);
    auto* renderer = GetObject().Get<Renderer>();
    if (stickerId == 0 || !renderer) return;
    std::shared_ptr<Material> material = renderer->SharedMaterial();
    if (!material || !material->Name().starts_with(stickerMaterialName)) {
        material = std::make_shared<Material>(unlitDiffuseCutoutReference);
        // In the hangar the path is the same for every sticker; elsewhere it carries the id, so
        // "decal" with sticker 5 gives "decal_5".
        material->SetPath(gameData->IsHangarScene() ? stickerMaterialName
                                                    : Format("{0}_{1}", stickerMaterialName, stickerId));
        material->SetTexture(MAIN_TEXTURE, mainTexture);
        material->SetTexture(ALPHA_TEXTURE, alphaTexture);
        material->SetTextureScale(MAIN_TEXTURE, scaleTex);
        renderer->SetSharedMaterial(material);
    }
    // Outside the block above, because a reused material still has the offset of the sticker
    // before.
    material->SetTextureOffset(MAIN_TEXTURE, OffsetOf(stickerId));
}

// Ids count from 1, row by row. With a grid of 4 by 2 and a direction of (1, -1), sticker 6 is in
// column 5 % 4 = 1 and row 5 / 4 = 1, which adds (0.25, -0.5) to offsetTex.
Vector2 StickerKitFN::OffsetOf(int stickerId) const {
    // At least 1, so that the integer % and / below can't divide by zero.
    const int columns = std::max(1, static_cast<int>(sizeGrid.x));
    const int column = (stickerId - 1) % columns, row = (stickerId - 1) / columns;
    return offsetTex + Vector2{directionCell.x * static_cast<float>(column) / sizeGrid.x,
                               directionCell.y * static_cast<float>(row) / sizeGrid.y};
}

// Groups objects by the number in their names: two called "Stickers_12" and "stickers_12" land in
// one kit with id 12. Names without the pattern or a number after it are passed over. The kits
// come in the order in which their numbers are first met.
std::vector<StickerKitDR> StickerKitDR::ParseList(SceneObject& root) {
    std::vector<StickerKitDR> kits;
    for (SceneObject* object : TransformExtensions::GetAllChildrenRecursively(root)) {
        const std::string_view name = object->Name();
        const std::size_t start = name.rfind(STICKERS_PATTERN);
        if (start == std::string_view::npos) continue;
        const auto number = ParseInteger(name.substr(start + STICKERS_PATTERN.size()));
        if (!number) continue;
        auto kit = std::ranges::find(kits, *number, &StickerKitDR::id);
        // insert returns the place of the new kit; the old iterator may be invalid once the vector
        // has grown.
        if (kit == kits.end()) kit = kits.insert(kit, {static_cast<int>(*number)});
        kit->transforms.emplace_back(object);
    }
    return kits;
}

// Call it on every kit of the list with the same id, so that the one shown before is hidden.
// Objects destroyed since ParseList are skipped.
void StickerKitDR::TryActivate(int stickerId) const {
    for (const auto& object : transforms) {
        if (object) object->SetActive(stickerId != 0 && stickerId == id);
    }
}
