#include "game/throw/bola/RopeInMotion.h"

#include "engine/core/Time.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/RopeRenderPathBuilder.h"

namespace Doduva::Bola {

using Sim::BolaState;

RopeInMotion::RopeInMotion(const Sim::BolaSimulation& rope, Sim::RopeRenderPathBuilder& path, float strokeLength)
    : rope_(rope),
      path_(path),
      strokeLength_(strokeLength),
      before_(rope.Rope().cur),
      steppedAt_(Time::Now()),
      shownEnds_{before_.front(), before_.back()} {}

void RopeInMotion::BeforeStep() {
  before_ = rope_.Rope().cur;
  laidBefore_ = rope_.LaidRope();
  steppedAt_ = Time::Now();
}

void RopeInMotion::Draw(std::vector<Vec3>& shown) {
  DrawOnTheWay(shown);
  const bool isLoose = path_.coilCount == 0;
  if (rope_.Wrap() && !rope_.Wrap()->IsLoop()) KeepOnBody(shown);
  if (!isLoose && path_.tailBCount > 0) FoldOverBody(shown, Sim::WrapPath::SideB);
  if (!isLoose && path_.tailACount > 0) FoldOverBody(shown, Sim::WrapPath::SideA);
  SlowEnds(shown);
}

// A spinning rope's points go round its middle.
void RopeInMotion::DrawOnTheWay(std::vector<Vec3>& shown) const {
  const std::vector<Vec3>& now = rope_.Rope().cur;
  const float share = Clamp01((Time::Now() - steppedAt_) / Time::Step());
  const std::array<float, 2> laid = rope_.LaidRope();
  const int count = path_.Build(rope_, {Lerp(laidBefore_[0], laid[0], share), Lerp(laidBefore_[1], laid[1], share)});
  shown.assign(path_.buffer.begin(), path_.buffer.begin() + count);

  const Vec3 centerBefore = (before_.front() + before_.back()) * 0.5f, centerNow = (now.front() + now.back()) * 0.5f;
  const Vec3 center = Lerp(centerBefore, centerNow, share);
  const bool isSpinning = rope_.State() == BolaState::Flight;
  const float grown = Lerp(std::min(strokeLength_ / rope_.Rope().cordLength, 1.0f), 1.0f, Grown());
  const auto between = [&](std::size_t i) {
    if (!isSpinning) return Lerp(before_[i], now[i], share);
    const Vec3 from = before_[i] - centerBefore, to = now[i] - centerNow;
    return center + Normalize(Lerp(from, to, share)) * (Lerp(Length(from), Length(to), share) * grown);
  };
  const bool isLoose = path_.coilCount == 0;
  const std::size_t looseA = isLoose ? shown.size() : static_cast<std::size_t>(path_.tailACount);
  const std::size_t looseB = isLoose ? 0 : static_cast<std::size_t>(path_.tailBCount);
  for (std::size_t i = 0; i < looseA; ++i) shown[i] = between(i);
  for (std::size_t i = 1; i <= looseB; ++i) shown[shown.size() - i] = between(now.size() - i);
}

float RopeInMotion::Grown() const {
  constexpr float way = 3;  // m of the flight
  return rope_.State() == BolaState::Flight ? SmoothStep01(rope_.TraveledDistance() / way) : 1;
}

// A short end whips round in a moment, and so does one that the coil takes in. What is seen of it swings over.
void RopeInMotion::SlowEnds(std::vector<Vec3>& shown) {
  constexpr float Fastest = 30;       // m/s
  constexpr float LeastSlope = 0.2f;  // m of rope, in which the end comes back to where it should be
  const auto slow = [&](auto point, auto last, Vec3& before) {
    const Vec3 end = *point;
    const Vec3 late = before + ClampLength(end - before, Fastest * Time::Delta()) - end;
    const float slope = LeastSlope + 2 * Length(late);
    float passed = 0;
    for (Vec3 from = end; point != last && passed < slope; ++point) {
      passed += Distance(*point, from);
      from = *point;
      *point += late * SmoothStep01(1 - passed / slope);
    }
    before = end + late;
  };
  if (rope_.Wrap()) {
    slow(shown.begin(), shown.end(), shownEnds_[0]);
    slow(shown.rbegin(), shown.rend(), shownEnds_[1]);
  } else {
    shownEnds_ = {shown.front(), shown.back()};
  }
}

// A throw hits a plain cylinder, out of which a belly stands: rope that has come into it lies on it instead. And the
// coil begins and ends as high as the rope that slides to its place.
void RopeInMotion::KeepOnBody(std::vector<Vec3>& shown) const {
  constexpr float DeepestBelly = 0.1f;  // m; rope far inside passes between the people of a bundle
  constexpr float LongestSlope = 0.4f;  // m
  const Sim::WrapPath& wrap = *rope_.Wrap();
  const Sim::CylinderSurface& body = wrap.surface;
  const Sim::RopeState& rope = rope_.Rope();
  std::vector<float> heights;
  for (const Vec3& point : rope.cur) heights.push_back(body.AxialCoord(point));
  struct {
    float end, riseAtHit, riseAtEnd;
  } halves[2];
  for (const int side : {Sim::WrapPath::SideA, Sim::WrapPath::SideB}) {
    const auto rise = [&](float s) {
      const float at = rope_.SHit() + (side == Sim::WrapPath::SideA ? -s : s);
      if (at < 0 || at > rope.cordLength) return 0.0f;  // wound on with more rope than there is
      return body.Interp(rope.arcCoord, heights, at) - body.AxialCoord(wrap.Eval(side, s));
    };
    const float end = std::max(path_.laid[side], 1e-4f);
    halves[side] = {end, rise(0), rise(end)};
  }

  for (std::size_t i = 0; i < shown.size(); ++i) {
    Vec3& point = shown[i];
    const float z = body.AxialCoord(point);
    const Vec3 outward = Normalize(point - body.AxisPointAt(z));
    if (const int side = path_.VertexSide(static_cast<int>(i)); side >= 0) {
      const float s = path_.VertexS(static_cast<int>(i));
      if (wrap.InBlendTangle(side, s)) continue;
      const auto& [end, riseAtHit, riseAtEnd] = halves[side];
      const float rise =
          riseAtHit * (1 - s / end) + riseAtEnd * SmoothStep01(1 - (end - s) / std::min(end, LongestSlope));
      const float height = Clamp(z + rise, 0.0f, body.height);
      point +=
          body.axis * (height - z) + outward * (wrap.WrapRadiusAt(height, outward) - wrap.WrapRadiusAt(z, outward));
    } else if (z > 0 && z < body.height) {
      const float depth = wrap.WrapRadiusAt(z, outward) - body.DistanceToAxis(point);
      if (depth > 0) point += outward * (depth * Clamp01(2 - depth / DeepestBelly));
    }
  }
}

// A half that winds against the way in which it lay folds back over the hit. Until its loose end has come round, the
// rope between the two runs over the body and not through it.
void RopeInMotion::FoldOverBody(std::vector<Vec3>& shown, int side) const {
  constexpr float LongestGap = 0.2f;    // m, of a rope that isn't folded
  constexpr float FarthestFold = 4.5f;  // radians round the body; from there on the other way is nearer
  constexpr float Smooth = 0.15f;       // radians between points
  const Sim::WrapPath& wrap = *rope_.Wrap();
  const bool isA = side == Sim::WrapPath::SideA;
  const auto joint = isA ? shown.begin() + path_.tailACount : shown.end() - path_.tailBCount;
  const Vec3 coil = isA ? *joint : joint[-1], loose = isA ? joint[-1] : *joint;
  if (wrap.IsLoop() || Distance(coil, loose) < LongestGap) return;

  const Sim::CylinderSurface& body = wrap.surface;
  const float coilZ = body.AxialCoord(coil), looseZ = body.AxialCoord(loose);
  const Vec3 toLoose = loose - body.AxisPointAt(looseZ);
  const float start = wrap.ThetaAt(side, path_.laid[side]);
  float turn = std::atan2(Dot(toLoose, wrap.v), Dot(toLoose, wrap.u)) - start;
  if (std::abs(turn) > FarthestFold) turn = std::remainder(turn, 2 * Pi);
  const float straight =
      std::acos(std::min(wrap.WrapRadiusAt(looseZ, Normalize(toLoose)) / std::max(Length(toLoose), 1e-4f), 1.0f));

  std::vector<Vec3> fold;
  for (float angle = Smooth; angle < std::abs(turn) - straight; angle += Smooth) {
    const float theta = start + std::copysign(angle, turn), z = Lerp(coilZ, looseZ, angle / std::abs(turn));
    const Vec3 outward = wrap.u * std::cos(theta) + wrap.v * std::sin(theta);
    fold.push_back(body.AxisPointAt(z) + outward * wrap.WrapRadiusAt(z, outward));
  }
  if (isA) std::reverse(fold.begin(), fold.end());
  shown.insert(joint, fold.begin(), fold.end());
}

}  // namespace Doduva::Bola
