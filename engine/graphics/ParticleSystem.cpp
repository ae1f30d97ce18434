/*
 * Simulates particles on the CPU and turns them into quads or mesh instances for drawing. OnFrame
 * calls Advance, which works out the emitter's velocity from its movement, lets Simulate age and
 * move the living particles, and then emits the ones that are due. Births and deaths can make
 * other systems emit through EmitAt. Prepare later reads the particle list to fill the geometry
 * and the bounds. Positions are in world space or in the object's space depending on worldSpace,
 * and Frame and WorldTransform have to agree on which.
 */
#include "engine/graphics/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Random.h"
#include "engine/scene/World.h"

namespace engine {

void ReadField(const Value& stored, MinMax& field, FieldReader& reader) {
    // A single number sets both ends of the range, and WriteField writes equal ends as one number
    // again. So 3 reads as from 3 to 3, while a pair keeps its two ends.
    if (stored.IsNumber()) {
        field.from = field.to = stored.ToFloat();
        return;
    }
    Vector2 both;
    ReadField(stored, both, reader);
    field = {both.x, both.y};
}
Value WriteField(const MinMax& field) {
    return field.from == field.to ? Value(field.from) : WriteField(Vector2{field.from, field.to});
}

// Expects the stops in ascending order. With stops at 0, 0.5 and 1, a t of 0.75 skips the first
// interval and mixes the last two colours half and half. From the last stop on its colour stays,
// and an empty ramp gives white, which changes nothing when multiplied.
Color ColorRamp::At(float t) const {
    if (stops.empty()) return Color::White();
    for (std::size_t i = 1; i < stops.size(); ++i) {
        if (t < stops[i].at)
            return Lerp(stops[i - 1].color, stops[i].color, InverseLerp(stops[i - 1].at, stops[i].at, t));
    }
    return stops.back().color;
}
void ReadField(const Value& stored, ColorRamp& field, FieldReader& reader) {
    if (!stored.IsList() && !stored.IsNone()) ThrowWrongField(stored, "a list of places and colours");
    // Reading replaces the old stops instead of adding to them.
    field.stops.clear();
    for (const Value& stop : stored.Items()) {
        Color color;
        ReadField(stop[1], color, reader);
        field.stops.push_back({stop[0].ToFloat(), color});
    }
}
Value WriteField(const ColorRamp& field) {
    Value list = Value::List();
    for (const ColorRamp::Stop& stop : field.stops)
        list.Add(Value::List({stop.at, WriteField(stop.color)}));
    return list;
}

ParticleSystem::ParticleSystem() {
    SetCastsShadows(false);
}

void ParticleSystem::OnCreate() {
    lastPosition = GetObject().Position();
    if (playOnCreate) Start();
}
void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    // Otherwise the distance covered while disabled would count as the movement of one frame,
    // giving a huge velocity and a flood of particles from ratePerMetre.
    lastPosition = GetObject().Position();
}
void ParticleSystem::OnDisable() {
    Renderer::OnDisable();
    particles.clear();
    // Enabling the system again does not resume emission; that takes a new Start or Play.
    emitting = false;
}

// Restarts the clock but keeps particles that are still alive.
void ParticleSystem::Start() {
    emitting = true;
    time = emissionDebt = 0;
    particles.reserve(static_cast<std::size_t>(std::max(maxParticles, 0)));
    // EmitDue only fires bursts later than the previous time, which starts at 0, so those at 0
    // have to be emitted here.
    for (const Burst& burst : bursts) {
        if (burst.time <= 0) Add(burst.count, {});
    }
    // Set before the warm-up so that its steps see an emitter at rest. A warmUp of 1 runs about 20
    // steps of 0.05 seconds.
    lastPosition = GetObject().Position();
    for (float passed = 0; passed < warmUp; passed += 0.05f)
        Advance(0.05f);
}

void ParticleSystem::Play(bool withChildren) {
    if (!withChildren) {
        Start();
        return;
    }
    for (ParticleSystem* system : GetObject().GetAllInChildren<ParticleSystem>())
        system->Start();
}
void ParticleSystem::Stop(bool withChildren, bool clear) {
    if (withChildren) {
        for (ParticleSystem* system : GetObject().GetAllInChildren<ParticleSystem>(true))
            system->Stop(false, clear);
        return;
    }
    // Without clear the living particles play out, since OnFrame goes on while there are some.
    emitting = false;
    if (clear) particles.clear();
}
void ParticleSystem::Emit(int count) {
    Add(count, {});
}

Matrix4 ParticleSystem::Frame() const {
    // In world space the object's matrix is applied once, at birth, so later movement of the
    // object leaves particles behind. Otherwise it is applied when drawing, and they follow.
    return worldSpace ? GetObject().LocalToWorld() : Matrix4();
}

// The result is in the emitter's own space; Add transforms it with Frame.
Ray ParticleSystem::SampleShape() const {
    Random& random = Random::Shared();
    Vector3 at, direction = Vector3::Forward();
    switch (shape) {
        case ParticleShape::Point:
            break;
        case ParticleShape::Sphere:
            at = random.InSphere() * radius;
            // The exact centre has no outward direction, so a random one is taken.
            direction = at == Vector3() ? random.OnSphere() : Normalized(at);
            break;
        case ParticleShape::Shell:
            direction = random.OnSphere();
            at = direction * radius;
            break;
        case ParticleShape::Cone: {
            const Vector2 out = random.InCircle();
            // Limited to 89 degrees because the tangent grows without bound towards 90. With
            // radius 2 and angle 45, a sample of (0.5, 0) starts at (1, 0, 0) and heads along
            // (0.5, 0, 1); at the rim the lean reaches the full 45 degrees.
            const float spread = std::tan(std::min(angle, 89.0f) * kRadians);
            at = {out.x * radius, out.y * radius, 0};
            direction = Normalized(Vector3{out.x * spread, out.y * spread, 1});
            break;
        }
        case ParticleShape::Disc: {
            const Vector2 out = random.InCircle();
            at = {out.x * radius, 0, out.y * radius};
            direction = Normalized(Vector3{out.x, 0, out.y});
            break;
        }
        case ParticleShape::Box:
            at =
                Scale(box, {random.Float(-0.5f, 0.5f), random.Float(-0.5f, 0.5f), random.Float(-0.5f, 0.5f)});
            break;
    }
    return {at, direction};
}

// The offset is added after the transform, so it is in the space of the particles. Once
// maxParticles is reached, the rest of the count is dropped.
void ParticleSystem::Add(int count, Vector3 offset) {
    const Matrix4 frame = Frame();
    // Particles in local space already move along with the object.
    const Vector3 inherited = worldSpace ? emitterVelocity * inherit : Vector3();
    Random& random = Random::Shared();
    for (int i = 0; i < count && Count() < maxParticles; ++i) {
        const auto [at, direction] = SampleShape();
        Particle particle;
        particle.position = frame.Point(at) + offset;
        // Normalized after the transform so that the object's scale does not change the speed.
        particle.velocity =
            Normalized(frame.Direction(direction)) * random.Float(speed.from, speed.to) + inherited;
        particle.age = 0;
        // The lower limit keeps age / life defined when the particles are drawn.
        particle.life = std::max(0.01f, random.Float(lifetime.from, lifetime.to));
        particle.size = random.Float(size.from, size.to);
        particle.rotation = random.Float(rotation.from, rotation.to);
        particle.spin = random.Float(spin.from, spin.to);
        particle.color = ToColor32(startColor);
        particle.axis = random.OnSphere();
        particles.push_back(particle);
        for (const auto& other : onBirth) {
            if (other) other->EmitAt(particle.position, particle.velocity);
        }
    }
}

void ParticleSystem::EmitAt(Vector3 position, Vector3 velocity) {
    // Add reads the inherited velocity from this member, so the triggering particle's velocity
    // takes its place for one call.
    const Vector3 kept = std::exchange(emitterVelocity, velocity);
    // Add places particles relative to the frame's origin, so the offset is the way from there to
    // the position. For an object at (10, 0, 0) in world space and a position of (12, 5, 0) it is
    // (2, 5, 0).
    Add(subCount, position - Frame().Translation());
    emitterVelocity = kept;
}

void ParticleSystem::OnFrame() {
    const float seconds = World::Current().DeltaTime();
    const bool isIdle =
        !emitting && particles.empty() && inherit == 0;  // else it follows its emitter's velocity
    // Advance divides by the time passed, so a frame without any must not reach it.
    if (seconds > 0 && !isIdle) Advance(seconds);
}

void ParticleSystem::Advance(float seconds) {
    const Vector3 position = GetObject().Position(), moved = position - lastPosition;
    emitterVelocity = moved / seconds;
    lastPosition = position;
    // Runs before the emission, so particles emitted below start at age 0 and are first moved in
    // the next step.
    Simulate(seconds);
    if (emitting) EmitDue(seconds, moved);
}

void ParticleSystem::Simulate(float seconds) {
    // The noise is costly and changes slowly, so the particles take turns at it.
    constexpr std::size_t kTurbulenceStride = 4;
    const std::size_t turn = steps++ % kTurbulenceStride;
    for (std::size_t i = 0; i < particles.size();) {
        Particle& p = particles[i];
        p.age += seconds;
        if (p.age >= p.life) {
            for (const auto& other : onDeath) {
                if (other) other->EmitAt(p.position, p.velocity);
            }
            // The last particle fills the gap, which avoids shifting the list but changes its
            // order. The index stays put so that the moved particle gets its own update in this
            // step.
            particles[i] = particles.back();
            particles.pop_back();
            continue;
        }
        p.velocity.y -= 9.81f * gravity * seconds;
        // Without the limit, a drag of 5 and a step of 0.3 seconds would give a factor of -0.5 and
        // reverse the motion.
        p.velocity *= std::max(0.0f, 1 - drag * seconds);
        if (turbulence > 0 && i % kTurbulenceStride == turn) {
            const Vector3 at = p.position * 0.7f;
            const float t = time * 0.5f;
            // A particle gets this push in one step out of four, so the push is multiplied by the
            // stride to make up for the others.
            p.velocity += Vector3{PerlinNoise(at.y + t, at.z) - 0.5f, PerlinNoise(at.z + t, at.x) - 0.5f,
                                  PerlinNoise(at.x + t, at.y) - 0.5f} *
                          (turbulence * 8 * seconds * kTurbulenceStride);
        }
        p.position += p.velocity * seconds;
        p.rotation += p.spin * seconds;
        ++i;
    }
}

void ParticleSystem::EmitDue(float seconds, Vector3 moved) {
    const float before = time;
    time += seconds;
    if (emission) {
        for (const Burst& burst : bursts) {
            // The start of the interval is excluded and its end included, so consecutive frames do
            // not fire a burst twice. Bursts at or after the duration do not fire here.
            if (burst.time > before && burst.time <= time && burst.time < duration) Add(burst.count, {});
        }
        // Fractions carry over to later frames. A rate of 30 at 60 frames per second adds half a
        // particle per frame, so one is emitted every second frame.
        emissionDebt += rate * seconds + ratePerMetre * Length(moved);
        const int count = static_cast<int>(emissionDebt);
        emissionDebt -= static_cast<float>(count);
        // Spread along the emitter's path in this frame.
        for (int i = 0; i < count; ++i)
            Add(1, worldSpace ? moved * (-float(i) / count) : Vector3());
    }
    // The clock also runs with emission switched off, so a system that does not loop still ends.
    if (time < duration) return;
    if (!looping) {
        emitting = false;
        return;
    }
    // Keeps the overshoot, so loops do not drift: with a duration of 5, a time of 5.1 becomes 0.1.
    // The lower limit avoids a remainder by zero.
    time = std::fmod(time, std::max(duration, 0.01f));
    if (!emission) return;
    for (const Burst& burst : bursts) {
        // Catches bursts in the part of the new pass that has already gone by, including those at
        // 0, which the next frame's interval would leave out.
        if (burst.time <= time) Add(burst.count, {});
    }
}

// --- Rendering

const Matrix4* ParticleSystem::WorldTransform() const {
    static const Matrix4 world;
    // Particles in world space need no further transform, hence the identity.
    return worldSpace ? &world : &GetObject().LocalToWorld();
}

void ParticleSystem::Prepare() {
    // A lower quality may allow fewer than there are.
    if (Count() > maxParticles)
        particles.erase(particles.begin() + std::max(maxParticles, 0), particles.end());
    if (particles.empty()) return;
    if (!SharedMaterial()) SetSharedMaterial(Material::BuiltIn(mesh ? "ParticleMesh" : "Particle"));
    mesh ? FillInstances() : FillQuads();
    // Renderers report their bounds in local space.
    Vector3 low = particles[0].position, high = low;
    float largest = 0;
    for (const Particle& p : particles) {
        low = ComponentMin(low, p.position);
        high = ComponentMax(high, p.position);
        largest = std::max(largest, p.size);
    }
    // The box so far holds only centres, while a quad's corners reach about 0.71 of its size away
    // from them, and stretching takes them further.
    const Vector3 margin = Vector3::One() * (largest * 1.5f + stretch);
    const Bounds box = Bounds::FromMinMax(low - margin, high + margin);
    bounds = worldSpace ? Transformed(box, GetObject().WorldToLocal()) : box;
    BoundsChanged();
}

void ParticleSystem::FillInstances() {
    instances.clear();
    for (const Particle& p : particles) {
        const float progress = p.age / p.life;
        // An empty curve means a constant size.
        const float size = p.size * (sizeOverLife.Keys().empty() ? 1 : sizeOverLife.At(progress));
        const Color color = ToColor(p.color) * colorOverLife.At(progress);
        const Matrix4 transform =
            Matrix4::Compose(p.position, Quaternion::AngleAxis(p.rotation, p.axis), Vector3::One() * size);
        // The fourth component carries the glow in place of the colour's alpha.
        instances.push_back({transform, {color.r, color.g, color.b, glow}});
    }
}

void ParticleSystem::FillQuads() {
    static const PropertyName kLighting("_Lighting");
    // The indices depend only on the capacity, so they are rebuilt just when maxParticles changes.
    // Each particle owns four vertices; the second one uses 4 5 6 and 4 6 7.
    if (const std::size_t count = static_cast<std::size_t>(maxParticles) * 4; quads.Capacity() != count) {
        std::vector<std::uint32_t> indices;
        for (std::uint32_t i = 0; i < count; i += 4) {
            for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
                indices.push_back(i + corner);
        }
        quads.Allocate(count, indices);
    }
    SetBillboardProperties(Overrides(), texture ? texture : Texture::SoftDot(), additive, glow);
    Overrides().SetFloat(kLighting, lighting);

    std::size_t at = 0;
    for (const Particle& p : particles) {
        const float progress = p.age / p.life;
        // Half the size, because the corners run from -1 to 1.
        const float half = 0.5f * p.size * (sizeOverLife.Keys().empty() ? 1 : sizeOverLife.At(progress));
        const Color32 color = ToColor32(ToColor(p.color) * colorOverLife.At(progress));
        const int frames = columns * rows;
        // Plays the texture's frames once over the particle's life: with 4 columns and 2 rows, a
        // progress of 0.6 gives frame 4. The limit catches rounding up to the frame count.
        const int frame = std::min(static_cast<int>(progress * frames), frames - 1);
        // Frames count from the top left while v grows upwards, so v is the lower edge of the
        // frame's cell. With 4 columns and 2 rows, frame 0 has v = 0.5 and frame 4 has u = 0 and v
        // = 0.
        const float u = float(frame % columns) / columns, v = 1 - float(frame / columns + 1) / rows;
        const float turn = p.rotation * kRadians, c = std::cos(turn) * half, s = std::sin(turn) * half;
        const Vector3 axis = p.velocity * stretch;
        for (const Vector2 corner : {Vector2{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}) {
            // Stretched quads ignore the rotation. Their corners carry the scaled velocity
            // instead, with -1 or 1 to tell the two ends apart.
            const Vector2 out = stretch > 0
                                    ? corner * half
                                    : Vector2{corner.x * c - corner.y * s, corner.x * s + corner.y * c};
            const Vector2 uv = {u + (corner.x + 1) / 2 / columns, v + (corner.y + 1) / 2 / rows};
            quads.SetVertex(at++, p.position, color, uv, out,
                            {axis.x, axis.y, axis.z, stretch > 0 ? corner.y : 0});
        }
    }
    quads.Upload(at, particles.size());
}

}  // namespace engine

ENGINE_MEMBERS(engine::ParticleSystem::Burst) {
    members.Field("time", &Burst::time);
    members.Field("count", &Burst::count);
}
// Lists the settings only. Running state such as the particles, the clock and the emission debt is
// left out.
ENGINE_MEMBERS(engine::ParticleSystem, engine::Renderer) {
    members.Field("duration", &ParticleSystem::duration);
    members.Field("looping", &ParticleSystem::looping);
    members.Field("playOnCreate", &ParticleSystem::playOnCreate);
    members.Field("emission", &ParticleSystem::emission);
    members.Field("warmUp", &ParticleSystem::warmUp);
    members.Field("rate", &ParticleSystem::rate);
    members.Field("ratePerMetre", &ParticleSystem::ratePerMetre);
    members.Field("bursts", &ParticleSystem::bursts);
    members.Field("maxParticles", &ParticleSystem::maxParticles);
    members.Field("shape", &ParticleSystem::shape);
    members.Field("radius", &ParticleSystem::radius);
    members.Field("angle", &ParticleSystem::angle);
    members.Field("box", &ParticleSystem::box);
    members.Field("worldSpace", &ParticleSystem::worldSpace);
    members.Field("lifetime", &ParticleSystem::lifetime);
    members.Field("speed", &ParticleSystem::speed);
    members.Field("size", &ParticleSystem::size);
    members.Field("rotation", &ParticleSystem::rotation);
    members.Field("spin", &ParticleSystem::spin);
    members.Field("startColor", &ParticleSystem::startColor);
    members.Field("inherit", &ParticleSystem::inherit);
    members.Field("gravity", &ParticleSystem::gravity);
    members.Field("drag", &ParticleSystem::drag);
    members.Field("turbulence", &ParticleSystem::turbulence);
    members.Field("sizeOverLife", &ParticleSystem::sizeOverLife);
    members.Field("colorOverLife", &ParticleSystem::colorOverLife);
    members.Field("texture", &ParticleSystem::texture);
    members.Field("columns", &ParticleSystem::columns);
    members.Field("rows", &ParticleSystem::rows);
    members.Field("additive", &ParticleSystem::additive);
    members.Field("glow", &ParticleSystem::glow);
    members.Field("lighting", &ParticleSystem::lighting);
    members.Field("stretch", &ParticleSystem::stretch);
    members.Field("mesh", &ParticleSystem::mesh);
    members.Field("onBirth", &ParticleSystem::onBirth);
    members.Field("onDeath", &ParticleSystem::onDeath);
    members.Field("subCount", &ParticleSystem::subCount);
}
