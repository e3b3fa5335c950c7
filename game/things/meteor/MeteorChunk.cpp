/*
 * Moves one piece by its own integration, without a physics body: gravity and spin until it
 * reaches the ground, then only ageing until its object is destroyed. Init has to come before the
 * first frame, since it sets the flight and the scale that the shrinking starts from.
 */
#include "game/things/meteor/MeteorChunk.h"

#include "engine/core/Time.h"

namespace Doduva::Bola {

COMPONENT(MeteorChunk);

namespace {
constexpr float Gravity = 9.81f;       // m/s²
constexpr float ShrinkSeconds = 0.8f;  // at its end
}  // namespace

void MeteorChunk::Init(const Flight& flight) {
  flight_ = flight;
  flight_.spinAxis = DirectionOr(flight.spinAxis, Up);
  flight_.radius = std::max(flight.radius, 0.05f);
  flight_.lifetime = std::max(flight.lifetime, 0.1f);
  baseScale_ = Owner().LocalScale();
}

// Stays at 1 until the last 0.8 s: with a lifetime of 3 s, an age of 2.6 s gives 0.5.
float MeteorChunk::ShrinkScale(float age, float lifetime) { return Clamp01((lifetime - age) / ShrinkSeconds); }

void MeteorChunk::Fly(float dt) {
  flight_.velocity.y -= Gravity * dt;
  const float rest = flight_.groundY + flight_.radius;
  Vec3 position = Owner().Position() + flight_.velocity * dt;
  landed_ = position.y <= rest;
  if (landed_) position.y = rest;
  Owner().SetPose(position, AngleAxis(flight_.spinDegPerSec * dt, flight_.spinAxis) * Owner().Rotation());
}

void MeteorChunk::OnFrame() {
  const float dt = Time::Delta();
  if (!landed_) Fly(dt);
  age_ += dt;
  Owner().SetLocalScale(baseScale_ * ShrinkScale(age_, flight_.lifetime));
  if (age_ >= flight_.lifetime) Destroy(&Owner());
}

}  // namespace Doduva::Bola
