// A small world with ground, crates and listeners.
#pragma once

#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/World.h"

namespace engine {

// Googletest finds this by argument-dependent lookup, so it has to stay in the namespace of
// Vector3.
inline void PrintTo(const Vector3& v, std::ostream* out) {
    *out << "(" << v.x << ", " << v.y << ", " << v.z << ")";
}
// The first argument is written twice, and the second use runs only when the check fails. Keep
// side effects out of it.
#define EXPECT_NEAR3(a, b, tolerance) EXPECT_LT(Distance(a, b), tolerance) << testing::PrintToString(a)

/// Writes down who touches its object.
class Listener : public Component {
    ENGINE_CLASS(Listener)
public:
    void OnTriggerEnter(Collider& other) override { Note("+", other); }
    void OnTriggerStay(Collider&) override { ++stays; }
    void OnTriggerLeave(Collider& other) override { Note("-", other); }
    // Solid contacts write the same signs as triggers, so the text alone doesn't tell which kind
    // it was. Speed, points and normal come from solid contacts only.
    void OnCollisionEnter(const Collision& collision) override {
        Note("+", collision.other);
        speed = Length(collision.relativeVelocity);
        points = static_cast<int>(collision.points.size());
        // A contact without points leaves the normal of an earlier one in place.
        if (points > 0) normal = collision.points[0].normal;
    }
    void OnCollisionStay(const Collision&) override { ++stays; }
    void OnCollisionLeave(const Collision& collision) override { Note("-", collision.other); }
    void OnJointBreak(float force) override { brokeAt = force; }

    /// "+Crate -Crate"; read once.
    std::string Take() { return std::exchange(heard, {}); }
    int stays = 0, points = 0;
    float speed = 0, brokeAt = 0;
    Vector3 normal;
    // Runs after every line that is noted, for beginnings and ends alike, so a handler must bear
    // being called again by what it causes.
    Delegate<void()> onNote;

private:
    void Note(const char* sign, const Collider& other) {
        // The text is stored before the handler runs. Events that the handler sets off therefore
        // come after it: "+Tank", then "-Tank".
        heard += (heard.empty() ? "" : " ") + std::string(sign) + other.GetObject().Name();
        onNote();
    }
    std::string heard;
};

class PhysicsTest : public testing::Test {
protected:
    template <class T>
    T& Make(const char* name, Vector3 position, SceneObject* parent = nullptr) {
        SceneObject& object = SceneObject::Create(name, parent);
        // This is a place in the world even below a parent: a child at {20, -1, 0} of a parent at
        // {20, 0, 0} sits 1 below it.
        object.SetPosition(position);
        return object.Add<T>();
    }
    /// 100 x 100, its top at height 0.
    BoxCollider& Ground() {
        BoxCollider& ground = Make<BoxCollider>("Ground", {0, -0.5f, 0});
        ground.SetSize({100, 1, 100});
        return ground;
    }
    RigidBody& Crate(Vector3 position, const char* name = "Crate") {
        return Make<BoxCollider>(name, position).GetObject().Add<RigidBody>();
    }
    // At the default length, 50 steps are one second.
    void Step(int count = 1, double seconds = 0.02) {
        for (int i = 0; i < count; ++i)
            world.Step(seconds);
    }

    World world;
};

/// A grid of flat triangles at height 0 from -size to size.
std::shared_ptr<CollisionMesh> FlatMesh(int size);
/// A closed cube of that half size.
std::shared_ptr<CollisionMesh> CubeMesh(float half);

/// The lines that are logged as errors while it lives.
class ErrorLog : public Object {
public:
    ErrorLog() {
        SetLogToConsole(false);
        AddLogListener({this, &ErrorLog::OnLine});
    }
    ~ErrorLog() override {
        // Has to name the same object and method as the constructor did, or the log would go on
        // calling a dead object.
        RemoveLogListener({this, &ErrorLog::OnLine});
        SetLogToConsole(true);
    }
    std::vector<std::string> lines;

private:
    void OnLine(LogLevel level, std::string_view text) {
        // Every level but Info is kept, so a count of lines covers more than one level if there
        // are several.
        if (level != LogLevel::Info) lines.emplace_back(text);
    }
};

}  // namespace engine
