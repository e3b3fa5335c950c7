#include "engine/physics/Solver.h"

#include <numeric>

namespace Engine {

namespace {
btVector3 SpinAfter(const btSolverBody& body) {
  return body.m_angularVelocity + body.m_deltaAngularVelocity + body.m_externalTorqueImpulse;
}

// A row is solved hundreds of times a step, so three numbers are taken at once, on every processor in the same order.
using Three = btScalar __attribute__((vector_size(16)));
Three Get(const btVector3& from) {
  Three v;
  std::memcpy(&v, from.m_floats, sizeof v);
  return v;
}
void Add(btVector3& to, Three v) {
  v += Get(to);
  std::memcpy(to.m_floats, &v, sizeof v);
}

// How fast both bodies move along a row, by speeds and spins of theirs.
btScalar Along(const btSolverConstraint& row, const btVector3& speedA, const btVector3& spinA, const btVector3& speedB,
               const btVector3& spinB) {
  const Three v = Get(row.m_contactNormal1) * Get(speedA) + Get(row.m_relpos1CrossNormal) * Get(spinA) +
                  (Get(row.m_contactNormal2) * Get(speedB) + Get(row.m_relpos2CrossNormal) * Get(spinB));
  return v[0] + v[1] + v[2];
}

void Apply(const btSolverConstraint& row, const btSolverBody& a, const btSolverBody& b, btScalar impulse,
           btVector3& speedA, btVector3& spinA, btVector3& speedB, btVector3& spinB) {
  if (a.m_originalBody) {
    Add(speedA, Get(row.m_contactNormal1) * Get(a.m_invMass) * impulse);
    Add(spinA, Get(row.m_angularComponentA) * impulse);
  }
  if (b.m_originalBody) {
    Add(speedB, Get(row.m_contactNormal2) * Get(b.m_invMass) * impulse);
    Add(spinB, Get(row.m_angularComponentB) * impulse);
  }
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
  Arrange(m_tmpSolverContactFrictionConstraintPool, 2, frictions_);
  Arrange(m_tmpSolverContactConstraintPool, 1, contacts_);
  Arrange(m_tmpSolverNonContactConstraintPool, 1, joints_);
}

float Solver::PushOutSpeed(int solverBody) const {
  const btRigidBody* body = m_tmpSolverBodyPool[solverBody].m_originalBody;
  return body && !body->isKinematicObject()
             ? static_cast<Rigidbody::Inside*>(body->getUserPointer())->its.MaxPushOutSpeed()
             : Infinity;
}

void Solver::Push(btSolverConstraint& row, btScalar impulse) {
  btSolverBody &a = m_tmpSolverBodyPool[row.m_solverBodyIdA], &b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
  Apply(row, a, b, impulse, a.m_deltaLinearVelocity, a.m_deltaAngularVelocity, b.m_deltaLinearVelocity,
        b.m_deltaAngularVelocity);
  row.m_appliedImpulse += impulse;
}

// Returns the change of speed.
btScalar Solver::Solve(btSolverConstraint& row) {
  const btSolverBody &a = m_tmpSolverBodyPool[row.m_solverBodyIdA], &b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
  const btScalar before = row.m_appliedImpulse,
                 speed = Along(row, a.m_deltaLinearVelocity, a.m_deltaAngularVelocity, b.m_deltaLinearVelocity,
                               b.m_deltaAngularVelocity),
                 whole = before + (row.m_rhs - before * row.m_cfm - speed * row.m_jacDiagABInv),
                 impulse = btMin(btMax(whole, row.m_lowerLimit), row.m_upperLimit) - before;
  Push(row, impulse);
  return btFabs(impulse) / row.m_jacDiagABInv;
}

// The same for what is moved without gaining speed.
btScalar Solver::PushOut(btSolverConstraint& row) {
  btSolverBody &a = m_tmpSolverBodyPool[row.m_solverBodyIdA], &b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
  const btScalar before = row.m_appliedPushImpulse,
                 speed = Along(row, a.m_pushVelocity, a.m_turnVelocity, b.m_pushVelocity, b.m_turnVelocity),
                 whole = before + (row.m_rhsPenetration - before * row.m_cfm - speed * row.m_jacDiagABInv),
                 impulse = btMax(whole, row.m_lowerLimit) - before;
  Apply(row, a, b, impulse, a.m_pushVelocity, a.m_turnVelocity, b.m_pushVelocity, b.m_turnVelocity);
  row.m_appliedPushImpulse = before + impulse;
  return btFabs(impulse) / row.m_jacDiagABInv;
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

// Each row waits for the one before it that moves a body of its own. So rows that wait for as many others come one
// after the other, and the processor works at several at once; the result is the same.
void Solver::Arrange(const btConstraintArray& rows, int together, std::vector<int>& order) {
  waits_.assign(static_cast<std::size_t>(m_tmpSolverBodyPool.size()), 0);
  starts_.assign(1, 0);
  ranks_.clear();
  for (int i = 0; i < rows.size(); i += together) {
    std::size_t rank = 0;
    const int bodies[] = {rows[i].m_solverBodyIdA, rows[i].m_solverBodyIdB};
    for (const int body : bodies)
      if (m_tmpSolverBodyPool[body].m_originalBody) rank = std::max(rank, waits_[static_cast<std::size_t>(body)]);
    for (const int body : bodies) waits_[static_cast<std::size_t>(body)] = rank + 1;
    if (starts_.size() < rank + 2) starts_.push_back(0);
    ++starts_[rank + 1];
    ranks_.push_back(rank);
  }
  std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
  order.resize(ranks_.size());
  for (std::size_t i = 0; i < ranks_.size(); ++i) order[starts_[ranks_[i]]++] = static_cast<int>(i) * together;
}

// What is solved last holds best: friction, then contacts, then joints. Returns the square of the largest change of
// speed: rounds end when they change nothing any more, and go on past the usual number while they change much. Whoever
// lands would else push his feet into the ground.
btScalar Solver::solveSingleIteration(int iteration, btCollisionObject**, int, btPersistentManifold**, int,
                                      btTypedConstraint**, int, const btContactSolverInfo& info, btIDebugDraw*) {
  constexpr btScalar Arm = 0.2f;  // m: what turns counts by what it moves at such a distance
  btScalar most = 0;              // m/s
  const bool more = iteration >= usualRounds_;
  if (iteration < info.m_numIterations || more) {
    for (const int i : frictions_) {
      btSolverConstraint* rows = &m_tmpSolverContactFrictionConstraintPool[i];
      const btScalar before[] = {rows[0].m_appliedImpulse, rows[1].m_appliedImpulse};
      Solve(rows[0]);
      Solve(rows[1]);
      LimitFriction(rows);
      for (int j = 0; j < 2; ++j)
        most = btMax(most, btFabs(rows[j].m_appliedImpulse - before[j]) / rows[j].m_jacDiagABInv);
    }
    for (const int i : contacts_) most = std::max(most, Solve(m_tmpSolverContactConstraintPool[i]));
  }
  for (const int i : joints_) {
    btSolverConstraint& row = m_tmpSolverNonContactConstraintPool[i];
    if (iteration >= row.m_overrideNumSolverIterations && !more) continue;
    const btScalar change = Solve(row);
    most = std::max(most, row.m_contactNormal1.isZero() ? change * Arm : change);
  }
  constexpr btScalar Much = 0.05f;
  return iteration + 1 >= usualRounds_ && most < Much ? 0 : most * most;
}

// Bodies are moved out of each other and back to their joints in one go, so that neither undoes the other.
void Solver::solveGroupCacheFriendlySplitImpulseIterations(btCollisionObject**, int, btPersistentManifold**, int,
                                                           btTypedConstraint**, int, const btContactSolverInfo& info,
                                                           btIDebugDraw*) {
  const auto overlapping = [](const btConstraintArray& rows, const std::vector<int>& order, std::vector<int>& result) {
    result.clear();
    std::copy_if(order.begin(), order.end(), std::back_inserter(result),
                 [&](int i) { return rows[i].m_rhsPenetration != 0; });
  };
  overlapping(m_tmpSolverContactConstraintPool, contacts_, overlaps_);
  overlapping(m_tmpSolverNonContactConstraintPool, joints_, stretched_);
  btScalar most = 1;
  for (int round = 0; round < info.m_numIterations && most * most > info.m_leastSquaresResidualThreshold; ++round) {
    most = 0;
    for (const int i : overlaps_) most = std::max(most, PushOut(m_tmpSolverContactConstraintPool[i]));
    for (const int i : stretched_) most = std::max(most, PushOut(m_tmpSolverNonContactConstraintPool[i]));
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

btScalar Solver::solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count, const btContactSolverInfo& info) {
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
