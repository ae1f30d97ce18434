#include "servers/game/Catalogue.h"

#include "engine/base/Json.h"
#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "engine/system/Files.h"

using engine::Value;

namespace {

constexpr std::int64_t kEnglish = 2;
constexpr std::string_view kModules[] = {"cannon", "reloader", "armor", "engine", "tracks"};

Value Read(const std::string& folder, std::string_view name) {
    const std::string file = engine::JoinPath(folder, name);
    return engine::ParseJson(engine::ReadFile(file), file);
}

/// Every vehicle gains the same share of its own base values, so that the table of vehicles stays short.
void AddUpgrades(const Value& tank, const Value& modules) {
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
    Value told = Value::Table(
        {{"speedupPrices", modules["speedupPrices"]}, {"inventionTime", modules["inventionTime"]}});
    for (const std::string_view name : kModules)
        told.Set(std::string(name) + "Info", modules[name]["info"]);
    return Value::List({told});
}

const Value& FindRecord(const Value& list, std::string_view key, std::int64_t id) {
    static const Value none{};
    for (const Value& record : list.Items()) {
        if (record[key].ToLong() == id) return record;
    }
    return none;
}

}  // namespace

Catalogue::Catalogue(const std::string& folder)
    : options(Read(folder, "options.json")),
      newPlayer(Read(folder, "player.json")),
      rewards(Read(folder, "rewards.json")),
      botNames(Read(folder, "bots.json")),
      rudeWords(Read(folder, "rude.json")),
      passwordPages(Read(folder, "password.json")) {
    const Value modules = Read(folder, "modules.json"), paints = Read(folder, "paints.json");
    const Value tanks = Read(folder, "tanks.json");
    for (const Value& tank : tanks.Items())
        AddUpgrades(tank, modules);
    options.Set("TanksData", Value::Table({{"tanks", tanks},
                                           {"modules", ModulesForClients(modules)},
                                           {"patterns", paints["patterns"]},
                                           {"decals", paints["decals"]}}));
    options.Set("Maps", Read(folder, "maps.json"));
    if (tanks.Size() == 0 || options["Maps"].Size() == 0)
        throw engine::Error("the catalogue in " + folder + " has no vehicles or no maps");
}

Value Catalogue::Rule(std::string_view path) const {
    Value at = options;
    for (const std::string_view key : engine::Split(path, '/'))
        at = Value(at[key]);
    return at;
}

const Value& Catalogue::Tank(std::int64_t id) const {
    return FindRecord(options["TanksData"]["tanks"], "id", id);
}
const Value& Catalogue::Map(std::int64_t id) const {
    return FindRecord(options["Maps"], "mapId", id);
}
const Value& Catalogue::PasswordPage(std::int64_t language) const {
    const Value& page = FindRecord(passwordPages, "id", language);
    return page.IsNone() ? FindRecord(passwordPages, "id", kEnglish) : page;
}
