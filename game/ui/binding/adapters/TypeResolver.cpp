#include "game/ui/binding/adapters/TypeResolver.h"

#include <map>

#include "game/ui/binding/adapters/BuiltInAdapters.h"
#include "game/ui/binding/adapters/GameAdapters.h"

ENGINE_MEMBERS(AdapterOptions, engine::Asset) {}

namespace {

using Registry = std::map<std::string, std::unique_ptr<IAdapterInfo>, std::less<>>;

void Add(Registry& registry, std::unique_ptr<IAdapterInfo> adapter) {
    const std::string id = adapter->Id();
    registry.try_emplace(id, std::move(adapter));
}

Registry& Adapters() {
    static Registry registry = [] {
        Registry made;
        for (const auto list : {&BuiltInAdapters, &KeyToColorAdapters, &PriceAdapters}) {
            for (auto& adapter : list())
                Add(made, std::move(adapter));
        }
        return made;
    }();
    return registry;
}

}  // namespace

void TypeResolver::RegisterAdapter(std::unique_ptr<IAdapterInfo> adapter) {
    if (!adapter) throw engine::Error("the argument \"adapter\" is null");
    Add(Adapters(), std::move(adapter));
}

const IAdapterInfo* TypeResolver::GetAdapter(std::string_view adapterId) {
    const IAdapterInfo* adapter = TryGetAdapter(adapterId);
    if (!adapter && !adapterId.empty())
        throw engine::Error("Adapter " + std::string(adapterId) + " was not found!");
    return adapter;
}

const IAdapterInfo* TypeResolver::TryGetAdapter(std::string_view adapterId) {
    const auto found = Adapters().find(adapterId);
    return found == Adapters().end() ? nullptr : found->second.get();
}

std::vector<std::string> TypeResolver::GetAdapterIds(
    const std::function<bool(const IAdapterInfo&)>& predicate) {
    std::vector<std::string> ids;
    for (const auto& [id, adapter] : Adapters()) {
        if (predicate(*adapter)) ids.push_back(id);
    }
    return ids;
}

void ReadField(const engine::Value& stored, AdapterId& field, engine::FieldReader& reader) {
    std::string id;
    ReadField(stored, id, reader);
    field.adapter = TypeResolver::GetAdapter(id);
}

engine::Value WriteField(const AdapterId& field) {
    return field.adapter ? field.adapter->Id() : "";
}
