/*
 * Turns a jet into velocity and acceleration steps on the spouter's own body, or on the whole
 * bundle he is tied into. Begin stores the jet; after that each physics step calls Prepare, and
 * Drive only if Prepare returned true, since Drive relies on the person, step length and remaining
 * time settled there. Two flags record what has been loosened, so that End undoes just that.
 * PutDown reads one of them before it calls End itself, so it must come ahead of any other End.
 */
#include "game/elements/water/jet/JetRecoil.h"

#include "engine/physics/Rigidbody.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/elements/wind/WindTornadoField.h"
#include "game/elements/wind/WindTornadoMath.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/gimmicks/RagdollRopeTension.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/FaceUp.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

using Math = WaterJetMath;

// Leaves both loose flags as they are, so End must have run for an earlier jet: a flag still set
// would keep LetLoose from holding the new person and choosing a new base_. The person may be
// null; Prepare then refuses every step.
void JetRecoil::Begin(const Component& mouth, RagdollBindable* person, const MouthJetProfile& jet) {
  mouth_ = &mouth;
  person_ = person;
  cluster_ = nullptr;
  edges_ = InLevel::RootOf(mouth).InChildren<PictureEdges>();
  jet_ = jet;
  elapsed_ = 0;
}

bool JetRecoil::Prepare(float dt, float secondsLeft) {
  if (!person_ || !person_->IsBound() || person_->IsBeingWound()) return false;
  // The bundle can change during a jet. End has to run while cluster_ still names the old one,
  // whose damping and spin it restores; LetLoose then begins anew with the next.
  if (BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(person_.get()); bundle != cluster_) {
    End();  // of the one that he was in before
    cluster_ = bundle;
  }
  // Stands after the lookup, so that Cluster() stays current even for a jet without recoil.
  if (!jet_.HasRecoil()) return false;
  const bool isTied = cluster_ && cluster_->HasPillar();
  // Any of these may begin midway. When it is over, LetLoose runs afresh and the leash is centred
  // on where he is then.
  if (isTied || !person_->MayDrift() || RagdollRopeTension::IsDragging(*person_)) {
    End();
    return false;
  }
  LetLoose();
  elapsed_ += dt;
  dt_ = dt;
  left_ = secondsLeft;
  return true;
}

void JetRecoil::LetLoose() {
  constexpr float damping = 0.2f, angularDamping = 0.1f;  // 1/s
  // Prepare calls this every step, but holding him and choosing base_ happen once per loosening;
  // otherwise the leash would travel along with him.
  if (!std::exchange(isLoose_, true)) {
    person_->SuppressStandingSupport();
    person_->Hold(*mouth_);
    const auto middle = cluster_ ? cluster_->TryGetBundleCenterOfMass() : std::nullopt;
    base_ = middle.value_or(person_->ClusterCenterOfMass());
  }
  if (!cluster_ || !LeadsCluster()) return;
  // This flag is separate because a member who doesn't lead loosens only himself, and may come to
  // lead later.
  if (!std::exchange(isClusterLoose_, true)) cluster_->BeginFreeMotion();
  cluster_->SetAnchorDamping(damping, angularDamping);
}

// Each flag is cleared as it is read, so a second call, or one before anything was loosened,
// changes nothing.
void JetRecoil::End() {
  if (std::exchange(isClusterLoose_, false) && cluster_) {
    cluster_->SetSustainSpin(Up, 0);
    cluster_->RestoreAnchorDamping();
  }
  if (std::exchange(isLoose_, false) && person_) person_->LetGo(*mouth_);
}

// With a last hop, for who lies on the ground can't turn.
void JetRecoil::PutDown() {
  constexpr float upSpeed = 2.2f;  // m/s
  // Has to be read before End, which clears isLoose_. Who wasn't being driven gets no hop and
  // isn't turned.
  const bool isDriven = isLoose_ && person_ && !person_->IsBeingWound() && person_->MayDrift();
  End();
  if (!isDriven) return;
  // Tops the upward speed up to upSpeed instead of adding to it: at 1.5 m/s it gives 0.7, at 3 m/s
  // nothing.
  const auto more = [&](Vec3 velocity) { return Up * std::max(upSpeed - velocity.y, 0.0f); };
  if (!cluster_) {
    person_->ApplyClusterRigidField(more(person_->shape.AverageVelocity()), Zero, person_->ClusterCenterOfMass());
    FaceUp::Turn(*person_);
  } else if (LeadsCluster()) {
    cluster_->ApplyBundleRigidStep(more(cluster_->BundleAverageVelocity()), Zero);
    FaceUp::Turn(*cluster_);
  }
}

// Needs a cluster_, which callers check first. With nobody listed, whoever asks leads.
bool JetRecoil::LeadsCluster() const {
  const auto people = cluster_->People();
  return people.empty() || people.front() == person_.get();
}

// ---- How it drives them --------------------------------------------------------------------------

float JetRecoil::Ramp01() const { return WindTornadoMath::Ramp01(elapsed_, jet_.recoilSpinUpSeconds); }

// Fades in with the ramp and out over the last half second: with 0.25 s left half the speed
// remains, and at zero or below none.
float JetRecoil::ThrustSpeed() const {
  constexpr float slowDown = 0.5f;  // s
  return jet_.recoilThrustSpeed * Ramp01() * Clamp01(left_ / slowDown);
}

Vec3 JetRecoil::ThrustDirection(Vec3 mouthDirection) const {
  return Math::RecoilDirection(mouthDirection, Up, -person_->Owner().Forward());
}

// Full thrust up to 0.9 m from the base, none at 1.5 m; at 1.2 m it is 0.5. Height doesn't count,
// so a hop doesn't tighten the leash.
float JetRecoil::LeashGain(Vec3 position, Vec3 base) {
  constexpr float slack = 0.6f * RecoilLeashRadius;
  return 1 - InverseLerp(slack, RecoilLeashRadius, FlatDistance(position, base));
}

// With a ceiling of 0.6 m, somebody 0.15 m above the base has 0.75 left. Below the base it stays
// 1. A ceiling of zero or less means no hop, and is caught before the division.
float JetRecoil::HopHeadroom01(float currentY, float baseY, float ceiling) {
  return ceiling <= 0 ? 0 : 1 - Clamp01((currentY - baseY) / ceiling);
}

void JetRecoil::Drive(Vec3 mouthDirection) {
  const Vec3 thrust = ThrustDirection(mouthDirection);
  if (!cluster_)
    DriveBody(thrust);
  else if (LeadsCluster())
    DriveCluster(thrust);
}

// In the air nothing else would stop them.
Vec3 JetRecoil::Course(Vec3 thrust, Vec3 position, Vec3 base) {
  // Blends a level pull toward the base with the thrust. At 1.2 m both weigh half, so a level
  // thrust of length 1 straight outward is cancelled there; farther out the pull wins. Exactly at
  // the base there is no pull to normalize, hence Zero.
  return Lerp(DirectionOr(Flat(base - position), Zero), thrust, LeashGain(position, base));
}

// Who is pressed against the edge of the picture can't turn any more, and would be held up there.
Vec3 JetRecoil::Slide(Vec3 thrust, Vec3 position) const {
  const Vec3 slide = Course(thrust, position, base_) * ThrustSpeed();
  return edges_ ? edges_->TurnBack(position, slide) : slide;
}

void JetRecoil::DriveBody(Vec3 thrust) const {
  constexpr float spinGain = 12, gain = 8;  // 1/s
  constexpr float maxAccel = 80;            // m/s²
  const float ramp = Ramp01();
  // Each part is spun by itself, and even without an anchor body; only the slide and hop below
  // need one, for its velocity.
  if (jet_.recoilSpinDps > 0 && person_->controller)
    for (const ActiveRagdoll::RagdollPart& part : person_->controller->Parts())
      WindTornadoField::SpinBody(part.body.get(), jet_.recoilSpinDps, spinGain, ramp);
  const Rigidbody* anchor = person_->ClusterAnchorBody();
  if (!anchor) return;
  const Vec3 velocity = anchor->Velocity(), position = person_->ClusterCenterOfMass();
  const Vec3 course = Slide(thrust, position);
  const float headroom = HopHeadroom01(position.y, base_.y, jet_.recoilHopCeiling);
  person_->AddClusterAcceleration(Math::HorizontalThrustAccel(velocity, course, Up, Length(course), gain, maxAccel) +
                                  Up * Math::HopAccel(velocity.y, jet_.recoilHopSpeed * ramp, gain, headroom));
}

void JetRecoil::DriveCluster(Vec3 thrust) const {
  constexpr float maxOmegaStepPerSec = 12;     // rad/s²
  constexpr float maxVelocityStepPerSec = 40;  // m/s²
  const float ramp = Ramp01();
  const float spin = WindTornadoMath::OpenLoopOmegaStep(cluster_->BundleAngularVelocity().y,
                                                        jet_.recoilSpinDps * DegToRad * ramp, maxOmegaStepPerSec, dt_);
  const Vec3 position = cluster_->TryGetBundleCenterOfMass().value_or(base_), velocity = cluster_->BundleVelocity();
  const float hop = jet_.recoilHopSpeed * ramp * HopHeadroom01(position.y, base_.y, jet_.recoilHopCeiling);
  // The upward part is never below the present climb, so a bundle that already rises faster than
  // the hop isn't braked.
  const Vec3 target = Slide(thrust, position) + Up * std::max(velocity.y, hop);
  cluster_->ApplyBundleRigidStep(Math::VelocityStepToward(velocity, target, maxVelocityStepPerSec, dt_), Up * spin);
  // Renewed each step from the spin the bundle has now; End sets it back to 0.
  cluster_->SetSustainSpin(Up, cluster_->BundleAngularVelocity().y);  // pulls them inward while they turn
}

}  // namespace Doduva::Bola
