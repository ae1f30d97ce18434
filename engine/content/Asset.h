// Assets: meshes, textures, sounds, templates, settings. They are shared by their users (std::shared_ptr) and
// live as long as one remains; see Content.h for loading.
//
// A class with stored fields is an asset of its own kind without more code. "Decals.asset.json" holds one:
//     {"class": "DecalOptionsAsset", "price": 10, "mask": "masks/star"}
// Kinds with a binary format of their own have an AssetKind; Packing.h describes how they are packed.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Members.h"
#include "engine/base/Object.h"

namespace engine {

class Asset : public Object {
    ENGINE_CLASS(Asset)
public:
    /// Its file name without folder and extension: "Shell_1_max".
    std::string_view Name() const;
    /// Its content path: "velloa2/vehicles/shells/Shell_1_max". One created by code may have any.
    const std::string& Path() const { return path; }
    void SetPath(std::string_view text) { path = text; }
    std::string Label() const override { return path; }
    /// A sub-asset, which content names "icons:coin"; null when there is none.
    virtual std::shared_ptr<Asset> Part(std::string_view /*name*/) const { return nullptr; }

protected:
    friend class AssetLoading;
    /// Called once, after it has been fully loaded. Throwing an Error rejects it.
    virtual void OnLoad() {}

private:
    std::string path;
};

/// What an asset refers to. A packing step gave each reference its number (see PackSource::Refer).
class References : public FieldReader {
public:
    /// Null for -1.
    template <class T>
    std::shared_ptr<T> Get(int number) {
        return std::dynamic_pointer_cast<T>(FindAsset(Value(number), Wanted<T>()));
    }
};

/// The main-thread half of loading. It may capture what the worker has prepared.
using AssetMaker = std::function<std::shared_ptr<Asset>(References& references)>;

/// The deserializer of one asset class. Registered once, beside the class:
///     static const AssetKind meshes(Mesh::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
///         auto data = std::make_shared<MeshData>(ReadMesh(bytes));  // on a worker thread
///         return [data](References&) { return data->MakeMesh(); };  // on the main thread
///     });
/// The bytes are what the packing step wrote. Each part may throw an Error.
class AssetKind {
public:
    using Read = std::function<AssetMaker(std::span<const std::byte> bytes)>;

    AssetKind(const ClassInfo& assetClass, Read read);
    /// The one of that class or of the nearest base that has one; null for assets that are just their fields.
    static const Read* Find(const ClassInfo& assetClass);
    /// The worker-thread half of loading, by the class's own kind or else as stored fields.
    static AssetMaker ReadAsset(const ClassInfo& assetClass, std::span<const std::byte> bytes);
};

}  // namespace engine
