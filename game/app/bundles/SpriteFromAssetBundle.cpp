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
    const Handle<UIImage> image = GetObject().Get<UIImage>();
    const auto atlas = co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<SpriteAtlas>(
        assetBundleName, assetName);
    const auto sprite = atlas ? atlas->Find(spriteName) : nullptr;
    if (image && sprite) image->SetSprite(sprite);
}
