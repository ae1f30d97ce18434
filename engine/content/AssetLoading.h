// Loading of assets from open bundles. Internal to engine/content.
#pragma once

#include "engine/content/BundleFile.h"
#include "engine/content/Content.h"

namespace engine {

/// What packing makes of "hangar.scene.json". Scenes are never kept as assets, see Bundle::LoadScene.
class SceneFile : public Asset {
    ENGINE_CLASS(SceneFile)
};

/// Caches an asset until nobody else uses it and Content::ReleaseUnused runs.
struct Bundle::Slot {
    const ClassInfo* assetClass;  // null when this program can't make it
    std::shared_ptr<Asset> asset;
    Task<std::shared_ptr<Asset>> loading;
    bool isResolving = false;  // resolving its references; detects cycles
};

/// One asset of an open bundle.
class AssetLoading {
public:
    AssetLoading(std::shared_ptr<Bundle> bundle, std::size_t index)
        : bundle(std::move(bundle)), index(index) {}

    /// In a later frame, unless it is already there.
    Task<std::shared_ptr<Asset>> Load() const;
    std::shared_ptr<Asset> LoadNow() const;
    /// Waits for all of them; the first exception fails the whole.
    static Task<std::vector<std::shared_ptr<Asset>>> All(std::vector<Task<std::shared_ptr<Asset>>> tasks);
    /// The objects of a scene.
    static Task<NewTree> LoadTree(AssetLoading scene);

    /// Frees what only the bundle still holds; false when there was nothing.
    static bool ReleaseUnused(Bundle& bundle);

private:
    using Assets = std::vector<std::shared_ptr<Asset>>;

    const PackedAsset& Packed() const { return bundle->file->Index().assets[index]; }
    Bundle::Slot& Slot() const { return bundle->slots[index]; }
    /// Throws when no open bundle has it.
    AssetLoading FindReference(const PackedReference& reference) const;

    static Task<std::shared_ptr<Asset>> LoadLater(AssetLoading self);
    /// A reference that fails gives the placeholder of its class, if that has one.
    static Task<std::shared_ptr<Asset>> LoadReference(AssetLoading self, PackedReference reference);
    std::shared_ptr<Asset> LoadReferenceNow(const PackedReference& reference) const;
    static Task<Assets> LoadReferences(AssetLoading self);
    AssetMaker Read() const;  // on any thread
    std::shared_ptr<Asset> Make(const AssetMaker& make, Assets references) const;
    /// Prefixes errors with the file and the asset.
    template <class F>
    auto Guard(F work) const {
        try {
            return work();
        } catch (const std::exception& error) {
            throw Error(bundle->file->Path() + ": " + Packed().path + ": " + error.what());
        }
    }

    std::shared_ptr<Bundle> bundle;
    std::size_t index;
};

/// Limits the main-thread time that loading takes per frame.
class FrameBudget {
public:
    explicit FrameBudget(double secondsPerFrame) : secondsPerFrame(secondsPerFrame) {}
    bool IsSpent();
    /// Does a piece of the work and counts its time.
    template <class F>
    auto Spend(F work) {
        const struct Clock {
            explicit Clock(FrameBudget& budget) : budget(budget), begin(Now()) {}
            ~Clock() { budget.spent += Now() - begin; }
            FrameBudget& budget;
            double begin;
        } clock(*this);
        return work();
    }

private:
    static double Now();
    const double secondsPerFrame;
    double spent = 0;
    std::int64_t frame = -1;
};

}  // namespace engine
