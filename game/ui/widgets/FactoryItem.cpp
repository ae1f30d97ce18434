/*
 * Creates list items from templates through the service container. The object's creation is
 * completed before it is returned, so Create looks up the component on a finished object.
 */
#include "game/ui/widgets/FactoryItem.h"

#include "engine/base/Log.h"
#include "engine/services/Container.h"

ENGINE_MEMBERS(FactoryItem, engine::Component) {}

engine::SceneObject* FactoryItem::Factory::Instantiate(const engine::Template* itemTemplate,
                                                       engine::SceneObject& parent) const {
    if (!itemTemplate) {
        engine::LogError("Item template is null!");
        return nullptr;
    }
    engine::SceneObject& object = container.Create(*itemTemplate, &parent);
    object.CreateNow();  // the parent may be a hidden page
    return &object;
}
