/*
 * Simulates a hanging rope as a row of points and pulls at what its ends are tied to when it is
 * stretched. Rebuild lays the points out along a sagging curve and finds the receivers. Each
 * physics step then lets go where a holder no longer holds, pins the ends to their anchors, moves
 * and constrains the points, lays them on the floor and passes the pull on. The late frame draws a
 * copy whose ends are shifted to where the anchors are by then, so drawing never alters the
 * simulation.
 */
#include "game/gimmicks/PhysicsRope.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"
#include "game/rope/VerletRope.h"

namespace Doduva {

COMPONENT(PhysicsRope);

using Bola::Sim::RopeState;
using Bola::Sim::VerletRope;

namespace {
constexpr float ShortestLength = 0.05f;  // m
constexpr float JumpDistance = 0.5f;     // m in a step: whatever holds the end was put elsewhere
constexpr float HoldSeconds = 0.8f;
constexpr float ReferenceStep = 0.02f;  // s
constexpr int BlendedPoints = 3;        // that follow an end between two steps
}  // namespace

void PhysicsRope::Attach(RopeEndId id, SceneObject* anchor, Rigidbody* body) {
  End(id).anchor = anchor;
  End(id).body = body;
  Rebuild();
}

void PhysicsRope::SetRestLength(float length) {
  restLength = std::max(length, ShortestLength);
  // Forgets the measured length, so that Rebuild takes this one as given and doesn't measure it
  // anew.
  measuredLoose_ = 0;
  Rebuild();
}

void PhysicsRope::DetachEnd(RopeEndId id) {
  RopeEnd& end = End(id);
  end.anchor = nullptr;
  end.body = nullptr;
  end.receiver = nullptr;
  if (rope_) rope_->pinned[static_cast<std::size_t>(PointOf(id))] = 0;
}

// Solves the shallow parabola, length = span + 8 sag² / (3 span), for the sag. A rope of 2.16 m
// over a span of 2 m gives 2 * sqrt(0.03), about 0.35 m. The result is 0 when the rope is no
// longer than the span.
float PhysicsRope::SagDepth(float span, float length) {
  return length <= span ? 0 : span * std::sqrt(3 * (length - span) / (8 * std::max(span, 0.01f)));
}

void PhysicsRope::Rebuild() {
  for (RopeEnd* end : {&endA, &endB})
    end->receiver = end->anchor ? end->anchor->InParents<IRopeTensionReceiver>() : nullptr;

  const Vec3 a = endA.HasPin() ? endA.PinWorld() : Owner().Position();
  const Vec3 b = endB.HasPin() ? endB.PinWorld() : a - Up * (restLength > 0 ? restLength : 1);
  const float span = Distance(a, b);
  const bool tied = endA.HasPin() && endB.HasPin();
  // A length measured while an end was loose is provisional. With one end tied and restLength 0,
  // the span is taken as 1 m and the length becomes 1.08 m; once both ends are tied 3 m apart, it
  // is measured again as 3.24 m and then kept.
  const bool measure = restLength <= 0 || (tied && restLength == measuredLoose_);
  if (measure) restLength = span * std::max(initialSlack, 1.0f);
  restLength = std::max(restLength, ShortestLength);
  // Stored after the lower limit has been applied, because the test above compares the two for
  // equality.
  if (measure) measuredLoose_ = tied ? 0 : restLength;

  const float sag = SagDepth(span, restLength);
  std::vector<Vec3> points(static_cast<std::size_t>(Clamp(pointCount, 4, 64)));
  for (std::size_t i = 0; i < points.size(); ++i) {
    const float t = static_cast<float>(i) / static_cast<float>(points.size() - 1);
    // 4t(1 - t) is 0 at both ends and 1 in the middle, so the middle hangs lower by the full sag.
    points[i] = a + (b - a) * t - Up * (4 * sag * t * (1 - t));
  }
  rope_.emplace(points, restLength);
  rope_->pinned.front() = endA.HasPin();
  rope_->pinned.back() = endB.HasPin();
  drawn_.resize(points.size());
  rampTimer_ = 0;
}

void PhysicsRope::OnCreate() {
  line_ = Owner().Get<LineRenderer>();
  StyleLine();
  Rebuild();
}

void PhysicsRope::StyleLine() {
  line_->worldSpace = true;
  line_->width = renderWidth;
  line_->cornerVertices = line_->capVertices = 4;
  line_->texture = LineTexture::Tile;
  line_->castShadows = castShadows;
  line_->receiveShadows = false;
  if (material) line_->SetMaterial(material);
}

// The end point still lies where it was last pinned, so this is the anchor's way since then. At
// steps of 0.02 s the limit equals 25 m/s.
bool PhysicsRope::HasJumped(RopeEndId id) {
  const RopeEnd& end = End(id);
  return end.HasPin() && Distance(rope_->cur[static_cast<std::size_t>(PointOf(id))], end.PinWorld()) > JumpDistance;
}

// No hand holds a rope for long that has grown to twice its length.
void PhysicsRope::LetGoOfHolders(float dt) {
  // Stretch beyond restLength means ends more than twice that length apart. It is the last step's
  // value, and a single step below the limit starts the count again.
  overstretched_ = lastStretch_ > restLength ? overstretched_ + dt : 0;
  for (const RopeEndId id : {RopeEndId::A, RopeEndId::B}) {
    const auto* receiver = End(id).receiver.get();
    const bool tornAway = End(id).maxTensionAccel > 0 && overstretched_ > HoldSeconds;
    // Only ends with a receiver are let go here; an end tied to a plain body or a fixed anchor
    // stays tied however far the rope stretches.
    if (receiver && (tornAway || !receiver->HoldsRope())) DetachEnd(id);
  }
}

void PhysicsRope::PinEnd(RopeEndId id) {
  const int point = PointOf(id);
  if (End(id).HasPin())
    rope_->PinMove(point, End(id).PinWorld());
  else
    rope_->pinned[static_cast<std::size_t>(point)] = 0;
}

void PhysicsRope::OnPhysicsStep() {
  const float dt = Time::Delta();
  if (!rope_ || dt <= 0) return;
  LetGoOfHolders(dt);
  // Comes after letting go, so that a freed end isn't tested. A jump starts the rope afresh and
  // skips the rest of this step, or the sudden stretch would become a violent pull.
  if (HasJumped(RopeEndId::A) || HasJumped(RopeEndId::B)) return Rebuild();

  // Verlet points hold their speed as the distance covered in one step. When the step shrinks from
  // 0.02 to 0.01 s that distance must be halved, or the rope would suddenly move twice as fast.
  if (lastDt_ > 0 && std::abs(dt - lastDt_) > lastDt_ * 1e-6f)
    VerletRope::RescaleImplicitVelocity(*rope_, dt / lastDt_);
  lastDt_ = dt;
  PinEnd(RopeEndId::A);
  PinEnd(RopeEndId::B);
  VerletRope::Integrate(*rope_, dt, Physics::Gravity() * gravityScale,
                        VerletRope::ScaleDamping(damping, dt, ReferenceStep));
  VerletRope::SolveDistanceConstraints(*rope_, Clamp(solverIterations, 1, 200));
  // After the constraints, which may draw points below the floor, and before the pull, which reads
  // the final positions.
  if (clampToGround) LieOnGround();
  rampTimer_ += dt;
  PullEnds(dt);
}

void PhysicsRope::LieOnGround() {
  const float floor = groundY + ropeRadius;
  const float kept = 1 - Clamp01(groundFriction);
  for (std::size_t i = 0; i < rope_->cur.size(); ++i) {
    Vec3 &cur = rope_->cur[i], &prev = rope_->prev[i];
    if (rope_->pinned[i] || cur.y >= floor) continue;
    cur.y = floor;
    // Moving prev toward cur takes away sideways speed: at friction 0.35, a point that slid 0.10 m
    // in this step keeps 0.065 m. Lifting prev to the floor keeps the correction of cur from
    // counting as an upward leap.
    prev = {cur.x + (prev.x - cur.x) * kept, std::max(prev.y, floor), cur.z + (prev.z - cur.z) * kept};
  }
}

void PhysicsRope::PullEnds(float dt) {
  const std::vector<Vec3>& points = rope_->cur;
  const Vec3 a = points.front(), b = points.back();
  const float distance = Distance(a, b);
  float stretch = distance - restLength;
  lastStretch_ = stretch;
  isTaut_ = stretch > 0;
  lastTensionAccel_ = 0;
  if (distance < 1e-5f || !enableTension || !isTaut_) return;

  // Softens the onset: with a knee of 0.02 m, a stretch of 0.01 m counts as 0.005 m. From the knee
  // on it counts in full.
  if (tensionSoftKnee > 1e-4f) stretch *= SmoothStep01(stretch / tensionSoftKnee);
  const Vec3 along = (b - a) / distance;
  // Positive while the ends move apart. Ends that approach each other lessen the pull, and a sum
  // of 0 or less is dropped below, since a rope can't push.
  const float parting = Dot(along, rope_->Velocity(rope_->count - 1, dt) - rope_->Velocity(0, dt));
  float accel = tensionDamping * parting + tensionStiffness * stretch;
  if (accel <= 0) return;
  if (tensionRampTime > 0) accel *= Clamp01(rampTimer_ / tensionRampTime);
  lastTensionAccel_ = accel;
  // Each end is pulled along its own outermost piece of rope, which differs from the straight line
  // when the rope hangs in a curve.
  Push(endA, DirectionOr(points[1] - a, along), accel, a);
  Push(endB, DirectionOr(points[points.size() - 2] - b, -along), accel, b);
}

// The receiver takes precedence over the body, so that nobody is pulled twice. Multiplying by the
// mass gives light and heavy bodies the same acceleration, capped for each end by maxTensionAccel.
void PhysicsRope::Push(const RopeEnd& end, Vec3 direction, float accel, Vec3 point) {
  if (end.maxTensionAccel <= 0) return;
  const Vec3 pull = direction * std::min(accel, end.maxTensionAccel);
  if (!IsFinite(pull)) return;
  if (auto* receiver = end.receiver.get())
    receiver->ReceiveRopeTension(pull, point);
  else if (end.body && !end.body->IsKinematic())
    end.body->AddForceAt(pull * end.body->Mass(), point);
}

void PhysicsRope::OnLateFrame() {
  if (!rope_ || !line_) return;
  drawn_.assign(rope_->cur.begin(), rope_->cur.end());
  ShowEnd(RopeEndId::A, 1);
  ShowEnd(RopeEndId::B, -1);
  line_->SetPoints(drawn_.data(), static_cast<int>(drawn_.size()));
}

// Where its anchor is by now; the next points come along in part.
void PhysicsRope::ShowEnd(RopeEndId id, int step) {
  if (!End(id).HasPin()) return;
  const int end = PointOf(id);
  const Vec3 offset = End(id).PinWorld() - drawn_[static_cast<std::size_t>(end)];
  // The shares are 1, 2/3 and 1/3: an anchor 0.09 m ahead moves the three points by 0.09, 0.06 and
  // 0.03 m. Rebuild makes at least four points, so the index stays within the rope.
  for (int i = 0; i < BlendedPoints; ++i)
    drawn_[static_cast<std::size_t>(end + i * step)] += offset * (1 - static_cast<float>(i) / BlendedPoints);
}

}  // namespace Doduva
