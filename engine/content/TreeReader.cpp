/*
 * Turns a packed list back into objects in two phases: first it makes each object with its
 * components, then it fills the components' fields. References are numbers into one list of
 * objects and components, which is complete before the first field is read, so a field may refer
 * to something further down. Assets are left to the reader given to the constructor. Wrong
 * numbers, unknown classes and trees that are too deep end in an Error.
 */
#include "engine/content/TreeReader.h"

#include "engine/base/Bytes.h"
#include "engine/base/Json.h"

namespace engine {
namespace {

constexpr int kMaxDepth = 200;  // trees are walked recursively

}  // namespace

Value ParsePackedJson(std::span<const std::byte> bytes) {
    return ParseJson(AsText(bytes));
}

TreeReader::TreeReader(Value packed, FieldReader& assets) : packed(std::move(packed)), assets(assets) {}

// Does one piece of work, so that a caller can spread a large tree over several frames. What is
// left is worked out after the work, so the call that does the last piece already returns false,
// as does a call for an empty list.
bool TreeReader::Step() {
    if (objects.size() < packed.Size()) {
        MakeObject(packed[objects.size()]);
    } else if (filled < tree.components.size()) {
        FillComponent(componentValues[filled], *tree.components[filled]);
        ++filled;
    }
    return filled < tree.components.size() || objects.size() < packed.Size();
}

NewTree TreeReader::ReadAll() {
    while (Step()) {
    }
    return Take();
}

void TreeReader::MakeObject(const Value& stored) {
    const std::string_view name = stored["name"].ToText();
    SceneObject* object;
    if (stored.Has("parent")) {
        // A negative number becomes a huge one in the cast, so the one comparison refuses it along
        // with parents that come later in the list.
        const auto parent = static_cast<std::size_t>(stored["parent"].ToLong(-1));
        if (parent >= objects.size()) throw Error(std::string(name) + ": there is no such parent");
        int depth = 0;
        // Counts the new object's ancestors: 1 below a root. An object with 200 of them is still
        // made, one with 201 is not.
        for (const SceneObject* above = objects[parent]; above; above = above->Parent())
            ++depth;
        if (depth > kMaxDepth) throw Error(std::string(name) + ": the tree is too deep");
        object = &SceneObject::Create(name, objects[parent]);
    } else {
        tree.roots.push_back(SceneObject::CreateDetached(name));
        object = tree.roots.back().get();
    }
    objects.push_back(object);
    referable.push_back(object);

    // A key that is absent leaves the object as it was created. The value passed in gives the type
    // to read and is no default for the object.
    const auto read = [&](const char* key, auto value, auto set) {
        if (!stored.Has(key)) return;
        ReadField(stored[key], value, *this);
        (object->*set)(value);
    };
    read("tag", std::string(), &SceneObject::SetTag);
    read("layer", 0, &SceneObject::SetLayer);
    if (object->Layer() < 0 || object->Layer() > 31)
        throw Error(std::string(name) + ": there are only 32 layers");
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
        // The object took its number before its components, and they follow in their order, as the
        // packer counted them. The two lists below must grow together, since Step uses one index
        // for both.
        referable.push_back(&made);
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
    // The range is checked first, because the class test already looks the number up.
    if (number >= referable.size() || !wanted.fits(*referable[number]))
        ThrowWrongField(reference, "the number of an object or component of the right class");
    return referable[number];
}

std::shared_ptr<Asset> TreeReader::FindAsset(const Value& reference, const WantedType& wanted) {
    return assets.FindAsset(reference, wanted);
}

}  // namespace engine
