/*
 * Pure calculations for firing, aiming and recoil, and a small state machine for bursts. The
 * functions draw no random numbers themselves: samples and chances come in as arguments, so equal
 * input gives equal results. BurstCadence alternates between a pause, which Tick counts down in
 * seconds, and a burst, which OnShot counts down in shots; its caller has to report every shot or
 * the burst never ends.
 */
#include "game/people/kinds/gunner/GunFireMath.h"

#include "engine/base/Curve.h"

namespace Doduva::Bola::Guns {

int GunFireMath::CrossedMarks(float before, float now, std::span<const float> marks) {
  // The start is left out and the end included, so a mark hit exactly counts in one call and not
  // again in the next. Across the loop's end, from 0.9 to 1.1, marks at 0.95 and 0.05 both count.
  const float from = Repeat(before, 1), to = Repeat(now, 1);
  if (Approximately(from, to)) return 0;
  return static_cast<int>(std::count_if(marks.begin(), marks.end(), [&](float mark) {
    if (mark < 0 || mark > 1) return false;
    return to > from ? from < mark && mark <= to : mark > from || mark <= to;
  }));
}

// ---- Aim -----------------------------------------------------------------------------------------

Vec3 GunFireMath::AimTargetAround(Vec3 camera, Vec3 from, Vec2 disc, float radius) {
  const Vec3 way = Normalize(camera - from);
  if (radius <= 0 || way == Zero) return camera;
  // Spans a disc square to the line of sight, so the target moves aside but no nearer. The
  // fallback serves a line that runs straight up or down.
  const Vec3 right = DirectionOr(Cross(Up, way), Right);
  if (Length(disc) > 1) disc = Normalize(disc);
  return camera + (right * disc.x + Cross(way, right) * disc.y) * radius;
}

Vec3 GunFireMath::AimDirection(Vec3 muzzle, Vec3 target, Vec2 offsetDeg) {
  const Vec3 turned = AngleAxis(offsetDeg.x, Up) * DirectionOr(target - muzzle, Forward);
  // Square to the turned direction and in its vertical plane, so a positive y raises the aim
  // without turning it sideways.
  const Vec3 above = Cross(turned, DirectionOr(Cross(Up, turned), Right));
  const float pitch = offsetDeg.y * DegToRad;
  return Normalize(turned * std::cos(pitch) + above * std::sin(pitch));
}

Vec2 GunFireMath::SwayOffsetDeg(float time, float hz, float ampDeg, float seed) {
  const float along = seed + std::max(hz, 0.0f) * time;
  // Noise of 0..1 becomes -1..1 before scaling: 0.75 at an amplitude of 2 gives 1 degree.
  return (Vec2(Noise(along, 1.7f * seed + 0.37f), Noise(1.7f * seed + 31.7f, along)) * 2.0f - 1.0f) *
         std::max(ampDeg, 0.0f);
}

Vec2 GunFireMath::RecoilAimKick(Vec2 current, float kickUpDeg, float kickSideDeg, float sideSample, float maxDeg) {
  const Vec2 kicked = current + Vec2(Clamp(sideSample, -1.0f, 1.0f) * kickSideDeg, kickUpDeg);
  // Shortens the kick but keeps its direction: (3, 4) with a limit of 4 becomes (2.4, 3.2). A
  // limit of 0 or less means none.
  return maxDeg > 0 && Length(kicked) > maxDeg ? Normalize(kicked) * maxDeg : kicked;
}

Vec3 GunFireMath::ShellEjectVelocity(Vec3 right, float speed, float upSpeed, float spreadDeg, Vec3 sample) {
  const Vec3 velocity = DirectionOr(right, Right) * speed + Up * upSpeed;
  // A sample parallel to the velocity gives no axis to turn about, and the velocity is then
  // returned as it is. Turning changes only the direction, not the speed.
  const Vec3 axis = Cross(Normalize(velocity), sample);
  if (spreadDeg <= 0 || LengthSquared(axis) < 1e-8f) return velocity;
  return AngleAxis(std::min(Length(sample), 1.0f) * spreadDeg, axis) * velocity;
}

// ---- Recoil --------------------------------------------------------------------------------------

Vec3 GunFireMath::RecoilDeltaV(Vec3 forward, float speed, float upBias) {
  return (DirectionOr(-forward, Up) + Up * std::max(upBias, 0.0f)) * speed;
}

Vec3 GunFireMath::ShakeKickDeltaV(Vec3 forward, float distance, float seconds) {
  // The speed that covers the distance in that time: 0.05 m in 0.1 s gives 0.5 m/s backwards.
  return seconds <= 0 || distance <= 0 ? Zero : Normalize(-forward) * (distance / seconds);
}

Vec3 GunFireMath::RemoveComponentAlong(Vec3 v, Vec3 along) {
  const Vec3 way = Normalize(along);
  return v - way * std::max(Dot(v, way), 0.0f);
}

// ---- Bursts ----------------------------------------------------------------------------------------

void BurstCadence::Start(const Settings& settings, float startDelay, float chance) {
  settings_ = settings;
  shotsLeft_ = 0;
  pauseLeft_ = startDelay;
  if (startDelay <= 0) BeginBurst(chance);
}

void BurstCadence::BeginBurst(float chance) {
  if (IsContinuous()) return;
  // The two limits may stand in either order, and IsContinuous has already ruled out an empty
  // list. For 3 to 5 shots a chance of 0.5 gives 3 + floor(1.5) = 4; a chance of 1 would give 6
  // and is held at 5.
  const auto [least, most] = std::minmax(settings_.shots.front(), settings_.shots.back());
  const int from = std::max(least, 1), span = std::max(most - from, 0);
  shotsLeft_ = from + std::min(span, FloorToInt(Clamp01(chance) * static_cast<float>(span + 1)));
}

bool BurstCadence::Tick(float seconds, float chance) {
  if (IsContinuous() || shotsLeft_ > 0) return true;
  pauseLeft_ -= seconds;
  if (pauseLeft_ <= 0) BeginBurst(chance);
  return shotsLeft_ > 0;
}

void BurstCadence::OnShot(float chance) {
  // Only the last shot of a burst sets the pause, so its length counts from that shot.
  if (shotsLeft_ > 0 && --shotsLeft_ == 0) pauseLeft_ = Lerp(settings_.pause.x, settings_.pause.y, chance);
}

}  // namespace Doduva::Bola::Guns
