/*
 * Gives component tests a bare world, a way to fill components from JSON and a way to let time
 * pass. Add attaches a component and, in the callback it hands to the object, lets the type of
 * each named field read its value. References go through PathReader, which looks them up in the
 * scene, so the objects they name must be created first.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/base/Json.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Template.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/scene/World.h"

/// An empty world that keeps what is logged.
struct RenderTest : testing::Test {
    /// A component with stored fields from JSON. References are paths from its object.
    template <class T>
    static T& Add(engine::SceneObject& object, std::string_view json = "{}") {
        return static_cast<T&>(object.Add(T::Class(), [&](engine::Component& component) {
            PathReader reader(object);
            const engine::Value fields = engine::ParseJson(json);
            for (const auto& [name, value] : fields.Members()) {
                // Names in the JSON must be fields that the class has registered, since the result
                // is dereferenced directly.
                const engine::FieldMember& field = *T::Class().Field(name);
                field.type->read(value, field.In(&component), reader);
            }
        }));
    }
    template <class T>
    static T& Create(std::string_view json = "{}") {
        return Add<T>(engine::SceneObject::Create("Object"), json);
    }

    void Pass(float seconds) {
        // Time is rounded to whole frames: 0.5 seconds are 25 steps, and less than 0.01 is none.
        for (int frame = 0; frame < engine::RoundToInt(seconds / 0.02f); ++frame)
            world.Step(0.02);
    }

    engine::World world;
    engine::LogRecorder log;

private:
    struct PathReader : engine::FieldReader {
        explicit PathReader(engine::SceneObject& origin) : origin(origin) {}
        engine::Object* FindObject(const engine::Value& path, const engine::WantedType& wanted) override {
            // The path "." means the object that receives the component. Other paths have to lead
            // to an existing object, which is returned if it fits the wanted type; otherwise its
            // first fitting component is.
            engine::SceneObject* const object = path.ToText() == "." ? &origin : origin.Find(path.ToText());
            if (wanted.fits(*object)) return object;
            for (const auto& component : object->Components()) {
                if (wanted.fits(*component)) return component.get();
            }
            return nullptr;
        }
        std::shared_ptr<engine::Asset> FindAsset(const engine::Value&, const engine::WantedType&) override {
            return nullptr;
        }
        engine::SceneObject& origin;
    };
};

MATCHER_P(IsNear, expected, "") {
    *result_listener << "which is " << arg.x << ", " << arg.y << ", " << arg.z;
    return engine::Distance(arg, expected) < 0.002f;
}
