/*
 * Reads a folder of JSON files into one table and makes from it the options for clients and the
 * state a new player begins with. The constructor works in a fixed order: it computes the upgrades
 * of the vehicles, puts vehicles and maps into the options, merges the subfolders over the result
 * and throws when something essential is absent. The lookups then read what it has built. A copied
 * Value shares its table with the original, and both the merging and the upgrades rely on that.
 */
#include "servers/game/Catalogue.h"

#include <filesystem>
#include <set>

#include "engine/base/Json.h"
#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "engine/system/Files.h"
#include "servers/game/Records.h"

using engine::Value;

namespace {

constexpr std::string_view kModules[] = {"cannon", "reloader", "armor", "engine", "tracks"};

/// The JSON files of a folder by their names without extension, in alphabetical order.
Value ReadFolder(const std::string& folder) {
    std::set<std::filesystem::path> paths;
    // A folder that can't be opened gives an empty table instead of an exception: the subfolders
    // may be absent, and the constructor itself refuses an empty main folder.
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        if (entry.path().extension() == ".json") paths.insert(entry.path());
    }
    Value files = Value::Table();
    for (const std::filesystem::path& path : paths)
        files.Set(path.stem().string(), engine::ParseJson(engine::ReadFile(path.string()), path.string()));
    return files;
}

/// Tables are merged key by key; any other value replaces the earlier one.
void Merge(Value into, const Value& from) {
    for (const auto& [key, value] : from.Members()) {
        if (value.IsTable() && into[key].IsTable())
            Merge(into[key], value);
        else
            into.Set(key, value);
    }
}

// The names of the files don't become keys, but they set the order: where two files give the same
// plain value, the alphabetically later one wins.
void MergeFolder(const Value& into, const std::string& folder) {
    const Value files = ReadFolder(folder);
    for (const auto& [name, file] : files.Members())
        Merge(into, file);
}

/// Every vehicle gains the same share of its own base values, so that the table of vehicles stays short.
void AddUpgrades(const Value& tank, const Value& modules) {
    // A step is a percentage: 5 of a parameter that is 200 for this vehicle gives 5 / 100 * 200 =
    // 10. Where the module names no parameter, the gain is 0.
    const auto gain = [&tank](const Value& step, const Value& parameter) {
        return parameter.IsText() ? step.ToDouble() / 100 * tank[parameter.ToText()].ToDouble() : 0;
    };
    for (const std::string_view name : kModules) {
        const Value& module = modules[name];
        Value steps = Value::List();
        for (const Value& step : module["gains"].Items())
            steps.Add(Value::Table({{"primaryGain", gain(step, module["primary"])},
                                    {"secondaryGain", gain(step, module["secondary"])}}));
        Value(tank).Set(std::string(name) + "Upgrades", steps);
    }
}

Value ModulesForClients(const Value& modules) {
    Value sent = Value::Table(
        {{"speedupPrices", modules["speedupPrices"]}, {"inventionTime", modules["inventionTime"]}});
    for (const std::string_view name : kModules)
        sent.Set(std::string(name) + "Info", modules[name]["info"]);
    return Value::List({sent});
}

}  // namespace

Catalogue::Catalogue(const std::string& folder) : files(ReadFolder(folder)) {
    if (files.Size() == 0) throw engine::Error("there is no catalogue in " + folder);
    options = File("options");
    newPlayer = File("player");
    const Value &modules = File("modules"), &paints = File("paints"), &tanks = File("tanks");
    for (const Value& tank : tanks.Items())
        AddUpgrades(tank, modules);
    options.Set("TanksData", Value::Table({{"tanks", tanks},
                                           {"modules", ModulesForClients(modules)},
                                           {"patterns", paints["patterns"]},
                                           {"decals", paints["decals"]}}));
    options.Set("Maps", File("maps"));
    // After the Set calls, so that a file of options/ can add to the vehicles and maps or replace
    // them. The check for maps has to wait for this.
    MergeFolder(options, engine::JoinPath(folder, "options"));
    MergeFolder(newPlayer, engine::JoinPath(folder, "player"));
    if (tanks.Size() == 0 || options["Maps"].Size() == 0)
        throw engine::Error("the catalogue in " + folder + " has no vehicles or no maps");
}

const Value& Catalogue::File(std::string_view name) const {
    if (!files.Has(name)) throw engine::Error("the catalogue has no file " + std::string(name) + ".json");
    return files[name];
}

Value Catalogue::Rule(std::string_view path) const {
    Value at = options;
    // at[key] can refer into the table that at holds, so it is copied before at is assigned.
    for (const std::string_view key : engine::Split(path, '/'))
        at = Value(at[key]);
    return at;
}

const Value& Catalogue::Tank(std::int64_t id) const {
    return FindRecord(options["TanksData"]["tanks"], id);
}
const Value& Catalogue::Map(std::int64_t id) const {
    return FindRecord(options["Maps"], id, "mapId");
}
