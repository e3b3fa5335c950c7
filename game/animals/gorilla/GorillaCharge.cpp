/*
 * Moves a kinematic body along a polyline at a steady speed and throws aside whoever stands in a
 * box around it. OnStart lays out the path, and each physics step then waits, runs and probes, in
 * that order. TryKnockOut remembers in knocked_ whom it has hit, which bars a second hit and also
 * feeds the choice of side. Past the end of the path the run is over for good, but the spins it
 * set off are still stepped.
 */
#include "game/animals/gorilla/GorillaCharge.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/physics/Rigidbody.h"
#include "engine/sound/Sound.h"
#include "game/gimmicks/GimmickVehicleKit.h"
#include "game/gimmicks/PictureEdges.h"
#include "game/levels/clear/BolaGameController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/falls/GimmickRagdoll.h"
#include "game/people/falls/KnockDown.h"

namespace Doduva {

COMPONENT(GorillaCharge);

void GorillaCharge::OnCreate() {
  body_ = &Owner().GetOrAdd<Rigidbody>();
  body_->SetKinematic(true);
  body_->SetInterpolate(true);
}

void GorillaCharge::OnStart() {
  std::vector<Vec3> points = waypoints;
  // The waypoints are turned into world space once, on a copy, so a parent that moves later
  // doesn't shift the path.
  if (const SceneObject* parent = Owner().Parent())
    for (Vec3& point : points) point = parent->PointToWorld(point);
  path_ = Polyline(std::move(points));
  if (path_.Points().empty()) return;
  const Vec3 heading = HeadingAt(0);
  Owner().SetPose(path_.PointAt(0), LengthSquared(heading) > 0 ? LookRotation(heading) : Owner().Rotation());
}

// ---- The run -----------------------------------------------------------------------------------

void GorillaCharge::OnPhysicsStep() {
  // The spins come before every early return, for they outlast the run. For the same reason the
  // gorilla is hidden only when they are over: this step drives them.
  chaos_.Step();
  if (finished_ && hideAtEnd && chaos_.AreOver()) return Owner().SetActive(false);
  if (finished_ || path_.Points().empty()) return;
  const float dt = Time::Step();
  if (!running_) {
    waited_ += dt;
    if (waited_ < startDelay) return;
    StartRunning();
  }
  Run(dt);
}

void GorillaCharge::StartRunning() {
  running_ = true;
  PictureEdges::LetPass(*this);
  for (Animator* animator : Owner().AllInChildren<Animator>(Search::IncludeInactive)) {
    // All other bool parameters are switched off, so that none left on from waiting can pull the
    // animator out of the run.
    for (const auto& parameter : animator->Parameters())
      if (parameter.kind == AnimatorController::Kind::Bool)
        animator->SetBool(parameter.name, parameter.name == runBool);
    if (animator->HasState(runState)) animator->Play(runState);
    animator->speed = runAnimSpeed;
  }
}

Vec3 GorillaCharge::HeadingAt(float distance) const {
  constexpr float ahead = 0.05f;  // m
  // Near the end the start of the probe is held back, so that there is still a stretch to measure.
  // On a path of 10 m, at 9.99 m, it looks from 9.95 to 10.
  const float from = std::min(distance, path_.Length() - ahead);
  return Normalize(Flat(path_.PointAt(from + ahead) - path_.PointAt(from)));
}

void GorillaCharge::Run(float dt) {
  traveled_ += dt * speed;
  const Vec3 heading = path_.IsWay() ? HeadingAt(traveled_) : Zero;
  const Quat wanted = LengthSquared(heading) > 0 ? LookRotation(heading) : body_->Rotation();
  // The turn lags behind the path. At 360 degrees and 9 m a second, a right-angled corner takes
  // 0.25 s to turn, or 2.25 m of way.
  body_->MoveTo(path_.PointAt(traveled_), RotateTowards(body_->Rotation(), wanted, turnDegPerSec * dt));
  ProbePeople();
  if (traveled_ <= path_.Length()) return;
  running_ = false;
  finished_ = true;
}

// ---- Whoever stands there ----------------------------------------------------------------------

void GorillaCharge::ProbePeople() {
  const SceneObject& own = Owner();
  // A mirrored scale is negative, hence the absolute value: half extents must not be.
  for (Person* person : GimmickRagdoll::WithinBox(own.PointToWorld(probeCenter),
                                                  probeHalfExtents * glm::abs(own.Scale()), own.Rotation())) {
    if (!person->IsCaught())
      TryKnockOut(person);
    else if (passed_.Add(own, *person))  // he is the rope's; only those in ice fly
      GimmickRagdoll::Launch(person, KnockVelocityFor(*person), 0);
  }
}

bool GorillaCharge::TryKnockOut(Person* person) {
  if (!person || person->IsBound() || std::ranges::find(knocked_, person) != knocked_.end()) return false;
  const auto* game = GimmickVehicleKit::GameOf(this);
  if (game && game->IsForfeited(person)) return false;
  // Worked out before he joins knocked_, since the count of those already hit goes into the choice
  // of side.
  const Vec3 velocity = KnockVelocityFor(*person);
  // With the chaos on he gets no spin here; chaos_ gives him one below, once the knock-out has
  // succeeded. If it is refused he isn't remembered, and the next step may try again.
  if (!KnockDown::KnockOutStanding(person, velocity, chaosSpin ? 0 : knockSpinRadPerSec, knockScream, knockScreamVolume,
                                   this, "gorilla"))
    return false;
  knocked_.emplace_back(person);
  if (passThroughKnocked) passed_.Add(Owner(), *person);
  const float spin = chaosSpin ? chaos_.Begin(*person, *this) : knockSpinRadPerSec;
  Log::Info(fmt::format(
                "[GorillaCharge] {} が {} を吹っ飛ばした v=({:.2f}, {:.2f}, {:.2f}) spin={:.1f}rad/s traveled={:.1f}m",
                Owner().Name(), person->Owner().Name(), velocity.x, velocity.y, velocity.z, spin, traveled_),
            this);
  return true;
}

Vec3 GorillaCharge::KnockVelocityFor(const Person& person) const {
  const Vec3 heading = Normalize(Flat(Owner().Forward()));
  // Positive to the right: for a heading of +z, somebody 0.4 m toward +x gives 0.4.
  const float lateral = Dot(Cross(Up, heading), GimmickRagdoll::BodyPoint(&person) - Owner().Position());
  const float halfWidth = probeHalfExtents.x * std::abs(Owner().Scale().x);
  return KnockVelocity(heading, ChargeKnock::SideSignFor(lateral, KnockOutCount(), sideDeadZone), knockForwardSpeed,
                       ChargeKnock::SideSpeedFor(lateral, halfWidth, knockSideSpeed), knockUpSpeed);
}

Vec3 GorillaCharge::KnockVelocity(Vec3 heading, float side, float forward, float sideSpeed, float up) {
  // A heading straight up or down has no way along the ground, which leaves only the upward part.
  // Negative speeds count as 0. Heading +z, side 1, with 5 forward, 3 sideways and 4 up gives (3,
  // 4, 5).
  const Vec3 way = LengthSquared(Flat(heading)) < 1e-6f ? Zero : Normalize(Flat(heading));
  return Up * std::max(up, 0.0f) + way * std::max(forward, 0.0f) +
         Cross(Up, way) * (Sign(side) * std::max(sideSpeed, 0.0f));
}

}  // namespace Doduva
