#pragma once

#include <map>

#include "engine/graphics/Sprite.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

/// Shows an image from the web, such as an avatar, in the UIImage on the same object. All instances share one download
/// per URL, a memory cache that lives as long as any of them, and JPEG files in the cache folder. Until the image
/// arrives, or if it fails, the UIImage is left unchanged.
class ImageFromUrl : public engine::Component {
    ENGINE_CLASS(ImageFromUrl)
public:
    static constexpr std::int64_t kMaxDownloadBytes = 8 << 20;
    static constexpr int kMaxImageSide = 4096;  // pixels
    static constexpr double kMaxDownloadSeconds = 30;

    const std::string& Url() const { return url; }
    /// Replaces an earlier request. An empty argument means the stored URL.
    void Download(std::string imageUrl);
    /// Shows the default sprite again and forgets the URL.
    void Reset();

    static bool IsUrlValid(std::string_view url);
    /// The two steps of a download, within the limits above and without the caches. Both throw an engine::Error.
    static engine::Routine Fetch(std::string url, std::string& bytes);
    static engine::Image Decode(const std::string& bytes);

protected:
    void OnCreate() override;

private:
    using SpriteTask = engine::Task<std::shared_ptr<engine::Sprite>>;
    using Cache = std::map<std::string, SpriteTask>;  // by key; a result of null is a failure

    static std::shared_ptr<Cache> SharedCache();
    std::string ComputeStringHash() const;
    /// From the cache folder, else from the web. `maxSize` is zero for any size.
    static SpriteTask Load(std::string url, std::string key, engine::Vector2 maxSize);
    static engine::Task<> ShowWhenLoaded(engine::Handle<ImageFromUrl> self, SpriteTask load);
    void Show(std::shared_ptr<engine::Sprite> sprite) const;

    std::string url;
    bool downloadOnAwake = false;
    bool forceResize = false;  // larger images are scaled to `size`
    engine::Vector2 size;
    std::shared_ptr<engine::Sprite> defaultSprite;  // the image's own when none is set

    std::shared_ptr<Cache> cachedSprites;
    int requestNumber = 0;
};
