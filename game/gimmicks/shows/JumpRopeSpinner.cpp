/*
 * Leads two hand anchors round circles about the line between their centres, so that the rope
 * between them swings. The centres are taken at creation, the rope's length is derived from them
 * at the start, and each physics step sets both anchors to one phase read from the clock. When a
 * turner is bound, his end comes off the rope and his anchor is moved no more, while the other
 * goes on.
 */
#include "game/gimmicks/shows/JumpRopeSpinner.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/gimmicks/PhysicsRope.h"
#include "game/gimmicks/shows/JumpRopeMath.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/held/HeldItemHandIk.h"

namespace Doduva {

COMPONENT(JumpRopeSpinner);

void JumpRopeSpinner::OnCreate() {
  if (!rope || !handAnchorA || !handAnchorB) {
    Log::Error(fmt::format("[JumpRopeSpinner] {}: rope / handAnchor が未配線。", Owner().Name()), this);
    return SetEnabled(false);
  }
  // Taken before MoveHands shifts the anchors, and kept in local space so that the circles follow
  // the object.
  a_.center = Owner().PointToLocal(handAnchorA->Position());
  b_.center = Owner().PointToLocal(handAnchorB->Position());
  beganAt_ = Time::Now();
}

void JumpRopeSpinner::OnStart() {
  const Vec3 a = Owner().PointToWorld(a_.center), b = Owner().PointToWorld(b_.center);
  // Measured with the hands at the bottom of their circle: at 1.2 m with a radius of 0.3 m over
  // ground at 0, that is 0.9 m.
  const float lowest = std::min(a.y, b.y) - handCircleRadius - rope->groundY;
  rope->SetRestLength(JumpRopeMath::RequiredRestLength(Distance(a, b), lowest, groundClearance + rope->Radius()));
}

void JumpRopeSpinner::OnEnable() {
  if (turnerA) turnerA->BoundEvent().Add(this, [this] { LetGo(a_, turnerA, handAnchorA); });
  if (turnerB) turnerB->BoundEvent().Add(this, [this] { LetGo(b_, turnerB, handAnchorB); });
}
void JumpRopeSpinner::OnDisable() {
  for (const auto& turner : {turnerA, turnerB})
    if (turner) turner->BoundEvent().Remove(this);
}

void JumpRopeSpinner::LetGo(End& end, const Ref<Person>& turner, const Ref<SceneObject>& hand) {
  // Further calls for an end that is already loose do nothing.
  if (std::exchange(end.isLoose, true)) return;
  for (auto* arm : turner->Owner().AllInChildren<Bola::HeldItemHandIk>(Search::IncludeInactive))
    if (arm->target == hand) arm->SetWeight(0);
  const bool isA = &end == &a_;
  rope->DetachEnd(isA ? RopeEndId::A : RopeEndId::B);
  Log::Info(fmt::format("[JumpRopeSpinner] {0}: 回し手{1}拘束 → {1}端フレイル化 (spinning={2})", Owner().Name(),
                        isA ? "A" : "B", ToText(IsSpinning())),
            this);
}

float JumpRopeSpinner::Phase01() const { return JumpRopeMath::Phase01(Time::Now() - beganAt_, period, startPhase01); }

// They have turned it for a while: a rope takes some seconds until it goes round evenly.
void JumpRopeSpinner::OnPhysicsStep() {
  constexpr float before = 6;  // s
  if (!std::exchange(isTurning_, true))
    for (float t = -before; t < 0; t += Time::Delta()) {
      // Runs the phases of the last 6 s up to now, so the live motion follows on without a jump.
      // The rope is stepped by hand here, about 300 times at 0.02 s, all within one physics step.
      MoveHands(JumpRopeMath::Phase01(Time::Now() - beganAt_ + t, period, startPhase01));
      rope->OnPhysicsStep();
    }
  MoveHands(Phase01());
}

void JumpRopeSpinner::MoveHands(float phase01) const {
  const Vec3 a = Owner().PointToWorld(a_.center), b = Owner().PointToWorld(b_.center);
  // Both hands turn about the same axis at the same phase; swapping its ends reverses them
  // together.
  const Vec3 axis = reverseSpin ? a - b : b - a;
  if (!a_.isLoose && handAnchorA)
    handAnchorA->SetPosition(JumpRopeMath::AnchorPosition(a, axis, handCircleRadius, phase01));
  if (!b_.isLoose && handAnchorB)
    handAnchorB->SetPosition(JumpRopeMath::AnchorPosition(b, axis, handCircleRadius, phase01));
}

}  // namespace Doduva
