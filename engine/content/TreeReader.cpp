#include "engine/content/TreeReader.h"

namespace engine {

TreeReader::TreeReader(Value packed, FieldReader& assets) : packed(std::move(packed)), assets(assets) {}

bool TreeReader::Step() {
    if (objects.size() < packed.Size()) {
        MakeObject(packed[objects.size()]);
    } else if (filled < tree.components.size()) {
        FillComponent(componentValues[filled], *tree.components[filled]);
        ++filled;
    }
    return filled < tree.components.size() || objects.size() < packed.Size();
}

void TreeReader::MakeObject(const Value& stored) {
    const std::string_view name = stored["name"].ToText();
    SceneObject* object;
    if (stored.Has("parent")) {
        const auto parent = static_cast<std::size_t>(stored["parent"].ToLong(-1));
        if (parent >= objects.size()) throw Error(std::string(name) + ": there is no such parent");
        object = &SceneObject::Create(name, objects[parent]);
    } else {
        tree.tops.push_back(SceneObject::CreateDetached(name));
        object = tree.tops.back().get();
    }
    objects.push_back(object);
    parts.push_back(object);

    const auto read = [&](const char* key, auto value, auto set) {
        if (!stored.Has(key)) return;
        ReadField(stored[key], value, *this);
        (object->*set)(value);
    };
    read("tag", std::string(), &SceneObject::SetTag);
    read("layer", 0, &SceneObject::SetLayer);
    read("static", false, &SceneObject::SetStatic);
    read("active", true, &SceneObject::SetActive);
    read("position", Vector3(), &SceneObject::SetLocalPosition);
    read("rotation", Quaternion(), &SceneObject::SetLocalRotation);
    read("scale", Vector3(), &SceneObject::SetLocalScale);

    for (const Value& component : stored["components"].Items()) {
        const ClassInfo* const info = ClassInfo::Find(component["class"].ToText());
        if (!info || !info->Is(Component::Class()) || !info->make)
            throw Error(std::string(name) + ": there is no component " +
                        std::string(component["class"].ToText()));
        Component& made = object->Add(*info);
        made.SetEnabled(component["enabled"].ToBool(true));
        parts.push_back(&made);
        tree.components.push_back(&made);
        componentValues.push_back(component["fields"]);
    }
}

void TreeReader::FillComponent(const Value& stored, Component& component) {
    if (stored.IsNone()) return;
    try {
        ReadRecord(stored, &component, component.GetClass(), *this);
    } catch (const Error& error) {
        throw Error(component.Label() + ": " + error.what());
    }
}

Object* TreeReader::FindObject(const Value& reference, const WantedType& wanted) {
    if (reference.IsNone()) return nullptr;
    const auto number = static_cast<std::size_t>(reference.ToLong(-1));
    if (number >= parts.size() || !wanted.fits(*parts[number]))
        ThrowWrongField(reference, "the number of a fitting part");
    return parts[number];
}

std::shared_ptr<Asset> TreeReader::FindAsset(const Value& reference, const WantedType& wanted) {
    return assets.FindAsset(reference, wanted);
}

}  // namespace engine
