// Packed content in files: assets, templates and scenes that load while the game runs. A bundle holds only
// data.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/content/Hash128.h"
#include "engine/content/Template.h"
#include "engine/scene/Task.h"

namespace engine {

class BundleFile;

/// An open bundle; see Content for how to open one. It closes when its last reference is dropped; assets
/// loaded from it stay alive.
///
/// Assets are named by their source path below the bundle's folder, without extensions: "Shell_1_max",
/// "07/hull". The last component alone is enough when it is unique for the requested class.
class Bundle : public std::enable_shared_from_this<Bundle> {
public:
    ~Bundle();

    /// "velloa2/vehicles/shells"
    const std::string& Name() const;
    Hash128 Hash() const;
    /// Those of that class, sorted.
    template <class T = Asset>
    std::vector<std::string> AssetNames() const {
        return NamesOf(FindAll(T::Class()));
    }
    /// Bundles that must be open too before its assets load.
    const std::vector<std::string>& Dependencies() const;

    /// The asset with all that it refers to: read on a worker thread, made in a later frame. Null when there
    /// is none of that name and class; the task fails when it is damaged.
    template <class T>
    Task<std::shared_ptr<T>> Load(std::string name) {
        return LoadAs<T>(shared_from_this(), std::move(name));
    }
    /// All of that class, sorted by name.
    template <class T>
    Task<std::vector<std::shared_ptr<T>>> LoadAll() {
        return LoadAllAs<T>(shared_from_this());
    }
    bool HasScene(std::string_view name) const;
    /// The objects of a scene, made over several frames, to be placed in World::ChangeScene.
    Task<NewTree> LoadScene(std::string name);

private:
    friend class Content;
    friend class AssetLoading;
    struct Slot;  // the loading state of one asset

    explicit Bundle(std::unique_ptr<const BundleFile> file);

    using Assets = std::vector<std::shared_ptr<Asset>>;
    static Task<Assets> LoadAssets(std::shared_ptr<Bundle> bundle, std::vector<std::size_t> indices);
    /// Its index; -1 when it is missing.
    int Find(std::string_view name, const ClassInfo& wanted) const;
    std::vector<std::size_t> FindAll(const ClassInfo& wanted) const;
    std::vector<std::string> NamesOf(const std::vector<std::size_t>& indices) const;

    template <class T>
    static Task<std::shared_ptr<T>> LoadAs(std::shared_ptr<Bundle> bundle, std::string name) {
        const int index = bundle->Find(name, T::Class());
        std::vector<std::size_t> indices;
        if (index >= 0) indices.push_back(static_cast<std::size_t>(index));
        const Assets assets = co_await LoadAssets(bundle, indices);
        co_return assets.empty() ? nullptr : std::dynamic_pointer_cast<T>(assets[0]);
    }
    template <class T>
    static Task<std::vector<std::shared_ptr<T>>> LoadAllAs(std::shared_ptr<Bundle> bundle) {
        const Assets assets = co_await LoadAssets(bundle, bundle->FindAll(T::Class()));
        std::vector<std::shared_ptr<T>> all;
        for (const auto& asset : assets)
            all.push_back(std::dynamic_pointer_cast<T>(asset));
        co_return all;
    }

    const std::unique_ptr<const BundleFile> file;
    std::vector<Slot> slots;
};

/// The list of a build's bundles: the asset "AssetBundleManifest" in the bundle named after their folder. A
/// name that would lead out of that folder makes it invalid.
class BundleManifest : public Asset {
    ENGINE_CLASS(BundleManifest)
public:
    struct Entry {
        ENGINE_RECORD(Entry)
        std::string name;  // a variant ends in ".hd"
        std::string hash;
        std::int64_t size = 0;
        std::vector<std::string> dependencies;  // transitive
    };
    /// Ordered by name.
    const std::vector<Entry>& Bundles() const { return bundles; }
    /// Null when there is none.
    const Entry* Find(std::string_view name) const;

protected:
    void OnLoad() override;

private:
    std::vector<Entry> bundles;
};

}  // namespace engine
