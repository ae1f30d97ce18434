/*
 * Turns a URL into a sprite and shows it in the UIImage. Download looks for a task in the map that
 * all instances share. If there is none, Load reads the cache file, or else fetches the bytes,
 * decodes them and writes the file; reading, decoding and writing run on a worker. ShowWhenLoaded
 * polls the task once a frame and shows the result only if requestNumber has not been raised
 * since, so a late image cannot replace a newer one.
 */
#include "game/ui/widgets/graphics/ImageFromUrl.h"

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/Workers.h"
#include "engine/scene/World.h"
#include "engine/system/Files.h"
#include "engine/system/Hash.h"
#include "engine/system/Secrets.h"
#include "engine/system/WebRequest.h"

using engine::Error;
using engine::Image;
using engine::Task;
using engine::Vector2;

ENGINE_MEMBERS(ImageFromUrl, engine::Component) {
    members.Field("url", &ImageFromUrl::url);
    members.Field("downloadOnAwake", &ImageFromUrl::downloadOnAwake);
    members.Field("forceResize", &ImageFromUrl::forceResize);
    members.Field("size", &ImageFromUrl::size);
    members.Field("defaultSprite", &ImageFromUrl::defaultSprite);
    members.Property("Url", &ImageFromUrl::Url, &ImageFromUrl::Download);
    members.Operation("Reset", &ImageFromUrl::Reset);
}

namespace {

/// Empty when the file is missing or damaged: the download then replaces it.
Image ReadCacheFile(const std::string& path) {
    try {
        return engine::FileExists(path) ? ImageFromUrl::Decode(engine::ReadFile(path)) : Image();
    } catch (const Error&) {
        return {};
    }
}

Image DecodeAndCache(const std::string& bytes, Vector2 maxSize, const std::string& path) {
    Image image = ImageFromUrl::Decode(bytes);
    const int width = static_cast<int>(maxSize.x), height = static_cast<int>(maxSize.y);
    // Both limits must be positive to count. For 100 x 100 an image of 300 x 50 is resized, as one
    // side is too long, and one of 80 x 60 is not.
    if (width > 0 && height > 0 && (image.width > width || image.height > height))
        image = engine::Resized(image, width, height);
    // A failed write costs only the cache file: the decoded image is still returned.
    try {
        const std::vector<std::byte> jpeg = engine::EncodeJpeg(image);
        engine::WriteFile(path, engine::AsText(jpeg));
    } catch (const Error& error) {
        engine::LogWarning("ImageFromUrl: {0}", error.what());
    }
    return image;
}

}  // namespace

Image ImageFromUrl::Decode(const std::string& bytes) {
    return engine::DecodeImage(std::as_bytes(std::span(bytes)), kMaxImageSide);
}

// `bytes` is a reference written after the last wait, so the caller must keep the string alive
// until the routine ends, as Load does by awaiting it.
engine::Routine ImageFromUrl::Fetch(std::string url, std::string& bytes) {
    const engine::World& world = engine::World::Current();
    const double deadline = world.RealTime() + kMaxDownloadSeconds;
    auto request = engine::WebRequest::Get(url);
    request.Send();
    while (true) {
        // Read before the byte count. If the request ended between the two calls in the other
        // order, a body that had just grown too large could pass the check.
        const bool isDone = request.IsDone();
        if (request.BytesReceived() > kMaxDownloadBytes) throw Error("the file is too large");
        if (isDone) break;
        if (world.RealTime() > deadline) throw Error("the download takes too long");
        co_await engine::NextFrame();
    }
    if (request.HasFailed()) throw Error(request.Error());
    bytes = request.Body();
}

bool ImageFromUrl::IsUrlValid(std::string_view url) {
    return engine::IsWebUrl(url);
}

std::shared_ptr<ImageFromUrl::Cache> ImageFromUrl::SharedCache() {
    // A weak pointer, so that the sprites are freed with the last instance. The next call then
    // starts an empty map.
    static std::weak_ptr<Cache> shared;
    std::shared_ptr<Cache> cache = shared.lock();
    if (!cache) shared = cache = std::make_shared<Cache>();
    return cache;
}

void ImageFromUrl::OnCreate() {
    cachedSprites = SharedCache();
    if (downloadOnAwake) Download({});
}

std::string ImageFromUrl::ComputeStringHash() const {
    // The size is part of the key, so one URL at two forced sizes has two tasks and two files.
    return engine::Md5(forceResize ? engine::Format("{0}{1}x{2}", url, size.x, size.y) : url);
}

void ImageFromUrl::Download(std::string imageUrl) {
    const auto* image = GetObject().Get<engine::UIImage>();
    // Only before the first request, while the image still shows its own sprite. Later it could be
    // a downloaded one, which Reset would then bring back.
    if (requestNumber == 0 && !defaultSprite && image) defaultSprite = image->GetSprite();
    if (!imageUrl.empty()) url = std::move(imageUrl);
    if (url.empty()) return;
    if (!IsUrlValid(url))
        return engine::LogError("ImageFromUrl: incorrect url!{0}", engine::MaskSecrets(url));

    // Raised before ShowWhenLoaded notes it, which makes all earlier waits outdated.
    ++requestNumber;
    cachedSprites = SharedCache();
    const std::string key = ComputeStringHash();
    auto entry = cachedSprites->find(key);
    // A task that ended with null is replaced, so asking again retries the download. One that is
    // still running is shared. IsDone is tested first, since an unfinished task has no result yet.
    const bool hasFailed = entry != cachedSprites->end() && entry->second.IsDone() && !entry->second.Result();
    if (entry == cachedSprites->end() || hasFailed)
        entry = cachedSprites->insert_or_assign(key, Load(url, key, forceResize ? size : Vector2())).first;
    ShowWhenLoaded(this, entry->second);
}

void ImageFromUrl::Reset() {
    if (!url.empty()) ++requestNumber;  // a reused row must not get its previous player's avatar
    url.clear();
    if (defaultSprite) Show(defaultSprite);
}

// Static and with its arguments by value, because the task is shared and can outlive both the
// instance that started it and the strings passed in.
ImageFromUrl::SpriteTask ImageFromUrl::Load(std::string url, std::string key, Vector2 maxSize) {
    const std::string path = engine::CacheFolder() + "/images/" + key + ".jpg";
    try {
        const auto read = engine::RunOnWorker([path] { return ReadCacheFile(path); });
        Image image = co_await read;
        // No pixels means that there was no usable cache file.
        if (image.pixels.empty()) {
            std::string bytes;
            co_await Fetch(url, bytes);
            const auto decoded = engine::RunOnWorker(
                [bytes = std::move(bytes), maxSize, path] { return DecodeAndCache(bytes, maxSize, path); });
            image = co_await decoded;
        }
        auto texture = std::make_shared<engine::Texture>(image, true);
        texture->SetWrap(engine::TextureWrap::Clamp);
        const engine::Rect whole = {0, 0, texture->Size().x, texture->Size().y};
        co_return std::make_shared<engine::Sprite>(std::move(texture), whole, Vector2());
    } catch (const Error& error) {
        // The error ends here and the task yields null, which is how Download recognises a
        // failure.
        engine::LogError("ImageFromUrl: {0} ({1})", error.what(), engine::MaskSecrets(url));
    }
    co_return nullptr;
}

Task<> ImageFromUrl::ShowWhenLoaded(engine::Handle<ImageFromUrl> self, SpriteTask load) {
    // Noted before the first wait. If A is request 1 and B request 2, a late A finds 2 in the
    // component and is dropped.
    const int request = self->requestNumber;
    while (self && !load.IsDone())
        co_await engine::NextFrame();
    // The loop also ends when the component is gone, perhaps with the load unfinished, so `self`
    // is tested before the result is read.
    if (self && self->requestNumber == request && load.Result()) self->Show(load.Result());
}

void ImageFromUrl::Show(std::shared_ptr<engine::Sprite> sprite) const {
    if (auto* image = GetObject().Get<engine::UIImage>()) image->SetSprite(std::move(sprite));
}
