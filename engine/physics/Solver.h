// How contacts and joints change speeds and places within a step.
#pragma once

#include <vector>

#include "engine/physics/Inside.h"

namespace Engine {

// Replaces steps of Bullet's sequential impulse solver with its own; Bullet still calls them in
// its own order. Joints and contacts first become rows, the split impulse rounds then work on
// overlaps, the single iterations on speeds, and the finish brings the results back to the bodies.
// What one step finds out for a later one stays in the members, so one solver must not work on two
// groups at the same time.
class Solver final : public btSequentialImpulseConstraintSolver {
 private:
  void convertJoints(btTypedConstraint** constraints, int count, const btContactSolverInfo& info) override;
  void convertContacts(btPersistentManifold** manifolds, int count, const btContactSolverInfo& info) override;
  btScalar solveSingleIteration(int iteration, btCollisionObject**, int, btPersistentManifold**, int,
                                btTypedConstraint**, int, const btContactSolverInfo& info, btIDebugDraw*) override;
  void solveGroupCacheFriendlySplitImpulseIterations(btCollisionObject**, int, btPersistentManifold**, int,
                                                     btTypedConstraint**, int, const btContactSolverInfo& info,
                                                     btIDebugDraw*) override;
  btScalar solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                         const btContactSolverInfo& info) override;

  template <class Action>
  void ForJoints(Action&& action);
  float PushOutSpeed(int solverBody) const;  // m/s
  void Push(btSolverConstraint& row, btScalar impulse);
  btScalar Solve(btSolverConstraint& row);
  btScalar PushOut(btSolverConstraint& row);
  void Arrange(const btConstraintArray& rows, int together, std::vector<int>& order);
  void StartFriction(const btSolverConstraint& contact, const btContactSolverInfo& info);
  void LimitFriction(btSolverConstraint* rows);
  void SlowRolling(const btSolverConstraint& contact);
  static void PayForHeight(btSolverBody& body);

  int usualRounds_ = 0;
  // Arrange takes its rows as const and writes an order instead, so the rows keep their places and
  // the indices by which Bullet links friction rows to their contact stay valid.
  std::vector<int> frictions_, contacts_, joints_, overlaps_, stretched_;  // the order in which their rows are solved
  std::vector<std::size_t> waits_, ranks_, starts_;
  std::vector<bool> pushed_;  // by solver body: out of an overlap with another that moves
};

}  // namespace Engine
