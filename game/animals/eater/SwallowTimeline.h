// The giant eater's reactions from one moment to the next: what his face does, how he shakes his head, what colour he
// turns. t is always the time since the reaction began, s.
#pragma once

#include <array>

#include "engine/base/Maths.h"
#include "game/Names.h"
#include "game/animals/eater/EatManShape.h"
#include "game/people/head/RagdollHeadFoodSet.h"

namespace Doduva {

enum class SwallowState {
  Idle,
  Spicy,           // has eaten a chili
  Explosive,       // a bomb
  Combo,           // both
  Shocked,         // a bola has hit him in the face
  ElementFire,     // has eaten somebody whom a bola of fire had bound
  ElementFireHit,  // such a bola in the face
  ElementZap,      // the same of electricity
  ElementZapHit
};

struct SwallowTimeline {
  using State = SwallowState;
  using Pose = std::array<float, EatManShapeNames::Count>;  // 0..1
  struct Eyes {
    float uniform = 1, squashY = 1, pupil = 1;
  };
  struct Turn {
    float yaw = 0, pitchUp = 0, roll = 0;  // degrees
  };

  // ---- When
  static float TotalSecondsOf(State state);
  static bool IsElementState(State state) { return state >= State::ElementFire; }
  static bool FireActive(State state, float t);  // flames come out of his mouth, or of his eyes and ears
  static float FireStartSecondsOf(State state);
  static float FireEndSecondsOf(State state);
  static bool Exploded(State state, float t);     // never without a bomb
  static bool SmokeActive(State state, float t);  // after it
  static float ZapXraySecondsOf(State state);

  // ---- What comes next
  static State ResolveNextState(State current, ActiveRagdoll::EatenReactionKind eaten);
  static bool ShouldFlinch(State state);  // a bola in the face counts for nothing beside what he has eaten

  // ---- What it looks like
  static Pose PoseAt(State state, float t);
  static Eyes EyesAt(State state, float t);
  static Turn TurnAt(State state, float t);      // without the tilt
  static float HitTiltAt(State state, float t);  // 0..1 of the way his head is knocked aside by a bola of fire
  struct Jitter {
    Vec3 offset{}, euler{};
  };
  static Jitter ZapSkullJitter(float t, float offset, float degrees, float hz);  // at most that far each way
  static Turn PickHitTilt(float uSide, float uYaw, float uPitch);                // from three chances, 0..1
  static float Red01(State state, float t);                                      // skin, nose and lips
  static float Soot01(State state, float t);                                     // everything
  static float AccumulateChar(float scorch, float perHit, float most);
};

}  // namespace Doduva
