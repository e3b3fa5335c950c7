/*
 * Carries one bola from Init through flight to a bind, a fall or its removal. OnPhysicsStep
 * advances the simulation and reports the stretch flown, while OnFrame turns the result into line
 * points and puts the weights at the first and last of them. Once the rope is bound, BoundRope
 * takes over the physics step, and a rope lying on the floor is only moved along with it; in both
 * cases OnFrame stops redrawing. Init has to run first, since it creates the simulation, the line
 * and the weights that the others use.
 */
#include "game/throw/bola/BolaView.h"

#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/look/BolaLookFeature.h"
#include "game/rope/BolaSimulation.h"
#include "game/rope/RopeRenderPathBuilder.h"
#include "game/rope/coil/CoilCenterMath.h"
#include "game/rope/loop/VerticalLoopSkin.h"
#include "game/throw/BolaConfig.h"
#include "game/throw/BolaShotContext.h"
#include "game/throw/bola/BolaLook.h"
#include "game/throw/bola/BoundRope.h"
#include "game/throw/bola/FlightContacts.h"
#include "game/throw/bola/MissedFall.h"
#include "game/throw/bola/RopeInMotion.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/targets/WrapTargetGate.h"

namespace Doduva::Bola {

using Sim::BolaState;

namespace {
constexpr int RopeRoundness = 4;  // points at corners and ends
}

PerRun<Event<BolaView&, Vec3, Vec3>> BolaView::Flew;
PerRun<Event<BolaView&>> BolaView::Hit, BolaView::Bounced, BolaView::Bound, BolaView::Missed;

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
  pathBuilder_ = std::make_unique<Sim::RopeRenderPathBuilder>(config_->fullBodyWrap ? 10.0f : 6.0f);
  motion_ = std::make_unique<RopeInMotion>(*sim_, *pathBuilder_, shot.strokeLength);

  // The line must exist before RefreshRender fills its points, and the weights before
  // PlaceWeights, which RefreshRender calls, can move them.
  CreateRope(std::move(shot.rope));
  weights_ = std::make_unique<BolaWeights>(Owner(), *config_);
  weights_->SetMaterial(std::move(shot.weight));
  ListenToSimulation();
  RefreshRender();
  PlaySpinSe();
}

// ---- What others ask -----------------------------------------------------------------------------

int BolaView::ShotId() {
  // The counter is shared by all bolas and moves on at the first question, not at the throw: the
  // first bola asked gets 1 even if it was thrown third.
  static int next = 1;
  if (shotId_ == 0) shotId_ = next++;
  return shotId_;
}

bool BolaView::IsBaked() const { return bound_ || (fall_ && fall_->IsLying()); }

bool BolaView::IsFlying() const { return !hitOccurred_ && sim_->State() == BolaState::Flight; }

bool BolaView::RetiredOnField() const { return sim_ && sim_->State() == BolaState::MissedFall; }

Vec3 BolaView::RopeCenter() const {
  if (!sim_) return Owner().Position();
  // Taken from the simulated rope, not the drawn one. Before Init there is none, and the object's
  // own position stands in.
  const std::vector<Vec3>& rope = sim_->Rope().cur;
  return (rope.front() + rope.back()) * 0.5f;
}

BolaView::Members BolaView::BoundMembers() const {
  return shotContext_ && sim_ ? shotContext_->ResolveMembers(sim_->HitTargetId()) : Members();
}

IStaticBindAnchor* BolaView::ClusterPillar() const { return shotContext_ ? shotContext_->ClusterPillar() : nullptr; }

std::optional<Vec3> BolaView::TryGetCoilCenter() {
  if (!pathBuilder_ || pathBuilder_->coilCount < 1) return std::nullopt;
  const int start = pathBuilder_->tailACount, count = pathBuilder_->coilCount;
  std::array<Vec3, Sim::CoilCenterMath::MaxSamples> samples;
  const int stride = Sim::CoilCenterMath::Stride(count, Sim::CoilCenterMath::MaxSamples);
  std::size_t taken = 0;
  // The second bound keeps the array from overflowing whatever the stride is. Until the bind the
  // builder's buffer is read as it is; afterwards the drawn points are, because they may by then
  // be local to the target and need turning into world space.
  for (int i = 0; i < count && taken < samples.size(); i += stride)
    samples[taken++] = bound_ ? RopePointWorld(start + i) : pathBuilder_->buffer[static_cast<std::size_t>(start + i)];
  return Sim::CoilCenterMath::Average(std::span(samples).first(taken));
}

// ---- What it is made of ----------------------------------------------------------------------------

void BolaView::CreateRope(std::shared_ptr<Material> material) {
  LineRenderer& rope = Owner().Add<LineRenderer>();
  rope.width = config_->renderWidth;
  rope.cornerVertices = rope.capVertices = RopeRoundness;
  rope.texture = LineTexture::Tile;
  rope.castShadows = rope.receiveShadows = false;
  ropeRenderer_ = &rope;
  ropePaint_.Begin(rope, *config_);
  ropePaint_.SetMaterial(std::move(material));
}

void BolaView::ApplyStyleMaterials(std::shared_ptr<Material> rope, std::shared_ptr<Material> ropeBound,
                                   std::shared_ptr<Material> weight) {
  ropeBoundMaterial_ = ropeBound;
  // After a hit the bound material is worn if there is one, otherwise the flying one stays in use.
  // DressForElement comes last so that a look can replace what was set here.
  ropePaint_.SetMaterial(hitOccurred_ && ropeBound ? ropeBound : rope);
  if (weight) weights_->SetMaterial(std::move(weight));
  DressForElement();
}

void BolaView::SetElement(std::shared_ptr<BolaElementDefinition> element) {
  element_ = std::move(element);
  look_ = element_ ? BolaLookFeature::MakeFor(*this, element_) : nullptr;
  // The assignment above has destroyed any earlier look, so the weights get the new pointer, or
  // null, before anything else happens.
  if (weights_) weights_->SetLook(look_.get());
  if (!look_) return;
  DressForElement();
  look_->OnThrown(*this);
  look_->AddWeightEffects(*this);
}

void BolaView::DressForElement() {
  if (!look_) return;
  ropePaint_.SetMaterial(look_->RopeMaterial(hitOccurred_));
  ropeRenderer_->width = config_->renderWidth * look_->RopeWidthScale();
  // A look that gives no weight material leaves the weights as they are, while the rope's material
  // is set in either case.
  if (std::shared_ptr<Material> weight = look_->WeightMaterial(hitOccurred_)) weights_->SetMaterial(std::move(weight));
  look_->OnDressed(*this);
}

// ---- Every physics step ----------------------------------------------------------------------------

void BolaView::OnPhysicsStep() {
  if (!sim_) return;
  if (bound_) return bound_->OnPhysicsStep();
  if (fall_->IsLying()) {
    RideOnFloor();
    if (fall_->HasLostFloor()) fall_->LeaveFloor();
    return;
  }

  // Measured before the step, so that the sweep and Flew get the stretch covered by this step
  // alone.
  const Vec3 from = RopeCenter();
  RefreshHitSurfaces();
  sim_->RefreshWrapSurface();
  // Read before the step on purpose: a fall that begins during the step has had no floor measured
  // yet, so its floor contact is reported from the next step on.
  const bool isFalling = RetiredOnField();
  if (isFalling) {
    fall_->MeasureFloor(weights_->Radius());
    if (fall_->IsOutOfPlay()) return Destroy(&Owner());
  }
  motion_->BeforeStep();
  sim_->Step(Time::Step());
  if (isFalling && sim_->MissedFallContactThisStep())
    MissedFallFloorContact(*this, sim_->MissedFallContactPoint(), sim_->MissedFallContactSpeed());

  // The state is asked again because the step may have ended the flight; then neither the sweep
  // nor Flew runs for this stretch.
  if (sim_->State() == BolaState::Flight) {
    const Vec3 to = RopeCenter();
    FlightContacts::Sweep(*this, *sim_, from, to);
    (*Flew)(*this, from, to);
  }
  EndMissedFall();
  DispatchProgress();
}

// On belts, turntables and whatever else moves below it.
void BolaView::RideOnFloor() {
  const auto move = fall_->TakeRide();
  if (!move) return;
  sim_->CarryMissed(move);
  // A lying rope is no longer redrawn from the simulation, so the drawn points need the same move
  // as the simulated ones, or the picture would stay behind.
  for (Vec3& point : ropeRenderer_->points) point = move(point);
  PlaceWeights();
}

void BolaView::EndMissedFall() {
  const MissedFall::End end = fall_->TakeEnd();
  if (end == MissedFall::End::None) return;
  if (end == MissedFall::End::Nowhere) return VanishAfterMiss();
  RefreshRender();
  // Has to follow RefreshRender, which would put the full set of points back.
  DrawPlainly();
  weights_->DrawPlainly();
  weights_->EndTrails();
}

// Hundreds of them may lie there in the end: fewer points do for a rope that is still.
void BolaView::DrawPlainly() {
  constexpr float Deviation = 0.004f;  // m
  if (ropeRenderer_->points.empty()) return;
  const std::vector<Vec3> points = std::move(ropeRenderer_->points);
  std::vector<Vec3>& kept = ropeRenderer_->points;
  kept.assign(1, points.front());
  // An inner point is dropped when it lies within the deviation of the segment from the last kept
  // point to its next neighbour. Of (0,0), (1,0), (2,0), (2,1) the second lies on its segment and
  // goes; the third is about 0.89 m off the line from (0,0) to (2,1) and stays. First and last are
  // kept regardless.
  for (std::size_t i = 1; i + 1 < points.size(); ++i)
    if (VerticalLoopSkin::DistanceToSegment(points[i], kept.back(), points[i + 1]) > Deviation)
      kept.push_back(points[i]);
  kept.push_back(points.back());
  ropeRenderer_->cornerVertices = ropeRenderer_->capVertices = 1;
}

int BolaView::ReleaseMissedBolasOnFloor(Collider* floor) {
  if (!floor) return 0;
  std::vector<BolaView*> bolas;
  FindAll(bolas);
  // The condition does the work as well as the counting: LeaveFloor is called just for bolas that
  // lie on this floor, and only those for which it returns true are counted.
  return static_cast<int>(std::count_if(bolas.begin(), bolas.end(), [&](const BolaView* bola) {
    return bola->fall_ && bola->fall_->HasFloor(*floor) && bola->fall_->LeaveFloor();
  }));
}

// The flying rope sees each target where it is now, and none that has gone.
void BolaView::RefreshHitSurfaces() {
  if (sim_->State() != BolaState::Flight) return;
  for (std::size_t i = 0; i < targetsById_.size(); ++i) {
    const int id = static_cast<int>(i);
    // A target that has gone keeps its id and gets an empty surface with both flags false. Taking
    // it out of the list would shift the ids of those behind it.
    if (IBindable* target = targetsById_[i].get())
      sim_->UpdateTargetSurface(id, target->GetHitSurface(), target->IsBound(), WrapTargetGate::Accepts(*target));
    else
      sim_->UpdateTargetSurface(id, {}, false, false);
  }
}

// ---- Bound -------------------------------------------------------------------------------------------

// From now on it hangs below its target.
void BolaView::BindTo(IBindable* target) {
  // Brings the buffer and the line up to the moment of the bind before BoundRope receives them.
  // From the next line on IsBaked is true and OnFrame no longer redraws.
  RefreshRender();
  bound_ = std::make_unique<BoundRope>(*this, *sim_, *pathBuilder_);
  weights_->EndTrails();
  if (look_) look_->EndFlight();

  SceneObject* parent = shotContext_ ? shotContext_->ResolveAttachRoot(target)
                        : target     ? target->AttachRoot()
                                     : nullptr;
  // With nothing to hang on the bola removes itself, and HangOn is never reached.
  if (!parent) return Destroy(&Owner());
  Owner().SetPosition(RopeCenter());  // a long lever would make the smallest turn of the body visible
  Owner().SetParent(parent);
  PlaceWeights();
  bound_->HangOn(target, !shotContext_ || shotContext_->AllowCoilFollow());
}

// Before the bind there is no BoundRope, so this and the three calls below simply answer false.
bool BolaView::FreezeRopeForCarry() { return bound_ && bound_->Freeze(); }

bool BolaView::ClusterFollowActive() const { return bound_ && bound_->FollowsBundle(); }

bool BolaView::BeginClusterFollow(BindCluster& cluster, float maxBias, std::optional<float> retightenDuration) {
  return bound_ && bound_->BeginClusterFollow(cluster, maxBias, retightenDuration);
}

bool BolaView::BeginClusterRefit(const Sim::CylinderSurface& surface, float blendDuration, float maxInward,
                                 float maxOutward) {
  return bound_ && bound_->BeginClusterRefit(surface, blendDuration, maxInward, maxOutward);
}

// ---- The picture -----------------------------------------------------------------------------------

void BolaView::OnFrame() {
  ropePaint_.Tick();
  if (!sim_) return;
  weights_->Tick();
  if (const std::optional<float> scale = fall_->TickWeightScale()) weights_->SetScale(*scale);
  if (IsBaked()) return;
  // DrawPlainly lowered these to 1 for a rope at rest; one that has lost its floor and falls again
  // is drawn round once more.
  ropeRenderer_->cornerVertices = ropeRenderer_->capVertices = RopeRoundness;
  motion_->Draw(ropeRenderer_->points);
  GrowWeights();
  PlaceWeights();
}

void BolaView::OnLateFrame() {
  if (bound_) bound_->OnLateFrame();
  if (look_) look_->OnLateFrame(*this);
}

void BolaView::RefreshRender() {
  ropeRenderer_->SetPoints(pathBuilder_->buffer.data(), pathBuilder_->Build(*sim_));
  PlaceWeights();
}

// So near the camera they would fill the screen at once, as the rope would.
void BolaView::GrowWeights() {
  constexpr float small = 0.4f;  // as at the ends of the drawn line
  const BolaState state = sim_->State();
  if (state == BolaState::MissedFall || state == BolaState::Missed) return;  // they shrink again
  const float grown = motion_->Grown();
  // Half grown gives 0.7, midway between 0.4 and 1. The second condition lets one more call
  // through when grown has reached 1 but the scale has not, so that it ends at exactly 1 and is
  // then left alone.
  if (grown < 1 || weights_->Scale() < 1) weights_->SetScale(Lerp(small, 1.0f, grown));
}

// At the ends of what is seen. Coils are wound on when the rope itself is used up, and the weights go round with them.
void BolaView::PlaceWeights() {
  weights_->Place(RopePointWorld(0), RopePointWorld(static_cast<int>(ropeRenderer_->points.size()) - 1));
}

// The index counts points of the drawn line, from 0 to its size less one. A line that is no longer
// in world space holds points local to its owner.
Vec3 BolaView::RopePointWorld(int index) const {
  const Vec3 point = ropeRenderer_->points[static_cast<std::size_t>(index)];
  return ropeRenderer_->worldSpace ? point : ropeRenderer_->Owner().PointToWorld(point);
}

Vec3 BolaView::OutwardOffset(Vec3 center, Vec3 point, float amount) {
  const Vec3 out = point - center;
  const float length = Length(out);
  // A point 5 m from the centre and an amount of 1 give a fifth of the way between them. Points
  // closer than 0.1 mm have no usable direction and give zero instead of a division by almost
  // nothing.
  return length < 1e-4f ? Vec3{} : out * (amount / length);
}

void BolaView::OnDestroy() {
  // BindTo ends the flight too, so for a bound bola this is a further call and EndFlight has to
  // bear being repeated.
  if (look_) look_->EndFlight();
}

}  // namespace Doduva::Bola
