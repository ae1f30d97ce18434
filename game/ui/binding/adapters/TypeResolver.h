// The process-wide registry of adapters, by id. It is filled on first use, and adapters are never removed.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "game/ui/binding/adapters/AdapterInfo.h"

namespace TypeResolver {

/// The first registration of an id wins. An Error for null.
void RegisterAdapter(std::unique_ptr<IAdapterInfo> adapter);
/// Null for an empty id, an Error for an unknown one.
const IAdapterInfo* GetAdapter(std::string_view adapterId);
/// Null for an empty or unknown id.
const IAdapterInfo* TryGetAdapter(std::string_view adapterId);
std::vector<std::string> GetAdapterIds(const std::function<bool(const IAdapterInfo&)>& predicate);

}  // namespace TypeResolver

/// A stored field that names an adapter, so that an unknown id fails the packing. Empty: values pass unchanged.
struct AdapterId {
    const IAdapterInfo* adapter = nullptr;
};
void ReadField(const engine::Value& stored, AdapterId& field, engine::FieldReader& reader);
engine::Value WriteField(const AdapterId& field);
