// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <memory>
#include <string>

#include "engine/content/Template.h"
#include "engine/services/Factory.h"

class ScoresMenuBehaviour;

/// One leaderboard.
class ScoresPage {
public:
    using Factory =
        engine::Factory<ScoresPage, std::string, std::shared_ptr<engine::Template>,
                        std::shared_ptr<engine::Template>, ScoresMenuBehaviour*, engine::SceneObject*>;

    ScoresPage(std::string key, std::shared_ptr<engine::Template> page,
               std::shared_ptr<engine::Template> item, ScoresMenuBehaviour* menu, engine::SceneObject* parent)
        : key(std::move(key)), page(std::move(page)), item(std::move(item)), menu(menu), parent(parent) {}

    const std::string key;
    const std::shared_ptr<engine::Template> page, item;
    const engine::Handle<ScoresMenuBehaviour> menu;
    const engine::Handle<engine::SceneObject> parent;
};

/// One row of it.
class ScoresItem {
public:
    using Factory = engine::Factory<ScoresItem, ScoresPage&, std::shared_ptr<engine::Template>>;

    ScoresItem(ScoresPage& page, std::shared_ptr<engine::Template> item)
        : page(page), item(std::move(item)) {}

    ScoresPage& page;
    const std::shared_ptr<engine::Template> item;
};
