// Templates: trees of scene objects to instantiate, such as vehicles, windows, rows and effects.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/scene/SceneObject.h"

namespace engine {

struct TreePlan;

/// Objects whose stored fields are filled and whose hooks have not run yet: the moment to inject services.
///     NewTree tree = shell->Copy();
///     for (Component* component : tree.Components()) Inject(*component);
///     SceneObject& object = tree.Place(parent);
/// It is in no scene until it is placed, and is destroyed if it never is.
class NewTree {
public:
    NewTree() = default;
    /// One that was built by hand, see SceneObject::CreateDetached.
    explicit NewTree(std::unique_ptr<SceneObject> root);
    NewTree(NewTree&&) noexcept = default;
    NewTree& operator=(NewTree&&) noexcept = default;

    /// Of a template's copy; a scene may have any number of roots.
    SceneObject& Root() const { return *roots.front(); }
    std::span<const std::unique_ptr<SceneObject>> Roots() const { return roots; }
    /// Of all objects, also of inactive ones: parents first, then in their order.
    std::span<Component* const> Components() const { return components; }

    /// Adds it as the last child of `parent`, or as a root of the active scene, keeping its local transform;
    /// then runs the creation and enable hooks of what is active, parents first.
    SceneObject& Place(SceneObject* parent = nullptr);
    /// Adds all roots to a scene; inside World::ChangeScene the hooks run after it.
    void Place(Scene& scene);

private:
    friend class TreeCopier;
    friend class TreeReader;
    std::vector<std::unique_ptr<SceneObject>> roots;
    std::vector<Component*> components;
};

/// A precomputed plan for copying one tree, so that a copy looks up nothing by name. It copies objects,
/// components and their stored fields, and remaps references within the original to the copy.
class TreeCopier {
public:
    /// The original has to live as long as this, and must not change.
    explicit TreeCopier(const SceneObject& original);
    ~TreeCopier();
    NewTree Copy() const;

private:
    std::unique_ptr<const TreePlan> plan;
};

/// An original that is in no scene; its hooks never run.
class Template : public Asset {
    ENGINE_CLASS(Template)
public:
    Template() = default;
    explicit Template(NewTree original);

    /// To read settings from, not to change.
    const SceneObject& Original() const { return original.Root(); }
    /// The component of the original's root; null when there is none.
    template <class T>
    const T* Get() const {
        return Original().Get<T>();
    }

    /// A new tree named like the template.
    NewTree Copy() const { return copier->Copy(); }

private:
    NewTree original;
    std::unique_ptr<const TreeCopier> copier;
};

/// A copy of an object in a scene, such as a row that serves as the template of a list.
inline NewTree CopyOf(const SceneObject& original) {
    return TreeCopier(original).Copy();
}

/// A template by a component that its root must have: `TemplateOf<ChatLine> linePattern;` as a stored field.
template <class T>
class TemplateOf {
public:
    TemplateOf() = default;
    TemplateOf(std::shared_ptr<Template> asset) : asset(std::move(asset)) {
        if (this->asset && !this->asset->template Get<T>())
            throw Error(this->asset->Path() + " has no " + T::Class().name);
    }

    explicit operator bool() const { return asset != nullptr; }
    const std::shared_ptr<Template>& Asset() const { return asset; }
    /// The original's component, to read settings from.
    const T& operator*() const { return *asset->template Get<T>(); }
    const T* operator->() const { return asset->template Get<T>(); }

private:
    std::shared_ptr<Template> asset;
};
template <class T>
void ReadField(const Value& stored, TemplateOf<T>& field, FieldReader& reader) {
    field = std::dynamic_pointer_cast<Template>(reader.FindAsset(stored, Wanted<Template>()));
}
template <class T>
Value WriteField(const TemplateOf<T>& field) {
    return WriteReference(field.Asset().get());
}

}  // namespace engine
