/*
 * Works out how a reaction looks as pure functions of a state and the seconds since it began;
 * nothing is kept between calls, so the caller holds both. A table with one row of times per state
 * says when fire, blast, soot and x-ray start and end, and a few curves turn those times into
 * strengths from 0 to 1. Face, eyes, head and colour read the same row, which keeps them in step.
 * ResolveNextState and ShouldFlinch decide instead which state may follow.
 */
#include "game/animals/eater/SwallowTimeline.h"

namespace Doduva {

using enum EatManShape;
using State = SwallowState;

namespace {

struct Timing {
  float total = 0;
  float fireFrom = 0, fireUntil = 0;  // none when they are equal
  float explodes = 0, sootUntil = 0;  // none for 0
  float xrayUntil = 0;
  float snap = 0, release = 0;  // the face is distorted within so long, and relaxes from then on
};
// SpicyReddens is also when the flames of Spicy begin, and Fuse when both bomb rows explode, so
// the build-up in the face ends exactly as the effect starts.
constexpr float SpicyReddens = 0.55f, Fuse = 0.7f;

// Rows stand in the order of SwallowState, because Of indexes by the enum's value: a state added
// or moved there needs its row at the same place.
constexpr std::array<Timing, 9> timings{{
    {},
    {.total = 2.6f, .fireFrom = SpicyReddens, .fireUntil = 1.6f},
    {.total = 3.2f, .explodes = Fuse, .sootUntil = 2.4f},
    {.total = 3.7f, .fireFrom = 1, .fireUntil = 2.6f, .explodes = Fuse, .sootUntil = 2.9f},
    {.total = 1, .snap = 0.06f, .release = 0.7f},
    {.total = 2.8f, .fireFrom = 0.1f, .fireUntil = 2.2f, .snap = 0.08f, .release = 2.2f},
    {.total = 1, .fireFrom = 0, .fireUntil = 0.5f, .snap = 0.08f, .release = 0.8f},
    {.total = 1.8f, .xrayUntil = 1.4f, .snap = 0.05f, .release = 1.4f},
    {.total = 0.7f, .xrayUntil = 0.5f, .snap = 0.05f, .release = 0.5f},
}};
const Timing& Of(State state) { return timings[static_cast<std::size_t>(state)]; }

float Wave(float hz, float t) { return std::sin(2 * Pi * hz * t); }

// Comes at once, stays, and relaxes.
float Distortion(State state, float t) {
  // Only rows with a snap give this a meaning; the food states have none and leave the result
  // unused. For Shocked it is 0.5 at 0.03 s, full by 0.06 s, and 0.5 again at 0.85 s.
  const Timing& timing = Of(state);
  return Clamp01(t / timing.snap) * (1 - InverseLerp(timing.release, timing.total, t));
}

// Strongest at first.
float Fading(float snap, float seconds, float t) {
  const float left = 1 - Clamp01(t / seconds);
  return Clamp01(t / snap) * left * left;
}

// Even, with soft ends.
float During(float from, float until, float t, float soft = 0.15f) {
  // The nearer edge decides, and outside the window the negative value is clamped to 0. A window
  // shorter than twice soft never reaches 1. From 0.1 to 2.2 s it is 0.5 at 0.175 s.
  return Clamp01(std::min((t - from) / soft, (until - t) / soft));
}

}  // namespace

// ---- When ------------------------------------------------------------------------------------------------

float SwallowTimeline::TotalSecondsOf(State state) { return Of(state).total; }
float SwallowTimeline::FireStartSecondsOf(State state) { return Of(state).fireFrom; }
float SwallowTimeline::FireEndSecondsOf(State state) { return Of(state).fireUntil; }
float SwallowTimeline::ZapXraySecondsOf(State state) { return Of(state).xrayUntil; }
bool SwallowTimeline::FireActive(State state, float t) { return t >= Of(state).fireFrom && t < Of(state).fireUntil; }
// Without the test for 0, a row that has no blast would count as exploded from the start.
bool SwallowTimeline::Exploded(State state, float t) { return Of(state).explodes > 0 && t >= Of(state).explodes; }
bool SwallowTimeline::SmokeActive(State state, float t) { return Exploded(state, t) && t < Of(state).sootUntil; }

State SwallowTimeline::ResolveNextState(State current, ActiveRagdoll::EatenReactionKind eaten) {
  if (eaten == ActiveRagdoll::EatenReactionKind::None) return current;
  const State next = eaten == ActiveRagdoll::EatenReactionKind::Spicy ? State::Spicy : State::Explosive;
  // The same food twice keeps its state, the other one makes Combo, and Combo stays Combo. Any
  // state but these three, such as Shocked, gives way to the new food at once.
  const bool hasEaten = current == State::Spicy || current == State::Explosive || current == State::Combo;
  return hasEaten && current != next ? State::Combo : next;
}

// ElementFire and ElementZap are left out like the food states, while a reaction to an earlier hit
// may give way to a new one.
bool SwallowTimeline::ShouldFlinch(State state) {
  return state == State::Idle || state == State::Shocked || state == State::ElementFireHit ||
         state == State::ElementZapHit;
}

// ---- His face --------------------------------------------------------------------------------------------

SwallowTimeline::Pose SwallowTimeline::PoseAt(State state, float t) {
  Pose pose{};
  // Clamping here allows a signed wave as weight: agony raises the brows while positive and,
  // negated, lowers them while negative.
  const auto set = [&](std::initializer_list<EatManShape> shapes, float weight) {
    for (const EatManShape shape : shapes) pose[static_cast<std::size_t>(shape)] = Clamp01(weight);
  };
  const auto open = [&](float share) {
    set({MouthOpenWide}, share);
    set({MouthClosed}, 1 - share);
  };
  const Timing& timing = Of(state);
  const bool burns = FireActive(state, t);
  const float held = Distortion(state, t);
  switch (state) {
    case State::Idle:
      break;
    case State::Explosive:
    case State::Combo:
    case State::Spicy: {
      // Spicy has no blast time, so only the bomb states puff up here; the cheeks reach half at
      // 0.35 s and are full as the fuse ends.
      if (timing.explodes > 0 && t < timing.explodes) {
        set({MouthClosed, BrowRUp, BrowLUp}, 1);
        set({CheekRPuff, CheekLPuff}, t / Fuse);
        set({SneerR, SneerL}, 0.4f);
        break;
      }
      if (state == State::Explosive) {
        const float calm = InverseLerp(timing.sootUntil, timing.total, t);
        open(0.55f * (1 - calm));
        set({Ooh}, 0.2f * (1 - calm));
        set({SadR, SadL}, 0.45f * (1 - calm));
        set({BrowRUp, BrowLUp}, 0.25f + 0.25f * calm);
        break;
      }
      constexpr float browHz = 3.5f;
      const float agony = burns ? Wave(browHz, t) : 1;
      const bool reddens = state == State::Spicy && t < SpicyReddens;
      open(burns ? 1 : state == State::Combo ? 0.55f : reddens ? 0.15f : 0.35f);
      set({Ooh}, burns ? 0.5f : state == State::Combo ? 0.25f : 0.2f);
      set({BrowRUp, BrowLUp}, agony);
      set({BrowRDown, BrowLDown}, -agony);
      set({SneerR, SneerL}, 0.7f);
      set({CheekRPuff, CheekLPuff}, reddens ? t / SpicyReddens : 0);
      set({SadR, SadL}, 0.6f * InverseLerp(timing.fireUntil, timing.total, t));
      break;
    }
    case State::Shocked:
      set({MouthOpenWide, SadR, SadL, BrowRUp, BrowLUp}, held);
      set({Ooh}, 0.35f * held);
      break;
    case State::ElementFire:
    case State::ElementFireHit: {
      constexpr float flapHz = 5;
      // The wave is mapped to 0..1 first, so at full held the mouth swings between a quarter and
      // wholly open and never shuts.
      open((0.25f + 0.75f * (0.5f + 0.5f * Wave(flapHz, t))) * held);
      set({Ooh}, 0.4f * held);
      set({BrowRUp, BrowLUp}, held);
      set({SadR, SadL}, 0.5f * held);
      break;
    }
    case State::ElementZap:
    case State::ElementZapHit: {
      constexpr float flutterHz = 12;
      // In both zap rows xrayUntil equals release, so the flutter stops just as held begins to
      // fall.
      const float flutter = t < timing.xrayUntil ? 0.5f + 0.5f * Wave(flutterHz, t) : 1;
      set({MouthOpenWide}, held * (0.65f + 0.35f * flutter));
      set({SadR, SadL}, 0.8f * held);
      set({SneerR, SneerL}, 0.6f * held);
      set({BrowRUp, BrowLUp}, held);
      break;
    }
  }
  return pose;
}

SwallowTimeline::Eyes SwallowTimeline::EyesAt(State state, float t) {
  const auto calming = [](float uniform, float pupil, float calm) {
    return Eyes{Lerp(uniform, 1, calm), 1 - 0.2f * calm, Lerp(pupil, 0.9f, calm)};
  };
  const Timing& timing = Of(state);
  const float held = Distortion(state, t);
  switch (state) {
    case State::Idle:
      break;
    case State::Explosive:
    case State::Combo:
      if (t < timing.explodes) return {1, 0.5f, 0.9f};
      if (state == State::Explosive) return calming(1.3f, 0.65f, InverseLerp(timing.sootUntil, timing.total, t));
      return calming(1.55f, 0.8f, InverseLerp(timing.fireUntil, timing.total, t));
    case State::Spicy:
      // Ends at 1.55 and 0.8, the very values calming starts from, so the eyes do not jump when
      // the flames begin.
      if (t < SpicyReddens) return {1 + t, 1, 0.9f - 0.1f * t / SpicyReddens};
      return calming(1.55f, 0.8f, InverseLerp(timing.fireUntil, timing.total, t));
    case State::Shocked:
      return {1 + 0.5f * held, 1, 1 - 0.3f * held};
    case State::ElementFire:
    case State::ElementFireHit:
      return {1 + 0.65f * held, 1, 1 - 0.45f * held};
    case State::ElementZap:
    case State::ElementZapHit:
      return {1 + 0.6f * held, 1, 1 - 0.55f * held};
  }
  return {};
}

// ---- His head --------------------------------------------------------------------------------------------

SwallowTimeline::Turn SwallowTimeline::TurnAt(State state, float t) {
  const Timing& timing = Of(state);
  const auto tremble = [&](float degrees, float hz) {
    const float phase = 2 * Pi * hz * t;
    return Turn{0.6f * degrees * std::sin(1.1f + 1.3f * phase), degrees * std::sin(phase)};
  };
  const auto panic = [&](float strength) {
    const float phase = 2 * Pi * 3.6f * (t - timing.fireFrom);
    return Turn{18 * strength * std::sin(phase), 5 * strength * std::sin(1.7f * phase)};
  };
  constexpr float shockHz = 13, zapHz = 22, agonyHz = 2.2f;
  switch (state) {
    case State::Spicy:
    case State::Combo: {
      const float agony = During(timing.fireFrom, timing.fireUntil, t);
      return {14 * agony * Wave(agonyHz, t - timing.fireFrom), 15 * agony};
    }
    case State::Shocked:
      return tremble(5 * Fading(timing.snap, 0.55f, t), shockHz);
    case State::ElementFire:
      return panic(During(timing.fireFrom, timing.fireUntil, t));
    case State::ElementFireHit:
      return panic(Fading(timing.snap, timing.release, t));
    case State::ElementZap:
      // Starting at -1 puts the soft beginning long before t = 0: the rise comes from snap alone,
      // and only the end at xrayUntil stays soft.
      return tremble(3.5f * During(-1, timing.xrayUntil, t) * Clamp01(t / timing.snap), zapHz);
    case State::ElementZapHit:
      return tremble(3.5f * Fading(timing.snap, timing.xrayUntil, t), zapHz);
    default:
      return {};
  }
}

float SwallowTimeline::HitTiltAt(State state, float t) {
  return state == State::ElementFireHit ? Distortion(state, t) : 0;
}

SwallowTimeline::Jitter SwallowTimeline::ZapSkullJitter(float t, float offset, float degrees, float hz) {
  const float phase = 2 * Pi * hz * t;
  const auto wave = [phase](float start, float pace) { return std::sin(start + pace * phase); };
  // Each sine stays within 1 either way, so no axis passes offset or degrees. The uneven paces
  // keep the axes from moving together, and the same t gives the same jitter.
  return {Vec3(wave(0, 1), wave(1.1f, 1.37f), 0) * offset,
          Vec3(wave(0.4f, 0.83f), wave(2.3f, 1.21f), wave(0.9f, 1.53f)) * degrees};
}

SwallowTimeline::Turn SwallowTimeline::PickHitTilt(float uSide, float uYaw, float uPitch) {
  constexpr float leastRoll = 7, mostRoll = 15, mostYaw = 8, mostPitch = 6;
  // One chance gives both side and size, and the roll is never less than 7 degrees: 0.25 becomes
  // side -0.5, way 0.5 and roll -11, 0.75 becomes +11, and 0.5 exactly +7.
  const float side = 2 * Clamp01(uSide) - 1, way = side < 0 ? side + 1 : side;  // 0..1 on either side
  return {mostYaw * (2 * Clamp01(uYaw) - 1), mostPitch * (2 * Clamp01(uPitch) - 1),
          (side < 0 ? -1.0f : 1.0f) * Lerp(leastRoll, mostRoll, way)};
}

// ---- His colour ------------------------------------------------------------------------------------------

float SwallowTimeline::Red01(State state, float t) {
  if (state != State::Spicy && state != State::ElementFire) return 0;
  return Clamp01(std::min(t / SpicyReddens, 1 - InverseLerp(Of(state).fireUntil, Of(state).total, t)));
}

float SwallowTimeline::Soot01(State state, float t) {
  // Full at the blast, without a ramp; in Combo it is down to 0.5 at 3.3 s.
  return Exploded(state, t) ? 1 - InverseLerp(Of(state).sootUntil, Of(state).total, t) : 0;
}

float SwallowTimeline::AccumulateChar(float scorch, float perHit, float most) {
  // The outer max keeps a scorch already above most from shrinking: with most 0.4 and perHit 0.2,
  // 0.3 goes to 0.4 but 0.6 stays 0.6.
  return std::max(Clamp01(scorch), std::min(scorch + std::max(perHit, 0.0f), Clamp01(most)));
}

}  // namespace Doduva
