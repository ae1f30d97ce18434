#include "engine/base/MergePatch.h"

namespace engine {

Value MakeMergePatch(const Value& from, const Value& to) {
    Value patch = Value::Table();
    for (const auto& [key, value] : to.Members()) {
        const Value& before = from[key];
        if (!before.IsTable() || !value.IsTable()) {
            if (!(before == value)) patch.Set(key, value);
        } else if (const Value inner = MakeMergePatch(before, value); inner.Size() > 0) {
            patch.Set(key, inner);
        }
    }
    for (const auto& [key, value] : from.Members()) {
        if (!to.Has(key)) patch.Set(key, {});
    }
    return patch;
}

Value ApplyMergePatch(const Value& document, const Value& patch) {
    if (!patch.IsTable()) return patch;
    Value patched = Value::Table();
    for (const auto& [key, value] : document.Members())
        patched.Set(key, value);
    for (const auto& [key, change] : patch.Members()) {
        if (change.IsNone())
            patched.Remove(key);
        else
            patched.Set(key, ApplyMergePatch(patched[key], change));
    }
    return patched;
}

}  // namespace engine
