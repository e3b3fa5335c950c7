/*
 * Runs the horse as a machine of phases: events from its rider, its rope regions, ice, fire and
 * metal change the phase or set a timer, and the next physics step turns that into speed, braking
 * or struggling through motion_. phaseTimer_ counts from the start of the present phase, and the
 * gate, the stun and the shows are all measured by it. A fall, the loss of the rider and an opened
 * gate are final, as their flags are never cleared. OnCreate must have gathered the regions before
 * OnEnable listens to them.
 */
#include "game/animals/riding/HorseRunner.h"

#include "engine/core/Time.h"
#include "engine/sound/Sound.h"
#include "game/animals/ranch/RanchBolaSpook.h"
#include "game/animals/ranch/RanchStampedeFeature.h"
#include "game/animals/riding/RagdollMountRider.h"
#include "game/elements/ice/IceCrystalKnockback.h"
#include "game/elements/ice/IceCrystalPresenter.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/PassUntilApart.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/sound/SeManager.h"
#include "game/things/creatures/BindableCurveRegion.h"

namespace Doduva {

COMPONENT(HorseRunner);

using Bola::BindableCurveRegion;

// ---- Set-up ------------------------------------------------------------------------------------

void HorseRunner::OnCreate() {
  motion_.Take(Owner().Get<Rigidbody>());
  animator_ = Owner().InChildren<Animator>(Search::IncludeInactive);
  if (!reinRope) reinRope = Owner().Get<PhysicsRope>();
  // Regions that are switched off count too, so that one switched on later is already listened to.
  for (auto* region : Owner().AllInChildren<BindableCurveRegion>(Search::IncludeInactive))
    regions_.emplace_back(region);
}

void HorseRunner::OnEnable() {
  for (const auto& region : regions_)
    if (region) region->RegionBoundEvent.Add(this, &HorseRunner::HandleRegionBound);
  // The regions come before this, as a horse without a rider can be bound too.
  if (!riderBindable) return;
  riderBindable->BoundEvent().Add(this, [this] { HandleRiderBound(); });
  riderBindable->DroppedOutEvent.Add(this, [this] { gateOpen_ = true; });  // there is nothing to wait for
}

void HorseRunner::OnDisable() {
  for (const auto& region : regions_)
    if (region) region->RegionBoundEvent.Remove(this);
  if (!riderBindable) return;
  riderBindable->BoundEvent().Remove(this);
  riderBindable->DroppedOutEvent.Remove(this);
}

void HorseRunner::OnStart() {
  if (riderBindable) {
    GimmickVehicleKit::PassThrough(Owner(), riderBindable->Owner());
    TieReins();
    Bola::IceCrystalPresenter::PhysicsAttachedEvent->Add(this, &HorseRunner::MeetIce);
  }
  std::vector<HorseRunner*> herd;
  FindAll(herd);
  // Each horse does this with those that it finds as it starts, so they run through one another
  // instead of colliding.
  for (const HorseRunner* other : herd)
    if (other != this) GimmickVehicleKit::PassThrough(Owner(), other->Owner());
  PictureEdges::LetPass(*this);
  Show(IsRunningParam);
  RanchStampedeFeature::ApplyOnStart(*this);
  RanchBolaSpookFeature::ApplyOnStart(*this);
}

void HorseRunner::TieReins() {
  SceneObject* grip = riderBindable->Owner().Descendant("LeashGrip");
  // Reins already pinned at that end stay as they are. The caller has made sure that there is a
  // rider.
  if (reinRope && grip && !reinRope->EndA().HasPin()) reinRope->Attach(RopeEndId::A, grip);
}

void HorseRunner::Enter(Phase phase) {
  phase_ = phase;
  // Entering the present phase again would also start its time afresh.
  phaseTimer_ = 0;
}

void HorseRunner::Show(const char* parameter) {
  if (!animator_) return;
  // This compares addresses, not text: pass one of the three constants. Setting one clears the
  // other two.
  for (const char* each : {IsRunningParam, IsAttackingParam, IsDeadParam}) animator_->SetBool(each, each == parameter);
}

void HorseRunner::Whinny() const { SeManager::Instance().PlayVaried(whinnySe, seVolume, 0.95f, 1.05f); }

bool HorseRunner::IsGateOpen() const {
  // An unharmed horse without a rider holds nothing up. Once it falls or rears, the gate is shut
  // until that show is over; with a rider it is shut until gateOpen_ is set.
  return ResolveGateOpen(gateOpen_, HasRider(), phase_ != Phase::Circling && phase_ != Phase::ZapStun);
}

// ---- How it runs -------------------------------------------------------------------------------

void HorseRunner::OnPhysicsStep() {
  // Comes before running, so that reins torn or let out in this step already count when Run asks
  // how far they hold it back.
  MindReins();
  phaseTimer_ += Time::Step();
  spookRemaining_ = std::max(spookRemaining_ - Time::Step(), 0.0f);
  const float spook = SpookMultiplier(spookRemaining_, spookFadeSeconds, spookSpeedMultiplier);
  switch (phase_) {
    case Phase::Circling:
      return Run(spook, false, acceleration);
    case Phase::DraggingRider:
      // The stronger of fright and drag counts, not their product: 2 and 1.2 give 2.
      Run(std::max(spook, DragFactor()), !dragBoostSustain,
          dragBoostSustain && dragAcceleration > 0 ? dragAcceleration : acceleration);
      if (phaseTimer_ >= dragShowSeconds) gateOpen_ = true;
      return;
    case Phase::ZapStun:
      motion_.Brake(hardStopDecel);
      motion_.Struggle();
      if (phaseTimer_ < zapHold_) return;
      motion_.EndStruggle();
      Show(IsRunningParam);
      // A rider bound during the stun has only left his flag, and is taken in tow here, with the
      // full drag show still to come.
      return Enter(dragsRider_ ? Phase::DraggingRider : Phase::Circling);
    case Phase::LegsFall:
      motion_.Brake(fallDecel);
      motion_.Fall(phaseTimer_);
      break;
    case Phase::HardStopStruggle:
    case Phase::Done:
      // Done follows on a fall as well as on a hard stop; hasFallen_ tells which way it is to be
      // held still.
      motion_.Brake(hasFallen_ ? fallDecel : hardStopDecel);
      if (!hasFallen_) motion_.Struggle();
  }
  if (phase_ == Phase::Done || phaseTimer_ < (hasFallen_ ? legsFallShowSeconds : struggleShowSeconds)) return;
  gateOpen_ = true;
  Enter(Phase::Done);
}

// They run through the hands of whoever has lost his seat; a storm tears them out.
void HorseRunner::MindReins() {
  constexpr float torn = 0.95f;  // share of their length by which they are stretched
  if (!reinRope || !reinRope->EndA().HasPin() || !riderBindable) return;
  // Reins of 2.2 m tear when stretched by more than 2.09 m.
  if (reinRope->Stretch() > reinRope->RestLength() * torn) return reinRope->DetachEnd(RopeEndId::A);
  const auto* seat = riderBindable->Owner().Get<RagdollMountRider>();
  // They are let out once, and not while he still sits in the saddle.
  if (reinsAreOut_ || (seat && seat->IsFollowing())) return;
  reinsAreOut_ = true;
  reinRope->SetRestLength(dragReinLength);
}

// Steered as at its usual speed it keeps to its circle however fast it is.
void HorseRunner::Run(float factor, bool steerAsFast, float accelerates) {
  constexpr float jerk = 80;  // m/s², of taut reins
  const float held = HeldBack();
  // Call this once a step: it also counts down the leap timer and may make the horse jump.
  factor *= MindTheOthers();
  if (IsSpooked()) accelerates = std::max(accelerates, spookAcceleration);
  // At 3.5 m/s and a factor of 2 it runs at 7, steered as at 3.5, or as at 7 with steerAsFast.
  // Being held back lowers the speed alone.
  motion_.RunRound(runSpeed * factor * held, runSpeed * (steerAsFast ? factor : 1), held < 1 ? jerk : accelerates);
}

// By whoever hangs on its reins, if he can't follow: with somebody else in his rope, or caught on something. A factor.
float HorseRunner::HeldBack() const {
  constexpr float easily = 0.15f, atMost = 0.55f;  // shares of the reins' length by which they are stretched
  if (!reinRope || !reinRope->EndA().HasPin()) return 1;
  const float stretch = reinRope->Stretch() / reinRope->RestLength();
  // Stretched by 35% it keeps half its speed, (0.35 - 0.15) / 0.4 being 0.5; from 55% on it
  // stands.
  return 1 - Clamp01((stretch - easily) / (atMost - easily));
}

// Leaps over horses that lie in its way and falls back behind those that run. Gives a factor of its speed.
float HorseRunner::MindTheOthers() {
  constexpr float leapSpeed = 4.4f, leapSeconds = 1.2f;  // m/s up; until the next one
  constexpr float takeOff = 2, room = 2.2f;              // m
  leapTimer_ -= Time::Step();
  std::vector<HorseRunner*> herd;
  FindAll(herd);
  float pace = 1;
  for (const HorseRunner* other : herd) {
    const Vec3 way = Flat(other->Owner().Position() - Owner().Position());
    // Only horses in front matter, or two side by side would slow each other down.
    if (other == this || Dot(way, Owner().Forward()) <= 0) continue;
    if (other->CanBeSpooked() && Length(way) < room) pace = 0.6f;
    // The faster it runs, the earlier it leaps: 2.35 m away at 3.5 m/s, 2.7 m at 7.
    if (!other->hasFallen_ || leapTimer_ > 0 || Length(way) > takeOff + motion_.Speed() * 0.1f) continue;
    leapTimer_ = leapSeconds;
    // The upward speed is replaced, not added to, so each leap starts alike.
    motion_.Body()->SetVelocity(Flat(motion_.Body()->Velocity()) + Up * leapSpeed);
  }
  return pace;
}

float HorseRunner::DragFactor() const {
  // A time of zero or less means at once, and is never divided by.
  const auto share = [](float elapsed, float seconds) { return seconds <= 0 ? 1 : Clamp01(elapsed / seconds); };
  if (dragBoostSustain) return Lerp(1.0f, dragSpeedBoost, share(phaseTimer_, dragBoostRampSeconds));
  if (phaseTimer_ < dragShowSeconds) return dragSpeedBoost;
  // With the defaults, 2.3 s into the drag half of the boost has faded, which leaves 1.1.
  return Lerp(dragSpeedBoost, 1.0f, share(phaseTimer_ - dragShowSeconds, dragBoostFadeSeconds));
}

// ---- Bound, and its rider ----------------------------------------------------------------------

void HorseRunner::HandleRiderBound() {
  // riderGone_ keeps EjectRider from throwing him off later, when the horse itself is bound.
  riderGone_ = dragsRider_ = true;
  if (phase_ == Phase::Circling) Enter(Phase::DraggingRider);
}

void HorseRunner::HandleRegionBound(BindableCurveRegion& region) {
  Whinny();
  EjectRider();
  // Another rope round a fallen horse still makes it whinny, but changes no phase.
  if (hasFallen_) return;
  if (region.Kind() == Bola::BindRegionKind::Legs) {
    hasFallen_ = true;
    Show(IsDeadParam);
    motion_.BeginFall(region);
    Enter(Phase::LegsFall);
  } else if (CanBeSpooked() || IsZapped()) {
    Show(IsAttackingParam);
    Enter(Phase::HardStopStruggle);
  }
}

bool HorseRunner::IsRidersIce(const Bola::IceCrystalPresenter& crystal) const {
  return riderBindable && crystal.Frozen() == &riderBindable->Owner();
}

// It lets go of the reins, which would tie it to the crystal. That grows round its rider, through whom it passes; once
// it has left the ice, it runs against it like anybody.
void HorseRunner::MeetIce(Bola::IceCrystalPresenter& crystal) {
  if (!IsRidersIce(crystal)) return;
  GimmickVehicleKit::PassThrough(Owner(), crystal.Owner(), false);
  PassUntilApart::Let(crystal.Owner(), Owner());
  if (reinRope) reinRope->DetachEnd(RopeEndId::A);
}

// Coming round again it kicks its frozen rider away, rather aside than before its own feet.
void HorseRunner::OnContactBegin(const Engine::Contact& contact) {
  constexpr float hard = 1;  // m/s
  const auto* crystal = contact.otherBody ? contact.otherBody->Owner().Get<Bola::IceCrystalPresenter>() : nullptr;
  const Vec3 velocity = -Flat(contact.relativeVelocity);
  if (!crystal || !IsRidersIce(*crystal) || !crystal->Knockback() || Length(velocity) < hard) return;
  const Vec3 way = Normalize(velocity);
  const Vec3 middle = contact.otherBody->WorldCenterOfMass();
  const Vec3 point = contact.points.empty() ? middle : contact.points[0].position;
  // Half along its way, half from the point of contact to the crystal's middle. Without a contact
  // point the second part is zero and its way stands in.
  crystal->Knockback()->OnExternalImpact(point, DirectionOr(way + DirectionOr(Flat(middle - point), way), way));
}

void HorseRunner::EjectRider() {
  if (std::exchange(riderGone_, true) || !riderBindable) return;
  // Throwing him off marks him as bound, which must not put the horse into dragging him.
  riderBindable->BoundEvent().Remove(this);
  if (reinRope) reinRope->DetachEnd(RopeEndId::A);
  Eject(riderBindable->Owner().Get<RagdollMountRider>(), Owner().Forward());
}

// ---- Frightened and shocked --------------------------------------------------------------------

float HorseRunner::SpookMultiplier(float remaining, float fadeSeconds, float multiplier) {
  if (remaining <= 0) return 1;
  // Full until the fade begins: with 0.4 s left of a 0.8 s fade, a multiplier of 2 has come down
  // to 1.5.
  return fadeSeconds <= 0 ? multiplier : Lerp(1.0f, multiplier, Clamp01(remaining / fadeSeconds));
}

void HorseRunner::OnFireSpook(Vec3) {
  if (!CanBeSpooked()) return;
  ++spookCount_;
  // If a stampede takes over, the horse's own fright isn't started, though the spook has been
  // counted.
  if (RanchStampedeFeature::TryBeginStampede(*this)) return;
  if (!IsSpooked() && spookWhinny) Whinny();
  // A new fright renews the time and doesn't add to it.
  spookRemaining_ = std::max(spookRemaining_, spookSeconds + spookFadeSeconds);
}

void HorseRunner::OnConducted(const std::shared_ptr<Bola::BolaElementDefinition>&, Vec3, float stunSeconds, int) {
  const float stun = zapStunSeconds > 0 ? zapStunSeconds : stunSeconds;
  // A further shock prolongs the stun from now: 0.5 s in, one of 1 s makes it last until 1.5 s. It
  // isn't counted again.
  if (IsZapped()) zapHold_ = std::max(zapHold_, phaseTimer_ + stun);
  // A horse that drags its rider, rears or lies isn't stunned.
  if (phase_ != Phase::Circling) return;
  zapHold_ = stun;
  spookRemaining_ = 0;
  ++zapCount_;
  if (zapWhinny) Whinny();
  Show(IsAttackingParam);
  Enter(Phase::ZapStun);
}

}  // namespace Doduva
