/*
 * Turns a sprite name into a picture on the object's UIImage, either by loading a texture of that
 * name or by looking the name up in a sprite atlas. Both ways end in one shared pointer, which
 * stays null if anything failed.
 */
#include "game/app/bundles/SpriteFromAssetBundle.h"

#include "engine/graphics/Sprite.h"
#include "engine/interface/UIImage.h"
#include "game/app/bundles/AssetBundleManager.h"

using namespace engine;

ENGINE_MEMBERS(SpriteFromAssetBundle, engine::Component) {
    members.Field("assetBundleName", &SpriteFromAssetBundle::assetBundleName);
    members.Field("assetName", &SpriteFromAssetBundle::assetName);
}

Task<> SpriteFromAssetBundle::SetSpriteFromAtlas(std::string spriteName) {
    // Fetched before the load suspends this coroutine and tested again after it, since the handle
    // may be empty by then.
    const Handle<UIImage> image = GetObject().Get<UIImage>();
    using AssetBundles::AssetBundleManager;
    std::shared_ptr<Sprite> sprite;
    if (assetName.empty()) {
        const auto texture =
            co_await AssetBundleManager::LoadGameAssetAsync<Texture>(assetBundleName, spriteName);
        if (texture) sprite = std::make_shared<Sprite>(texture);
    } else {
        const auto atlas =
            co_await AssetBundleManager::LoadGameAssetAsync<SpriteAtlas>(assetBundleName, assetName);
        if (atlas) sprite = atlas->Find(spriteName);
    }
    if (image && sprite) image->SetSprite(sprite);
}
