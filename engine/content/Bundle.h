// Packed content in files: assets, templates and scenes that load while the game runs. A bundle holds only
// data.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/content/Hash.h"
#include "engine/content/Template.h"
#include "engine/scene/Task.h"

namespace engine {

/// An open bundle; see Content for how to open one. It closes with its last user. What was loaded from it
/// lives on in the hands of those who use it.
///
/// Names are those of the files without their ending, below the bundle's folder: "Shell_1_max", "07/hull".
/// The last part alone serves too when only one asset of the wanted class ends in it.
class Bundle : public std::enable_shared_from_this<Bundle> {
public:
    ~Bundle();

    /// "velloa2/vehicles/shells", as the build has packed it.
    const std::string& Name() const;
    Hash128 Hash() const;
    /// In their order.
    std::vector<std::string> AssetNames() const;
    /// Bundles that must be open too before its assets load.
    const std::vector<std::string>& Dependencies() const;

    /// The asset, read on a worker thread and made in a later frame, with all that it refers to. Null when
    /// there is none of that name and class; the task fails when it is damaged.
    template <class T>
    Task<std::shared_ptr<T>> Load(std::string name);
    /// All of that class in their order.
    template <class T>
    Task<std::vector<std::shared_ptr<T>>> LoadAll();
    /// The objects of a scene, made over several frames; to be placed in World::ChangeScene. Fails when there
    /// is no such scene.
    Task<std::shared_ptr<NewTree>> LoadScene(std::string name);

private:
    friend class Content;
    struct Data;
    explicit Bundle(std::unique_ptr<Data> data);

    Task<std::vector<std::shared_ptr<Asset>>> LoadMatching(std::string name, WantedType wanted);

    std::unique_ptr<Data> data;
};

/// What a build knows of its bundles: the asset "AssetBundleManifest" of the bundle that is named like the
/// folder in which they stand. Names that would lead out of that folder are refused when it is loaded.
class BundleManifest : public Asset {
    ENGINE_CLASS(BundleManifest)
public:
    struct Entry {
        ENGINE_RECORD(Entry)
        std::string name;  // a variant ends in ".hd"
        std::string hash;
        std::int64_t size = 0;
        std::vector<std::string> dependencies;  // all of them, those of dependencies too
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
