// Whoever stands in the grass is drawn in and bound with it; then the sheaf jumps.
#include "engine/base/Random.h"
#include "engine/core/Layers.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/rope/coil/WrapCoverage.h"
#include "game/sound/SeManager.h"
#include "game/things/grass/GrassBundleGatherer.h"
#include "game/things/grass/GrassSheafImpact.h"

namespace Doduva::Bola {

// ---- While the rope winds ------------------------------------------------------------------------------

void GrassBundleGatherer::OnPhysicsStep() {
  // From the bind to EndRound nothing lifts or pulls, so liftY_ holds still while FinishPull eases
  // the blades up to it.
  if (!region || boundHandled_) return;
  ResolveLift();
  PullMembers();
}

void GrassBundleGatherer::ResolveLift() {
  const auto band = region->TryGetCoverageBand();
  // Only grass alone rises: with a core or a bundle the blades go round bodies instead.
  if (!band || !region->IsRoundActive() || region->CoreMember() || region->IsBundled()) return;
  const float lift = GrassGatherMath::BundleLiftAmount(band->lo, band->hi, roundBundleHeight_, bundleLiftAnchor01,
                                                       bundleLiftDeadzone, bundleLiftMax);
  if (lift <= liftY_) return;
  // Moved by the difference, since the sheaf already has the earlier lift: from 0.10 to 0.15 m it
  // rises 0.05. The lift never shrinks within a round. The blades follow only in FinishPull,
  // through liftYCurrent_.
  if (roundSheaf_) roundSheaf_->SetPosition(roundSheaf_->Position() + Up * (lift - liftY_));
  liftY_ = lift;
}

// Draws each member but the core toward the gather centre with a damped spring, on the ground
// plane only. It grows with the bend, so nobody is tugged before the grass moves.
void GrassBundleGatherer::PullMembers() {
  if (bend01_ <= 0 || region->IsBundled()) return;
  for (const auto& member : region->SweptMembers()) {
    const Rigidbody* body = member && member != region->CoreMember() ? member->ClusterAnchorBody() : nullptr;
    if (!body) continue;
    const Vec3 offset = Flat(body->Position() - region->GatherCenterWorld());
    const float rest =
        GrassGatherMath::PullRestRadius(region->CoreBodyRadius(), member->ClusterBodyRadius(), fallbackRestRadius);
    // With the default gains, somebody at rest 0.5 m out with a rest radius of 0.3 gets 60 × 0.2 =
    // 12 m/s² inward, and half of that at a bend of 0.5. Inside the rest radius the sign turns and
    // pushes them out. Exactly at the centre there is no direction, and only the damping is left.
    const Vec3 pull = DirectionOr(offset, {}) * (-pullKp * (Length(offset) - rest)) - Flat(body->Velocity()) * pullKd;
    member->AddClusterAcceleration(ClampLength(pull, pullMaxAccel) * bend01_);
    member->SetClusterPullBalance(pullBalanceTarget, bend01_);
  }
}

// Of a bundle the rope itself tells everybody.
void GrassBundleGatherer::OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 point) {
  if (!region || region->IsBundled()) return;
  const auto& members = region->SweptMembers();
  // One event id is claimed for the whole bind and shared by all its members; single tells whether
  // there is just one.
  const ElementReactionApplier::Bind bind{.single = members.size() == 1,
                                          .shotId = ElementReactionApplier::ClaimFieldEventId()};
  for (const auto& member : members)
    if (auto* target = dynamic_cast<Component*>(member.get()))
      ElementReactionApplier::Strike(*target, element, point, bind);
}

// ---- The bind --------------------------------------------------------------------------------------------

void GrassBundleGatherer::HandleBound() {
  // Three outcomes: a bundle only has its grass tightened; without a core the sheaf jumps; with a
  // core the members jump, or merely hop if corePopEnabled is off. The pop is counted before the
  // pull starts, so that the level's gate is already closed during it.
  boundHandled_ = true;
  if (region->IsBundled() || region->CoreMember()) CarryBlades(nullptr);  // the bind may throw them up at once
  if (region->IsBundled()) {
    Start(FinishPull(false, false));
    return;
  }
  CinchHop();
  BindMembers();
  const bool pop = !region->CoreMember(), corePop = !pop && corePopEnabled;
  if (pop || corePop) ++popsInFlight_;
  Start(FinishPull(pop, corePop));
}

void GrassBundleGatherer::CinchHop() {
  float speed = GrassGatherMath::LiftHopSpeed(liftY_, bundleLiftMax, memberLiftHopMaxSpeed);
  // Zero when the core is to jump, because PopWithCore throws everybody a moment later.
  if (region->CoreMember()) speed = corePopEnabled ? 0 : coreCinchHopSpeed;
  if (speed <= 0) return;
  for (const auto& member : region->SweptMembers())
    if (member) member->ApplyClusterRigidField(Up * speed, {}, region->GatherCenterWorld());
}

void GrassBundleGatherer::BindMembers() {
  const auto members = region->SweptMembers();  // a bind may end the round
  for (const auto& member : members) {
    if (auto* person = dynamic_cast<RagdollBindable*>(member.get())) {
      BindPerson(*person);
    } else if (auto* target = dynamic_cast<IBindable*>(member.get())) {
      // Ends the pull set by PullMembers, which no longer runs for this round.
      member->SetClusterPullBalance(0, 0);
      if (!target->IsBound()) target->OnBound(region->GatherCenterWorld(), {}, Up);
    }
  }
}

void GrassBundleGatherer::BindPerson(RagdollBindable& person) {
  constexpr float leastBand = 0.1f;  // m
  const Sim::CylinderSurface body = person.GetHitSurface();
  // The region's band is measured on its own wrap surface, so it is carried over to the height of
  // this person's body and then joined with the torso. Without a band, one is made from the body's
  // height alone.
  auto band = region->TryGetCoverageBand();
  if (band)
    band = GrassGatherMath::TranslateCoverageBand(*band, region->WrapSurfaceBaseY(), body.basePoint.y, body.height,
                                                  leastBand);
  const auto held = band ? GrassGatherMath::UnionWithTorsoBand(*band, body.height)
                         : GrassGatherMath::FallbackCoverageBand(body.height);
  // Coverage and full progress are reported before OnBound, since this person had no winding of
  // their own to report them.
  person.OnWrapCoverage({body, held.lo, held.hi, 1});
  person.OnBindProgress(1);
  person.OnBindReactionCue();
  person.OnBound(region->GatherCenterWorld(), {}, Up);
}

Routine GrassBundleGatherer::FinishPull(bool pop, bool corePop) {
  // Lasts as long as the slower of the two: by default 0.12 s for the bend, but 0.25 s once the
  // sheaf has risen. The bend is then full at 0.12 s while the lift goes on.
  const float start = bend01_, duration = std::max(finishPullSeconds, liftY_ > 0 ? bundleLiftSeconds : 0);
  // A duration of zero or less counts as done, which also avoids dividing by it.
  const auto share = [](float t, float seconds) { return seconds > 0 ? Clamp01(t / seconds) : 1; };
  float t = 0;
  do {  // at least a frame: the rope is hung on the sheaf only after everybody was told of the bind
    co_await NextFrame();
    t += Time::Delta();
    bend01_ = std::max(bend01_, Lerp(start, 1, share(t, finishPullSeconds)));
    liftYCurrent_ = liftY_ * SmoothStep01(share(t, bundleLiftSeconds));
    ApplyBend();
  } while (t < duration);
  bend01_ = 1;
  liftYCurrent_ = liftY_;
  ApplyBend();

  // Both jumps come before EndRound, which clears the gathered blades, the pack radius and the
  // region's round that they read.
  if (pop)
    SwapToSheafAndPop();
  else if (corePop)
    PopWithCore();
  EndRound();
}

// ---- A sheaf jumps -----------------------------------------------------------------------------------------

void GrassBundleGatherer::SwapToSheafAndPop() {
  // With no sheaf to throw, the pop counted in HandleBound is given back at once, or the gate
  // would wait for it.
  if (!roundSheaf_) return ReleasePop();
  SceneObject& sheaf = *roundSheaf_;
  float height = 0;
  bool any = false;
  for (const Blade& blade : gathered_) {
    if (!blade.renderer) continue;
    any = true;
    height = std::max(height, blade.worldHeight);
  }
  if (any) {
    CarryBlades(&sheaf);
  } else if (roundIndex_ < 2) {
    for (MeshRenderer* renderer : sheaf.AllInChildren<MeshRenderer>(Search::IncludeInactive))
      renderer->SetEnabled(true);
  }
  sheaf.SetParent(Owner().Parent());
  if (const int debris = Layers::Named("Debris"); debris >= 0) sheaf.SetLayerInChildren(debris);
  FitCollider(sheaf, height);
  if (auto* impact = sheaf.Get<GrassSheafImpact>()) {
    impact->SetEnabled(true);
    // HandleLanded gives back the pop, so the gate stays closed while the sheaf is in the air.
    impact->LandedEvent.Add(this, &GrassBundleGatherer::HandleLanded);
  }

  auto& body = sheaf.GetOrAdd<Rigidbody>();
  body.SetMass(sheafMass);
  body.SetInterpolate(true);
  body.SetDetection(CollisionDetection::Speculative);
  body.SetDamping(0.6f);
  body.SetAngularDamping(3);
  // A random point within the unit circle: sideways the speed is anything from 0 to popSideSpeed,
  // while the upward part is fixed.
  const Vec2 side = Random::InUnitCircle() * popSideSpeed;
  body.SetVelocity({side.x, popUpSpeed, side.y});
  body.SetAngularVelocity(Random::OnUnitSphere() * (popSpinDeg * DegToRad));
}

void GrassBundleGatherer::FitCollider(SceneObject& sheaf, float height) const {
  auto* capsule = sheaf.Get<CapsuleCollider>();
  if (!capsule) return;
  // A pack of 0.2 m with the default margin gives a radius of 0.33 m. The centre lies at half the
  // height, so the capsule stands on the sheaf's origin. With hardly any height it keeps the size
  // it was made with, and is switched on all the same.
  if (height > 0.05f) {
    const float packed = roundPackRadius_ > 0 ? roundPackRadius_ : bundlePackRadius;
    capsule->SetHeight(height);
    capsule->SetRadius(std::max(0.05f, packed + std::max(0.0f, bundleColliderMargin)));
    capsule->SetCenter({0, height / 2, 0});
  }
  capsule->SetEnabled(true);
}

void GrassBundleGatherer::HandleLanded() {
  // Released first, so that the log counts the sheaves still in the air without this one.
  ReleasePop();
  SeManager::Instance().Play(thudSe, thudSeVolume);
  Log::Info(fmt::format("[GrassBundleGatherer] {0}: sheaf landed (滞空 {1})", Owner().Name(), popsInFlight_));
}

// ---- Somebody jumps with the grass round them ------------------------------------------------------------------

void GrassBundleGatherer::PopWithCore() {
  // A copy, so the loop doesn't depend on the region's list while the members are being told to
  // roll and jump.
  const auto members = region ? region->SweptMembers() : std::vector<Ref<IClusterBindMember>>();
  if (members.empty()) return ReleasePop();
  IClusterBindMember* core = region->CoreMember();
  // All members get the same lift and the same spin about this one point, so the group turns as
  // one body. The grass comes along because HandleBound has already hung it on its holders.
  const Vec3 center = core ? core->ClusterCenterOfMass() : region->GatherCenterWorld();
  const Vec3 spin = GrassGatherMath::CorePopSpinAxis(Random::Range(0.0f, 2 * Pi)) * (corePopSpinDeg * DegToRad);

  std::vector<Ref<RagdollBindable>> people;
  for (const auto& member : members) {
    if (!member) continue;
    member->OnClusterRoll();
    if (auto* person = dynamic_cast<RagdollBindable*>(member.get())) {
      person->SuppressStandingSupport();
      person->Hold(*this);
      people.emplace_back(person);
    }
    member->ApplyClusterRigidField(Up * corePopUpSpeed, spin, center);
  }
  Start(SettleCorePop(std::move(people)));
}

// Watches the people until they have lain still long enough or the time is up, then lets them
// struggle. It owns its list, since it runs on after PopWithCore has returned and the round has
// ended.
Routine GrassBundleGatherer::SettleCorePop(std::vector<Ref<RagdollBindable>> people) {
  float t = 0, rest = 0;
  bool released = false;
  while (t < corePopMaxSettleSeconds && rest < corePopRestHold) {
    co_await NextFrame();
    t += Time::Delta();
    // The exchange makes sure the pop is given back only once, though the condition holds in every
    // later frame. People who settle after 0.9 s end the loop before the default 1.2 s, and the
    // release after it does the job.
    if (t >= corePopGateSeconds && !std::exchange(released, true)) ReleasePop();
    float speed = 0;
    for (const auto& person : people)
      if (const Rigidbody* body = person ? person->ClusterAnchorBody() : nullptr)
        speed = std::max(speed, Length(body->Velocity()));
    // The fastest person decides: one who still moves starts the count of rest again for all. With
    // nobody left the speed is 0, which counts as rest.
    rest = speed <= corePopRestSpeed ? rest + Time::Delta() : 0;
  }
  if (!released) ReleasePop();
  for (const auto& person : people)
    if (person) person->Hold(*this, {.struggles = true});
  Log::Info(fmt::format("[GrassBundleGatherer] {0}: core pop settled t={1:.2f}s", Owner().Name(), t));
}

}  // namespace Doduva::Bola
