/*
 * Base for tests that describe a screen as JSON text. Place packs the text, opens the packed
 * content and creates the screen in the world; At and IsShown then find things by their path below
 * it, and Run lets time pass. Place must come first, since At and IsShown start from the screen
 * that it stores.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Template.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/services/Container.h"

/// Packs one template from its source and places it in a world with a container.
struct ScreenTest : testing::Test {
    static constexpr const char* kFile = "resources/Screen.template.json";

    engine::SceneObject& Place(const std::string& source) {
        const std::string errors = PackErrors(source);
        if (!errors.empty()) throw engine::Error(errors);
        // Opens the content anew, so a second Place sees the files just packed.
        content.emplace();
        screen = &container.Create(*content->Resource<engine::Template>("Screen"));
        return *screen;
    }
    std::string PackErrors(const std::string& source) {
        files.Write(kFile, source);
        std::string errors;
        for (const std::string& error : files.Pack().errors)
            errors += error + "\n";
        return errors;
    }
    /// The component at that path below the screen; its own for an empty path.
    template <class T>
    T& At(std::string_view path = {}) {
        const engine::SceneObject* object = path.empty() ? screen : screen->Find(path);
        T* component = object ? object->Get<T>() : nullptr;
        if (!component) throw engine::Error("nothing fits at " + std::string(path));
        return *component;
    }
    bool IsShown(std::string_view path) const { return screen->Find(path)->IsActiveInTree(); }
    void Run(float seconds) {
        // Starting half a frame in keeps rounding errors from adding a step: 0.1 s gives 5 steps,
        // at 0.01, 0.03, 0.05, 0.07 and 0.09.
        for (float time = kFrame / 2; time < seconds; time += kFrame)
            world.Step(kFrame);
    }

    static constexpr float kFrame = 0.02f;
    engine::SmallContent files;
    engine::Container container;
    engine::World world;
    std::optional<engine::Content> content;
    engine::LogRecorder log;
    engine::SceneObject* screen = nullptr;
};
