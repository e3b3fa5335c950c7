// A joint as the solver sees it: what its own body may do relative to the connected one, on three linear and
// three angular axes. Rows exist only for what is locked or may pass its limit in this step.
#pragma once

#include <array>

#include "engine/physics/Bullet.h"
#include "engine/physics/Joint.h"

namespace Engine {

class JointRows final : public btTypedConstraint {
 public:
  struct Axis {
    JointMotion motion = JointMotion::Free;
    float low = 0, high = 0;           // m or rad
    LimitSpring spring;                // beyond the limits, when it has any stiffness
    float Nearest(float angle) const;  // as near to the middle of its range as a full turn allows
    float Beyond(float value) const;   // how far it has passed a limit
  };
  std::array<Axis, 3> linear, angular;
  btTransform frame, otherFrame;  // in the bodies' mass frames; x is the primary axis

  static inline float seconds = 0.02f;  // length of the present step
  static inline float carried = 1;      // share of the last step's impulses from which the present one starts

  JointRows(btRigidBody& own, btRigidBody& other) : btTypedConstraint(D6_CONSTRAINT_TYPE, own, other) {}

  // The own frame relative to the other one. The turn is one about x and then the shortest swing of x, so that
  // only an exact reversal is ambiguous.
  struct State {
    btVector3 anchor, otherAnchor;  // in the world
    btVector3 offset;               // m along the other frame's axes
    btVector3 angles;               // rad
    btVector3 linearAxes[3];
    btVector3 angularAxes[3];  // half-way between both frames
  };
  State Measure() const;

  void getInfo1(btConstraintInfo1* info) override;
  void getInfo2(btConstraintInfo2* info) override;
  void setParam(int, btScalar, int) override {}
  btScalar getParam(int, int) const override { return 0; }

  // The solver starts from the last step's impulses and leaves its own here.
  void Start(btSolverConstraint* first, btSolverBody& own, btSolverBody& other) const;
  void Finish(const btSolverConstraint* first);
  int RowCount() const { return rowCount_; }
  float Force() const { return force_; }  // N, in the last step

 private:
  struct Row {
    int axis = 0;     // 0..2 linear, 3..5 angular
    int side = 0;     // 0: held both ways; −1: at the low limit; 1: at the high one
    float error = 0;  // m or rad; of a limit: what is left until it, negative beyond
    float impulse = 0;
  };
  bool IsSoft(const Row& row) const;
  void Add(int axis, const Axis& limits, float value, float speed, float margin);
  void AddRow(int axis, int side, float error);

  State state_;
  std::array<Row, 12> rows_, last_;
  int rowCount_ = 0, lastCount_ = 0;
  float force_ = 0;
};

}  // namespace Engine
