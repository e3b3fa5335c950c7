/*
 * Works out to which side and how fast somebody is knocked, and keeps thrown ragdolls spinning for
 * a while. ChaosSpins::Begin gives the first spin and starts a track; Step then carries each track
 * on and drops those that are over. A track waits for the muscles to go limp, sets the spin anew,
 * then nudges the axis at random until its steps run out.
 */
#include "game/gimmicks/ChargeKnock.h"

#include "engine/base/Random.h"
#include "engine/physics/Rigidbody.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

using ActiveRagdoll::ActiveRagdollController;
using ActiveRagdoll::RagdollPart;

// ---- Where to ----------------------------------------------------------------------------------

float ChargeKnock::SideSignFor(float lateral, int knockIndex, float deadZone) {
  // With a dead zone of 0.2, a lateral of -0.5 gives -1. A lateral of 0.1 gives 1 for knock 0 and
  // -1 for knock 1.
  if (std::abs(lateral) > deadZone) return Sign(lateral);
  return knockIndex % 2 == 0 ? 1.0f : -1.0f;
}

float ChargeKnock::SideSpeedFor(float lateral, float halfWidth, float baseSpeed) {
  // A lane without width counts everybody as being at its edge, which also avoids dividing by
  // zero. With a half width of 2, a lateral of 1 and a base speed of 6, the result is 6 * 0.75 =
  // 4.5.
  const float offCentre = halfWidth > 1e-5f ? Clamp01(std::abs(lateral) / halfWidth) : 1;
  return std::max(baseSpeed, 0.0f) * (0.5f + 0.5f * offCentre);
}

// ---- How they turn -----------------------------------------------------------------------------

namespace {
// A turn of the whole body about a point, on top of how it moves.
void AddSpin(const ActiveRagdollController& body, Vec3 omega, Vec3 center) {
  for (const RagdollPart& part : body.Parts()) {
    if (!part.body) continue;
    part.body->SetAngularVelocity(part.body->AngularVelocity() + omega);
    // Each part also needs the speed that belongs to its distance from the centre; otherwise the
    // parts would turn in place and the joints would work against it.
    part.body->SetVelocity(part.body->Velocity() + Cross(omega, part.body->WorldCenterOfMass() - center));
  }
}

void FlailLimbs(const ActiveRagdollController& body, float most) {
  for (const RagdollPart& part : body.Parts())
    if (part.body) part.body->SetAngularVelocity(part.body->AngularVelocity() + Random::InUnitSphere() * most);
}
}  // namespace

void ChargeKnock::RigidSpin(const ActiveRagdollController& body, Vec3 omega) {
  float mass = 0;
  Vec3 center{}, velocity{};
  for (const RagdollPart& part : body.Parts()) {
    if (!part.body) continue;
    mass += part.body->Mass();
    center += part.body->WorldCenterOfMass() * part.body->Mass();
    velocity += part.body->Velocity() * part.body->Mass();
  }
  // Centre and velocity are still sums weighted by mass here and are divided by the total below,
  // so a body without mass must stop at this point.
  if (mass <= 1e-5f) return;
  for (const RagdollPart& part : body.Parts()) {
    if (!part.body) continue;
    part.body->SetAngularVelocity(omega);
    part.body->SetVelocity(velocity / mass + Cross(omega, part.body->WorldCenterOfMass() - center / mass));
  }
}

float ChaosSpins::Begin(Bola::RagdollBindable& person, const ChaosSpinSettings& settings) {
  const Vec2 range = settings.chaosSpinRange;
  const Vec3 omega = Random::OnUnitSphere() * Random::Range(std::min(range.x, range.y), std::max(range.x, range.y));
  if (!KnockDown::SpinAsOneBody(&person, omega)) return 0;
  // The cap on angular speed must leave room for the spin, the jitter and all later nudges. With a
  // spin of 30 and the default settings that is 30 + 18 + 3 * 12 = 84, and half as much again
  // makes 126. A higher cap is kept.
  const float fastest = Length(omega) + settings.limbJitterRadPerSec +
                        settings.chaosTorqueRadPerSec * static_cast<float>(settings.chaosTorqueFrames);
  for (const RagdollPart& part : person.controller->Parts())
    if (part.body) part.body->SetMaxAngularSpeed(std::max(part.body->MaxAngularSpeed(), fastest * 1.5f));
  FlailLimbs(*person.controller, settings.limbJitterRadPerSec);
  tracks_.push_back({person.controller, settings, omega, settings.chaosTorqueFrames});
  return Length(omega);
}

void ChaosSpins::Step() {
  std::erase_if(tracks_, [](Track& track) { return !Continue(track); });
}

// His muscles hold him back at first: he is spun once more when he has gone limp.
bool ChaosSpins::Continue(Track& track) {
  constexpr float limpWeight = 0.01f;
  constexpr int longestWait = 25;  // steps
  if (!track.body || track.body->Parts().empty() || !track.body->Parts().front().body) return false;
  const ActiveRagdollController& body = *track.body;
  if (!track.isLimp) {
    // Steps are counted only while the muscles still hold. After 25 of them the spin comes anyway,
    // so a body that never goes limp can't wait forever.
    if (body.MuscleWeight() > limpWeight && track.waited++ < longestWait) return true;
    track.isLimp = true;
    ChargeKnock::RigidSpin(body, track.omega);
    FlailLimbs(body, track.settings.limbJitterRadPerSec);
    // This step doesn't use up stepsLeft: a value of 12 still gives 12 nudges, and 0 ends the
    // track here.
    return track.stepsLeft > 0;
  }
  AddSpin(body, Random::OnUnitSphere() * track.settings.chaosTorqueRadPerSec,
          body.Parts().front().body->WorldCenterOfMass());
  return --track.stepsLeft > 0;
}

}  // namespace Doduva
