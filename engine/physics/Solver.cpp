#include "engine/physics/Solver.h"

namespace Engine {

namespace {
btVector3 SpinAfter(const btSolverBody& body) {
  return body.m_angularVelocity + body.m_deltaAngularVelocity + body.m_externalTorqueImpulse;
}
}  // namespace

template <class Action>
void Solver::ForJoints(Action&& action) {
  auto& rows = m_tmpSolverNonContactConstraintPool;
  for (int i = 0; i < rows.size();) {
    auto& joint = *static_cast<JointRows*>(static_cast<btTypedConstraint*>(rows[i].m_originalContactPoint));
    action(joint, rows[i]);
    i += joint.RowCount();
  }
}

void Solver::convertJoints(btTypedConstraint** constraints, int count, const btContactSolverInfo& info) {
  btSequentialImpulseConstraintSolver::convertJoints(constraints, count, info);
  constexpr int MostRounds = 4;  // times the usual ones, when somebody lands or hits a wall
  usualRounds_ = btMax(m_maxOverrideNumSolverIterations, info.m_numIterations);
  m_maxOverrideNumSolverIterations = usualRounds_ * MostRounds;
  ForJoints([this](JointRows& joint, btSolverConstraint& first) {
    joint.Start(&first, m_tmpSolverBodyPool[first.m_solverBodyIdA], m_tmpSolverBodyPool[first.m_solverBodyIdB]);
  });
}

void Solver::convertContacts(btPersistentManifold** manifolds, int count, const btContactSolverInfo& info) {
  btSequentialImpulseConstraintSolver::convertContacts(manifolds, count, info);
  for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
    btSolverConstraint& contact = m_tmpSolverContactConstraintPool[i];
    StartFriction(contact, info);
    if (contact.m_rhsPenetration <= 0) continue;
    const float most = std::min(PushOutSpeed(contact.m_solverBodyIdA), PushOutSpeed(contact.m_solverBodyIdB));
    contact.m_rhsPenetration = std::min(contact.m_rhsPenetration, most * contact.m_jacDiagABInv);
  }
}

float Solver::PushOutSpeed(int solverBody) const {
  const btRigidBody* body = m_tmpSolverBodyPool[solverBody].m_originalBody;
  return body && !body->isKinematicObject()
             ? static_cast<Rigidbody::Inside*>(body->getUserPointer())->its.MaxPushOutSpeed()
             : Infinity;
}

void Solver::Push(btSolverConstraint& row, btScalar impulse) {
  btSolverBody &a = m_tmpSolverBodyPool[row.m_solverBodyIdA], &b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
  a.internalApplyImpulse(row.m_contactNormal1 * a.internalGetInvMass(), row.m_angularComponentA, impulse);
  b.internalApplyImpulse(row.m_contactNormal2 * b.internalGetInvMass(), row.m_angularComponentB, impulse);
  row.m_appliedImpulse += impulse;
}

// ---- Friction ----------------------------------------------------------------------------------

// Each contact has two rows of friction, at right angles. They go on from what held in the step before, or whoever
// leans against the ground would creep.
void Solver::StartFriction(const btSolverConstraint& contact, const btContactSolverInfo& info) {
  const auto& point = *static_cast<const btManifoldPoint*>(contact.m_originalContactPoint);
  btSolverConstraint* rows = &m_tmpSolverContactFrictionConstraintPool[contact.m_frictionIndex];
  Push(rows[0], point.m_appliedImpulseLateral1 * info.m_warmstartingFactor);
  Push(rows[1], point.m_appliedImpulseLateral2 * info.m_warmstartingFactor);
  for (btSolverConstraint* row : {rows, rows + 1}) {
    row->m_lowerLimit = -BT_LARGE_FLOAT;
    row->m_upperLimit = BT_LARGE_FLOAT;
  }
}

// It holds equally well in all directions.
void Solver::LimitFriction(btSolverConstraint* rows) {
  const btScalar most = rows[0].m_friction * m_tmpSolverContactConstraintPool[rows[0].m_frictionIndex].m_appliedImpulse;
  const btScalar squared =
      rows[0].m_appliedImpulse * rows[0].m_appliedImpulse + rows[1].m_appliedImpulse * rows[1].m_appliedImpulse;
  if (squared <= most * most) return;
  const btScalar back = most / btSqrt(squared) - 1;
  for (btSolverConstraint* row : {rows, rows + 1}) Push(*row, row->m_appliedImpulse * back);
}

// Grounds give a little under what rolls on them, so that it comes to rest.
void Solver::SlowRolling(const btSolverConstraint& contact) {
  constexpr btScalar Resistance = 0.03f;  // share of its weight that it takes to keep a ball rolling
  btSolverBody &a = m_tmpSolverBodyPool[contact.m_solverBodyIdA], &b = m_tmpSolverBodyPool[contact.m_solverBodyIdB];
  const btVector3 spin = SpinAfter(a) - SpinAfter(b);
  const btScalar speed = spin.length();
  if (speed < btScalar(1e-4) || contact.m_appliedImpulse <= 0) return;
  const auto& point = *static_cast<const btManifoldPoint*>(contact.m_originalContactPoint);
  const btVector3 axis = spin / speed;
  btScalar radius = BT_LARGE_FLOAT, ease = 0;
  for (const btSolverBody* body : {&a, &b}) {
    if (!body->m_originalBody || body->internalGetInvMass().isZero()) continue;
    const btVector3 arm = point.m_positionWorldOnB - body->m_originalBody->getCenterOfMassPosition();
    radius = btMin(radius, btFabs(arm.dot(point.m_normalWorldOnB)));
    ease += axis.dot(body->m_originalBody->getInvInertiaTensorWorld() * axis);
  }
  if (ease <= 0) return;
  const btVector3 turn = axis * btMin(Resistance * radius * contact.m_appliedImpulse, speed / ease);
  if (a.m_originalBody) a.m_deltaAngularVelocity -= a.m_originalBody->getInvInertiaTensorWorld() * turn;
  if (b.m_originalBody) b.m_deltaAngularVelocity += b.m_originalBody->getInvInertiaTensorWorld() * turn;
}

// ---- Rounds ------------------------------------------------------------------------------------

// What is solved last holds best: friction, then contacts, then joints. Returns the square of the largest change of
// speed: rounds end when they change nothing any more, and go on past the usual number while they change much. Whoever
// lands would else push his feet into the ground.
btScalar Solver::solveSingleIteration(int iteration, btCollisionObject**, int, btPersistentManifold**, int,
                                      btTypedConstraint**, int, const btContactSolverInfo& info, btIDebugDraw*) {
  btScalar most = 0;  // m/s or rad/s
  const auto solve = [&](btSingleConstraintRowSolver solver, const btSolverConstraint& row) {
    return solver(m_tmpSolverBodyPool[row.m_solverBodyIdA], m_tmpSolverBodyPool[row.m_solverBodyIdB], row);
  };
  const bool more = iteration >= usualRounds_;
  if (iteration < info.m_numIterations || more) {
    for (int i = 0; i < m_tmpSolverContactFrictionConstraintPool.size(); i += 2) {
      btSolverConstraint* rows = &m_tmpSolverContactFrictionConstraintPool[i];
      const btScalar before[] = {rows[0].m_appliedImpulse, rows[1].m_appliedImpulse};
      solve(m_resolveSingleConstraintRowGeneric, rows[0]);
      solve(m_resolveSingleConstraintRowGeneric, rows[1]);
      LimitFriction(rows);
      for (int j = 0; j < 2; ++j)
        most = btMax(most, btFabs(rows[j].m_appliedImpulse - before[j]) / rows[j].m_jacDiagABInv);
    }
    for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i)
      most = btMax(most, btFabs(solve(m_resolveSingleConstraintRowLowerLimit, m_tmpSolverContactConstraintPool[i])));
  }
  for (int i = 0; i < m_tmpSolverNonContactConstraintPool.size(); ++i) {
    const btSolverConstraint& row = m_tmpSolverNonContactConstraintPool[i];
    if (iteration < row.m_overrideNumSolverIterations || more)
      most = btMax(most, btFabs(solve(m_resolveSingleConstraintRowGeneric, row)));
  }
  constexpr btScalar Much = 0.05f;
  return iteration + 1 >= usualRounds_ && most < Much ? 0 : most * most;
}

// Bodies are moved out of each other and back to their joints in one go, so that neither undoes the other.
void Solver::solveGroupCacheFriendlySplitImpulseIterations(btCollisionObject**, int, btPersistentManifold**, int,
                                                           btTypedConstraint**, int, const btContactSolverInfo& info,
                                                           btIDebugDraw*) {
  btScalar most = 1;
  for (int round = 0; round < info.m_numIterations && most * most > info.m_leastSquaresResidualThreshold; ++round) {
    most = 0;
    for (btConstraintArray* rows : {&m_tmpSolverContactConstraintPool, &m_tmpSolverNonContactConstraintPool})
      for (int i = 0; i < rows->size(); ++i) {
        btSolverConstraint& row = (*rows)[i];
        if (row.m_rhsPenetration != 0)
          most = btMax(most, btFabs(resolveSplitPenetrationSIMD(m_tmpSolverBodyPool[row.m_solverBodyIdA],
                                                                m_tmpSolverBodyPool[row.m_solverBodyIdB], row)));
      }
  }
}

// Being pushed up out of an overlap costs a body speed. Otherwise people who lie on their own arm, which gives way
// under them, would be lifted again and again and never stop rocking.
void Solver::PayForHeight(btSolverBody& body) {
  const btScalar lifted = -body.m_externalForceImpulse.dot(body.m_pushVelocity);  // J/kg, like the energy
  if (lifted <= 0) return;
  const btRigidBody& whole = *body.m_originalBody;
  const btVector3 velocity = body.m_linearVelocity + body.m_deltaLinearVelocity + body.m_externalForceImpulse,
                  spin = SpinAfter(body), ownSpin = spin * whole.getWorldTransform().getBasis();
  const btScalar turning = (ownSpin * ownSpin).dot(whole.getLocalInertia()) * whole.getInvMass(),
                 energy = (velocity.length2() + turning) / 2;
  const btScalar lost = energy > lifted ? 1 - btSqrt(1 - lifted / energy) : 1;
  body.m_deltaLinearVelocity -= velocity * lost;
  body.m_deltaAngularVelocity -= spin * lost;
}

btScalar Solver::solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                               const btContactSolverInfo& info) {
  ForJoints([](JointRows& joint, btSolverConstraint& first) { joint.Finish(&first); });
  pushed_.assign(static_cast<std::size_t>(m_tmpSolverBodyPool.size()), false);
  for (int i = 0; i < m_tmpSolverContactConstraintPool.size(); ++i) {
    const btSolverConstraint& contact = m_tmpSolverContactConstraintPool[i];
    SlowRolling(contact);
    const int a = contact.m_solverBodyIdA, b = contact.m_solverBodyIdB;
    const auto moves = [this](int body) { return !m_tmpSolverBodyPool[body].internalGetInvMass().isZero(); };
    if (contact.m_appliedPushImpulse <= 0 || !moves(a) || !moves(b)) continue;
    pushed_[static_cast<std::size_t>(a)] = pushed_[static_cast<std::size_t>(b)] = true;
  }
  for (int i = 0; i < m_tmpSolverBodyPool.size(); ++i)
    if (m_tmpSolverBodyPool[i].m_originalBody && pushed_[static_cast<std::size_t>(i)])
      PayForHeight(m_tmpSolverBodyPool[i]);
  return btSequentialImpulseConstraintSolver::solveGroupCacheFriendlyFinish(bodies, count, info);
}

}  // namespace Engine
