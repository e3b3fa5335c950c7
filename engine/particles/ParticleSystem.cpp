/*
 * Starts, stops, clears and fills particle systems, alone or with those below them, and turns time
 * and a random number into values through the spreads. Making and adding particles is left to
 * ParticleWork. EffectLife runs beside this: it animates the lights of an effect and ends its
 * object once lights and particle systems are done.
 */
#include "engine/particles/ParticleSystem.h"

#include "engine/core/Time.h"
#include "engine/particles/ParticleWork.h"

namespace Engine {

COMPONENT(ParticleSystem);
COMPONENT(EffectLife);

// Random 0 gives the low side and 1 the high side: low 2, high 6 and random 0.25 make 3. The kinds
// with a single constant or curve use the high fields and ignore random.
float Spread::At(float time, float random) const {
  switch (kind) {
    case Kind::Constant:
      return high;
    case Kind::TwoConstants:
      return LerpUnclamped(low, high, random);
    case Kind::Curve:
      return highCurve.At(time) * multiplier;
    case Kind::TwoCurves:
      return LerpUnclamped(lowCurve.At(time), highCurve.At(time), random) * multiplier;
  }
  return high;
}

// Curves are scaled through multiplier, which At applies to the curve kinds alone, so no kind is
// scaled twice.
void Spread::Scale(float factor) {
  low *= factor;
  high *= factor;
  multiplier *= factor;
}

Color ColorSpread::At(float time, float random) const {
  switch (kind) {
    case Kind::Color:
      return high;
    case Kind::TwoColors:
      return Lerp(low, high, random);
    case Kind::Gradient:
      return highGradient.At(time);
    case Kind::TwoGradients:
      return Lerp(lowGradient.At(time), highGradient.At(time), random);
    case Kind::RandomFromGradient:
      // Random is the place on the gradient here; time has no effect.
      return highGradient.At(random);
  }
  return high;
}

namespace {
// This system, and on request those of the objects below it, inactive ones too.
template <class Action>
void Each(const ParticleSystem& system, bool withChildren, Action action) {
  // The const_cast lets the const IsAlive share this walk with methods that change the systems, so
  // an action passed from a const method must not change them.
  if (!withChildren) return action(const_cast<ParticleSystem&>(system));
  for (ParticleSystem* each : system.Owner().AllInChildren<ParticleSystem>(Search::IncludeInactive)) action(*each);
}
}  // namespace

void ParticleSystem::OnCreate() { Owner().GetOrAdd<ParticleRenderer>(); }

void ParticleSystem::OnEnable() {
  // Without children, as each of them decides by its own playOnAwake when it is enabled.
  if (main.playOnAwake) Play(false);
}

void ParticleSystem::OnDisable() {
  // Drops living particles as well, so enabling starts from none; StopEmitting leaves them in
  // place.
  playing_ = false;
  particles.clear();
}

void ParticleSystem::Play(bool withChildren) {
  Each(*this, withChildren, [](ParticleSystem& each) { ParticleWork::Play(each); });
}

void ParticleSystem::StopEmitting(bool withChildren) {
  Each(*this, withChildren, [](ParticleSystem& each) { each.playing_ = false; });
}

void ParticleSystem::Clear(bool withChildren) {
  Each(*this, withChildren, [](ParticleSystem& each) { each.particles.clear(); });
}

bool ParticleSystem::IsPlaying() const { return playing_; }

bool ParticleSystem::IsAlive(bool withChildren) const {
  bool isAlive = false;
  Each(*this, withChildren,
       [&](const ParticleSystem& each) { isAlive = isAlive || each.playing_ || !each.particles.empty(); });
  return isAlive;
}

void ParticleSystem::Emit(const Particle& particle) { ParticleWork::Add(*this, particle); }

void ParticleSystem::Emit(int count) {
  for (int i = 0; i < count; ++i) ParticleWork::EmitFromShape(*this, 0);
}

// ---- Effects -----------------------------------------------------------------------------------

void EffectLife::OnEnable() { time_ = 0; }

// Waits for two things in turn: first the lights' times, then the particle systems. Without lights
// only the systems count, while a single looping light keeps the effect from ever ending here.
void EffectLife::OnFrame() {
  time_ += Time::Delta();
  bool isOver = true;
  for (const AnimatedLight& one : lights) {
    // A light without a length is over at once and, unless it loops, gets its end values in the
    // first frame.
    const float share = one.seconds > 0 ? time_ / one.seconds : 1.0f;
    isOver = isOver && !one.looping && share >= 1;
    // Checked after isOver, so a light that is missing still holds the effect open for its time.
    if (!one.light) continue;
    // A looping light of 2 s is at share 2.5 after 5 s, which gives 0.5, the middle of its third
    // round.
    const float at = one.looping ? share - std::floor(share) : Clamp01(share);
    if (one.animateIntensity) one.light->intensity = Lerp(one.intensityStart, one.intensityEnd, at);
    if (one.animateRange) one.light->range = Lerp(one.rangeStart, one.rangeEnd, at);
  }
  if (!isOver || atEnd == EffectEnd::Nothing) return;
  // The walk reaches the children itself, so each system is asked for itself alone. One that is
  // alive puts the end off to a later frame.
  for (const ParticleSystem* system : Owner().AllInChildren<ParticleSystem>())
    if (system->IsAlive(false)) return;
  if (atEnd == EffectEnd::Deactivate)
    Owner().SetActive(false);
  else
    Destroy(&Owner());
}

}  // namespace Engine
