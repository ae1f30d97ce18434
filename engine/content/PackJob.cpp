/*
 * Turns one source file into a packed asset and records what the result depends on. PackJob::Run
 * picks the packing route by class. Fields are read through ReadField, and asset names are
 * replaced in place by indexes into the result's reference table before those same values are
 * written and compressed. Lookups in other files go through Depend, which stores a query with the
 * hash of its answer, so that SourceDependencies::Evaluate can repeat the query later and the
 * hashes be compared. Mistakes travel as SourceErrors that already carry a location: Attempt
 * collects them and ThrowErrors raises them together.
 */
#include "engine/content/PackJob.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/content/AssetLoading.h"
#include "engine/content/PackCache.h"
#include "engine/content/TreePacker.h"
#include "engine/content/TreeReader.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

constexpr std::string_view kDictionary = ".dictionary";

// Finds out whether a field holds assets, and of which class.
struct AssetTypeProbe final : FieldReader {
    Object* FindObject(const Value&, const WantedType&) override { return nullptr; }
    std::shared_ptr<Asset> FindAsset(const Value&, const WantedType& wanted) override {
        type = wanted.type.name();
        return nullptr;
    }
    std::string type;
};

// Only an upper-case ASCII letter after the '$' counts: "$Accent" is a colour name, while
// "$accent", "$5" and a lone "$" stay plain text. The size test comes first because it guards
// text[1].
bool IsColorName(std::string_view text) {
    return text.size() > 1 && text[0] == '$' && text[1] >= 'A' && text[1] <= 'Z';
}

}  // namespace

// Reads the dictionaries once, so that TextProblem needs no disk access. A line "menu.quit=Quit"
// yields the key "menu.quit"; lines that start with '#' or have no '=' yield none.
SourceDependencies::SourceDependencies(const SourceFiles& files) : files(files) {
    for (const SourceAsset& asset : files.Assets()) {
        if (!asset.file.ends_with(kDictionary)) continue;
        Language language{asset.disk, {}};
        const std::string text = files.Read(asset.disk);
        for (const std::string_view line : Split(text, '\n')) {
            if (!line.starts_with('#') && line.find('=') != line.npos)
                language.keys.emplace_back(line.substr(0, line.find('=')));
        }
        // TextProblem uses a binary search, which needs sorted keys.
        std::sort(language.keys.begin(), language.keys.end());
        texts[FolderOf(asset.disk)].push_back(std::move(language));
    }
}

// The languages of one folder belong together, and a key is fine as soon as one folder has it in
// all of them. If only some languages of a folder have it, the message names the first that lacks
// it: with "quit" in the English file but not in the German one, the German file is named.
std::string SourceDependencies::TextProblem(const std::string& key) const {
    std::string problem = "no language has a text " + key;
    for (const auto& [folder, languages] : texts) {
        const auto lacks = [&](const Language& language) {
            return !std::binary_search(language.keys.begin(), language.keys.end(), key);
        };
        const auto missing = std::find_if(languages.begin(), languages.end(), lacks);
        if (missing == languages.end()) return {};
        if (!std::all_of(languages.begin(), languages.end(), lacks))
            problem = missing->file + " has no text " + key + ", other languages have";
    }
    return problem;
}

// The same question must hash the same as long as its answer is the same. FileName, Asset and
// Wildcard queries are split at line breaks, so callers must join the arguments in the order used
// here: name, referring file, then type.
Hash128 SourceDependencies::Evaluate(Kind kind, const std::string& query) {
    const std::vector<std::string_view> parts = Split(query, '\n');
    switch (kind) {
        case Kind::File: {
            // A file is hashed once and the hash reused for later queries. One that doesn't exist
            // keeps the default hash, so the result changes when it appears.
            const auto [known, isNew] = hashes.try_emplace(query);
            if (isNew && files.Exists(query)) known->second = HashOf(files.Read(query));
            return known->second;
        }
        case Kind::FileName:
            return HashOf(files.FindFile(parts.at(0), std::string(parts.at(1))));
        case Kind::Asset: {
            const SourceAsset* const asset =
                files.FindAsset(parts.at(0), std::string(parts.at(1)), parts.at(2));
            // Path and class are hashed but not the content, so this query stays the same when the
            // found asset is merely edited. It changes when the name leads to another asset or to
            // none.
            return asset ? HashOf(asset->path + "\n" + asset->assetClass->name) : Hash128();
        }
        case Kind::Text:
            return HashOf(TextProblem(query));
        case Kind::Wildcard: {
            std::string paths;
            for (const std::string& path :
                 files.MatchAssets(parts.at(0), std::string(parts.at(1)), parts.at(2)))
                paths += path + "\n";
            return HashOf(paths);
        }
    }
    return {};
}

// The order and widths of the fields are the format, and Read must take them back in exactly this
// sequence. A list is a 32-bit count followed by its items: the parts "a" and "b" become 2, "a",
// "b".
void PackedSource::Write(ByteWriter& out) const {
    const auto list = [&](const auto& items, auto write) {
        out.Add(static_cast<std::uint32_t>(items.size()));
        for (const auto& item : items)
            write(item);
    };
    out.Add(step);
    list(dependencies, [&](const SourceDependencies::Dependency& dependency) {
        out.Add(dependency.kind);
        out.AddText(dependency.query);
        out.Add(dependency.resultHash);
    });
    list(references, [&](const PackedReference& reference) {
        out.AddText(reference.path);
        out.AddText(reference.assetClass);
    });
    list(parts, [&](const std::string& part) { out.AddText(part); });
    list(partUses, [&](const PartUse& use) {
        out.AddText(use.path);
        out.AddText(use.part);
        out.AddText(use.location);
    });
    out.Add(size);
    out.Add(packedHash);
    out.AddList(packed);
}

PackedSource PackedSource::Read(ByteReader& in) {
    PackedSource source;
    const auto text = [&] { return std::string(in.ReadText()); };
    const auto list = [&](auto& items, auto read) {
        for (auto count = in.Read<std::uint32_t>(); count > 0; --count)
            items.push_back(read());
    };
    source.step = in.Read<Hash128>();
    list(source.dependencies, [&] {
        // Fields are read into locals or inside braces because both are evaluated from left to
        // right. As arguments of a function call they could be read in another order and get
        // swapped.
        const auto kind = in.Read<SourceDependencies::Kind>();
        std::string query = text();
        return SourceDependencies::Dependency{kind, std::move(query), in.Read<Hash128>()};
    });
    list(source.references, [&] {
        std::string path = text();
        return PackedReference{std::move(path), text()};
    });
    list(source.parts, text);
    list(source.partUses, [&] {
        std::string path = text(), part = text();
        return PartUse{std::move(path), std::move(part), text()};
    });
    source.size = in.Read<std::uint64_t>();
    source.packedHash = in.Read<Hash128>();
    source.packed = in.ReadList<std::byte>();
    return source;
}

SourceLocation SourceLocation::At(std::string_view key) const {
    SourceLocation location = *this;
    location.path.emplace_back(key);
    return location;
}
// Steps are text even for list items, so the path "items", "2" looks up the key "items" and then
// converts "2" to an index. The path must exist in the source.
const Value& SourceLocation::Stored() const {
    const Value* value = &source->json;
    for (const std::string& step : path)
        value = value->IsList() ? &(*value)[std::stoi(step)] : &(*value)[step];
    return *value;
}
// The line number is worked out from the path only here, so making a location for each field stays
// cheap.
std::string SourceLocation::ToText() const {
    return source->disk + ":" + std::to_string(LineOf(source->text, path)) + ": ";
}
void SourceLocation::Fail(std::string_view problem) const {
    throw SourceError(ToText().append(problem));
}

PackJob::PackJob(PackCache& cache, const SourceAsset& asset)
    : cache(cache), dependencies(cache.dependencies), asset(asset) {}

// A job can run only once, since the result is moved out at the end.
PackedSource PackJob::Run() {
    try {
        ByteWriter bytes;
        if (asset.step->pack) {
            asset.step->pack(*this, bytes);
        } else if (asset.assetClass == &Template::Class() || asset.assetClass == &SceneFile::Class()) {
            bytes.AddBytes(WriteJson(TreePacker(*this).Pack(Source())));
        } else {
            // References are replaced where they stand, in the same values that are then written.
            Value fields = Source().json;
            // Otherwise ReadInto would take "class" for a field of the asset and look it up in the
            // class like the others.
            fields.Remove("class");
            // The record is dropped right away. It is filled for the side effects: the fields get
            // checked and the references in the JSON replaced.
            ReadInto(asset.assetClass->make().get(), *asset.assetClass);
            bytes.AddBytes(WriteJson(fields));
        }
        ThrowErrors();
        result.size = bytes.bytes.size();
        result.packed = Compress(bytes.bytes);
        result.packedHash = HashOf(result.packed);
        return std::move(result);
    } catch (const SourceError&) {
        // These messages already start with a location; the other exceptions get the file name
        // below.
        throw;
    } catch (const std::exception& error) {
        throw SourceError(JoinPath(dependencies.files.Root(), asset.disk) + ": " + error.what());
    }
}

// An answer of "nothing found" is recorded like any other. The query may be moved only after
// Evaluate has used it.
Hash128 PackJob::Depend(SourceDependencies::Kind kind, std::string query) {
    const Hash128 resultHash = dependencies.Evaluate(kind, query);
    result.dependencies.push_back({kind, std::move(query), resultHash});
    return resultHash;
}

std::string PackJob::Read(const std::string& disk) {
    Depend(SourceDependencies::Kind::File, disk);
    return dependencies.files.Read(disk);
}

std::string_view PackJob::Text() {
    if (text.empty()) text = Read(asset.disk);
    return text;
}

// The entry is made before the file is parsed, and std::map keeps its address when others are
// added. ResolveColors relies on both: it asks for the theme while this source is still being
// filled, and a theme that uses "$" colours itself gets its own entry back instead of being read
// again without end.
const SourceText& PackJob::Source(const std::string& file, const std::string& disk) {
    const auto [known, isNew] = sources.try_emplace(disk);
    SourceText& source = known->second;
    if (isNew) {
        source.file = file;
        source.disk = JoinPath(dependencies.files.Root(), disk);
        source.text = Read(disk);
        try {
            source.json = ParseJson(source.text, source.disk);
        } catch (const Error& error) {
            throw SourceError(error.what());
        }
        // This search spares files without a string that starts with '$' the walk through all
        // their values.
        if (source.text.find("\"$") != source.text.npos) ResolveColors(source.json, {&source, {}});
    }
    return source;
}

SourceLocation PackJob::FindInTheme(std::string_view group, std::string_view name,
                                    const SourceLocation& usedAt) {
    const SourceText* const theme = FindSource("theme.json", "");
    if (!theme || !theme->json[group].Has(name))
        usedAt.Fail("theme.json has no " + std::string(name) + " among its " + std::string(group));
    return SourceLocation{theme, {}}.At(group).At(name);
}

void PackJob::ResolveColors(Value stored, const SourceLocation& location) {
    for (std::size_t i = 0; i < stored.Size(); ++i) {
        const SourceLocation at = stored.IsList() ? location.At(i) : location.At(stored.KeyAt(i));
        const std::string_view text = stored[i].ToText();
        if (!IsColorName(text)) {
            ResolveColors(stored[i], at);
            continue;
        }
        // With "$Accent/80" and the theme colour "#3366CC", slash is 7, the name is "Accent" and
        // the result "#3366CC80". A theme colour "#3366CCFF" gives the same, since only its first
        // seven characters are kept. Without a slash the colour is taken whole.
        const std::size_t slash = text.find('/');
        // Stays in place when the theme lacks the name. Attempt has kept the error by then, and
        // the walk goes on to check the remaining colours.
        std::string color = "#FF00FF";
        Attempt(
            [&] { color = FindInTheme("colors", text.substr(0, slash).substr(1), at).Stored().ToText(); });
        if (slash != text.npos) color = color.substr(0, 7).append(text.substr(slash + 1));
        stored.SetAt(i, color);
    }
}

// Only SourceErrors are kept; other exceptions pass through and end the job. A message that is
// already in the list isn't added again.
bool PackJob::Attempt(const std::function<void()>& step) {
    try {
        step();
        return true;
    } catch (const SourceError& error) {
        if (std::ranges::find(errors, error.what()) == errors.end()) errors.emplace_back(error.what());
        return false;
    }
}

void PackJob::ThrowErrors() const {
    std::string lines;
    for (const std::string& error : errors)
        lines.append(lines.empty() ? "" : "\n").append(error);
    if (!lines.empty()) throw SourceError(lines);
}

// Required fields of base classes count too, but the message names the class of the object, not
// the base that declares the field.
void PackJob::CheckRequired(const ClassInfo& info, const std::function<bool(const std::string&)>& isSet,
                            const SourceLocation& location) {
    for (const ClassInfo* declaring = &info; declaring; declaring = declaring->base) {
        for (const FieldMember& field : declaring->fields) {
            if (field.isRequired && !isSet(field.name))
                Attempt([&] { location.Fail(info.name + "." + field.name + " is required"); });
        }
    }
}

const SourceText* PackJob::FindSource(std::string_view name, const std::string& from) {
    const std::string file = dependencies.files.FindFile(name, from);
    // Recorded before the result is tested, so that a file added later under this name makes the
    // packed asset out of date. Source then records the content as a second dependency.
    Depend(SourceDependencies::Kind::FileName, std::string(name) + "\n" + from);
    return file.empty() ? nullptr : &Source(file, dependencies.files.DiskName(file));
}

std::string PackJob::ReadFile(std::string_view name) {
    const std::string file = dependencies.files.FindFile(name, asset.file);
    Depend(SourceDependencies::Kind::FileName, std::string(name) + "\n" + asset.file);
    if (file.empty()) throw Error("there is no file " + std::string(name));
    return Read(dependencies.files.DiskName(file));
}

void PackJob::ReadInto(void* record, const ClassInfo& info) {
    const SourceLocation top{&Source(), {}};
    if (!top.source->json.IsTable()) top.Fail("this is no " + info.name + " but a list or a plain value");
    for (const auto& [key, value] : top.source->json.Members())
        Attempt([&] { ReadField(value, key, record, info, *this, top.At(key)); });
    // This must follow the reading of the fields: ReadName turns an empty name into null, so a
    // required reference that is "" is reported as missing.
    CheckRequired(
        info, [&](const std::string& name) { return !top.source->json[name].IsNone(); }, top);
    ThrowErrors();
}

// Runs from the end, so inserted names are neither visited again nor shift the items still to
// come. In ["a", "ship*", "b"] item 1 is removed and its matches go in at 1 and 2: ["a", "/ship1",
// "/ship2", "b"]. Item 0 is next.
void PackJob::ExpandWildcards(Value list, const FieldMember& field, void* object) {
    for (std::size_t i = list.Size(); i-- > 0;) {
        const std::string pattern(list[i].ToText());
        if (pattern.find('*') == pattern.npos) continue;
        AssetTypeProbe probe;
        // Reading the pattern alone through the field's own type makes the probe see which class
        // is wanted. If the field never asks for an asset, the '*' is ordinary text and the list
        // stays as it is.
        field.type->read(Value::List({pattern}), field.In(object), probe);
        if (probe.type.empty()) return;

        const std::string& from = current.source->file;
        Depend(SourceDependencies::Kind::Wildcard, pattern + "\n" + from + "\n" + probe.type);
        list.RemoveAt(i);
        std::size_t at = i;
        for (const std::string& path : dependencies.files.MatchAssets(pattern, from, probe.type))
            list.Insert(at++, "/" + path);
    }
}

void PackJob::ReadField(const Value& stored, std::string_view name, void* object, const ClassInfo& info,
                        FieldReader& reader, const SourceLocation& location) {
    const FieldMember* const field = info.Field(name);
    if (!field) location.Fail(info.name + " has no field " + std::string(name));
    // ResolveReference and ExpandWildcards look names up relative to the file in current, so it
    // must be set before either can run.
    const SourceLocation before = std::exchange(current, location);
    try {
        // Wildcards go first, so that the names they match are then resolved and checked like
        // written ones.
        if (stored.IsList()) ExpandWildcards(stored, *field, object);
        field->type->read(stored, field->In(object), reader);
    } catch (const SourceError&) {
        throw;
    } catch (const std::exception& error) {
        location.Fail(info.name + "." + field->name + ": " + error.what());
    }
    current = before;
}

int PackJob::Refer(const Value& name, const ClassInfo& assetClass) {
    if (name.IsNone() || (name.IsText() && name.ToText().empty())) return -1;
    // Works on a copy, because ResolveReference overwrites the value it is given with the index
    // that is returned here.
    const Value stored = name.Copy();
    ResolveReference(stored, assetClass.type.name());
    return stored.ToInt();
}

std::shared_ptr<Asset> PackJob::FindAsset(const Value& reference, const WantedType& wanted) {
    return ResolveReference(reference, wanted.type.name());
}

std::string PackJob::ReadName(const Value& reference, std::string_view wanted) {
    if (reference.IsNone()) return {};
    if (!reference.IsText()) ThrowWrongField(reference, wanted);
    const std::string name(reference.ToText());
    if (name.empty()) const_cast<Value&>(reference) = Value();
    return name;
}

// A name "hangar:door" means the part "door" of the asset "hangar". The value becomes a plain
// index for an asset and a list of index and part for a part, the two forms that
// TreeAssets::FindAsset reads back.
std::shared_ptr<Asset> PackJob::ResolveReference(const Value& reference, std::string_view type) {
    const std::string name = ReadName(reference, "the name of an asset");
    if (name.empty()) return nullptr;
    Value& replaced = const_cast<Value&>(reference);  // in our own copy of the source
    const std::size_t colon = name.find(':');
    const std::string whole = name.substr(0, colon);
    const std::string& from = current.source ? current.source->file : asset.file;
    const auto find = [&](const std::string& path, std::string_view wantedType) {
        Depend(SourceDependencies::Kind::Asset, path + "\n" + from + "\n" + std::string(wantedType));
        return dependencies.files.FindAsset(path, from, wantedType);
    };
    // A part can belong to an asset of any class, which is checked for it once all are packed. Among assets of one
    // name, that of the part's own class is meant.
    const SourceAsset* found = find(whole, colon == name.npos ? type : std::string_view());
    if (found && colon != name.npos) {
        if (const SourceAsset* const ofSameClass = find("/" + found->path, type)) found = ofSameClass;
    }
    if (!found) {
        // Searches again without a class, only to tell a wrong class from a missing asset in the
        // message.
        const SourceAsset* const other = dependencies.files.FindAsset(whole, from, {});
        throw Error(other ? whole + " is a " + other->assetClass->name : "there is no " + whole);
    }
    if (asset.bundle == "resources" && found->bundle != "resources")
        throw Error("what is built in can't refer to a bundle, but " + whole + " is in " + found->bundle);

    const PackedReference packed{found->path, found->assetClass->name};
    const auto known = std::find(result.references.begin(), result.references.end(), packed);
    // An asset used twice keeps its first index: with A and B in the table, B gives 1 again and a
    // new C gives 2, the old size. The index is taken before push_back, which can invalidate the
    // iterators.
    const auto number = static_cast<int>(known - result.references.begin());
    if (known == result.references.end()) result.references.push_back(packed);
    if (colon == name.npos) {
        replaced = Value(number);
    } else {
        const std::string part = name.substr(colon + 1);
        result.partUses.push_back({found->path, part, current.source ? current.ToText() : ""});
        replaced = Value::List({number, part});
    }
    // Reading the template through Source makes its content a dependency of this asset, not just
    // its name.
    return found->assetClass == &Template::Class() && colon == name.npos
               ? TreePacker::Skeleton(*this, Source(found->file, found->disk))
               : nullptr;
}

/// Loads the assets of the wanted classes for ReadTree, through the cache. The reading job depends on them.
class PackJob::TreeAssets final : public References {
public:
    using Loaded = std::map<const SourceAsset*, std::shared_ptr<Asset>>;

    // The reference table isn't copied and must outlive this object. Nested loaders share one
    // loaded map, so an asset that is used twice is loaded once.
    TreeAssets(PackJob& job, AssetClasses classes, const std::vector<PackedReference>& references,
               Loaded& loaded)
        : job(job), classes(classes), references(references), loaded(loaded) {}

    std::shared_ptr<Asset> FindAsset(const Value& reference, const WantedType&) override {
        const auto number =
            static_cast<std::size_t>((reference.IsList() ? reference[0] : reference).ToLong(-1));
        if (number >= references.size()) return nullptr;
        const auto wanted = std::ranges::find(classes, references[number].assetClass, &ClassInfo::name);
        if (wanted == classes.end()) return nullptr;
        const std::shared_ptr<Asset> asset = Load(
            *job.dependencies.files.FindAsset("/" + references[number].path, "", (*wanted)->type.name()));
        return asset && reference.IsList() ? asset->Part(reference[1].ToText()) : asset;
    }
    Object* FindObject(const Value&, const WantedType&) override { return nullptr; }

private:
    std::shared_ptr<Asset> Load(const SourceAsset& source) {
        // An asset whose packing is still under way yields null instead of being packed again from
        // within itself; the lookup stores that null in the map.
        if (loaded.contains(&source) || job.cache.IsPacking(source)) return loaded[&source];
        const PackedSource packed = job.cache.Get(source);
        job.result.dependencies.insert(job.result.dependencies.end(), packed.dependencies.begin(),
                                       packed.dependencies.end());
        // Indexes in a packed asset count in its own table, so its references need a loader with
        // that table.
        TreeAssets ownReferences(job, classes, packed.references, loaded);
        const std::shared_ptr<Asset> asset =
            AssetKind::ReadAsset(*source.assetClass, Decompress(packed.packed, packed.size))(ownReferences);
        asset->SetPath(source.path);
        return loaded[&source] = asset;
    }

    PackJob& job;
    const AssetClasses classes;
    const std::vector<PackedReference>& references;
    Loaded& loaded;
};

NewTree PackJob::ReadTree(std::string_view name, AssetClasses classes) {
    const std::string file = dependencies.files.FindFile(name, asset.file);
    Depend(SourceDependencies::Kind::FileName, std::string(name) + "\n" + asset.file);
    const auto source = std::ranges::find(dependencies.files.Assets(), file, &SourceAsset::file);
    if (source == dependencies.files.Assets().end()) throw Error("there is no file " + std::string(name));
    const PackedSource tree = cache.Get(*source);
    // The tree's dependencies become this job's too: whatever would make the tree out of date also
    // makes this result so.
    result.dependencies.insert(result.dependencies.end(), tree.dependencies.begin(), tree.dependencies.end());

    TreeAssets::Loaded loaded;
    TreeAssets assets(*this, classes, tree.references, loaded);
    return TreeReader(ParsePackedJson(Decompress(tree.packed, tree.size)), assets).ReadAll();
}

Object* PackJob::FindObject(const Value& reference, const WantedType&) {
    if (!reference.IsNone()) throw Error("an asset can't refer to objects of a scene");
    return nullptr;
}

void PackJob::CheckText(std::string_view key) {
    // The hash covers the answer, not the dictionaries, so editing other texts leaves the asset up
    // to date.
    Depend(SourceDependencies::Kind::Text, std::string(key));
    if (const std::string problem = dependencies.TextProblem(std::string(key)); !problem.empty())
        throw Error(problem);
}

}  // namespace engine
