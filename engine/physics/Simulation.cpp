#include "engine/physics/Simulation.h"

#include "engine/base/Log.h"
#include "engine/physics/Joint.h"

namespace engine {
namespace {

constexpr float kMargin = 0.02f;     // speculative contacts are created this far apart
constexpr float kTouching = 0.005f;  // allowed penetration at rest
constexpr float kLeafMargin = 0.3f;  // fattened AABBs, so that the tree changes less often
constexpr float kCalmSpeed = 0.1f, kCalmSeconds = 0.5f;
constexpr float kAngularDamping = 0.05f;
constexpr float kStep = World::kPhysicsStep;

std::unique_ptr<Simulation> instance;

bool IsFinite(Quaternion q) {
    return std::isfinite(q.x) && std::isfinite(q.y) && std::isfinite(q.z) && std::isfinite(q.w);
}

/// Where the scale is 0, so is the result.
Vector3 Unscaled(Vector3 v, Vector3 scale) {
    const auto part = [](float value, float by) { return std::abs(by) > 1e-6f ? value / by : 0; };
    return {part(v.x, scale.x), part(v.y, scale.y), part(v.z, scale.z)};
}

float Combine(float a, CombineMode modeA, float b, CombineMode modeB) {
    switch (std::max(modeA, modeB)) {
        case CombineMode::Average:
            return (a + b) / 2;
        case CombineMode::Minimum:
            return std::min(a, b);
        case CombineMode::Multiply:
            return a * b;
        case CombineMode::Maximum:
            return std::max(a, b);
    }
    return 0;
}

bool IsOnSide(const Contact& contact, Vector3 normal) {
    return Dot(contact.normal, normal) >= 0.9f;
}

/// Of those on that side; null when all lie close to chosen ones.
const Contact* FarthestFrom(const btPersistentManifold& chosen, Vector3 side,
                            const std::vector<Contact>& contacts) {
    const Contact* farthest = nullptr;
    float most = 0.01f;
    for (const Contact& contact : contacts) {
        if (!IsOnSide(contact, side)) continue;
        float apart = INFINITY;
        for (int i = 0; i < chosen.getNumContacts(); ++i) {
            const Vector3 other = FromBullet(chosen.getContactPoint(i).m_positionWorldOnB);
            apart = std::min(apart, LengthSquared(other - contact.point));
        }
        if (apart <= most) continue;
        most = apart;
        farthest = &contact;
    }
    return farthest;
}

/// Warm starting: the solver begins with the previous step's impulses.
class OldImpulses {
public:
    explicit OldImpulses(const Pair& pair) {
        for (int i = 0; i < pair.manifoldCount; ++i) {
            for (int k = 0; k < pair.manifolds[i].getNumContacts(); ++k) {
                const btManifoldPoint& point = pair.manifolds[i].getContactPoint(k);
                impulses[count++] = {point.m_localPointA, point.m_appliedImpulse,
                                     point.m_appliedImpulseLateral1, point.m_appliedImpulseLateral2};
            }
        }
    }
    void GiveTo(btManifoldPoint& point) const {
        for (int i = 0; i < count; ++i) {
            if (impulses[i].at.distance2(point.m_localPointA) > 0.01f) continue;
            point.m_appliedImpulse = impulses[i].push;
            point.m_appliedImpulseLateral1 = impulses[i].slideA;
            point.m_appliedImpulseLateral2 = impulses[i].slideB;
            return;
        }
    }

private:
    struct Impulse {
        btVector3 at;
        float push, slideA, slideB;
    };
    std::array<Impulse, 12> impulses;
    int count = 0;
};

RigidBody* NearestBody(const SceneObject& object) {
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        if (auto* body = at->Get<RigidBody>(); body && body->IsRunning()) return body;
    }
    return nullptr;
}

/// Safe when a callback removes colliders.
template <class Act>
void ForEachColliderOf(BodyState& body, Act&& act) {
    for (ColliderState* collider : std::vector(body.colliders)) {
        if (std::find(body.colliders.begin(), body.colliders.end(), collider) != body.colliders.end())
            act(*collider);
    }
}

}  // namespace

// --- Colliders

bool ColliderState::IsDynamic() const {
    return body && body->IsDynamic();
}

void ColliderState::UpdateShape() {
    const Vector3 now = Object().WorldScale();
    if (!IsFinite(now) || (!shapeChanged && LengthSquared(now - scale) <= 1e-8f * LengthSquared(scale)))
        return;
    shapeChanged = false;
    transformVersion = 0;
    scale = now;
    center = {};
    localRotation = {};
    shape = owner.MakeShape(scale, center, localRotation);
    const Aabb reach = shape.Bounds(Pose());
    if (!IsFinite(reach.min) || !IsFinite(reach.max) || !IsFinite(center)) {
        LogError("{0}: the collider touches nothing, its size is not a number", Object().Path());
        shape = {};
        center = {};
    }
    if (body) body->massChanged = true;
}

Pose ColliderState::ScenePose() const {
    const Quaternion rotation = Object().Rotation();
    return Pose::At(Object().Position() + rotation * Scale(center, scale), rotation * localRotation);
}

bool ColliderState::Update() {
    const std::uint32_t version = Object().TransformVersion();
    if (!shapeChanged && version == transformVersion) return false;
    UpdateShape();
    transformVersion = version;
    const Pose now = ScenePose();
    if (!IsFinite(now.origin) || !IsFinite(now.x) || !IsFinite(now.y)) {
        LogError("{0}: the collider stays where it was, its new place is not a number", Object().Path());
        return false;
    }
    pose = now;
    box = shape.Bounds(pose);
    if (body) local = Pose::At(body->position, body->rotation).Relative(pose);
    return true;
}

// --- Bodies

BodyState::BodyState(RigidBody& owner)
    : owner(owner), bullet(btRigidBody::btRigidBodyConstructionInfo(1, nullptr, nullptr)) {}

void BodyState::WakeUp() {
    asleep = false;
    restSeconds = 0;
}

void BodyState::SyncBulletBody() {
    const Vector3 middle = position + rotation * offset;
    bullet.setCenterOfMassTransform(
        btTransform(btQuaternion(rotation.x, rotation.y, rotation.z, rotation.w), ToBullet(middle)));
    bullet.updateInertiaTensor();
}

void BodyState::UpdateMass() {
    massChanged = false;
    const Vector3 written = Object().WorldScale(), scale = IsFinite(written) ? written : Vector3::One();
    float volume = 0;
    Vector3 middle;
    for (const ColliderState* collider : colliders) {
        if (collider->owner.IsTrigger()) continue;
        volume += collider->shape.Volume();
        middle += collider->local.ToWorld(collider->shape.Centroid()) * collider->shape.Volume();
    }
    if (owner.ownCenterOfMass)
        center = owner.centerOfMass;
    else if (volume > 0)
        center = Unscaled(middle / volume, scale);
    else
        center = {};

    offset = Scale(center, scale);

    // The inertia tensor is diagonal in the body's axes: vehicles and crates are built along them.
    Vector3 inertia = volume > 0 ? Vector3() : Vector3::One() * (0.1f * owner.mass);
    for (const ColliderState* collider : colliders) {
        if (collider->owner.IsTrigger() || volume <= 0) continue;
        const Pose& at = collider->local;
        const Vector3 own = collider->shape.Inertia();
        const Vector3 off = at.ToWorld(collider->shape.Centroid()) - offset;
        const Vector3 turned =
            Scale(at.x, at.x) * own.x + Scale(at.y, at.y) * own.y + Scale(at.z, at.z) * own.z;
        inertia += (turned + Vector3::One() * LengthSquared(off) - Scale(off, off)) *
                   (owner.mass * collider->shape.Volume() / volume);
    }
    // Nothing pulls a kinematic body along.
    bullet.setMassProps(IsDynamic() ? owner.mass : 0, ToBullet(IsDynamic() ? inertia : Vector3()));
    SyncBulletBody();
}

void BodyState::Show(Vector3 at, Quaternion turned) {
    SceneObject& object = Object();
    object.SetPose(at, turned);
    shownPosition = object.Position();
    shownRotation = object.Rotation();
    transformVersion = object.TransformVersion();
}

void BodyState::ReadTransform() {
    SceneObject& object = Object();
    const std::uint32_t version = object.TransformVersion();
    if (version == transformVersion) return;
    transformVersion = version;
    const Vector3 writtenPosition = object.Position();
    const Quaternion writtenRotation = object.Rotation();
    if (!IsFinite(writtenPosition) || !IsFinite(writtenRotation)) {
        LogError("{0}: the body stays where it was, its new place is not a number", object.Path());
        return Show(position, rotation);
    }
    // Only the written part counts: the other may lag behind the body through interpolation.
    Teleport(writtenPosition == shownPosition ? position : writtenPosition,
             writtenRotation == shownRotation ? rotation : writtenRotation);
}

void BodyState::Teleport(Vector3 newPosition, Quaternion newRotation) {
    if (newPosition != position) position = lastPosition = newPosition;
    if (newRotation != rotation) rotation = lastRotation = newRotation;
    shownPosition = Object().Position();
    shownRotation = Object().Rotation();
    transformVersion = Object().TransformVersion();
    moved = true;
    WakeUp();
    SyncBulletBody();
}

// --- The simulation as a whole

Simulation& Simulation::Current() {
    if (!instance) instance.reset(new Simulation);
    return *instance;
}

const Simulation& Simulation::ForQueries() {
    Simulation& simulation = Current();
    if (!simulation.changed.empty()) simulation.RemakeShapes();
    return simulation;
}

Simulation::Simulation() : ground(btRigidBody::btRigidBodyConstructionInfo(0, nullptr, nullptr)) {
    layers.fill(~0u);
    solverInfo.m_timeStep = kStep;
    solverInfo.m_splitImpulse = true;  // depenetration adds no velocity
    solverInfo.m_splitImpulsePenetrationThreshold = 0;
    solverInfo.m_linearSlop = kTouching;
    solverInfo.m_restitutionVelocityThreshold = 1;
    solverInfo.m_leastSquaresResidualThreshold = 1e-6f;  // iterations end once corrections are below 1 mm/s
    World& world = World::Current();
    world.Add(FrameStage::StepBegins, {this, &Simulation::OnStepBegins});
    world.Add(FrameStage::Simulate, {this, &Simulation::OnSimulate});
    world.Add(FrameStage::StepsDone, {this, &Simulation::OnStepsDone});
    world.Ended.Add(this, &Simulation::OnWorldEnded);
}

Simulation::~Simulation() = default;

void Simulation::OnWorldEnded() {
    instance.reset();
}

void Simulation::Add(BodyState& body) {
    body.running = body.massChanged = body.moved = true;
    body.position = body.lastPosition = body.shownPosition = body.Object().Position();
    body.rotation = body.lastRotation = body.shownRotation = body.Object().Rotation();
    body.transformVersion = body.Object().TransformVersion();
    body.WakeUp();
    body.UpdateMass();
    bodies.push_back(&body);
}

void Simulation::Remove(BodyState& body) {
    std::erase(bodies, &body);
    body.running = false;
    // Those that are switched off with it leave it themselves.
    ForEachColliderOf(body, [&](ColliderState& collider) {
        if (collider.Object().IsActiveInTree()) FindBody(collider);
    });
    body.bullet.setLinearVelocity({0, 0, 0});
    body.bullet.setAngularVelocity({0, 0, 0});
    body.bullet.clearForces();
}

void Simulation::Add(ColliderState& collider) {
    RigidBody* const body = NearestBody(collider.Object());
    collider.body = body ? body->state.get() : nullptr;
    (body ? body->state->colliders : loose).push_back(&collider);
    collider.running = collider.moved = collider.shapeChanged = true;
    collider.Update();
    if (!body || body->AreCollisionsOn()) UpdateBox(collider);
}

void Simulation::Remove(ColliderState& collider) {
    BodyState* const body = std::exchange(collider.body, nullptr);
    std::erase(body ? body->colliders : loose, &collider);
    std::erase(changed, &collider);
    if (body) body->massChanged = true;
    collider.running = false;
    TakeOut(collider);  // last: a callback may add it again
}

void Simulation::TakeOut(ColliderState& collider) {
    if (collider.leaf) collider.tree->nodes.remove(std::exchange(collider.leaf, nullptr));
    EndPairs(collider);
}

void Simulation::EndPairs(ColliderState& collider) {
    while (!collider.pairs.empty())
        End(*collider.pairs.back());
    collider.moved = true;
}

void Simulation::SwitchCollisions(BodyState& body) {
    ForEachColliderOf(body, [&](ColliderState& collider) {
        if (body.owner.AreCollisionsOn())
            UpdateBox(collider);
        else
            TakeOut(collider);
    });
    body.moved = true;
}

void Simulation::UpdateBox(ColliderState& collider) {
    const Aabb box = collider.body ? collider.box.Expanded(kLeafMargin) : collider.box;
    btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(box.min), ToBullet(box.max));
    if (!collider.leaf) {
        constexpr float kHugeDiagonal = 60;
        collider.tree = &trees[collider.body                                ? kMoving
                               : Distance(box.min, box.max) < kHugeDiagonal ? kStatic
                                                                            : kHuge];
        collider.leaf = collider.tree->nodes.insert(volume, &collider);
        ++collider.tree->insertions;
    } else if (!collider.leaf->volume.Contain(
                   btDbvtVolume::FromMM(ToBullet(collider.box.min), ToBullet(collider.box.max)))) {
        collider.tree->nodes.update(collider.leaf, volume);
    }
}

void Simulation::FindBodies(const SceneObject& top) {
    for (Collider* collider : top.GetAllInChildren<Collider>())
        FindBody(*collider->state);
}

void Simulation::FindBody(ColliderState& collider) {
    RigidBody* const body = NearestBody(collider.Object());
    if (!collider.running || collider.body == (body ? body->state.get() : nullptr)) return;
    Remove(collider);
    // Unless a callback disabled or re-enabled it.
    if (collider.owner.IsRunning() && !collider.running) Add(collider);
}

// --- A step

void Simulation::OnStepBegins() {
    // Hooks that nudge an object must start from the body's pose, not the interpolated one.
    for (BodyState* body : bodies) {
        body->ReadTransform();
        if (std::exchange(body->shownBehind, false)) body->Show(body->position, body->rotation);
    }
}

void Simulation::OnSimulate() {
    ++step;
    ReadTransforms();
    FindPairs();
    UpdatePairs();
    FindIslands();
    Solve();
    for (std::size_t i = 0; i < bodies.size(); ++i) {
        if (bodies[i]->IsActive()) Move(*bodies[i]);
    }
    BreakJoints();
    NotifyContacts();
}

void Simulation::OnStepsDone() {
    const float fraction = World::Current().StepFraction();
    for (BodyState* body : bodies) {
        const bool behind = body->owner.IsInterpolated() && body->IsActive();
        if (!behind && !body->shownBehind) continue;
        body->ReadTransform();
        if (behind)
            body->Show(Lerp(body->lastPosition, body->position, fraction),
                       Slerp(body->lastRotation, body->rotation, fraction));
        else
            body->Show(body->position, body->rotation);
        body->shownBehind = behind;
    }
}

void Simulation::RemakeShapes() {
    for (std::size_t i = 0; i < changed.size(); ++i) {
        ColliderState& collider = *changed[i];
        if (!collider.Update()) continue;  // it changed twice
        collider.moved = true;
        if (collider.leaf) UpdateBox(collider);
    }
    changed.clear();
}

void Simulation::ReadTransforms() {
    RemakeShapes();
    for (BodyState* body : bodies) {
        body->ReadTransform();
        for (ColliderState* collider : body->colliders) {
            if (!collider->Object().IsDescendantOf(body->Object())) strays.push_back(collider);
            if (collider->Update()) body->moved = true;
            if (collider->leaf) UpdateBox(*collider);
        }
        if (body->massChanged) {
            body->UpdateMass();
            body->WakeUp();
        }
    }
    for (ColliderState* collider : loose) {
        if (!collider->Update()) continue;
        if (NearestBody(collider->Object())) strays.push_back(collider);
        collider->moved = true;
        UpdateBox(*collider);
    }
    // Their objects got other parents.
    for (ColliderState* collider : strays)
        FindBody(*collider);
    strays.clear();
    // A teleported body wakes what is joined to it.
    for (const Joint* joint : joints) {
        BodyState *own = joint->Own(), *other = joint->Other();
        if (!own || !other || (!own->moved && !other->moved)) continue;
        own->WakeUp();
        other->WakeUp();
    }
    for (BroadPhaseTree& tree : trees) {
        if (tree.insertions <= 32) continue;
        tree.nodes.optimizeTopDown(2);
        tree.insertions = 0;
    }
}

bool Simulation::CanCollide(const ColliderState& a, const ColliderState& b) const {
    if (a.body == b.body || !(layers[a.Object().Layer() & 31] >> (b.Object().Layer() & 31) & 1)) return false;
    if (a.owner.IsTrigger() || b.owner.IsTrigger()) return true;
    if (!a.IsDynamic() && !b.IsDynamic()) return false;
    return std::none_of(joints.begin(), joints.end(), [&](const Joint* joint) {
        const BodyState *own = joint->Own(), *other = joint->Other();
        return (own == a.body && other == b.body) || (own == b.body && other == a.body);
    });
}

void Simulation::FindPairs() {
    for (BodyState* body : bodies) {
        const bool all = std::exchange(body->moved, false) || body->IsActive();
        const auto needsPairs = [&](const ColliderState* collider) { return all || collider->moved; };
        if (std::ranges::none_of(body->colliders, needsPairs)) continue;
        // One query serves all of its colliders.
        Aabb box;
        for (const ColliderState* collider : body->colliders) {
            if (collider->leaf) box.Include(collider->box);
        }
        FindCandidates(box, body);
        for (ColliderState* collider : body->colliders) {
            if (needsPairs(collider)) FindPairsOf(*collider);
        }
    }
    for (ColliderState* collider : loose) {
        if (!collider->moved) continue;
        FindCandidates(collider->box, nullptr);
        FindPairsOf(*collider);
    }
}

void Simulation::FindCandidates(const Aabb& box, const BodyState* except) {
    candidates.clear();
    ForEachIn(box.Expanded(kMargin), kAllLayers, Triggers::Find, [&](ColliderState& other) {
        if (other.body != except) candidates.push_back(&other);
    });
}

void Simulation::FindPairsOf(ColliderState& collider) {
    collider.moved = false;
    collider.searched = step;
    if (!collider.leaf) return;
    const Aabb box = collider.box.Expanded(kMargin);
    for (ColliderState* candidate : candidates) {
        ColliderState& other = *candidate;
        if (!box.Overlaps(other.box) || !CanCollide(collider, other)) continue;
        const ColliderState& shorter = collider.pairs.size() < other.pairs.size() ? collider : other;
        const auto known = std::find_if(shorter.pairs.begin(), shorter.pairs.end(), [&](const Pair* pair) {
            return (pair->a == &collider && pair->b == &other) || (pair->a == &other && pair->b == &collider);
        });
        if (known != shorter.pairs.end()) {
            (*known)->seen = step;
            continue;
        }
        if (freePairs.empty()) freePairs.push_back(&pairMemory.emplace_back());
        Pair& pair = *freePairs.back();
        freePairs.pop_back();
        pair.a = &collider;
        pair.b = &other;
        pair.bodyA = collider.body;
        pair.bodyB = other.body;
        pair.seen = step;
        pair.isTrigger = collider.owner.IsTrigger() || other.owner.IsTrigger();
        pair.touching = pair.notified = pair.notifying = pair.ended = false;
        pair.manifoldCount = 0;
        collider.pairs.push_back(&pair);
        other.pairs.push_back(&pair);
        pairs.push_back(&pair);
    }
}

void Simulation::UpdatePairs() {
    for (Pair* pair : pairs) {
        if (pair->ended) continue;
        ColliderState &a = *pair->a, &b = *pair->b;
        const bool carried = pair->touching && !pair->isTrigger;
        if (pair->seen != step) {
            // Two that rest stay as they were, unless one changed its layer.
            if (a.searched != step && b.searched != step && CanCollide(a, b)) continue;
            pair->seen = 0;
            pair->touching = false;
            pair->manifoldCount = 0;
        } else if (pair->isTrigger) {
            pair->touching = Overlap(a.shape, a.pose, b.shape, b.pose);
        } else {
            UpdateContacts(*pair);
        }
        if (!carried || pair->touching) continue;  // else what lay there falls
        for (const ColliderState* collider : {&a, &b}) {
            if (collider->body && collider->body->asleep) collider->body->WakeUp();
        }
    }
}

void Simulation::UpdateContacts(Pair& pair) {
    const auto velocity = [](const BodyState* body) {
        return body ? FromBullet(body->bullet.getLinearVelocity()) : Vector3();
    };
    contacts.clear();
    FindContacts(pair.a->shape, pair.a->pose, pair.b->shape, pair.b->pose, kMargin, contacts);
    pair.approach = velocity(pair.b->body) - velocity(pair.a->body);
    pair.touching = std::any_of(contacts.begin(), contacts.end(),
                                [](const Contact& contact) { return contact.distance < kTouching; });
    KeepContacts(pair);
}

/// Manifold reduction: for each contact direction, keeps the deepest point and those farthest from it.
void Simulation::KeepContacts(Pair& pair) {
    const ColliderState &a = *pair.a, &b = *pair.b;
    const PhysicsMaterial &materialA = a.owner.Material(), &materialB = b.owner.Material();
    btManifoldPoint usual;
    usual.m_combinedFriction =
        Combine(materialA.friction, materialA.frictionCombine, materialB.friction, materialB.frictionCombine);
    usual.m_combinedRestitution =
        Combine(materialA.bounce, materialA.bounceCombine, materialB.bounce, materialB.bounceCombine);
    usual.m_combinedRollingFriction = usual.m_combinedSpinningFriction = 0;
    const auto pushOut = [](const ColliderState& c) {
        return c.IsDynamic() ? c.body->owner.MaxDepenetrationSpeed() : INFINITY;
    };
    const float deepest = -std::min(pushOut(a), pushOut(b)) * kStep / solverInfo.m_erp2 - kTouching;
    const auto bullet = [&](const ColliderState& c) { return c.IsDynamic() ? &c.body->bullet : &ground; };

    const OldImpulses old(pair);
    pair.manifoldCount = 0;
    while (!contacts.empty() && pair.manifoldCount < static_cast<int>(pair.manifolds.size())) {
        btPersistentManifold& manifold = pair.manifolds[pair.manifoldCount++];
        manifold.setBodies(bullet(a), bullet(b));
        manifold.setNumContacts(0);
        manifold.setContactProcessingThreshold(BT_LARGE_FLOAT);
        const Contact* next =
            &*std::min_element(contacts.begin(), contacts.end(),
                               [](const Contact& a, const Contact& b) { return a.distance < b.distance; });
        const Vector3 side = next->normal;
        for (int count = 0; next && count < MANIFOLD_CACHE_SIZE;
             next = FarthestFrom(manifold, side, contacts)) {
            manifold.setNumContacts(++count);
            btManifoldPoint& point = manifold.getContactPoint(count - 1);
            point = usual;
            point.m_positionWorldOnB = ToBullet(next->point);
            point.m_positionWorldOnA = ToBullet(next->point + next->normal * next->distance);
            point.m_normalWorldOnB = ToBullet(next->normal);
            point.m_distance1 = std::max(next->distance, deepest);
            point.m_localPointA = ToBullet(a.pose.ToLocal(next->point));
            old.GiveTo(point);
        }
        std::erase_if(contacts, [&](const Contact& contact) { return IsOnSide(contact, side); });
    }
}

/// Simulation islands (union-find): bodies in contact sleep and wake together.
void Simulation::FindIslands() {
    for (std::size_t i = 0; i < bodies.size(); ++i)
        bodies[i]->island = static_cast<int>(i);
    const auto islandOf = [&](const BodyState* body) {
        int island = body->island;
        while (bodies[island]->island != island)
            island = bodies[island]->island = bodies[bodies[island]->island]->island;
        return island;
    };
    const auto join = [&](BodyState* a, BodyState* b) {
        if (!a || !b || !a->running || !b->running) return;
        if (a->IsDynamic() && b->IsDynamic()) {
            const int islandA = islandOf(a), islandB = islandOf(b);
            bodies[std::max(islandA, islandB)]->island = std::min(islandA, islandB);
        }
    };
    for (const Pair* pair : pairs) {
        if (pair->ended || pair->isTrigger || !pair->touching) continue;
        join(pair->a->body, pair->b->body);
        // A teleported body wakes what rests on it.
        for (const auto& [mover, other] : {std::pair(pair->a, pair->b), std::pair(pair->b, pair->a)}) {
            if (!mover->IsDynamic() && mover->searched == step && other->IsDynamic()) other->body->WakeUp();
        }
    }
    for (Joint* joint : joints)
        join(joint->Own(), joint->Other());

    islandAwake.assign(bodies.size(), false);
    for (const BodyState* body : bodies) {
        if (body->IsDynamic() && body->restSeconds < kCalmSeconds) islandAwake[islandOf(body)] = true;
    }
    for (BodyState* body : bodies) {
        if (!body->IsDynamic()) continue;
        const bool awake = islandAwake[islandOf(body)];
        if (awake && body->asleep) body->WakeUp();
        if (!awake && !body->asleep) {
            body->asleep = true;
            body->lastPosition = body->position;
            body->lastRotation = body->rotation;
            body->bullet.setLinearVelocity({0, 0, 0});
            body->bullet.setAngularVelocity({0, 0, 0});
        }
    }
}

void Simulation::Solve() {
    solvedBodies.clear();
    solvedManifolds.clear();
    solvedJoints.clear();
    for (BodyState* body : bodies) {
        if (!body->IsActive()) continue;
        body->bullet.applyCentralForce(ToBullet(gravity * body->owner.Mass()));
        body->bullet.setAngularVelocity(body->bullet.getAngularVelocity() * (1 - kAngularDamping * kStep));
        solvedBodies.push_back(&body->bullet);
    }
    if (solvedBodies.empty()) return;
    const auto isActive = [](const ColliderState& collider) {
        return collider.body && collider.body->IsActive();
    };
    for (Pair* pair : pairs) {
        if (pair->ended || (!isActive(*pair->a) && !isActive(*pair->b))) continue;
        for (int i = 0; i < pair->manifoldCount; ++i)
            solvedManifolds.push_back(&pair->manifolds[i]);
    }
    for (Joint* joint : joints) {
        if (btTypedConstraint* constraint = joint->Constraint(ground)) solvedJoints.push_back(constraint);
    }
    solver.solveGroup(solvedBodies.data(), static_cast<int>(solvedBodies.size()), solvedManifolds.data(),
                      static_cast<int>(solvedManifolds.size()), solvedJoints.data(),
                      static_cast<int>(solvedJoints.size()), solverInfo, nullptr, nullptr);
}

void Simulation::Move(BodyState& body) {
    btRigidBody& bullet = body.bullet;
    bullet.clearForces();
    const Vector3 velocity = FromBullet(bullet.getLinearVelocity()),
                  spin = FromBullet(bullet.getAngularVelocity());
    btTransform next;
    bullet.predictIntegratedTransform(kStep, next);
    const Vector3 from = FromBullet(bullet.getCenterOfMassPosition());
    const btQuaternion turned = next.getRotation();
    const Quaternion rotation = {turned.x(), turned.y(), turned.z(), turned.w()};
    if (!IsFinite(velocity) || !IsFinite(spin) || !IsFinite(FromBullet(next.getOrigin())) ||
        !IsFinite(rotation)) {
        LogError("{0}: the body stops where it is, it was pushed beyond all numbers", body.Object().Path());
        bullet.setLinearVelocity({0, 0, 0});
        bullet.setAngularVelocity({0, 0, 0});
        return body.SyncBulletBody();
    }
    const Vector3 motion = FromBullet(next.getOrigin()) - from;
    if (body.owner.Detection() == CollisionDetection::Continuous)
        next.setOrigin(ToBullet(from + motion * SweepDistance(body, motion)));
    bullet.proceedToTransform(next);

    body.lastPosition = body.position;
    body.lastRotation = body.rotation;
    body.rotation = rotation;
    body.position = FromBullet(next.getOrigin()) - rotation * body.offset;
    body.Show(body.position, body.rotation);
    // By displacement, since depenetration moves a body without velocity.
    const bool isResting = Distance(body.position, body.lastPosition) < kCalmSpeed * kStep &&
                           LengthSquared(spin) < kCalmSpeed * kCalmSpeed;
    body.restSeconds = isResting ? body.restSeconds + kStep : 0;

    const Pose at = Pose::At(body.position, body.rotation);
    for (ColliderState* collider : body.colliders) {
        collider->pose = at * collider->local;
        collider->box = collider->shape.Bounds(collider->pose);
        if (collider->leaf) UpdateBox(*collider);
    }
}

/// Continuous collision detection: the fraction of its motion that the body can make before the core of a
/// collider would tunnel.
float Simulation::SweepDistance(const BodyState& body, Vector3 motion) const {
    const float length = Length(motion);
    float free = length;
    for (const ColliderState* collider : body.colliders) {
        if (collider->owner.IsTrigger() || !collider->leaf) continue;
        const float heart = 0.8f * collider->shape.Thickness();
        if (length < heart || heart <= 0) continue;
        const Vector3 start = collider->pose.ToWorld(collider->shape.Centroid()), direction = motion / length;
        ForEachAlongRay(start, direction, heart, free, kAllLayers, Triggers::Ignore,
                        [&](const ColliderState& other, float& distance) {
                            SurfacePoint hit{{}, {}, distance};
                            if (!CanCollide(*collider, other) ||
                                !other.shape.CastSphere(other.pose, start, heart, direction, hit))
                                return;
                            free = distance = hit.distance;
                        });
    }
    return length > 0 ? free / length : 1;
}

void Simulation::BreakJoints() {
    for (std::size_t i = 0; i < joints.size(); ++i)
        joints[i]->BreakIfPulled();
}

// --- Contact events

void Simulation::NotifyContacts() {
    // Handlers may take colliders out; that ends pairs but leaves the list as it is.
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        Pair& pair = *pairs[i];
        if (pair.ended) continue;
        if (pair.seen == 0) {
            End(pair);
        } else if (pair.touching) {
            const ContactPhase phase =
                std::exchange(pair.notified, true) ? ContactPhase::Stay : ContactPhase::Enter;
            pair.notifying = true;
            Notify(pair, phase);
            pair.notifying = false;
            if (pair.ended) Notify(pair, ContactPhase::Leave);
        } else if (std::exchange(pair.notified, false)) {
            Notify(pair, ContactPhase::Leave);
        }
    }
    std::erase_if(pairs, [&](Pair* pair) {
        if (pair->ended) freePairs.push_back(pair);
        return pair->ended;
    });
}

void Simulation::End(Pair& pair) {
    pair.ended = true;
    for (ColliderState* collider : {pair.a, pair.b}) {
        std::erase(collider->pairs, &pair);
        if (!pair.isTrigger && pair.touching && collider->body) collider->body->WakeUp();
    }
    // In the middle of an enter event, all receivers get that first.
    if (!pair.notifying && std::exchange(pair.notified, false)) Notify(pair, ContactPhase::Leave);
}

void Simulation::Notify(const Pair& pair, ContactPhase phase) {
    std::array<Collision::Point, 12> points;
    std::size_t count = 0;
    for (int i = 0; i < pair.manifoldCount && !pair.isTrigger; ++i) {
        for (int k = 0; k < pair.manifolds[i].getNumContacts(); ++k) {
            const btManifoldPoint& point = pair.manifolds[i].getContactPoint(k);
            points[count++] = {FromBullet(point.m_positionWorldOnB), FromBullet(point.m_normalWorldOnB)};
        }
    }
    const auto tell = [&](ColliderState& own, const BodyState* body, ColliderState& other, Vector3 approach) {
        const Collision collision{own.owner, other.owner, approach, {points.data(), count}};
        const auto tellObject = [&](SceneObject& object) {
            if (pair.isTrigger) {
                object.Notify(phase == ContactPhase::Enter  ? &Component::OnTriggerEnter
                              : phase == ContactPhase::Stay ? &Component::OnTriggerStay
                                                            : &Component::OnTriggerLeave,
                              other.owner);
            } else {
                object.Notify(phase == ContactPhase::Enter  ? &Component::OnCollisionEnter
                              : phase == ContactPhase::Stay ? &Component::OnCollisionStay
                                                            : &Component::OnCollisionLeave,
                              collision);
            }
        };
        tellObject(own.Object());
        if (body && &body->Object() != &own.Object()) tellObject(body->Object());
    };
    const Vector3 approach = pair.approach;
    tell(*pair.a, pair.bodyA, *pair.b, approach);
    for (std::size_t i = 0; i < count; ++i)
        points[i].normal = -points[i].normal;
    tell(*pair.b, pair.bodyB, *pair.a, -approach);
}

}  // namespace engine
