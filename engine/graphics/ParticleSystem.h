// Particle systems for smoke, sparks, dust and fire: billboards or instanced meshes.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/graphics/BillboardMesh.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"

namespace engine {

ENGINE_ENUM(ParticleShape, Point, Sphere, Shell, Cone, Disc, Box)

/// A range from which each particle draws a random value.
struct MinMax {
    float from = 0, to = 0;
    friend bool operator==(const MinMax&, const MinMax&) = default;
};
void ReadField(const Value& stored, MinMax& field, FieldReader& reader);  // a number, or [from, to]
Value WriteField(const MinMax& field);

/// A colour that changes along 0..1.
struct ColorRamp {
    struct Stop {
        float at;
        Color color;
        friend bool operator==(const Stop&, const Stop&) = default;
    };
    std::vector<Stop> stops;  // sorted; white when empty
    Color At(float t) const;
    friend bool operator==(const ColorRamp&, const ColorRamp&) = default;
};
void ReadField(const Value& stored, ColorRamp& field,
               FieldReader& reader);  // [[0, "#FFC040"], [1, "#40404000"]]
Value WriteField(const ColorRamp& field);

/// Emits particles from its object. It moves with game time, visible or not.
class ParticleSystem : public Renderer {
    ENGINE_CLASS(ParticleSystem)
public:
    ParticleSystem();

    // --- Timing
    float duration = 5;  // of one emission cycle, in seconds
    bool looping = true;
    bool playOnCreate = true;
    bool emission = true;  // off: existing particles live on
    float warmUp = 0;      // seconds simulated before it is first shown

    // --- Emission
    float rate = 10;         // particles a second
    float ratePerMetre = 0;  // additional particles per metre that the emitter moves
    struct Burst {
        ENGINE_RECORD(Burst)
        float time = 0;
        int count = 10;
    };
    std::vector<Burst> bursts;
    int maxParticles = 200;  // alive at a time
    ParticleShape shape = ParticleShape::Cone;
    float radius = 0.1f;
    float angle = 25;  // half angle of the cone around the forward axis
    Vector3 box = {1, 1, 1};
    bool worldSpace = true;  // particles stay behind when the object moves

    // --- Initial values
    MinMax lifetime = {1, 1}, speed = {1, 1}, size = {0.5f, 0.5f}, rotation,
           spin;  // seconds, m/s, m, degrees
    Color startColor = Color::White();
    float inherit = 0;  // fraction of the emitter's velocity that it inherits

    // --- Over its lifetime
    float gravity = 0;  // multiple of gravity; negative rises
    float drag = 0;     // fraction of its speed lost per second
    float turbulence = 0;
    Curve sizeOverLife;  // a factor; empty: always 1
    ColorRamp colorOverLife;

    // --- Rendering
    std::shared_ptr<Texture> texture;  // a soft dot when there is none
    int columns = 1, rows = 1;         // flipbook frames, played over the lifetime
    bool additive = false;
    float glow = 0;              // emissive boost
    float lighting = 0;          // how much the scene's light counts, 0..1
    float stretch = 0;           // metres of stretching along the velocity per m/s
    std::shared_ptr<Mesh> mesh;  // instanced instead of billboards

    // --- Sub-emitters, triggered at each particle's position
    std::vector<Handle<ParticleSystem>> onBirth, onDeath;
    int subCount = 1;  // how many they emit each time

    void Play(bool withChildren = true);
    /// Ends the emission; `clear` also removes what is there.
    void Stop(bool withChildren = true, bool clear = false);
    void Clear() { particles.clear(); }
    void Emit(int count);
    /// True until the emission and the last particle have ended; false while the object is inactive.
    bool IsPlaying() const { return IsRunning() && (emitting || !particles.empty()); }
    bool IsEmitting() const { return emitting; }
    int Count() const { return static_cast<int>(particles.size()); }
    float Time() const { return time; }

    Bounds LocalBounds() const override { return bounds; }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void Prepare() override;
    const Mesh* RenderedMesh() const override {
        return particles.empty() ? nullptr : mesh ? mesh.get() : quads.Get();
    }
    const Matrix4* WorldTransform() const override;
    std::span<const Instance> Instances() const override { return instances; }

private:
    struct Particle {
        Vector3 position, velocity;
        float age, life, size, rotation, spin;
        Color32 color;
        Vector3 axis;  // rotation axis of a mesh particle
    };
    void Start();
    void Advance(float seconds);
    void Simulate(float seconds);
    /// `moved` is how far the emitter went in that time.
    void EmitDue(float seconds, Vector3 moved);
    /// A random start position and direction in the emitter's space.
    Ray SampleShape() const;
    void Add(int count, Vector3 offset);
    void EmitAt(Vector3 position, Vector3 velocity);
    Matrix4 Frame() const;
    void FillQuads();
    void FillInstances();

    std::vector<Particle> particles;
    std::vector<Instance> instances;
    BillboardMesh quads;
    Bounds bounds;
    Vector3 lastPosition, emitterVelocity;
    float time = 0, emissionDebt = 0;
    std::size_t steps = 0;  // calls of Advance; warming up makes many in one frame
    bool emitting = false;
};

}  // namespace engine
