/*
 * Steps the rigid bodies and colliders of the current World and sends their contact events. In the
 * simulate stage it reads changed transforms and shapes, finds pairs of near colliders, updates
 * their contacts, groups touching bodies into islands that sleep or wake as one, runs the solver
 * on velocities, moves the active bodies and notifies. Later stages rely on marks that earlier
 * ones left, so the order matters: the search stamps pairs and colliders with the step number, and
 * the contact update drops pairs by those stamps. Event handlers can add and remove colliders, so
 * an ended pair is only marked and its memory is recycled after notification.
 */
#include "engine/physics/Simulation.h"

#include "engine/base/Log.h"
#include "engine/physics/Joint.h"

namespace engine {
namespace {

// The speed limit serves twice: for displacement per second and for spin in radians per second. A
// body has to stay below both for the whole time before it counts as calm.
constexpr float kCalmSpeed = 0.1f, kCalmSeconds = 0.5f;
constexpr float kAngularDamping = 0.05f;
constexpr float kStep = World::kPhysicsStep;

std::unique_ptr<Simulation> instance;

// Walks up from the object itself. A body that isn't running is passed over, so its colliders fall
// to the next running one above it, or to none.
RigidBody* NearestBody(const SceneObject& object) {
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        if (auto* body = at->Get<RigidBody>(); body && body->IsRunning()) return body;
    }
    return nullptr;
}

/// Safe when a callback removes colliders.
template <class Act>
void ForEachColliderOf(BodyState& body, Act&& act) {
    // The loop runs over a copy because the action can erase from the body's list. The lookup
    // compares pointers only, so a collider that has gone is skipped without being dereferenced.
    for (ColliderState* collider : std::vector(body.colliders)) {
        if (std::find(body.colliders.begin(), body.colliders.end(), collider) != body.colliders.end())
            act(*collider);
    }
}

}  // namespace

// --- The simulation as a whole

Simulation& Simulation::Current() {
    // The constructor is private, so std::make_unique can't be used here.
    if (!instance) instance.reset(new Simulation);
    return *instance;
}

const Simulation& Simulation::ForQueries() {
    Simulation& simulation = Current();
    // A changed shape is only queued until the next step. Without this, a query between steps
    // would still meet the old one.
    if (!simulation.changed.empty()) simulation.RemakeShapes();
    return simulation;
}

Simulation::Simulation() : ground(btRigidBody::btRigidBodyConstructionInfo(0, nullptr, nullptr)) {
    // All bits set: every layer collides with every layer until the matrix is changed.
    layers.fill(~0u);
    solverInfo.m_timeStep = kStep;
    solverInfo.m_splitImpulse = true;  // depenetration adds no velocity
    // Bullet splits the impulse of contacts whose penetration value, the distance plus the slop,
    // is at or below this threshold. With 0 that covers every overlap deeper than the slop.
    solverInfo.m_splitImpulsePenetrationThreshold = 0;
    solverInfo.m_linearSlop = kTouching;
    // Slower impacts don't bounce, so that a body can settle and fall asleep.
    solverInfo.m_restitutionVelocityThreshold = 1;
    // Bullet compares squared residuals, and SolveRow returns its residual as a velocity: 0.01 *
    // 0.01 = 1e-4.
    solverInfo.m_leastSquaresResidualThreshold = 1e-4f;  // iterations end once corrections are below 1 cm/s
    World& world = World::Current();
    world.Add(FrameStage::StepBegins, {this, &Simulation::OnStepBegins});
    world.Add(FrameStage::Simulate, {this, &Simulation::OnSimulate});
    world.Add(FrameStage::StepsDone, {this, &Simulation::OnStepsDone});
    world.Ended.Add(this, &Simulation::OnWorldEnded);
}

Simulation::~Simulation() = default;

void Simulation::OnWorldEnded() {
    // This destroys the object whose method is running, so nothing may touch a member after it.
    // The next call of Current makes a new simulation.
    instance.reset();
}

void Simulation::Add(BodyState& body) {
    body.running = body.massChanged = body.moved = true;
    // The three poses start out equal, so that interpolation can't blend from a pose the body had
    // before it was added.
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
        // Hands the collider to the next body above or to the loose ones. NearestBody must no
        // longer return this body by now, or FindBody would leave the collider where it is.
        if (collider.Object().IsActiveInTree()) FindBody(collider);
    });
    // Otherwise the body would go on with its old motion when it is added again.
    body.bullet.setLinearVelocity({0, 0, 0});
    body.bullet.setAngularVelocity({0, 0, 0});
    body.bullet.clearForces();
}

void Simulation::Add(ColliderState& collider) {
    collider.object = &collider.owner.GetObject();
    RigidBody* const body = NearestBody(collider.Object());
    collider.body = body ? body->state.get() : nullptr;
    (body ? body->state->colliders : loose).push_back(&collider);
    collider.running = collider.moved = collider.shapeChanged = true;
    collider.Update();
    // With collisions off, the collider still belongs to the body but stays out of the broad
    // phase, and FindPairsOf makes no pairs for it.
    if (!body || body->AreCollisionsOn()) broadPhase.Update(collider);
}

void Simulation::Remove(ColliderState& collider) {
    broadPhase.Remove(collider);
    // The body is cleared before the pairs end, so End wakes what the collider touched but not its
    // former body. That one is woken by ReadTransforms, through massChanged.
    BodyState* const body = std::exchange(collider.body, nullptr);
    std::erase(body ? body->colliders : loose, &collider);
    std::erase(changed, &collider);
    if (body) body->massChanged = true;
    collider.running = false;
    EndPairs(collider);  // last: a callback may add it again
}

void Simulation::TakeOut(ColliderState& collider) {
    broadPhase.Remove(collider);
    EndPairs(collider);
}

void Simulation::EndPairs(ColliderState& collider) {
    // Takes the last pair each time instead of iterating, since End erases from this list, and its
    // leave event may change it further. End erases the pair before it notifies, so the loop
    // advances.
    while (!collider.pairs.empty())
        End(*collider.pairs.back());
    // Ended pairs come back only through a new search, and a collider at rest wouldn't get one
    // without this.
    collider.moved = true;
}

void Simulation::SwitchCollisions(BodyState& body) {
    ForEachColliderOf(body, [&](ColliderState& collider) {
        // Asked again for each collider, since a leave event sent by TakeOut may switch the flag.
        if (body.owner.AreCollisionsOn())
            broadPhase.Update(collider);
        else
            TakeOut(collider);
    });
    body.moved = true;
}

void Simulation::FindBodies(const SceneObject& top) {
    for (Collider* collider : top.GetAllInChildren<Collider>())
        FindBody(*collider->state);
}

void Simulation::FindBody(ColliderState& collider) {
    RigidBody* const body = NearestBody(collider.Object());
    if (!collider.running || collider.body == (body ? body->state.get() : nullptr)) return;
    // A change of body is a full removal and addition: leave events go out at once, and the next
    // search makes new pairs that hold the new body.
    Remove(collider);
    // Unless a callback disabled or re-enabled it.
    if (collider.owner.IsRunning() && !collider.running) Add(collider);
}

// --- A step

void Simulation::OnStepBegins() {
    // Hooks that nudge an object must start from the body's pose, not the interpolated one.
    for (BodyState* body : bodies) {
        // Reading comes before Show, which would overwrite a pose that was set on the object since
        // the last frame.
        body->ReadTransform();
        if (std::exchange(body->shownBehind, false)) body->Show(body->position, body->rotation);
    }
}

void Simulation::OnSimulate() {
    // The counter starts at 1, so the first step is number 2. That leaves 0 in Pair::seen free to
    // mark pairs that have to end.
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
        // Shown poses lie between the last two steps: with x going from 2 to 3 and a fraction of
        // 0.25, the object is shown at 2.25. A body that falls asleep or stops interpolating is
        // shown once more at its true pose, then left alone.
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
        // A collider that was taken out must not get back into the broad phase just because its
        // shape changed.
        if (collider.inBroadPhase) broadPhase.Update(collider);
    }
    changed.clear();
}

void Simulation::ReadTransforms() {
    RemakeShapes();
    for (BodyState* body : bodies) {
        body->ReadTransform();
        for (ColliderState* collider : body->colliders) {
            // Only collected here. FindBody changes the very lists these loops walk through and
            // can run callbacks, so it has to wait until they are done.
            if (!collider->Object().IsDescendantOf(body->Object())) strays.push_back(collider);
        }
        if (body->ReadColliders()) {
            body->moved = true;
            broadPhase.Update(*body);
        }
        if (body->massChanged) {
            body->UpdateMass();
            body->WakeUp();
        }
    }
    for (ColliderState* collider : loose) {
        if (!collider->Update()) continue;
        // NearestBody climbs the tree, so only colliders whose Update reported a change are asked.
        if (NearestBody(collider->Object())) strays.push_back(collider);
        collider->moved = true;
        broadPhase.Update(*collider);
    }
    // Their objects got other parents.
    for (ColliderState* collider : strays)
        FindBody(*collider);
    strays.clear();
    // A teleported body wakes what is joined to it.
    for (const Joint* joint : joints) {
        BodyState *own = joint->Own(), *other = joint->Other();
        // This reads the moved flags of the bodies, so it has to run before FindPairs clears them.
        if (!own || !other || (!own->moved && !other->moved)) continue;
        own->WakeUp();
        other->WakeUp();
    }
    broadPhase.Optimize();
}

bool Simulation::CanCollide(const ColliderState& a, const ColliderState& b) const {
    // Equal bodies include two nulls, so loose colliders don't pair with each other. For layers 3
    // and 5 the test reads bit 5 of layers[3]. Only the row of the first collider is read, so the
    // matrix must be symmetric for the answer not to depend on the order. The masks keep index and
    // shift within 0 to 31.
    if (a.body == b.body || !(layers[a.Object().Layer() & 31] >> (b.Object().Layer() & 31) & 1)) return false;
    // Decided before the test for dynamic bodies, so a trigger also notices colliders that neither
    // gravity nor contacts move. Joints don't matter to it either.
    if (a.owner.IsTrigger() || b.owner.IsTrigger()) return true;
    if (!a.IsDynamic() && !b.IsDynamic()) return false;
    // Asked for every pair at every step, so the joint's own body isn't looked up.
    const auto joins = [](const Joint& joint, const BodyState* own, const BodyState* other) {
        return own && &own->owner.GetObject() == &joint.GetObject() && joint.Other() == other;
    };
    // Bodies linked by a joint don't collide, whichever of the two holds the joint.
    return std::none_of(joints.begin(), joints.end(), [&](const Joint* joint) {
        return joins(*joint, a.body, b.body) || joins(*joint, b.body, a.body);
    });
}

void Simulation::FindPairs() {
    for (BodyState* body : bodies) {
        // A body that is active or was moved has all its colliders searched; otherwise only those
        // that moved themselves are. Bodies at rest cost no query, and UpdatePairs keeps their
        // pairs for that reason.
        const bool all = std::exchange(body->moved, false) || body->IsActive();
        const auto needsPairs = [&](const ColliderState* collider) { return all || collider->moved; };
        if (std::ranges::none_of(body->colliders, needsPairs)) continue;
        // One query serves all of its colliders.
        FindCandidates(body->box, body);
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
    broadPhase.ForEachIn(box.Expanded(kContactMargin), kAllLayers, Triggers::Find, [&](ColliderState& other) {
        // When the exception is null, this drops all loose colliders, which CanCollide would
        // refuse anyway.
        if (other.body != except) candidates.push_back(&other);
    });
}

void Simulation::FindPairsOf(ColliderState& collider) {
    // Marked as searched even when the collider is out of the broad phase, so that UpdatePairs
    // doesn't take its pairs for resting ones.
    collider.moved = false;
    collider.searched = step;
    if (!collider.inBroadPhase) return;
    const Aabb box = collider.box.Expanded(kContactMargin);
    for (ColliderState* candidate : candidates) {
        ColliderState& other = *candidate;
        // The candidates come from a query with the box of the whole body, so each collider has to
        // test its own box again.
        if (!box.Overlaps(other.box) || !CanCollide(collider, other)) continue;
        // Both colliders list a pair they share, so the shorter list is enough. A crate with 2
        // pairs on a floor with 300 takes at most 2 comparisons.
        const ColliderState& shorter = collider.pairs.size() < other.pairs.size() ? collider : other;
        const auto known = std::find_if(shorter.pairs.begin(), shorter.pairs.end(), [&](const Pair* pair) {
            return (pair->a == &collider && pair->b == &other) || (pair->a == &other && pair->b == &collider);
        });
        if (known != shorter.pairs.end()) {
            (*known)->seen = step;
            continue;
        }
        // A deque doesn't move its elements when it grows at the end, so the pointers held by
        // colliders and lists stay valid. Pairs are reused, which is why all the flags are reset
        // below.
        if (freePairs.empty()) freePairs.push_back(&pairMemory.emplace_back());
        Pair& pair = *freePairs.back();
        freePairs.pop_back();
        pair.a = &collider;
        pair.b = &other;
        // The pair keeps its own pointers to the bodies, because Remove clears the collider's
        // before the pair ends.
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
        // Remembers the state of the last step before it is overwritten: only a solid contact that
        // is lost now wakes its bodies.
        const bool carried = pair->touching && !pair->isTrigger;
        // The search of this step didn't find the pair. That means nothing if neither collider was
        // searched. Otherwise they are apart or may no longer collide: the 0 makes NotifyContacts
        // end the pair, and without touch and manifolds it neither joins islands nor reaches the
        // solver.
        if (pair->seen != step) {
            // Two that rest stay as they were, unless one changed its layer.
            if (a.searched != step && b.searched != step && CanCollide(a, b)) continue;
            pair->seen = 0;
            pair->touching = false;
            pair->manifoldCount = 0;
        } else if (pair->isTrigger) {
            pair->touching = Overlap(Against(a, b), Against(b, a));
        } else {
            UpdateContacts(*pair);
        }
        if (!carried || pair->touching) continue;  // else what lay there falls
        for (const ColliderState* collider : {&a, &b}) {
            if (collider->body && collider->body->asleep) collider->body->WakeUp();
        }
    }
}

PlacedShape Simulation::Against(const ColliderState& collider, const ColliderState& other) {
    PlacedShape placed = {collider.shape, collider.pose, {}};
    if (collider.shape.kind != Shape::Kind::Mesh || other.shape.kind == Shape::Kind::Mesh) return placed;
    // The triangles are gathered for the box of the whole body, brought into the space of the
    // mesh, so that one cache entry can serve all colliders of that body. Mesh against mesh gets
    // no such list.
    TriangleCache& cache = other.body ? other.body->nearbyTriangles : looseTriangles;
    const Aabb& box = other.body ? other.body->box : other.box;
    placed.triangles = cache.Near(collider.shape, box.Expanded(kContactMargin).At(collider.pose.Inverse()));
    return placed;
}

void Simulation::UpdateContacts(Pair& pair) {
    const auto velocity = [](const BodyState* body) {
        return body ? FromBullet(body->bullet.getLinearVelocity()) : Vector3();
    };
    contacts.clear();
    FindContacts(Against(*pair.a, *pair.b), Against(*pair.b, *pair.a), kContactMargin, contacts);
    // Taken before the solver runs, which changes these velocities. It is the speed of b relative
    // to a, without the share of their spin.
    pair.approach = velocity(pair.b->body) - velocity(pair.a->body);
    // Contacts are collected up to the wider margin, so that the solver can act before the
    // surfaces meet. Only those below kTouching count for events and islands.
    pair.touching = std::any_of(contacts.begin(), contacts.end(),
                                [](const Contact& contact) { return contact.distance < kTouching; });
    pair.KeepContacts(contacts, ground, solverInfo.m_erp2);
}

/// Simulation islands (union-find): bodies in contact sleep and wake together.
void Simulation::FindIslands() {
    for (std::size_t i = 0; i < bodies.size(); ++i)
        bodies[i]->island = static_cast<int>(i);
    const auto islandOf = [&](const BodyState* body) {
        int island = body->island;
        // Follows the links to the root, the body whose island is its own index, and shortens the
        // path on the way so that later lookups are quicker.
        while (bodies[island]->island != island)
            island = bodies[island]->island = bodies[bodies[island]->island]->island;
        return island;
    };
    const auto join = [&](BodyState* a, BodyState* b) {
        // A body that isn't running is not in the list, so its island index would be stale.
        if (!a || !b || !a->running || !b->running) return;
        // Static and kinematic bodies don't join islands. Otherwise everything standing on one
        // platform would stay awake together.
        if (a->IsDynamic() && b->IsDynamic()) {
            const int islandA = islandOf(a), islandB = islandOf(b);
            // The smaller index becomes the root. When 5 touches 7, body 7 links to 5; when 2 then
            // touches 7, the root 5 links to 2, and all three find 2.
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
        // One body that was restless within the last half second keeps its whole island awake, so
        // nothing falls asleep on a support that still moves.
        if (body->IsDynamic() && body->restSeconds < kCalmSeconds) islandAwake[islandOf(body)] = true;
    }
    for (BodyState* body : bodies) {
        if (!body->IsDynamic()) continue;
        const bool awake = islandAwake[islandOf(body)];
        if (awake && body->asleep) body->WakeUp();
        if (!awake && !body->asleep) {
            body->asleep = true;
            // Equal poses leave nothing to interpolate, and cleared velocities keep a small
            // leftover motion from returning when the body wakes.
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
        // Takes off about 5% of the spin per second. With steps of 0.02 s the factor would be
        // 0.999, and 50 steps would leave 0.951.
        body->bullet.setAngularVelocity(body->bullet.getAngularVelocity() * (1 - kAngularDamping * kStep));
        solvedBodies.push_back(&body->bullet);
    }
    if (solvedBodies.empty()) return;
    const auto isActive = [](const ColliderState& collider) {
        return collider.body && collider.body->IsActive();
    };
    // Contacts with static colliders come last, since the solver satisfies the last ones best. A kinematic
    // body could press a dynamic one through the ground otherwise.
    for (const bool withStatic : {false, true}) {
        for (Pair* pair : pairs) {
            if (pair->ended || (!isActive(*pair->a) && !isActive(*pair->b))) continue;
            if ((!pair->a->body || !pair->b->body) != withStatic) continue;
            // Triggers and lost pairs have no manifolds and add nothing here.
            for (int i = 0; i < pair->manifoldCount; ++i)
                solvedManifolds.push_back(&pair->manifolds[i]);
        }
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
    // Forces last for one step; the solver has already turned them into velocity.
    bullet.clearForces();
    const Vector3 velocity = FromBullet(bullet.getLinearVelocity()),
                  spin = FromBullet(bullet.getAngularVelocity());
    btTransform next;
    // Only computes the next pose. The body itself stays put until proceedToTransform, so a bad
    // result can still be dropped and the motion shortened.
    bullet.predictIntegratedTransform(kStep, next);
    const Vector3 from = FromBullet(bullet.getCenterOfMassPosition());
    const btQuaternion turned = next.getRotation();
    const Quaternion rotation = {turned.x(), turned.y(), turned.z(), turned.w()};
    if (!IsFinite(velocity) || !IsFinite(spin) || !IsFinite(FromBullet(next.getOrigin())) ||
        !IsFinite(rotation)) {
        LogError("{0}: the body stops where it is, its motion is not finite", body.Object().Path());
        bullet.setLinearVelocity({0, 0, 0});
        bullet.setAngularVelocity({0, 0, 0});
        return body.SyncBulletBody();
    }
    const Vector3 motion = FromBullet(next.getOrigin()) - from;
    if (body.owner.Detection() == CollisionDetection::Continuous)
        next.setOrigin(ToBullet(from + motion * SweepDistance(body, motion)));
    // The rotation is applied in full even when the sweep has shortened the path.
    bullet.proceedToTransform(next);

    body.lastPosition = body.position;
    body.lastRotation = body.rotation;
    body.rotation = rotation;
    // Bullet places a body by its center of mass. With an offset of (0, 1, 0), no rotation and the
    // center at y = 3, the object is at y = 2.
    body.position = FromBullet(next.getOrigin()) - rotation * body.offset;
    body.Show(body.position, body.rotation);
    // By displacement, since depenetration moves a body without velocity.
    const bool isResting = Distance(body.position, body.lastPosition) < kCalmSpeed * kStep &&
                           LengthSquared(spin) < kCalmSpeed * kCalmSpeed;
    // A single restless step starts the count again. FindIslands reads it at the next step.
    body.restSeconds = isResting ? body.restSeconds + kStep : 0;

    body.PlaceColliders();
    // The boxes must follow the colliders now, since queries and the sweeps of bodies that move
    // later in this step use them.
    broadPhase.Update(body);
}

/// Continuous collision detection: the fraction of its motion that the body can make before the core of a
/// collider would tunnel.
float Simulation::SweepDistance(const BodyState& body, Vector3 motion) const {
    const float length = Length(motion);
    float free = length;
    for (const ColliderState* collider : body.colliders) {
        if (collider->owner.IsTrigger() || !collider->inBroadPhase) continue;
        // The core is smaller than the inscribed sphere, so surfaces that the body merely rests on
        // or slightly overlaps don't stop it. With a thickness of 0.5 the core is 0.4: motion
        // below 0.4 isn't swept, and a motion of 1 with a hit at 0.3 returns 0.3.
        const float core = 0.8f * collider->shape.Thickness();
        // This also rules out a length of 0, by which the direction would be divided.
        if (length < core || core <= 0) continue;
        const Vector3 start = collider->pose.ToWorld(collider->shape.Centroid()), direction = motion / length;
        broadPhase.ForEachAlongRay(start, direction, core, free, kAllLayers, Triggers::Ignore,
                                   [&](const ColliderState& other, float& distance) {
                                       SurfacePoint hit{{}, {}, distance};
                                       if (!CanCollide(*collider, other) ||
                                           !other.shape.CastSphere(other.pose, start, core, direction, hit))
                                           return;
                                       // The limit shrinks with each hit, for this ray and for the
                                       // colliders after it, so the nearest hit of the whole body
                                       // remains.
                                       free = distance = hit.distance;
                                   });
    }
    return length > 0 ? free / length : 1;
}

void Simulation::BreakJoints() {
    // Goes by index, because adding or removing a joint changes this vector and would invalidate
    // iterators.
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
            // While this is set, End holds back the leave event. If a handler ends the pair, the
            // event follows below, once all receivers have had this one.
            pair.notifying = true;
            pair.Notify(phase);
            pair.notifying = false;
            if (pair.ended) pair.Notify(ContactPhase::Leave);
        } else if (std::exchange(pair.notified, false)) {
            // The colliders have parted but are still near, so the pair stays and can enter again.
            pair.Notify(ContactPhase::Leave);
        }
    }
    // Pairs are recycled only here, when no loop over the list is running. Until then an ended
    // pair stays listed, and the other loops skip it by its flag.
    std::erase_if(pairs, [&](Pair* pair) {
        if (pair->ended) freePairs.push_back(pair);
        return pair->ended;
    });
}

void Simulation::End(Pair& pair) {
    pair.ended = true;
    for (ColliderState* collider : {pair.a, pair.b}) {
        // Both colliders forget the pair before the leave event goes out, so a handler that
        // removes one of them can't end it a second time.
        std::erase(collider->pairs, &pair);
        if (!pair.isTrigger && pair.touching && collider->body) collider->body->WakeUp();
    }
    // In the middle of an enter event, all receivers get that first.
    if (!pair.notifying && std::exchange(pair.notified, false)) pair.Notify(ContactPhase::Leave);
}

}  // namespace engine
