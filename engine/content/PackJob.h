// The packing of one source file.
#pragma once

#include <functional>
#include <unordered_map>

#include "engine/base/Bytes.h"
#include "engine/content/BundleFile.h"
#include "engine/content/JsonLine.h"
#include "engine/content/SourceFiles.h"

namespace engine {

class PackCache;

/// An Error whose message already has the file name.
class SourceError : public Error {
public:
    using Error::Error;
};

/// A step's dependencies beyond its own source, as queries with hashed results. They are stored with the
/// packed asset, which is up to date while every query still gives the same result.
class SourceDependencies {
public:
    enum class Kind : std::uint8_t { File, FileName, Asset, Text, Wildcard };
    struct Dependency {
        Kind kind;
        std::string query;  // its arguments, one per line
        Hash128 resultHash;
    };

    explicit SourceDependencies(const SourceFiles& files);
    Hash128 Evaluate(Kind kind, const std::string& query);
    /// What is wrong with the key of a translated text; empty when all languages have it.
    std::string TextProblem(const std::string& key) const;

    const SourceFiles& files;

private:
    std::unordered_map<std::string, Hash128> hashes;  // of files by their name on the disk
    struct Language {
        std::string file;
        std::vector<std::string> keys;  // in order
    };
    std::map<std::string, std::vector<Language>> texts;  // by folder
};

/// A packed asset and where it came from.
struct PackedSource {
    /// `file:line` and what the asset at `path` must have.
    struct PartUse {
        std::string path, part, location;
    };

    Hash128 step;  // of the program that packed it
    std::vector<SourceDependencies::Dependency> dependencies;
    std::vector<PackedReference> references;
    std::vector<std::string> parts;
    std::vector<PartUse> partUses;
    std::uint64_t size = 0;  // unpacked
    Hash128 packedHash;
    std::vector<std::byte> packed;

    void Write(ByteWriter& out) const;
    static PackedSource Read(ByteReader& in);
};

/// A JSON source file that is read for a job.
struct SourceText {
    std::string file;  // its name in the content
    std::string disk;  // as messages name it
    std::string text;
    Value json;
};
/// A location in a source file.
struct SourceLocation {
    const SourceText* source;
    JsonPath path;

    SourceLocation At(std::string_view key) const;
    SourceLocation At(std::size_t item) const { return At(std::to_string(item)); }
    const Value& Stored() const;
    /// "content/hangar.scene.json:12: "
    std::string ToText() const;
    [[noreturn]] void Fail(std::string_view problem) const;
};

// Runs a function and reports its Error at a location.
template <class F>
auto ReportingAt(const SourceLocation& location, F function) {
    try {
        return function();
    } catch (const Error& error) {
        location.Fail(error.what());
    }
}

/// Runs the packing step of one source and records what the result depends on.
class PackJob final : public PackSource {
public:
    PackJob(PackCache& cache, const SourceAsset& asset);
    /// Throws a SourceError with the cause and its location.
    PackedSource Run();

    const std::string& Path() const override { return asset.file; }
    std::string_view Text() override;
    Value Json() override { return Source().json; }
    void ReadInto(void* record, const ClassInfo& info) override;
    std::string ReadFile(std::string_view name) override;
    int Refer(const Value& name, const ClassInfo& assetClass) override;
    NewTree ReadTree(std::string_view file, AssetClasses loaded) override;
    void AddPart(std::string_view name) override { result.parts.emplace_back(name); }
    Object* FindObject(const Value& reference, const WantedType& wanted) override;
    std::shared_ptr<Asset> FindAsset(const Value& reference, const WantedType& wanted) override;
    void CheckText(std::string_view key) override;

    /// The source itself as JSON.
    const SourceText& Source() { return Source(asset.file, asset.disk); }
    /// Another JSON file that a name in `from` means; null when there is none. It stays as long as the job.
    const SourceText* FindSource(std::string_view name, const std::string& from);
    /// Where the theme defines one of its "colors" or "styles"; a SourceError at `usedAt` when it has no such name.
    SourceLocation FindInTheme(std::string_view group, std::string_view name, const SourceLocation& usedAt);
    /// Runs one step. A SourceError in it is kept for ThrowErrors, so that one run reports all mistakes.
    /// False after such an error.
    bool Attempt(const std::function<void()>& step);
    /// One SourceError with a line for each that Attempt has kept, if there are any.
    void ThrowErrors() const;
    /// Reports each required field of the class for which `isSet` is false.
    void CheckRequired(const ClassInfo& info, const std::function<bool(const std::string&)>& isSet,
                       const SourceLocation& location);
    /// Reads one stored field; what is wrong is reported with its location.
    void ReadField(const Value& stored, std::string_view name, void* object, const ClassInfo& info,
                   FieldReader& reader, const SourceLocation& location);
    /// The name in a reference; one that is empty becomes null in place, since it refers to nothing.
    static std::string ReadName(const Value& reference, std::string_view wanted);

private:
    class TreeAssets;
    /// Evaluates a query and records it as a dependency.
    Hash128 Depend(SourceDependencies::Kind kind, std::string query);
    std::string Read(const std::string& disk);
    const SourceText& Source(const std::string& file, const std::string& disk);
    /// Replaces each "$Name" and "$Name/AA" in a list or table with the theme's colour.
    void ResolveColors(Value stored, const SourceLocation& location);
    /// Replaces each wildcard in a list of assets with the names that it matches.
    void ExpandWildcards(Value list, const FieldMember& field, void* object);
    /// Validates the reference and replaces it in place by its index in the packed asset's reference table.
    /// Templates are returned as skeletons, without fields; other assets as null.
    std::shared_ptr<Asset> ResolveReference(const Value& reference, std::string_view type);

    PackCache& cache;
    SourceDependencies& dependencies;
    const SourceAsset& asset;
    SourceLocation current = {};                // the field that is being read
    std::map<std::string, SourceText> sources;  // by their name on the disk
    std::string text;
    std::vector<std::string> errors;
    PackedSource result;
};

}  // namespace engine
