// What content is made of: meshes, pictures, sounds, templates, settings. Assets are shared by whoever uses
// them (std::shared_ptr) and are released with their last user.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>

#include "engine/base/Members.h"
#include "engine/base/Object.h"

namespace engine {

class Asset : public Object {
    ENGINE_CLASS(Asset)
public:
    /// Its name in the content, "vehicles/01/body"; what fields and code ask for.
    const std::string& Name() const { return name; }
    void SetName(std::string_view text) { name = text; }

private:
    std::string name;
};

/// How one kind of asset comes out of its packed bytes. Each kind registers itself once, beside its class:
///     static const AssetKindEntry mesh({"mesh", typeid(Mesh), &LoadMesh});
struct AssetKind {
    std::string name;  // as the manifest names it
    std::type_index type;
    /// Makes the asset on the main thread; an Error when the bytes are damaged. `reader` finds other assets.
    std::function<std::shared_ptr<Asset>(std::span<const std::byte> bytes, FieldReader& reader)> load;
};
struct AssetKindEntry {
    explicit AssetKindEntry(AssetKind kind);
};

}  // namespace engine
