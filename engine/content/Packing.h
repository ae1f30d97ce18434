// How sources in content/ become packed assets. The build's packer runs the steps; the game never does.
//
// A kind of asset brings its step, beside its class or in a file of its own:
//
//     struct TileRecipe {                       // what a source file "floor.tiles.json" may say
//         ENGINE_RECORD(TileRecipe)
//         int size = 256;
//         AssetNumber<Texture> stain;           // another asset
//     };
//     static void PackTiles(PackSource& source, ByteWriter& packed) {
//         const auto recipe = source.Read<TileRecipe>();
//         packed.Add(recipe.stain.number);      // what the AssetKind of Texture reads, see References
//     }
//     static const PackStep tiles(".tiles.json", Texture::Class(), &PackTiles);
//
// A class whose stored fields are all there is needs only the extension: PackStep(".material.json",
// Material::Class()).
//
// A step must be deterministic: no clock, no unseeded randomness. It runs again when its source, a file that
// it read, an asset that it named or the library that holds the step has changed.
#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Bytes.h"
#include "engine/content/Asset.h"

namespace engine {

class NewTree;  // see Template.h
using AssetClasses = std::initializer_list<const ClassInfo*>;

/// One source file, while it is packed. Every Error that the step throws is reported with the file's name.
class PackSource : public FieldReader {
public:
    /// "velloa2/vehicles/07/hull.mesh.json"
    virtual const std::string& Path() const = 0;
    virtual std::string_view Text() = 0;
    /// The file as JSON.
    virtual Value Json() = 0;

    /// The JSON file as a record; wrong names and values fail with their line.
    template <Record T>
    T Read() {
        T record;
        ReadInto(&record, T::Class());
        return record;
    }
    virtual void ReadInto(void* record, const ClassInfo& info) = 0;

    /// Another file, relative to this one's folder or one above, or, with a "/" before it, from content/.
    virtual std::string ReadFile(std::string_view name) = 0;

    /// "arena.scene.json" for "arena.navigation.json": the scene that this source is baked from.
    std::string SceneOfSameName() const;

    /// The number under which the packed asset finds another one (see References); -1 for none. Throws when
    /// there is none of that name and class.
    virtual int Refer(const Value& name, const ClassInfo& assetClass) = 0;
    /// The objects of a scene or template with their stored fields; the file is named as in ReadFile. Of the assets
    /// they use, only those of exactly these classes are loaded, without OnLoad. The others are null, and so is the
    /// one that is being packed.
    virtual NewTree ReadTree(std::string_view file, AssetClasses loaded) = 0;
    /// Declares that Asset::Part will know this name, so that other sources may refer to "icons:coin".
    virtual void AddPart(std::string_view name) = 0;
};

/// In the record of a recipe: the number of another asset, see PackSource::Refer.
template <class T>
struct AssetNumber {
    int number = -1;
};
template <class T>
void ReadField(const Value& stored, AssetNumber<T>& field, FieldReader& reader) {
    field.number = dynamic_cast<PackSource&>(reader).Refer(stored, T::Class());
}
template <class T>
Value WriteField(const AssetNumber<T>& field) {
    return field.number;
}

class PackStep {
public:
    using Pack = void (*)(PackSource& source, ByteWriter& packed);

    /// Files with that extension become assets of that class. The longest matching extension wins.
    PackStep(std::string extension, const ClassInfo& assetClass, Pack pack = nullptr);

    /// The one for a file of that name; null when there is none.
    static const PackStep* Find(std::string_view file);
    /// All extensions, for messages.
    static std::string Extensions();

    const std::string extension;
    const ClassInfo& assetClass;
    const Pack pack;  // null: the source lists stored fields, of the asset or of objects
};

}  // namespace engine
