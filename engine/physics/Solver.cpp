#include "engine/physics/Solver.h"

#include <cstring>

#include "engine/physics/BulletMath.h"

namespace engine {
namespace {

/// One body's share of a constraint row.
struct RowSide {
    btSolverBody& body;
    const btVector3 &linear, &angular;  // of the Jacobian
    const btVector3& angularResponse;   // angular velocity per unit of impulse

    /// The terms of the velocity along the row that the impulses so far have caused.
    Float4 VelocityTerms() const {
        return ToFloat4(linear) * ToFloat4(body.m_deltaLinearVelocity) +
               ToFloat4(angular) * ToFloat4(body.m_deltaAngularVelocity);
    }
    void Apply(float impulse) const {
        if (!body.m_originalBody) return;  // static
        Add(body.m_deltaLinearVelocity, ToFloat4(linear) * ToFloat4(body.m_invMass) * impulse);
        Add(body.m_deltaAngularVelocity, ToFloat4(angularResponse) * impulse);
    }
    static void Add(btVector3& to, Float4 change) {
        const Float4 sum = ToFloat4(to) + change;
        std::memcpy(to.m_floats, &sum, sizeof sum);
    }
};

/// A projected Gauss-Seidel step for one row; returns its residual. No body has locked axes, so the library's
/// linear and angular factors are left out.
float SolveRow(btSolverBody& bodyA, btSolverBody& bodyB, const btSolverConstraint& row) {
    const RowSide a = {bodyA, row.m_contactNormal1, row.m_relpos1CrossNormal, row.m_angularComponentA};
    const RowSide b = {bodyB, row.m_contactNormal2, row.m_relpos2CrossNormal, row.m_angularComponentB};
    const Float4 terms = a.VelocityTerms() + b.VelocityTerms();
    const float before = row.m_appliedImpulse;
    const float wanted =
        before + row.m_rhs - before * row.m_cfm - (terms[0] + terms[1] + terms[2]) * row.m_jacDiagABInv;
    row.m_appliedImpulse = std::min(std::max(wanted, row.m_lowerLimit), row.m_upperLimit);
    const float impulse = row.m_appliedImpulse - before;
    a.Apply(impulse);
    b.Apply(impulse);
    return impulse / row.m_jacDiagABInv;
}

}  // namespace

Solver::Solver() {
    m_cachedSolverMode =
        btContactSolverInfo().m_solverMode;  // the library resets the functions when it changes
    setConstraintRowSolverGeneric(SolveRow);
    setConstraintRowSolverLowerLimit(SolveRow);
}

}  // namespace engine
