/*
 * Steps particle systems through time once a frame: the system class at the end collects them and
 * hands scaled seconds to Advance. Advance moves, collides and dresses the living particles first,
 * then walks the emission clock and lets Emit turn rates and bursts into counts. EmitFromShape
 * gives a particle its start from the shape and the settings, and Add stores or drops it. Play has
 * to come before emission, since it resets the clock, the debt and the last position. Random
 * numbers come from one shared stream, so an extra draw shifts what later particles get.
 */
#include "engine/particles/ParticleWork.h"

#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/core/World.h"

namespace Engine {

namespace {

float Between(float low, float high) { return LerpUnclamped(low, high, ParticleWork::Random().Value()); }

// Bands of equal height on a sphere have equal areas, so an even y gives even directions without
// crowding at the poles. The max keeps a rounding error from putting a negative number under the
// root.
Vec3 OnSphere() {
  const float y = Between(-1, 1), angle = Between(0, 2 * Pi), wide = std::sqrt(std::max(0.0f, 1 - y * y));
  return {wide * std::cos(angle), y, wide * std::sin(angle)};
}

struct Start {
  Vec3 position{}, direction{0, 1, 0};
};

// A share of the way from the centre that fills an area or a body evenly, down to the hollow inside.
float Filled(float thickness, int dimensions) {
  // Area or volume grows with a power of the radius, so the draw is made among powers and the root
  // taken last. Thickness 0.5 in 3 dimensions draws between 0.125 and 1, and 0.125 gives back 0.5,
  // the edge of the hollow.
  const float inner = 1.0f - Clamp01(thickness), n = static_cast<float>(dimensions);
  return std::pow(Between(std::pow(inner, n), 1), 1 / n);
}

Start StartOf(const ParticleSystem::Shape& shape) {
  // These draws are made for whatever kind of shape, used or not.
  const Vec3 half = shape.size * 0.5f;
  const Vec3 inBox{Between(-half.x, half.x), Between(-half.y, half.y), Between(-half.z, half.z)};
  const float angle = Between(0, 2 * Pi);
  const Vec3 out{std::cos(angle), 0, std::sin(angle)};
  const int axis = ParticleWork::Random().Below(3);
  const auto side = [&](int of) { return ParticleWork::Random().Value() < 0.5f ? -half[of] : half[of]; };
  switch (shape.kind) {
    case EmitShape::Point:
      return {};
    case EmitShape::Sphere:
    case EmitShape::Hemisphere: {
      Vec3 direction = OnSphere();
      if (shape.kind == EmitShape::Hemisphere) direction.y = std::abs(direction.y);
      return {direction * (shape.radius * Filled(shape.radiusThickness, 3)), direction};
    }
    case EmitShape::Cone: {
      // One share sets both place and lean, so directions fan out: at 25 degrees a particle
      // halfway out leans about 13 and one on the axis goes straight up. The cap at 89 keeps the
      // tangent finite.
      const float share = Filled(shape.radiusThickness, 2);
      return {out * (shape.radius * share),
              glm::normalize(Up + out * (std::tan(std::min(shape.angle, 89.0f) * DegToRad) * share))};
    }
    case EmitShape::Circle:
      return {out * (shape.radius * Filled(shape.radiusThickness, 2)), out};
    case EmitShape::Box:
      return {inBox};
    case EmitShape::BoxShell: {
      Vec3 at = inBox;
      // One axis is pushed onto a face; the other two stay anywhere within it.
      at[axis] = side(axis);
      return {at};
    }
    case EmitShape::BoxEdge: {
      // Starts at a corner and frees one axis, which gives a point on an edge.
      Vec3 at{side(0), side(1), side(2)};
      at[axis] = inBox[axis];
      return {at};
    }
    case EmitShape::Rectangle:
      return {{inBox.x, 0, inBox.z}};
  }
  return {};
}

}  // namespace

RandomStream& ParticleWork::Random() {
  static PerRun<RandomStream> random(RandomStream(7));
  return *random;
}

// Magnitudes only, so a mirrored object doesn't give negative sizes. ShapeScale keeps the sign,
// and with ScalingMode::Shape it alone carries the object's scale, to the start positions.
Vec3 ParticleWork::DrawnScale(const ParticleSystem& system) {
  if (system.main.scaling == ScalingMode::Shape) return Vec3(1.0f);
  return glm::abs(system.main.scaling == ScalingMode::Local ? system.Owner().LocalScale() : system.Owner().Scale());
}

Vec3 ParticleWork::ShapeScale(const ParticleSystem& system) {
  return system.main.scaling == ScalingMode::Local ? system.Owner().LocalScale() : system.Owner().Scale();
}

Mat4 ParticleWork::ToWorld(const ParticleSystem& system) {
  if (system.main.space == SimulationSpace::World) return Mat4(1.0f);
  const SceneObject& object = system.Owner();
  return glm::translate(Mat4(1.0f), object.Position()) * glm::mat4_cast(object.Rotation()) *
         glm::scale(Mat4(1.0f), DrawnScale(system));
}

void ParticleWork::Play(ParticleSystem& system) {
  // A second call while playing changes nothing, so the clock isn't set back.
  if (system.playing_) return;
  system.playing_ = true;
  system.time_ = system.rateDebt_ = 0;
  system.delay_ = system.main.startDelay.At(0, Random().Value());
  system.lastPosition_ = system.Owner().Position();
  if (system.main.prewarm && system.main.looping && system.particles.empty()) {
    // Runs through one duration in steps of 0.05 s, about 100 of them for 5 s, so that a looping
    // effect begins already filled. A start delay would eat into that time, hence none.
    system.delay_ = 0;
    constexpr float Longest = 60;  // s
    for (float done = 0; done < std::min(system.main.duration, Longest); done += 0.05f) Advance(system, 0.05f);
  }
}

void ParticleWork::Advance(ParticleSystem& system, float seconds) {
  if (seconds <= 0) return;
  // Living particles go on even when emission has stopped. New ones come after this, because
  // EmitFromShape already advances them by their age; moved here too, they would get that time
  // twice.
  Move(system, seconds);
  if (!system.playing_) return;
  if (system.delay_ > 0) {
    system.delay_ -= seconds;
    if (system.delay_ > 0) return;
    // Only what is left after the delay emits: a delay of 0.1 s within a step of 0.25 s leaves
    // 0.15 s.
    seconds = -system.delay_;
  }
  // The floor lets each round of the loop below use up some time; with a duration of 0 a looping
  // system would never leave it.
  const float duration = std::max(system.main.duration, 0.01f);
  const float speed = Distance(system.Owner().Position(), system.lastPosition_) / seconds;
  while (seconds > 0 && system.playing_) {
    // A step is cut at the end of the duration: at 0.9 of 1 s, a step of 0.3 s emits for 0.9 to 1
    // and then, if looping, for 0 to 0.2.
    const float to = std::min(system.time_ + seconds, duration);
    Emit(system, system.time_, to, speed);
    seconds -= to - system.time_;
    system.time_ = to;
    if (to < duration) break;
    if (!system.main.looping) system.playing_ = false;
    system.time_ = 0;
  }
  system.lastPosition_ = system.Owner().Position();
}

void ParticleWork::Emit(ParticleSystem& system, float from, float to, float speed) {
  const auto& emission = system.emission;
  if (!emission.enabled) return;
  const float share = from / std::max(system.main.duration, 0.01f), random = Random().Value();
  // Local particles travel along with the object, so its distance counts only in world space.
  const float moved = system.main.space == SimulationSpace::World ? speed * (to - from) : 0;
  system.rateDebt_ += emission.rate.At(share, random) * emission.rateMultiplier * (to - from) +
                      emission.rateOverDistance.At(share, random) * moved;
  if (!std::isfinite(system.rateDebt_)) system.rateDebt_ = 0;  // it was nowhere for a moment
  // The fraction is carried over: 10 per second at 0.016 s adds 0.16 a frame, so the seventh frame
  // reaches 1.12, emits one and keeps 0.12. What the clamp below cuts off is dropped, not owed.
  const float whole = std::trunc(system.rateDebt_);
  system.rateDebt_ -= whole;
  const auto most = static_cast<float>(std::max(system.main.maxParticles, 0));
  const int count = static_cast<int>(Clamp(whole, 0.0f, most));
  // Ages are spread over the stretch: two particles in 0.02 s get 0.005 and 0.015 s, so they don't
  // leave as a clump.
  for (int i = 0; i < count; ++i)
    EmitFromShape(system, (to - from) * (static_cast<float>(i) + 0.5f) / static_cast<float>(count));
  for (const auto& burst : emission.bursts)
    for (int cycle = 0; cycle < std::max(burst.cycles, 1); ++cycle) {
      const float at = burst.time + burst.interval * static_cast<float>(cycle);
      // With a growing time no later cycle can fall into this stretch; a negative interval has to
      // look at them all.
      if (at >= to && burst.interval >= 0) break;
      // The start counts and the end doesn't, so a burst on the border of two stretches fires
      // once. Each cycle rolls its own probability.
      if (at < from || at >= to || Random().Value() > burst.probability) continue;
      const int size = RoundToInt(Clamp(burst.count.At(share, Random().Value()), 0.0f, most));
      for (int i = 0; i < size; ++i) EmitFromShape(system, to - at);
    }
}

void ParticleWork::EmitFromShape(ParticleSystem& system, float age) {
  const auto& main = system.main;
  // Advance moves time_ on only after Emit, so this is still the start of the stretch, the same
  // share that Emit uses.
  const float share = system.time_ / std::max(main.duration, 0.01f);
  Start start = system.shape.enabled ? StartOf(system.shape) : Start{};
  // The mix of two opposite directions can vanish, which leaves nothing to normalize; Up stands in
  // then.
  start.direction = DirectionOr(glm::mix(start.direction, OnSphere(), system.shape.randomDirection), Up);
  const Quat turn = Euler(system.shape.rotation);
  Particle particle;
  particle.position = system.shape.position + turn * start.position;
  particle.velocity = turn * start.direction * main.startSpeed.At(share, Random().Value());
  if (main.space == SimulationSpace::World) {
    const SceneObject& object = system.Owner();
    // One that is emitted on the way between two frames stands on that way.
    const Vec3 at = Lerp(object.Position(), system.lastPosition_, Time::Delta() > 0 ? age / Time::Delta() : 0.0f);
    particle.position = at + object.Rotation() * (particle.position * ShapeScale(system));
    particle.velocity = object.Rotation() * (particle.velocity * DrawnScale(system));
  } else if (main.scaling == ScalingMode::Shape) {
    // In the other modes ToWorld applies the scale later. Here its scale is 1, so the shape's has
    // to go into the position now.
    particle.position *= ShapeScale(system);
  }
  particle.startSize = main.sizeShape * main.startSize.At(share, Random().Value());
  particle.rotation = main.startRotation.At(share, Random().Value());
  particle.startColor = main.startColor.At(share, Random().Value());
  particle.lifetime = main.startLifetime.At(share, Random().Value());
  particle.spin = system.overLife.spin.At(share, Random().Value());
  // Catches up on the time since birth in a straight line; gravity, drag and noise begin with the
  // next Move.
  particle.position += particle.velocity * age;
  particle.age = age;
  Add(system, particle);
}

void ParticleWork::Add(ParticleSystem& system, Particle particle) {
  // A particle over the limit, or one that would be dead on arrival, is dropped without a word.
  if (system.Count() >= system.main.maxParticles || particle.age >= particle.lifetime) return;
  // These two replace whatever the caller has put there.
  particle.random = Random().Value();
  particle.mesh = Random().Below(1 << 20);
  Dress(system, particle);
  system.particles.push_back(particle);
}

// Its present size and colour.
void ParticleWork::Dress(const ParticleSystem& system, Particle& particle) {
  const auto& life = system.overLife;
  const float share = particle.lifetime > 0 ? Clamp01(particle.age / particle.lifetime) : 1.0f;
  // Worked out from the start values each time, so the factors don't pile up from step to step.
  particle.size = particle.startSize * (life.sizeOn && life.size.IsSet() ? life.size.At(share) : 1.0f);
  particle.color = life.colorOn ? particle.startColor * life.color.At(share) : particle.startColor;
}

void ParticleWork::Move(ParticleSystem& system, float seconds) {
  const auto& life = system.overLife;
  const bool isLocal = system.main.space == SimulationSpace::Local;
  const Vec3 down{0, -9.81f * system.main.gravity, 0};
  // ToWorld will turn and scale local motion, so gravity is turned back and divided first: at
  // scale 2 it is 4.905 here and 9.81 in the world. The floor avoids dividing by a scale of 0.
  const Vec3 gravity =
      isLocal ? Inverse(system.Owner().Rotation()) * down / glm::max(DrawnScale(system), Vec3(1e-4f)) : down;
  for (Particle& particle : system.particles) {
    particle.age += seconds;
    particle.velocity += gravity * seconds;
    // A long step stops the particle instead of reversing it: drag 5 over 0.3 s would give a
    // factor of −0.5.
    if (life.drag > 0) particle.velocity *= std::max(0.0f, 1.0f - life.drag * seconds);
    const float speed = Length(particle.velocity);
    // The excess shrinks by limitDampen for each 1/30 s whatever the frame rate: 10 m/s over a
    // limit of 5 with 0.2 comes down to 9 in that time.
    if (life.limitSpeed > 0 && speed > life.limitSpeed)
      particle.velocity *=
          Lerp(speed, life.limitSpeed, 1.0f - std::pow(1.0f - Clamp01(life.limitDampen), seconds * 30.0f)) / speed;
    // The added velocity and the noise shift the position only. Kept in particle.velocity they
    // would build up step by step.
    Vec3 way = particle.velocity;
    if (life.velocityOn) way += life.velocity;
    if (life.noise > 0) {
      // The particle's own number and the offsets for the axes make it wander apart from its
      // neighbours and differently along each axis.
      const float at = particle.age * life.noiseFrequency, own = particle.random * 100.0f;
      way += (Vec3(Noise(at, own), Noise(at, own + 31.4f), Noise(at, own + 62.8f)) * 2.0f - 1.0f) * life.noise;
    }
    particle.position += way * seconds;
    particle.rotation += particle.spin * seconds;
    if (system.collision.plane) Collide(system, particle);
    Dress(system, particle);
  }
  // Removed after the loop, so that lifetime lost in a collision counts in the same step.
  std::erase_if(system.particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
}

void ParticleWork::Collide(const ParticleSystem& system, Particle& particle) {
  const Mat4 toWorld = ToWorld(system);
  const SceneObject& plane = *system.collision.plane;
  const Vec3 up = plane.Up(), at = Vec3(toWorld * Vec4(particle.position, 1.0f));
  const float depth = Dot(at - plane.Position(), up);
  if (depth >= 0) return;
  const Mat4 toLocal = glm::inverse(toWorld);
  // Only the part of the motion that goes into the plane is turned round: (3, −4, 0) on a level
  // floor with bounce 0.5 becomes (3, 2, 0). One that is already leaving keeps its velocity.
  const Vec3 way = Vec3(toWorld * Vec4(particle.velocity, 0.0f)), into = up * std::min(Dot(way, up), 0.0f);
  particle.position = Vec3(toLocal * Vec4(at - up * depth, 1.0f));
  particle.velocity = Vec3(toLocal * Vec4(way - into * (1.0f + system.collision.bounce), 0.0f));
  // A share of the whole lifetime, not of the rest: a loss of 0.5 ages a particle of 2 s by 1 s.
  particle.age += particle.lifetime * system.collision.lifetimeLoss;
}

namespace {

class ParticleSystems final : public System {
 public:
  ParticleSystems() : System(800) {}
  // A speed of 0 freezes a system entirely, as Advance ignores steps that aren't positive.
  void OnAfterLate(float) override {
    FindAll(systems_);
    for (ParticleSystem* system : systems_)
      if (system->IsActiveAndEnabled())
        ParticleWork::Advance(*system,
                              (system->main.unscaledTime ? Time::RealDelta() : Time::Delta()) * system->main.speed);
  }

 private:
  std::vector<ParticleSystem*> systems_;
} particleSystems;

}  // namespace

}  // namespace Engine
