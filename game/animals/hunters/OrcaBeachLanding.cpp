/*
 * Carries a whale through sliding up the beach to its prey, swallowing there and wriggling back to
 * sea. Begin works out the braking and starts the slide; Step then advances the current stage
 * until the animal is out of sight, which sets the stage back to None. The three moving stages
 * place the mouth through MoveTo, which takes its height from the shore profile, poses the body
 * and notices a crossing of the waterline. Mouth, yaw and speed are kept in the OrcaSwimmer shared
 * with the caller.
 */
#include "game/animals/hunters/OrcaBeachLanding.h"

#include "game/animals/hunters/BoundEnemyDevour.h"
#include "game/levels/LevelFx.h"
#include "game/throw/targets/IBindable.h"

namespace Doduva {

namespace {
constexpr float Reach = 0.15f;  // m from the mouth to whom it swallows
constexpr float SinkSpeed = 3;  // m/s
}  // namespace

// ---- The shore ---------------------------------------------------------------------------------------

Vec3 OrcaBeachSettings::SlideAxis() const {
  const Vec3 axis = DirectionOr(Flat(beachSlideAxis), Zero);
  // An axis that doesn't lead clearly ashore is replaced by the straight one. The result therefore
  // has a dot product with Seaward() below -0.1, so BeachRunUpPoint can divide by it.
  return Dot(axis, Seaward()) < -0.1f ? axis : -Seaward();
}

Vec3 OrcaBeachSettings::BeachRunUpPoint(Vec3 prey, float distance) const {
  const Vec3 axis = SlideAxis();
  const float inland = std::max(-ShoreCoord(prey), 0.0f);
  // The dot product is negative, so the subtraction lengthens the way. With prey 2 m inland, an
  // axis at 60° to the straight line (dot -0.5) and a distance of 5, the slide ashore is 4 m and
  // the start lies 9 m back from the prey. For prey at sea only the distance counts.
  return prey - axis * (std::max(distance, 0.0f) - inland / Dot(axis, Seaward()));
}

float OrcaBeachSettings::BeachMouthY(float shoreCoord) const {
  const float landY = beachGroundY + std::max(beachMouthHeight, 0.0f);
  if (shoreCoord <= 0) return landY;
  // The blend starts from landY at the waterline, so the height doesn't jump there. A surge
  // distance near 0 would divide by zero and gives a plain step instead.
  return beachSurgeDistance <= 1e-4f ? SwimY() : SmoothStep(landY, SwimY(), shoreCoord / beachSurgeDistance);
}

// ---- Up and back ---------------------------------------------------------------------------------------

Vec3 OrcaBeachLanding::MiddleOf(const BoundEnemyDevour& prey) {
  auto* target = prey.Owner().Get<Bola::IBindable>();
  return target ? target->GetHitLine().Middle() : prey.Owner().Position();
}

void OrcaBeachLanding::Begin(BoundEnemyDevour& prey) {
  // Read before Enter, which sets the speed to 0; a whale that arrives faster than the slide speed
  // keeps its pace.
  const float speed = std::max(settings_.beachSlideSpeed, animal_.speed);
  prey_ = &prey;
  Enter(Stage::Slide);
  animal_.speed = speed;
  const float way = std::max(FlatDistance(MiddleOf(prey), animal_.mouth) - Reach, 0.05f);
  // Constant braking that uses up the speed over the way: at 5 m/s with 2.5 m to go it is 25 / 5 =
  // 5 m/s². The minimum way of 0.05 m keeps the divisor above 0.
  deceleration_ = speed * speed / (2 * way);
  // Set before the first MoveTo, which would otherwise take the starting side for a crossing.
  onSand_ = settings_.ShoreCoord(animal_.mouth) <= 0;
  animal_.Splash(animal_.mouth);
}

void OrcaBeachLanding::Enter(Stage stage) {
  stage_ = stage;
  elapsed_ = 0;
  animal_.speed = 0;
}

void OrcaBeachLanding::Step(float dt) {
  elapsed_ += dt;
  switch (stage_) {
    case Stage::None:
      return;
    case Stage::Slide:
      return Slide(dt);
    case Stage::Swallow:
      return Swallow();
    case Stage::Retreat:
      return Retreat(dt);
  }
}

void OrcaBeachLanding::Slide(float dt) {
  constexpr float slowest = 0.4f;  // m/s
  constexpr float longest = 3;     // s, then it swallows from where it is
  // The prey may vanish or be swallowed by other means during the slide; then there is nothing to
  // fetch.
  if (!prey_ || prey_->IsDevourStarted()) return Enter(Stage::Retreat);
  const Vec3 way = Flat(MiddleOf(*prey_) - animal_.mouth);
  const float remaining = std::max(Length(way) - Reach, 0.0f), most = animal_.speed;
  if (LengthSquared(way) > 1e-6f)
    animal_.yaw = MoveTowardsAngle(animal_.yaw, YawOf(way), settings_.swimTurnSpeedDeg * dt);
  // The speed follows from the way left, so it fits the braking at any frame rate: at 5 m/s²,
  // 0.625 m before the end it is 2.5 m/s. The last speed is the upper limit, so it never gains
  // pace, and the lower one keeps it from creeping as the root nears 0.
  animal_.speed = Clamp(std::sqrt(2 * deceleration_ * remaining), std::min(slowest, most), most);
  MoveTo(animal_.mouth + animal_.Heading() * std::min(animal_.speed * dt, remaining), animal_.speed, dt, 0);
  if (remaining > 0.02f && elapsed_ < longest) return;
  prey_->BeginDevour(animal_.MouthWorld(), settings_.swallowSeconds);
  animal_.Play(settings_.leapAnimState);
  Dust();
  Enter(Stage::Swallow);
}

void OrcaBeachLanding::Swallow() {
  constexpr float shakeDeg = 6, shakeHz = 4;
  // It stays on the spot; a dt of 0 makes MoveTo take the rise as 0.
  MoveTo(animal_.mouth, 0, 0, shakeDeg * std::sin(2 * Pi * shakeHz * elapsed_));
  // After MoveTo, so that the prey follows the mouth as it swings in this frame.
  if (prey_) prey_->UpdateDevourPoint(animal_.MouthWorld());
  if (elapsed_ < settings_.swallowSeconds + std::max(settings_.beachChewSeconds, 0.0f)) return;
  Enter(Stage::Retreat);
  animal_.Play(settings_.swimAnimState);
}

// Whichever way it has turned on the sand, it goes down to the sea, and its tail swings round to it.
void OrcaBeachLanding::Retreat(float dt) {
  // At least 3 m/s², and otherwise as much as the retreat speed, so it is at full speed within a
  // second.
  const float acceleration = std::max(3.0f, settings_.beachRetreatSpeed);  // m/s²
  const Vec3 up = settings_.SlideAxis();
  animal_.speed = MoveTowards(animal_.speed, settings_.beachRetreatSpeed, acceleration * dt);
  animal_.yaw = MoveTowardsAngle(animal_.yaw, YawOf(up), settings_.swimTurnSpeedDeg * dt);
  // The way leads down the slide axis whatever the yaw is by now; the negative speed marks it as
  // going backwards.
  MoveTo(animal_.mouth - up * (animal_.speed * dt), -animal_.speed, dt,
         settings_.beachWriggleDeg * std::sin(2 * Pi * settings_.beachWriggleHz * elapsed_));
  if (animal_.IsHidden()) stage_ = Stage::None;
}

// It wriggles about its middle, and the mouth swings along.
void OrcaBeachLanding::MoveTo(Vec3 mouth, float signedSpeed, float dt, float wriggleDeg) {
  const float coord = settings_.ShoreCoord(mouth), before = animal_.mouth.y;
  // It sinks only beyond the surge distance, where the profile has come down to swimming height;
  // nearer to land it would go through the sand.
  const bool sinks = stage_ == Stage::Retreat && coord >= settings_.beachSurgeDistance;
  mouth.y = sinks ? MoveTowards(before, settings_.HiddenY(), SinkSpeed * dt) : settings_.BeachMouthY(coord);
  const float rise = dt > 1e-5f ? (mouth.y - before) / dt : 0;
  animal_.mouth = mouth;
  // Tail first, the nose points against the motion, so the rise changes its sign.
  animal_.Pose(LookRotation(OrcaSwimmer::Look(animal_.Heading(), signedSpeed, signedSpeed < 0 ? -rise : rise)));
  SceneObject& body = *settings_.leaper;
  body.SetRotation(AngleAxis(wriggleDeg, Up) * body.Rotation());

  const bool onSand = coord <= 0;
  // The side is stored and compared in one go, so each crossing splashes once, in either
  // direction; dust rises only on the way up.
  if (onSand == std::exchange(onSand_, onSand)) return;
  animal_.Splash(mouth);
  if (onSand) Dust();
}

void OrcaBeachLanding::Dust() const {
  const Vec3 at = animal_.mouth;
  LevelFx::Spawn(settings_.beachDustFx.get(), {at.x, settings_.beachGroundY, at.z}, settings_.beachDustScale, 0);
}

}  // namespace Doduva
