#include "game/throw/bola/BolaView.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/people/feelings/EmotionPerceptionHub.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/coil/CoilCenterMath.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/bola/BolaLook.h"
#include "game/throw/bola/FlightContacts.h"
#include "game/throw/bola/MissedFall.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/targets/WrapTargetGate.h"

namespace Doduva::Bola {

using Sim::BolaState;

BolaView::BolaView() = default;
BolaView::~BolaView() = default;

void BolaView::Init(Shot shot) {
  config_ = shot.config ? std::move(shot.config) : std::make_shared<const BolaConfig>();
  sim_ = std::move(shot.simulation);
  fall_ = std::make_unique<MissedFall>(*sim_, *config_);
  shotContext_ = std::move(shot.context);
  targetsById_ = std::move(shot.targets);
  ropeBoundMaterial_ = std::move(shot.ropeBound);
  rapidFireFxGuard_ = shot.rapidFire;
  onFinished_ = std::move(shot.onFinished);
  strokeLength_ = shot.strokeLength;
  ropeBefore_ = sim_->Rope().cur;
  shownEnds_ = {ropeBefore_.front(), ropeBefore_.back()};
  steppedAt_ = Time::Now();
  pathBuilder_ = std::make_unique<Sim::RopeRenderPathBuilder>(config_->fullBodyWrap ? 10.0f : 6.0f);

  CreateRope(std::move(shot.rope));
  weights_ = {CreateWeight("WeightA"), CreateWeight("WeightB")};
  SetWeightMaterial(std::move(shot.weight));
  ListenToSimulation();
  RefreshRender();
  DrawEmissionPhase();
  PlaySpinSe();
}

// ---- What others ask -----------------------------------------------------------------------------

int BolaView::ShotId() {
  static int next = 1;
  if (shotId_ == 0) shotId_ = next++;
  return shotId_;
}

bool BolaView::IsBaked() const { return baked_ || (fall_ && fall_->IsLying()); }

bool BolaView::IsFlying() const { return !hitOccurred_ && sim_->State() == BolaState::Flight; }

bool BolaView::RetiredOnField() const { return sim_ && sim_->State() == BolaState::MissedFall; }

Vec3 BolaView::RopeCenter() const {
  if (!sim_) return Owner().Position();
  const std::vector<Vec3>& rope = sim_->Rope().cur;
  return (rope.front() + rope.back()) * 0.5f;
}

BolaView::Members BolaView::BoundMembers() const {
  return shotContext_ && sim_ ? shotContext_->ResolveMembers(sim_->HitTargetId()) : Members();
}

IStaticBindAnchor* BolaView::ClusterPillar() const { return shotContext_ ? shotContext_->ClusterPillar() : nullptr; }

std::optional<Vec3> BolaView::TryGetCoilCenter() {
  if (!pathBuilder_ || !ropeRenderer_) return std::nullopt;
  const int start = baked_ ? bakedCoilStart_ : pathBuilder_->tailACount;
  const int count = baked_ ? bakedCoilCount_ : pathBuilder_->coilCount;
  if (count < 1 || (baked_ && static_cast<int>(ropeRenderer_->points.size()) < start + count)) return std::nullopt;

  std::array<Vec3, Sim::CoilCenterMath::MaxSamples> samples;
  const int stride = Sim::CoilCenterMath::Stride(count, Sim::CoilCenterMath::MaxSamples);
  std::size_t taken = 0;
  for (int i = 0; i < count && taken < samples.size(); i += stride)
    samples[taken++] = baked_ ? RopePointWorld(start + i) : pathBuilder_->buffer[static_cast<std::size_t>(start + i)];
  return Sim::CoilCenterMath::Average(std::span(samples).first(taken));
}

// ---- Every physics step ----------------------------------------------------------------------------

void BolaView::OnPhysicsStep() {
  if (!sim_) return;
  if (baked_) {
    if (tailSimActive_) StepBoundTailSim();
    return;
  }
  if (fall_->IsLying()) {
    if (fall_->HasLostFloor()) fall_->LeaveFloor();
    return;
  }

  const Vec3 from = RopeCenter();
  RefreshHitSurfaces();
  sim_->RefreshWrapSurface();
  const bool isFalling = RetiredOnField();
  if (isFalling) {
    fall_->MeasureFloor(config_->weightScale * weightScaleMul_ * 0.5f);
    if (fall_->IsOutOfPlay()) return Destroy(&Owner());
  }
  StepSimulation(Time::Step());
  if (isFalling && sim_->MissedFallContactThisStep())
    MissedFallFloorContact(*this, sim_->MissedFallContactPoint(), sim_->MissedFallContactSpeed());

  if (sim_->State() == BolaState::Flight) {
    const Vec3 to = RopeCenter();
    FlightContacts::Sweep(*this, *sim_, from, to);
    Emotion::EmotionPerceptionHub::NotifyBolaSweep(*this, from, to);
    ElementFieldHub::NotifyFlightSweep(*this, from, to, element_);
  }
  EndMissedFall();
  DispatchProgress();
}

void BolaView::EndMissedFall() {
  const MissedFall::End end = fall_->TakeEnd();
  if (end == MissedFall::End::None) return;
  if (end == MissedFall::End::Nowhere) return VanishAfterMiss();
  RefreshRender();
  EndWeightTrails();
}

int BolaView::ReleaseMissedBolasOnFloor(Collider* floor) {
  if (!floor) return 0;
  std::vector<BolaView*> bolas;
  FindAll(bolas);
  return static_cast<int>(std::count_if(bolas.begin(), bolas.end(), [&](const BolaView* bola) {
    return bola->fall_ && bola->fall_->HasFloor(*floor) && bola->fall_->LeaveFloor();
  }));
}

// The flying rope sees each target where it is now, and none that has gone.
void BolaView::RefreshHitSurfaces() {
  if (sim_->State() != BolaState::Flight) return;
  for (std::size_t i = 0; i < targetsById_.size(); ++i) {
    const int id = static_cast<int>(i);
    if (IBindable* target = targetsById_[i].get())
      sim_->UpdateTargetSurface(id, target->GetHitSurface(), target->IsBound(), WrapTargetGate::Accepts(*target));
    else
      sim_->UpdateTargetSurface(id, {}, false, false);
  }
}

void BolaView::StepSimulation(float dt) {
  ropeBefore_ = sim_->Rope().cur;
  laidBefore_ = sim_->LaidRope();
  steppedAt_ = Time::Now();
  sim_->Step(dt);
}

// ---- The picture -----------------------------------------------------------------------------------

void BolaView::OnFrame() {
  TickWeightEmission();
  TickRopeBlink();
  if (!sim_) return;
  if (const std::optional<float> scale = fall_->TickWeightScale()) ApplyWeightScale(*scale);
  if (IsBaked()) return;
  ShowBetweenSteps();
}

void BolaView::OnLateFrame() {
  if (coilFollowActive_) {
    UpdateCoilFollowRender();
  } else {
    if (clusterFollowActive_) UpdateClusterFollow();
    if (clusterRefitActive_) UpdateClusterRefit();
    if (rigidFollowActive_) UpdateRigidFollowRender();  // after the two: they may have written its coil
  }
  if (look_) look_->OnLateFrame(*this);
}

void BolaView::RefreshRender() { Render(sim_->LaidRope()); }

void BolaView::Render(std::array<float, 2> laid) {
  const int count = pathBuilder_->Build(*sim_, laid);
  ropeRenderer_->SetPoints(pathBuilder_->buffer.data(), count);
  PlaceWeights();
}

// Frames come more often than physics steps. Bodies are drawn on their way from one step to the next, and so is the
// rope, or it would stutter. It spins, so its points go round its middle.
void BolaView::ShowBetweenSteps() {
  const std::vector<Vec3>& now = sim_->Rope().cur;
  if (ropeBefore_.size() != now.size()) return RefreshRender();
  const float share = Clamp01((Time::Now() - steppedAt_) / Time::Step());
  const std::array<float, 2> laid = sim_->LaidRope();
  Render({Lerp(laidBefore_[0], laid[0], share), Lerp(laidBefore_[1], laid[1], share)});
  const Vec3 centerBefore = (ropeBefore_.front() + ropeBefore_.back()) * 0.5f,
             centerNow = (now.front() + now.back()) * 0.5f;
  const Vec3 center = Lerp(centerBefore, centerNow, share);
  const bool isSpinning = sim_->State() == BolaState::Flight;
  const float grown = GrowOutOfStroke();
  const auto between = [&](std::size_t i) {
    if (!isSpinning) return Lerp(ropeBefore_[i], now[i], share);
    const Vec3 from = ropeBefore_[i] - centerBefore, to = now[i] - centerNow;
    return center + Normalize(Lerp(from, to, share)) * (Lerp(Length(from), Length(to), share) * grown);
  };

  std::vector<Vec3>& shown = ropeRenderer_->points;
  const bool isLoose = pathBuilder_->coilCount == 0;
  const std::size_t looseA = isLoose ? shown.size() : static_cast<std::size_t>(pathBuilder_->tailACount);
  const std::size_t looseB = isLoose ? 0 : static_cast<std::size_t>(pathBuilder_->tailBCount);
  for (std::size_t i = 0; i < looseA; ++i) shown[i] = between(i);
  for (std::size_t i = 1; i <= looseB; ++i) shown[shown.size() - i] = between(now.size() - i);
  if (sim_->Wrap() && !sim_->Wrap()->IsLoop()) KeepOnBody();
  if (!isLoose && looseB > 0) FoldOverBody(Sim::WrapPath::SideB);
  if (!isLoose && looseA > 0) FoldOverBody(Sim::WrapPath::SideA);
  SlowEnds();
  PlaceWeights();
}

// A short end whips round in a moment, and so does one that the coil takes in. What is seen of it swings over.
void BolaView::SlowEnds() {
  constexpr float Fastest = 30;       // m/s
  constexpr float LeastSlope = 0.2f;  // m of rope, in which the end comes back to where it should be
  std::vector<Vec3>& shown = ropeRenderer_->points;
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
  if (sim_->Wrap()) {
    slow(shown.begin(), shown.end(), shownEnds_[0]);
    slow(shown.rbegin(), shown.rend(), shownEnds_[1]);
  } else {
    shownEnds_ = {shown.front(), shown.back()};
  }
}

// So near the camera the whole rope would fill the screen at once. Gives the share of its length that is seen.
float BolaView::GrowOutOfStroke() {
  constexpr float Way = 3;             // m of the flight
  constexpr float SmallWeight = 0.4f;  // as at the ends of the drawn line
  const BolaState state = sim_->State();
  const float part = state == BolaState::Flight ? SmoothStep01(sim_->TraveledDistance() / Way) : 1;
  const bool hasMissed = state == BolaState::MissedFall || state == BolaState::Missed;  // the weights shrink again
  if (!hasMissed && (part < 1 || weightScaleMul_ < 1)) ApplyWeightScale(Lerp(SmallWeight, 1.0f, part));
  return Lerp(std::min(strokeLength_ / sim_->Rope().cordLength, 1.0f), 1.0f, part);
}

// A throw hits a plain cylinder, out of which a belly stands: rope that has come into it lies on it instead. And the
// coil begins and ends as high as the rope that slides to its place.
void BolaView::KeepOnBody() {
  constexpr float DeepestBelly = 0.1f;  // m; rope far inside passes between the people of a bundle
  constexpr float LongestSlope = 0.4f;  // m
  const Sim::WrapPath& wrap = *sim_->Wrap();
  const Sim::CylinderSurface& body = wrap.surface;
  const Sim::RopeState& rope = sim_->Rope();
  std::vector<float> heights;
  for (const Vec3& point : rope.cur) heights.push_back(body.AxialCoord(point));
  struct {
    float end, riseAtHit, riseAtEnd;
  } halves[2];
  for (const int side : {Sim::WrapPath::SideA, Sim::WrapPath::SideB}) {
    const auto rise = [&](float s) {
      const float at = sim_->SHit() + (side == Sim::WrapPath::SideA ? -s : s);
      if (at < 0 || at > rope.cordLength) return 0.0f;  // wound on with more rope than there is
      return body.Interp(rope.arcCoord, heights, at) - body.AxialCoord(wrap.Eval(side, s));
    };
    const float end = std::max(pathBuilder_->laid[side], 1e-4f);
    halves[side] = {end, rise(0), rise(end)};
  }

  for (std::size_t i = 0; i < ropeRenderer_->points.size(); ++i) {
    Vec3& point = ropeRenderer_->points[i];
    const float z = body.AxialCoord(point);
    const Vec3 outward = Normalize(point - body.AxisPointAt(z));
    if (const int side = pathBuilder_->VertexSide(static_cast<int>(i)); side >= 0) {
      const float s = pathBuilder_->VertexS(static_cast<int>(i));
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
void BolaView::FoldOverBody(int side) {
  constexpr float LongestGap = 0.2f;    // m, of a rope that isn't folded
  constexpr float FarthestFold = 4.5f;  // radians round the body; from there on the other way is nearer
  constexpr float Smooth = 0.15f;       // radians between points
  const Sim::WrapPath& wrap = *sim_->Wrap();
  std::vector<Vec3>& shown = ropeRenderer_->points;
  const bool isA = side == Sim::WrapPath::SideA;
  const auto joint = isA ? shown.begin() + pathBuilder_->tailACount : shown.end() - pathBuilder_->tailBCount;
  const Vec3 coil = isA ? *joint : joint[-1], loose = isA ? joint[-1] : *joint;
  if (wrap.IsLoop() || Distance(coil, loose) < LongestGap) return;

  const Sim::CylinderSurface& body = wrap.surface;
  const float coilZ = body.AxialCoord(coil), looseZ = body.AxialCoord(loose);
  const Vec3 toLoose = loose - body.AxisPointAt(looseZ);
  const float start = wrap.ThetaAt(side, pathBuilder_->laid[side]);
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

// At the ends of what is seen. Coils are wound on when the rope itself is used up, and the weights go round with them.
void BolaView::PlaceWeights() {
  const auto& [a, b] = weights_;
  if (a.object) a.object->SetPosition(RopePointWorld(0));
  if (b.object) b.object->SetPosition(RopePointWorld(static_cast<int>(ropeRenderer_->points.size()) - 1));
}

Vec3 BolaView::RopePointWorld(int index) const {
  const Vec3 point = ropeRenderer_->points[static_cast<std::size_t>(index)];
  return ropeRenderer_->worldSpace ? point : ropeRenderer_->Owner().PointToWorld(point);
}

Vec3 BolaView::OutwardOffset(Vec3 center, Vec3 point, float amount) {
  const Vec3 out = point - center;
  const float length = Length(out);
  return length < 1e-4f ? Vec3{} : out * (amount / length);
}

void BolaView::OnDestroy() {
  if (look_) look_->EndFlight();
}

}  // namespace Doduva::Bola
