/*
 * Chooses the solver rows a joint needs in a step, fills them in, and hands impulses on from one
 * step to the next. getInfo1 measures the pose and picks the rows, getInfo2 describes them to
 * Bullet from that same state_, Start adds the starting impulses and repairs, and Finish reads the
 * results back. Index i stands for the same row in all of these, so the order must hold until
 * Finish. The step length in seconds must be set and above zero, as errors and impulses are
 * divided by it.
 */
#include "engine/physics/JointRows.h"

namespace Engine {

namespace {
constexpr float Repair = 0.8f;          // share of an error that one step makes good
constexpr float LimitRepair = 0.2f;     // the same beyond a limit; more would keep people who lie in a heap trembling
constexpr float FastestRepair = 20;     // m/s or rad/s
constexpr float LinearMargin = 0.01f;   // m before a limit at which it is watched
constexpr float AngularMargin = 0.05f;  // rad
}  // namespace

float JointRows::Axis::Nearest(float angle) const {
  const float middle = (low + high) * 0.5f;
  // Angles from atan2 jump at half a turn. For a range of 170 to 190 degrees, −175 becomes 185 and
  // so lies inside, instead of far below the low limit.
  return middle + std::remainder(angle - middle, 2 * Pi);
}

float JointRows::Axis::Beyond(float value) const {
  if (motion == JointMotion::Free) return 0;
  if (motion == JointMotion::Locked) return value;
  // The sign tells the side: in a range of −10 to 30, 40 gives 10 and −15 gives −5.
  return value - Clamp(value, low, high);
}

JointRows::State JointRows::Measure() const {
  const btTransform own = m_rbA.getWorldTransform() * frame, other = m_rbB.getWorldTransform() * otherFrame;
  State state;
  state.anchor = own.getOrigin();
  state.otherAnchor = other.getOrigin();
  const btMatrix3x3& turn = other.getBasis();
  for (int i = 0; i < 3; ++i) {
    state.linearAxes[i] = turn.getColumn(i);
    state.offset[i] = state.linearAxes[i].dot(state.anchor - state.otherAnchor);
  }

  const btVector3 a = own.getBasis().getColumn(0), b = state.linearAxes[0];
  // The sum is zero when x is exactly reversed; the floor keeps the divisions below finite.
  const btScalar cosine = a.dot(b), sum = btMax(btScalar(1e-6), 1 + cosine);
  const btVector3 both = a + b, swing = b.cross(a);
  const btScalar sine = swing.length();
  // Angle over sine tends to 1 as the axes align, which avoids dividing zero by zero.
  const btScalar perSine = sine > btScalar(1e-6) ? btAtan2(sine, cosine) / sine : 1;
  // y and z are the other frame's axes carried along by the shortest swing from b to a. What still
  // separates the own y from them is the turn about x alone.
  const btVector3 y = state.linearAxes[1] - both * (a.dot(state.linearAxes[1]) / sum);
  const btVector3 z = state.linearAxes[2] - both * (a.dot(state.linearAxes[2]) / sum);
  const btVector3 ownY = own.getBasis().getColumn(1);
  state.angles.setValue(btAtan2(ownY.dot(z), ownY.dot(y)), swing.dot(state.linearAxes[1]) * perSine,
                        swing.dot(state.linearAxes[2]) * perSine);

  const btVector3 middle = both / btMax(btScalar(1e-3), both.length());
  // The same swing, but only to the middle: with x swung by 40 degrees the angular axes are tilted
  // by 20.
  const btVector3 toMiddle = middle + b;
  const btScalar middleSum = btMax(btScalar(1e-6), 1 + middle.dot(b));
  state.angularAxes[0] = middle;
  for (int i = 1; i < 3; ++i)
    state.angularAxes[i] = state.linearAxes[i] - toMiddle * (middle.dot(state.linearAxes[i]) / middleSum);
  return state;
}

void JointRows::AddRow(int axis, int side, float error) {
  Row row{axis, side, error, 0};
  // Matched by axis and side, not by index, because rows shift as limits come and go. A row
  // without a predecessor starts from zero.
  for (int i = 0; i < lastCount_; ++i)
    if (last_[i].axis == axis && last_[i].side == side) row.impulse = last_[i].impulse * carried;
  rows_[rowCount_++] = row;
}

void JointRows::Add(int axis, const Axis& limits, float value, float speed, float margin) {
  if (limits.motion == JointMotion::Free) return;
  if (limits.motion == JointMotion::Locked) return AddRow(axis, 0, value);
  const bool soft = limits.spring.spring > 0;
  // A hard range without width is one row held both ways, rather than two limits working against
  // each other.
  if (limits.low >= limits.high && !soft) return AddRow(axis, 0, value - limits.low);
  // A hard limit is watched ahead of time: at 0.05 m, with the limit at 0.1 and 3 m/s over 0.02 s,
  // the reach is 0.06 and the row is added. A spring gets its row only once the limit is passed.
  const float reach = soft ? 0 : speed * seconds;
  if (soft) margin = 0;
  if (std::max(value, value + reach) + margin > limits.high) AddRow(axis, 1, limits.high - value);
  // Both limits of an axis can get a row in one step, hence room for twelve on six axes.
  if (std::min(value, value + reach) - margin < limits.low) AddRow(axis, -1, value - limits.low);
}

void JointRows::getInfo1(btConstraintInfo1* info) {
  // The previous rows must be put aside before AddRow writes new ones, since it looks up their
  // impulses.
  std::swap(last_, rows_);
  lastCount_ = std::exchange(rowCount_, 0);
  force_ = 0;
  state_ = Measure();
  const btVector3 spin = m_rbA.getAngularVelocity() - m_rbB.getAngularVelocity();
  const btVector3 velocity = m_rbA.getVelocityInLocalPoint(state_.anchor - m_rbA.getCenterOfMassPosition()) -
                             m_rbB.getVelocityInLocalPoint(state_.otherAnchor - m_rbB.getCenterOfMassPosition());
  for (int i = 0; i < 3; ++i) {
    const float value = i == 0 ? angular[0].Nearest(state_.angles[0]) : state_.angles[i];
    Add(3 + i, angular[i], value, spin.dot(state_.angularAxes[i]), AngularMargin);
  }
  for (int i = 0; i < 3; ++i) Add(i, linear[i], state_.offset[i], velocity.dot(state_.linearAxes[i]), LinearMargin);
  info->m_numConstraintRows = rowCount_;
  info->nub = 0;
}

bool JointRows::IsSoft(const Row& row) const {
  return row.side != 0 && (row.axis < 3 ? linear[row.axis] : angular[row.axis - 3]).spring.spring > 0;
}

// The row of a high limit is turned round, so that the impulse of a limit is never negative.
void JointRows::getInfo2(btConstraintInfo2* info) {
  const btVector3 arm = state_.anchor - m_rbA.getCenterOfMassPosition(),
                  otherArm = state_.otherAnchor - m_rbB.getCenterOfMassPosition();
  const auto put = [](btScalar* to, const btVector3& v) { to[0] = v.x(), to[1] = v.y(), to[2] = v.z(); };
  for (int i = 0; i < rowCount_; ++i) {
    const Row& row = rows_[i];
    const int at = i * info->rowskip;
    const bool isLinear = row.axis < 3;
    const btScalar way = row.side > 0 ? -1 : 1;
    const btVector3 axis = way * (isLinear ? state_.linearAxes[row.axis] : state_.angularAxes[row.axis - 3]);
    if (isLinear) {
      put(info->m_J1linearAxis + at, axis);
      put(info->m_J2linearAxis + at, -axis);
    }
    put(info->m_J1angularAxis + at, isLinear ? arm.cross(axis) : axis);
    put(info->m_J2angularAxis + at, isLinear ? -otherArm.cross(axis) : -axis);
    // A limit may push back but not pull; rows held both ways keep the lower bound Bullet gave
    // them.
    if (row.side != 0) info->m_lowerLimit[at] = 0;

    if (IsSoft(row)) {
      const LimitSpring& spring = isLinear ? linear[row.axis].spring : angular[row.axis - 3].spring;
      // Spring and damper are taken at the end of the step, which keeps stiff ones stable. With
      // 1000 N/m, 10 N·s/m and 0.02 s this is 30; 0.01 m beyond the limit then asks for 0.33 m/s
      // back.
      const float stiffness = seconds * spring.spring + spring.damper;
      info->cfm[at] = 1 / (seconds * stiffness);
      info->m_constraintError[at] = -row.error * spring.spring / stiffness;
    } else if (row.side != 0 && row.error > 0) {  // it may go just as far as its limit
      // With 0.05 m left and a step of 0.02 s, an approach of up to 2.5 m/s goes unhindered.
      info->m_constraintError[at] = -row.error / seconds;
    }
  }
}

void JointRows::Start(btSolverConstraint* first, btSolverBody& own, btSolverBody& other) const {
  for (int i = 0; i < rowCount_; ++i) {
    btSolverConstraint& row = first[i];
    if (row.m_jacDiagABInv <= 0) continue;  // neither body can follow
    if (row.m_cfm > 0) {                    // Bullet leaves the softness out of the row's effective mass
      // With stiff = 2 and a softness of 0.5 the mass becomes 1 / (0.5 + 0.5) = 1, and the right
      // side is halved to match.
      const btScalar stiff = row.m_jacDiagABInv, soft = 1 / (1 / stiff + row.m_cfm);
      row.m_rhs *= soft / stiff;
      row.m_cfm *= soft;
      row.m_jacDiagABInv = soft;
    } else if (rows_[i].side == 0 ||
               rows_[i].error < 0) {  // like overlapping bodies it is put right without gaining speed
      const float share = rows_[i].side == 0 ? Repair : LimitRepair;
      // A locked row that is off by 0.01 m is moved back at 0.8 · 0.01 / 0.02 = 0.4 m/s. Limits
      // not yet passed have no error to repair and are left out.
      row.m_rhsPenetration =
          Clamp(-share * rows_[i].error / seconds, -FastestRepair, FastestRepair) * row.m_jacDiagABInv;
    }
    const btScalar impulse = rows_[i].impulse;
    if (impulse == 0) continue;
    // The row's total and the bodies' velocities must start from the same impulse, as the solver
    // bounds the total and applies only the differences.
    row.m_appliedImpulse = impulse;
    own.internalApplyImpulse(row.m_contactNormal1 * own.internalGetInvMass(), row.m_angularComponentA, impulse);
    other.internalApplyImpulse(row.m_contactNormal2 * other.internalGetInvMass(), row.m_angularComponentB, impulse);
  }
}

void JointRows::Finish(const btSolverConstraint* first) {
  float squared = 0;
  for (int i = 0; i < rowCount_; ++i) {
    rows_[i].impulse = first[i].m_appliedImpulse;
    // Angular impulses don't count towards the force. Linear ones of 3 and 4 N·s make 5, or 250 N
    // over 0.02 s.
    if (rows_[i].axis < 3) squared += rows_[i].impulse * rows_[i].impulse;
  }
  force_ = std::sqrt(squared) / seconds;
}

}  // namespace Engine
