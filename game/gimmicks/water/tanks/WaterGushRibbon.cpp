/*
 * Draws an arc of water from the mouth down to a level ground height and works out where it comes
 * down. Play stores heading, ground and start time; after that OnLateFrame recalculates exit
 * velocity, landing point and mesh from the mouth's present pose, so the arc follows a tank that
 * is still falling. When the time is up the object switches itself off, but the landing results
 * remain readable until the next Play.
 */
#include "game/gimmicks/water/tanks/WaterGushRibbon.h"

#include "engine/core/Time.h"
#include "engine/physics/Physics.h"

namespace Doduva {

COMPONENT(WaterGushRibbon);

namespace {
constexpr int Rings = 17, Across = 5;

Vec3 Flight(Vec3 origin, Vec3 velocity, float seconds) {
  return origin + velocity * seconds + Physics::Gravity() * (0.5f * seconds * seconds);
}
}  // namespace

void WaterGushRibbon::OnCreate() { mesh_.Begin(Owner(), Rings, Across); }

void WaterGushRibbon::Play(Vec3 flatForward, float ground) {
  forward_ = flatForward;
  ground_ = ground;
  startTime_ = Time::Now();
  hasLanded_ = false;
  Owner().SetActive(true);
}

Vec3 WaterGushRibbon::ExitDirection(Vec3 mouthUp, Vec3 flatForward, float blend, float maxUp) {
  const Vec3 forward = DirectionOr(Flat(flatForward), -Forward);
  // The fallbacks matter when mouth and heading cancel each other out: the water then leaves along
  // the heading.
  const Vec3 way = DirectionOr(Lerp(DirectionOr(mouthUp, Zero), forward, blend), forward);
  if (way.y <= maxUp) return way;
  // Fixes the rise at maxUp and gives the level part the rest of a unit length: 0.3 up leaves
  // about 0.95 ahead. So the cap changes the angle but not the speed.
  return DirectionOr(Flat(way), forward) * std::sqrt(std::max(1 - maxUp * maxUp, 0.0f)) + Up * maxUp;
}

float WaterGushRibbon::LandingTime(Vec3 origin, Vec3 velocity, float ground) {
  const float height = origin.y - ground, gravity = std::max(-Physics::Gravity().y, 1e-3f);
  if (height <= 0) return 0;
  // The later root of the fall equation, when the water comes down past the ground height. Dropped
  // from 1 m without upward speed it takes about 0.45 s.
  return (velocity.y + std::sqrt(velocity.y * velocity.y + 2 * gravity * height)) / gravity;
}

float WaterGushRibbon::WidthEnvelope(float progress, float duration) {
  constexpr float swellSeconds = 0.1f, thinsFrom = 0.6f;
  if (progress <= 0 || progress >= 1) return 0;
  // With 1.8 s it is at full width after 0.1 s, begins to thin at 1.08 s, and has half its width
  // at progress 0.8.
  return Clamp01(progress * duration / swellSeconds) * Clamp01((1 - progress) / (1 - thinsFrom));
}

void WaterGushRibbon::OnLateFrame() {
  constexpr float leastFall = 0.05f;  // s
  if (!IsPlaying() || !mouth) return;
  const float elapsed = Time::Now() - startTime_, progress = elapsed / std::max(duration, 0.1f);
  if (progress >= 1) {
    startTime_ = -1;
    Owner().SetActive(false);
    return;
  }
  const Vec3 velocity = ExitDirection(mouth->Up(), forward_, forwardBlend, maxUp) * (speed * (1 - 0.5f * progress));
  // Leaves the arc some length even if the mouth lies on the ground or below it, where the landing
  // time is 0.
  const float fall = std::max(LandingTime(MouthPosition(), velocity, ground_), leastFall);
  lastLanding_ = Flight(MouthPosition(), velocity, fall);
  lastLanding_.y = ground_;
  // Stays true once set, because the fall time changes from frame to frame as the mouth moves and
  // the water slows.
  hasLanded_ = hasLanded_ || elapsed >= fall;
  // Before landing the arc is drawn as far as the first water has got, so its tip grows downward;
  // afterwards it spans the whole fall.
  Shape(velocity, hasLanded_ ? fall : elapsed, width * WidthEnvelope(progress, duration));
  mesh_.Show(Length(velocity) * Time::Delta());
}

// Half a pipe, open below, that fans out and foams toward its end.
void WaterGushRibbon::Shape(Vec3 velocity, float seconds, float thickness) {
  const Vec3 origin = MouthPosition();
  float along = 0;
  Vec3 before = origin;
  for (int ring = 0; ring < Rings; ++ring) {
    const float share = static_cast<float>(ring) / (Rings - 1), time = seconds * share;
    const Vec3 middle = Flight(origin, velocity, time);
    // The velocity at that moment, which is the arc's tangent. Where it points straight up or
    // down, side has no direction of its own and falls back to Right.
    const Vec3 way = DirectionOr(velocity + Physics::Gravity() * time, -Up);
    const Vec3 side = DirectionOr(Cross(Up, way), Right);
    const Vec3 above = Cross(way, side);
    along += Distance(middle, std::exchange(before, middle));
    for (int i = 0; i < Across; ++i) {
      // Goes from one side over the top to the other in steps of 45 degrees.
      const float angle = Pi * static_cast<float>(i) / (Across - 1);
      const Vec3 sideways = side * std::cos(angle), upward = above * std::sin(angle);
      // The half width grows from 0.5 to 0.75 of the thickness along the arc, and foam appears in
      // the last quarter.
      mesh_.Set(ring, i,
                {.position = middle + (sideways * (0.5f * (1 + 0.5f * share)) + upward * depth) * thickness,
                 .normal = sideways + upward,
                 .across = static_cast<float>(i) / (Across - 1),
                 .along = along,
                 .width = thickness,
                 .foam = 0.8f * Clamp01((share - 0.75f) * 4),
                 .opacity = ring == 0 ? 0.3f : 1});
    }
  }
}

}  // namespace Doduva
