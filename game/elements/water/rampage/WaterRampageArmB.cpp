/*
 * Drives people by chosen speeds and random beats: a slip becomes a spin, the first jet hit a
 * single launch, and the bearer's recoil a row of beats. The sequencer draws a beat and its length
 * from the bearer's random stream; the beat then selects thrust speed, spin scale and whether
 * there is a hop. Beat, run length and sign live in beats_, so they carry over from step to step
 * only while the same arm is used.
 */
#include "game/elements/water/rampage/WaterRampageArmB.h"

#include "engine/physics/Rigidbody.h"
#include "game/elements/water/jet/JetRecoil.h"
#include "game/elements/water/jet/MouthJetProfile.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/elements/water/puddles/PuddleTripSpin.h"
#include "game/elements/water/rampage/WaterRampageArmBProfile.h"
#include "game/elements/water/rampage/WaterRampageFaint.h"
#include "game/elements/wind/WindTornadoField.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"

namespace Doduva::Bola {

WaterRampageArmB::WaterRampageArmB(std::shared_ptr<const Profile> profile)
    : profile_(profile ? std::move(profile) : std::make_shared<Profile>()) {}

// ---- Whoever slips -------------------------------------------------------------------------------

float WaterRampageArmB::TripSpinRadPerSec(float uSpeed, float uSign, const Profile& profile) {
  // The limits may come in either order. With 900 and 1080, uSpeed 0.5 and uSign 0.2 give -990
  // degrees/s, about -17.3 rad/s.
  const auto [low, high] = std::minmax(profile.tripSpinDpsMin, profile.tripSpinDpsMax);
  return Lerp(low, high, uSpeed) * DegToRad * (uSign < 0.5f ? -1.0f : 1.0f);
}

void WaterRampageArmB::OnTrip(const WaterRampageTripContext& trip) {
  if (!trip.target.controller || trip.target.IsBound()) return;
  trip.target.controller->Relax();
  // Seeded by the event rather than drawn from a running stream, so the same slip gives the same
  // spin again.
  RandomStream dice(static_cast<std::uint64_t>(trip.eventId));  // alike for all who slip there
  const float speed = dice.Value(), sign = dice.Value();
  trip.target.Owner().GetOrAdd<PuddleTripSpin>().Begin(TripSpinRadPerSec(speed, sign, *profile_), profile_);
}

// ---- Whoever is in the jet -----------------------------------------------------------------------

Vec3 WaterRampageArmB::BlastVelocity(Vec3 jetDir, const Profile& profile) {
  return DirectionOr(Flat(jetDir), Zero) * profile.blastForwardSpeed + Up * profile.blastUpSpeed;
}

void WaterRampageArmB::OnJetHit(const WaterRampageJetHitContext& hit) {
  // Later hits end here, and so does a launch that fails: neither yaw nor watch follows.
  if (!hit.firstHit || !GimmickRagdoll::Launch(&hit.victim, BlastVelocity(hit.dir, *profile_), 0, {.bound = false}))
    return;
  // Odd ids turn one way and even ids the other, so the choice is fixed for each person without a
  // random number.
  if (Rigidbody* hips = GimmickRagdoll::HipsOf(&hit.victim))
    hips->AddTorque(Up * (hit.victim.Owner().Id() % 2 ? -profile_->blastYawSpeed : profile_->blastYawSpeed),
                    Push::VelocityChange);
  if (!hit.victim.IsBound() && !hit.fainted) WaterRampageFaint::For(hit.victim).BeginTripWatch(hit.common);
}

// ---- Whoever spouts it ---------------------------------------------------------------------------

float WaterRampageArmB::BeatThrustSpeed(Beat beat, const Profile& profile, float jetThrustSpeed) {
  if (beat == Beat::Dash) return profile.dashSpeed;
  if (beat == Beat::Brake) return profile.brakeSpeed;
  return profile.cruiseSpeed > 0 ? profile.cruiseSpeed : jetThrustSpeed;
}

float WaterRampageArmB::BeatSpinScale(Beat beat, const Profile& profile) {
  return beat == Beat::Dash ? profile.dashSpinScale : beat == Beat::Brake ? profile.brakeSpinScale : 1;
}

// After MaxSameBeatRun equal beats the previous one is left out: the draw covers three, and those
// from its place on move up by one. After two Brakes, u = 0.5 draws 1, which becomes 2, Hop. The
// min keeps u = 1 inside the range.
WaterRampageArmB::Beat WaterRampageArmB::PickBeat(double u, Beat previous, int runLength) {
  const auto pick = [&](int count) { return std::min(static_cast<int>(u * count), count - 1); };
  if (runLength < MaxSameBeatRun) return static_cast<Beat>(pick(BeatCount));
  const int other = pick(BeatCount - 1);
  return static_cast<Beat>(other >= static_cast<int>(previous) ? other + 1 : other);
}

void WaterRampageArmB::BeatSequencer::Advance(float elapsed, const Profile& profile, RandomStream& rng) {
  constexpr int most = 32;           // in one step
  constexpr float shortest = 0.02f;  // s
  if (!end_) end_ = elapsed;
  for (int i = 0; i < most && elapsed >= *end_; ++i) {
    const Beat next = PickBeat(rng.Double(), current_, runLength_);
    runLength_ = next == current_ ? runLength_ + 1 : 1;
    current_ = next;
    // The sign stays for the beats that follow, until the next Reverse; two in a row cancel out.
    if (next == Beat::Reverse) sign_ = -sign_;
    // Indexed by the beat's value, so this order must match the enum.
    const std::array lengths{profile.dashSeconds, profile.brakeSeconds, profile.hopSeconds, profile.reverseSeconds};
    const Vec2 seconds = lengths[static_cast<std::size_t>(next)];
    *end_ += std::max(rng.Range(std::min(seconds.x, seconds.y), std::max(seconds.x, seconds.y)), shortest);
  }
}

void WaterRampageArmB::ApplyBoundRecoil(const WaterRampageBoundContext& bearer) {
  constexpr float spinGain = 12;  // 1/s
  RagdollBindable& person = bearer.bindable;
  const Rigidbody* anchor = person.ClusterAnchorBody();
  if (!person.controller || !anchor) return;
  const Profile& arm = *profile_;
  beats_.Advance(bearer.jetElapsed, arm, bearer.rng);
  const Beat beat = beats_.Current();

  const float spin = bearer.jet.recoilSpinDps * BeatSpinScale(beat, arm);
  if (spin > 0)
    for (const ActiveRagdoll::RagdollPart& part : person.controller->Parts())
      WindTornadoField::SpinBody(part.body.get(), beats_.Sign() * spin, spinGain, bearer.ramp01);

  const Vec3 velocity = anchor->Velocity(), position = person.ClusterCenterOfMass();
  // The course holds way and speed in one, and its length is passed on as the speed: a Dash at
  // half ramp asks for 8 * 0.5 = 4 m/s.
  const Vec3 course = JetRecoil::Course(bearer.thrustDir * beats_.Sign(), position, bearer.basePos) *
                      (BeatThrustSpeed(beat, arm, bearer.jet.recoilThrustSpeed) * bearer.ramp01);
  Vec3 accel =
      WaterJetMath::HorizontalThrustAccel(velocity, course, Up, Length(course), arm.beatGain, arm.beatMaxAccel);
  // Height comes only from this beat, and the headroom takes the bearer's height above the start
  // into account.
  if (beat == Beat::Hop)
    accel += Up * WaterJetMath::HopAccel(velocity.y, arm.hopSpeed * bearer.ramp01, arm.beatGain,
                                         JetRecoil::HopHeadroom01(position.y, bearer.basePos.y, arm.hopCeiling));
  person.AddClusterAcceleration(accel);
}

}  // namespace Doduva::Bola
