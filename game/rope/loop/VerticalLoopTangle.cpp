/*
 * Builds the polyline of a tangled rope end and finds places on it by arc length. Build has
 * VerticalLoopRings choose and shape the rings, puts them in order and gives them to a Winding,
 * which adds points one angle step at a time and blends each ring into the next. The arm, if it is
 * to be caught, is hooked before the first slack ring. The finished points go to the
 * VerticalLoopTangle, which sums their lengths once; EvalLocal and TangentLocal then look up a
 * piece through PlaceAt.
 */
#include "game/rope/loop/VerticalLoopTangle.h"

#include <algorithm>

#include "game/rope/coil/WrapPath.h"
#include "game/rope/loop/VerticalLoopSection.h"
#include "game/rope/loop/VerticalLoopTanglePlan.h"

namespace Doduva::Bola::Sim {

using namespace Engine;

namespace {

constexpr int StepsPerTurn = 48;
constexpr int BlendSteps = 14;  // over which one ring runs into the next, 0.3 turns
constexpr float RingTurnsMin = 1.0f, RingTurnsMax = 1.3f;
constexpr float WobbleRadiusFrac = 0.008f, WobbleHeightFrac = 0.012f;  // in body heights

constexpr float ArmWrapFrom = 0.3f, ArmWrapTo = 0.8f;  // where the hook lies, from the shoulder to the elbow
constexpr float ArmWrapTurnsMin = 1.0f, ArmWrapTurnsMax = 1.5f;
constexpr float ArmWrapGap = 0.004f;  // metres between rope and arm
constexpr int ArmStepsPerTurn = 24;
constexpr int BridgeSteps = 4;

// Lays rope round the body, point by point.
class Winding {
 public:
  std::vector<Vec3> points;

  Winding(const VerticalLoopSection& section, const VerticalLoopTangle::Request& request, float bodyHeight,
          float strength, Vec3 sag)
      : section_(section),
        seed_(request.seed),
        bodyHeight_(bodyHeight),
        strength_(strength),
        sag_(sag),
        lowest_(0.65f * section.bodyBottom + section.ropeRadius),
        highest_(section.bodyTop - section.ropeRadius),
        startV_(request.start.y) {
    // The rope goes on round the body the way it arrives: side is the cross product of radius and
    // tangent in the horizontal plane, positive when the angle grows. At (1, 0, 0) from the axis,
    // a tangent towards +z gives a positive side. When the tangent runs along the body or straight
    // outwards, side is about zero and the seed chooses.
    const Vec3 start = request.start, tangent = request.startTangent;
    const float side = start.x * tangent.z - (start.z - section.axisLateral) * tangent.x;
    const bool backwards = std::abs(side) > 1e-4f ? side < 0.0f : VerticalLoopTanglePlan::Hash01(seed_, 0.11f) >= 0.5f;
    step_ = (backwards ? -2.0f : 2.0f) * Pi / StepsPerTurn;
    angle_ = AngleOf(start);
    // Negative when the start lies inside the body's surface plus the rope's radius; WindRing
    // holds the blended value at zero or more.
    startOut_ = Length(Vec2(start.x, start.z - section.axisLateral)) - RadiusAt(startV_, angle_);
    points.reserve(2 * StepsPerTurn * (request.rings + request.slacks) + 1);
    points.push_back(start);
  }

  // Goes 1 to 1.3 turns plus the blend: a hash of 0.5 gives 1.15 turns, so 55 + 14 = 69 steps. The
  // address of the ring is kept for the next call, so the rings must stay where they are while
  // winding goes on.
  void WindRing(const VerticalLoopRing& ring, int index) {
    const float turns =
        Lerp(RingTurnsMin, RingTurnsMax, VerticalLoopTanglePlan::Hash01(seed_, static_cast<float>(index) + 3.1f));
    const int steps = BlendSteps + RoundToInt(turns * StepsPerTurn);
    for (int i = 1; i <= steps; ++i) {
      angle_ += step_;
      const float t = SmoothStep01(static_cast<float>(i) / BlendSteps);
      // Both ends of the blend are read at the current angle, so the rope still follows the old
      // ring's rise and fall while it leaves it. The first ring, and the one after an arm, start
      // from a fixed height instead.
      const Lay from = ring_ ? LayOf(*ring_) : Lay{startV_, startOut_, 0.0f}, to = LayOf(ring);
      const float sag = Lerp(from.sag, to.sag, t);
      float v = Lerp(from.v, to.v, t);
      // Without a sag direction the slack lowers the height, and the clamp below still holds it on
      // the body. With one, the slack is added to the finished point as an offset that isn't
      // clamped.
      if (sag_ == Vec3()) v -= sag;
      v = ClampHeight(v + strength_ * WobbleHeightFrac * bodyHeight_ * Wobble(2.1f));
      // The shift by 1 and the halving turn a wobble between -1 and 1 into 0 to 1, so roughness
      // lifts the rope off the body and doesn't press it in.
      const float rough = strength_ * WobbleRadiusFrac * bodyHeight_ * (Wobble(4.2f) + 1.0f) * 0.5f;
      points.push_back(OnBody(v, std::max(0.0f, Lerp(from.out, to.out, t)) + std::max(0.0f, rough)) + sag_ * sag);
    }
    ring_ = &ring;
  }

  // Takes the rope round the body to an arm, a turn or more round the upper arm, and back.
  void HookArm(const VerticalLoopArm& arm) {
    const Vec3 way = arm.elbow - arm.shoulder;
    if (Length(way) < 0.001f || !arm.Valid()) return;
    const Vec3 axis = way / Length(way), from = arm.shoulder + way * ArmWrapFrom;

    const float goal = AngleOf(from);
    // Goes on round the body in the same direction until the arm is at most one step, 7.5 degrees,
    // away. One turn is the limit, and AddLine bridges what remains.
    for (int i = 0; i < StepsPerTurn; ++i) {
      if (std::abs(DeltaAngle(angle_ * RadToDeg, goal * RadToDeg)) <= 360.0f / StepsPerTurn) break;
      angle_ += step_;
      points.push_back(OnBody(ClampHeight(ring_ ? ring_->HeightAt(angle_) : startV_), 0.0f));
    }

    const float radius = section_.ropeRadius + arm.radius + ArmWrapGap;
    // The wrap begins on the side of the arm that faces the rope's last point, so the bridge
    // doesn't cut through the arm.
    const Vec3 out = AcrossArm(points.back() - from, axis);
    AddLine(from + out * radius);
    const float turns = Lerp(ArmWrapTurnsMin, ArmWrapTurnsMax, VerticalLoopTanglePlan::Hash01(seed_, 71.3f));
    const float spin = (VerticalLoopTanglePlan::Hash01(seed_, 72.9f) < 0.5f ? 2.0f : -2.0f) * Pi * turns;
    const int steps = RoundToInt(turns * ArmStepsPerTurn);
    for (int i = 1; i <= steps; ++i) {
      const float t = static_cast<float>(i) / static_cast<float>(steps);
      // Turns out about the arm's axis. Both are unit vectors at right angles, so direction keeps
      // length 1 and the rope stays at radius from the arm's line, while t carries it from 0.3 to
      // 0.8 of the way to the elbow.
      const Vec3 direction = Cross(axis, out) * std::sin(spin * t) + out * std::cos(spin * t);
      points.push_back(arm.shoulder + way * Lerp(ArmWrapFrom, ArmWrapTo, t) + direction * radius);
    }

    // The next ring must start from where the arm let go, not from the ring before it, so ring_ is
    // cleared. The angle has to be set before OnBody, which reads it for the way back to the body.
    angle_ = AngleOf(points.back());
    startV_ = ClampHeight(points.back().y);
    startOut_ = 0.0f;
    ring_ = nullptr;
    AddLine(OnBody(startV_, 0.0f));
  }

 private:
  // How a ring lies at an angle: its height, how far it stands off the body, and how deep it sags.
  struct Lay {
    float v, out, sag;
  };
  Lay LayOf(const VerticalLoopRing& ring) const {
    const float slack = ring.SlackAt(angle_) * bodyHeight_;
    return {ring.HeightAt(angle_), VerticalLoopRings::SlackOutFrac * slack, VerticalLoopRings::SlackSagFrac * slack};
  }

  float AngleOf(Vec3 point) const { return std::atan2(point.z - section_.axisLateral, point.x); }
  float RadiusAt(float v, float angle) const { return section_.ropeRadius + section_.BodyRadiusAt(v, angle); }
  // The lowest height wins on a body too short for both.
  float ClampHeight(float v) const { return std::max(lowest_, std::min(v, highest_)); }
  Vec3 OnBody(float v, float out) const {
    const float radius = RadiusAt(v, angle_) + out;
    return {radius * std::cos(angle_), v, section_.axisLateral + radius * std::sin(angle_)};
  }
  float Wobble(float shift) const { return WrapPath::Wobble(angle_, seed_, shift); }
  // The part of way at right angles to the axis. A point on the axis has none, so any direction
  // across the arm will do: the cross product with Up, or with Right when the arm itself is
  // upright.
  static Vec3 AcrossArm(Vec3 way, Vec3 axis) {
    const Vec3 out = way - axis * Dot(way, axis);
    if (LengthSquared(out) >= 1e-8f) return Normalize(out);
    const Vec3 level = Cross(axis, Up);
    return Normalize(LengthSquared(level) > 1e-6f ? level : Cross(axis, Right));
  }
  void AddLine(Vec3 to) {
    const Vec3 from = points.back();
    // Starts at 1 because from is already the last point.
    for (int i = 1; i <= BridgeSteps; ++i) points.push_back(Lerp(from, to, static_cast<float>(i) / BridgeSteps));
  }

  const VerticalLoopSection& section_;
  float seed_, bodyHeight_, strength_;
  Vec3 sag_;  // unit, or zero to sag down the body
  float lowest_, highest_;
  float step_ = 0, angle_ = 0;              // radians round the body's axis
  float startV_, startOut_ = 0;             // where the next ring comes from, and how far off the body,
  const VerticalLoopRing* ring_ = nullptr;  // unless it comes from this one
};

}  // namespace

std::shared_ptr<const VerticalLoopTangle> VerticalLoopTangle::Build(const VerticalLoopSection& section,
                                                                    const Request& request) {
  if (!section.HasBody() || request.rings + request.slacks < 1) return nullptr;
  const float bodyHeight = std::max(section.bodyTop, 0.05f), strength = Clamp01(request.strength);
  const Vec3 sag = DirectionOr(request.sag, Zero);

  std::vector<VerticalLoopRing> rings =
      VerticalLoopRings::ChooseRings(section, request.rings, request.slacks, request.seed, bodyHeight,
                                     (request.catchMask & VerticalLoopTanglePlan::CatchThighs) != 0);
  if (strength < 1.0f) VerticalLoopRings::Soften(section, rings, request.start.y, strength);
  if (request.maxAmp > 0.0f) VerticalLoopRings::CapAmp(section, rings, request.maxAmp);
  VerticalLoopRings::AimSlackLowSide(rings, sag);
  // Comes before the winding, which takes the rings as they stand in the vector and also seeds
  // each ring's turns by its index.
  VerticalLoopRings::OrderFrom(rings, request.start.y);

  Winding winding(section, request, bodyHeight, strength, sag);
  const auto& arms = section.armsLocal;
  // The arm is hooked between the tight rings and the loose ones.
  bool hookArm = (request.catchMask & VerticalLoopTanglePlan::CatchArm) != 0 && !arms.empty();
  // Called at each slack ring and once after the loop, so an arm is hooked even if no ring is
  // slack; the flag lets only the first call through. The modulo lets pick 1 fall back to arm 0
  // when there is a single arm.
  const auto hookOnce = [&] {
    if (hookArm) winding.HookArm(arms[request.armPick % arms.size()]);
    hookArm = false;
  };
  for (std::size_t i = 0; i < rings.size(); ++i) {
    if (rings[i].slack) hookOnce();
    winding.WindRing(rings[i], static_cast<int>(i));
  }
  hookOnce();
  auto tangle = std::make_shared<VerticalLoopTangle>(std::move(winding.points), request.nominalLength);
  tangle->rings = std::move(rings);
  return tangle;
}

// arcs_ is sized from the member points_, which is declared first and so already filled; the
// parameter has been moved from by then.
VerticalLoopTangle::VerticalLoopTangle(std::vector<Vec3> points, float nominalLength)
    : points_(std::move(points)), arcs_(points_.size()) {
  for (std::size_t i = 1; i < points_.size(); ++i) arcs_.Add(Distance(points_[i - 1], points_[i]));
  nominalLength_ = nominalLength > 0.0f ? nominalLength : Length();
}

// A nominal length other than the polyline's own is walked in proportion.
ArcLengths::Place VerticalLoopTangle::PlaceAt(float s) const {
  // With a polyline of 3 m and a nominal length of 2 m, s = 1 lands at 1.5 m. A nominal length of
  // about zero maps every s to the start.
  const float scale = nominalLength_ > 1e-6f ? Length() / nominalLength_ : 0.0f;
  return arcs_.Locate(Clamp(s * scale, 0.0f, Length()));
}

Vec3 VerticalLoopTangle::EvalLocal(float s) const {
  const auto [i, t] = PlaceAt(s);
  return Lerp(points_[i], points_[i + 1], t);
}

Vec3 VerticalLoopTangle::TangentLocal(float s) const {
  const int i = PlaceAt(s).piece;
  return points_[i + 1] - points_[i];
}

}  // namespace Doduva::Bola::Sim
