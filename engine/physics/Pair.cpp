/*
 * Turns the contacts of two colliders into Bullet manifolds for the solver, and reports the pair
 * to the scene objects. KeepContacts sorts contacts into groups of similar normals, thins each
 * group to what one manifold holds, and hands over the impulses of the previous step. Notify later
 * reads the points back from those manifolds, so what it reports are the contacts kept last.
 */
#include "engine/physics/Pair.h"

#include "engine/scene/World.h"

namespace engine {

namespace {

// This is 10 cm as a distance. It limits both how close the kept contacts may lie and how far a
// contact may have moved and still inherit its impulses.
constexpr float kSamePoint = 0.01f;     // squared metres
// About 26 degrees.
constexpr float kSameDirection = 0.9f;  // cosine between the normals of one manifold

// When the materials disagree, the mode with the greater enum value wins, so swapping the two
// colliders gives the same result.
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

/// The candidate farthest from all chosen contacts; null when all lie close to chosen ones.
Contact* FarthestFrom(std::span<const Contact> chosen, std::span<Contact> candidates) {
    Contact* farthest = nullptr;
    // Starting from the limit instead of 0 rules out candidates within 10 cm of a chosen contact.
    float maxSquaredDistance = kSamePoint;
    for (Contact& candidate : candidates) {
        float squaredDistance = INFINITY;
        for (const Contact& other : chosen)
            squaredDistance = std::min(squaredDistance, LengthSquared(other.point - candidate.point));
        // Has to precede the update of the maximum, or no candidate would ever exceed it.
        farthest = squaredDistance > maxSquaredDistance ? &candidate : farthest;
        maxSquaredDistance = std::max(maxSquaredDistance, squaredDistance);
    }
    return farthest;
}

/// Moves the contacts that a manifold keeps to the front, and returns them. The first one stays.
std::span<const Contact> Reduce(std::span<Contact> contacts) {
    // Expects at least one contact. With contacts at x = 0, 0.05, 1 and 2 m, the first stays, then
    // 2 and 1 are chosen; 0.05 is dropped because 0.0025 is below kSamePoint.
    std::size_t count = 1;
    for (; count < MANIFOLD_CACHE_SIZE; ++count) {
        Contact* const next = FarthestFrom(contacts.first(count), contacts.subspan(count));
        if (!next) break;
        std::swap(contacts[count], *next);
    }
    return contacts.first(count);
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
            // The first old point in range is taken, not the nearest. Comparing in the space of
            // the first collider lets points match while the pair moves.
            if (impulses[i].at.distance2(point.m_localPointA) > kSamePoint) continue;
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

}  // namespace

void Pair::KeepContacts(std::span<Contact> contacts, btRigidBody& ground, float erp) {
    if (contacts.empty()) {
        // The manifolds keep their old contents; manifoldCount alone says how many are valid.
        manifoldCount = 0;
        return;
    }
    const ColliderState &a = *this->a, &b = *this->b;
    const PhysicsMaterial &materialA = a.owner.Material(), &materialB = b.owner.Material();
    btManifoldPoint usual;
    usual.m_combinedFriction =
        Combine(materialA.friction, materialA.frictionCombine, materialB.friction, materialB.frictionCombine);
    usual.m_combinedRestitution =
        Combine(materialA.bounce, materialA.bounceCombine, materialB.bounce, materialB.bounceCombine);
    usual.m_combinedRollingFriction = usual.m_combinedSpinningFriction = 0;
    // A side that isn't dynamic sets no limit, so the other side decides.
    const auto pushOut = [](const ColliderState& c) {
        return c.IsDynamic() ? c.body->owner.MaxDepenetrationSpeed() : INFINITY;
    };
    // The solver removes the fraction erp of the depth in a step, so capping the depth caps the
    // speed of separation. For example, 3 m/s with a step of 0.02 s and an erp of 0.2 allows 0.3
    // m, plus kTouching.
    const float deepest = -std::min(pushOut(a), pushOut(b)) * World::kPhysicsStep / erp - kTouching;
    const auto bullet = [&](const ColliderState& c) { return c.IsDynamic() ? &c.body->bullet : &ground; };

    // Copied before manifoldCount is reset and the manifolds are overwritten, as both are read
    // here.
    const OldImpulses old(*this);
    manifoldCount = 0;
    // One round makes one manifold. Contacts left when the manifolds run out are dropped.
    while (!contacts.empty() && manifoldCount < static_cast<int>(manifolds.size())) {
        btPersistentManifold& manifold = manifolds[manifoldCount++];
        manifold.setBodies(bullet(a), bullet(b));
        manifold.setNumContacts(0);
        // Keeps Bullet from skipping contacts that still have a gap.
        manifold.setContactProcessingThreshold(BT_LARGE_FLOAT);
        // The deepest contact goes first: Reduce never drops the first one, and its normal defines
        // the group.
        std::swap(contacts[0], *std::ranges::min_element(contacts, {}, &Contact::distance));
        // A box in a corner touches floor and wall with perpendicular normals, whose cosine of 0
        // is below 0.9, so they get separate manifolds.
        const auto others = std::partition(contacts.begin() + 1, contacts.end(), [&](const Contact& contact) {
            return Dot(contact.normal, contacts[0].normal) >= kSameDirection;
        });
        for (const Contact& contact : Reduce({contacts.begin(), others})) {
            // The count grows first because Bullet expects the index of a contact to lie below it.
            manifold.setNumContacts(manifold.getNumContacts() + 1);
            btManifoldPoint& point = manifold.getContactPoint(manifold.getNumContacts() - 1);
            point = usual;
            point.m_positionWorldOnB = ToBullet(contact.point);
            point.m_positionWorldOnA = ToBullet(contact.point + contact.normal * contact.distance);
            point.m_normalWorldOnB = ToBullet(contact.normal);
            // Distances are negative in penetration, so max limits the depth: -0.5 with a deepest
            // of -0.3 becomes -0.3. The world positions keep the full depth.
            point.m_distance1 = std::max(contact.distance, deepest);
            // The key by which OldImpulses finds this contact in the next step, so it must be set
            // before GiveTo. It is the point on b, in the space of a.
            point.m_localPointA = ToBullet(a.pose.ToLocal(contact.point));
            old.GiveTo(point);
        }
        contacts = {others, contacts.end()};
    }
}

void Pair::Notify(ContactPhase phase) const {
    std::array<Collision::Point, 12> points;
    std::size_t count = 0;
    // Triggers report no points, so count stays 0.
    for (int i = 0; i < manifoldCount && !isTrigger; ++i) {
        for (int k = 0; k < manifolds[i].getNumContacts(); ++k) {
            const btManifoldPoint& point = manifolds[i].getContactPoint(k);
            points[count++] = {FromBullet(point.m_positionWorldOnB), FromBullet(point.m_normalWorldOnB)};
        }
    }
    const auto tell = [&](ColliderState& own, const BodyState* body, ColliderState& other, Vector3 velocity) {
        // The collision refers to the local array of points, which is gone once Notify returns.
        const Collision collision{own.owner, other.owner, velocity, {points.data(), count}};
        const auto tellObject = [&](SceneObject& object) {
            // Stay comes again and again, so objects that don't want it are passed over; Enter and
            // Leave go to all.
            if (phase == ContactPhase::Stay &&
                !(isTrigger ? object.WantsTriggerStay() : object.WantsCollisionStay()))
                return;
            if (isTrigger) {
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
        // The body may sit on a different object than the collider; when they are the same, it is
        // told once.
        if (body && &body->Object() != &own.Object()) tellObject(body->Object());
    };
    // The first side is told before the normals are flipped in place, so each side gets normals
    // that point towards itself and the velocity with its own sign.
    tell(*a, bodyA, *b, approach);
    for (std::size_t i = 0; i < count; ++i)
        points[i].normal = -points[i].normal;
    tell(*b, bodyB, *a, -approach);
}

}  // namespace engine
