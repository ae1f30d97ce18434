#pragma once

#include "engine/content/Template.h"

namespace engine {
class Container;
}

/// Base of list items that are instantiated from templates. Each subclass has an `Initialize` with its own parameters,
/// which the caller runs after Create.
class FactoryItem : public engine::Component {
    ENGINE_CLASS(FactoryItem)
public:
    class Factory {
    public:
        explicit Factory(engine::Container& container) : container(container) {}

        /// A copy with its services, as the parent's last child. Null, with a logged error, without a template.
        template <class T>
        T* Create(const engine::TemplateOf<T>& itemTemplate, engine::SceneObject& parentContainer) const {
            engine::SceneObject* object = Instantiate(itemTemplate.Asset().get(), parentContainer);
            return object ? object->Get<T>() : nullptr;
        }

    private:
        engine::SceneObject* Instantiate(const engine::Template* itemTemplate,
                                         engine::SceneObject& parent) const;
        engine::Container& container;
    };
};
