/*
 * Finds where a person's jet leaves and which way it points. Aim stores the visible head, the lips
 * and a direction in the head's space, so that the jet turns with the head afterwards.
 */
#include "game/elements/water/jet/JetMouth.h"

#include "engine/picture/Renderer.h"
#include "game/elements/water/jet/WaterJetMath.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/face/Face.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::Bola {

namespace {

// The one that is seen: a costume has its own.
SceneObject& HeadOf(const Component& person) {
  const auto* controller = person.Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  const auto* part = controller ? controller->Part(ActiveRagdoll::RagdollPartId::Head) : nullptr;
  // Without a head bone the person's own object stands in, so there is always something to aim
  // from.
  if (!part || !part->physBone) return person.Owner();
  const auto* suit = ActiveRagdoll::SuitVisualRetarget::FindBodyRetarget(&person);
  SceneObject* worn = suit ? suit->FindSuitBoneFor(part->physBone.get()) : nullptr;
  return worn ? *worn : *part->physBone;
}

}  // namespace

void JetMouth::Aim(const Component& person, float downTiltDeg) {
  SceneObject& head = HeadOf(person);
  const Face* face = head.InChildren<Face>(Search::IncludeInactive);
  head_ = &head;
  // A face without a mouth, or no face, lets the jet start at the head.
  lips_ = face && face->Mouth() ? &face->Mouth()->Owner() : &head;

  const auto* controller = person.Owner().Get<ActiveRagdoll::ActiveRagdollController>();
  const Vec3 body = DirectionOr(Flat(controller ? controller->CharacterForward() : person.Owner().Forward()), Forward);
  const Vec3 gaze = face ? Flat(face->Owner().Forward()) : Zero;
  constexpr float least = 0.2f;  // of somebody who looks at the sky it says little
  // Looking up by 80 degrees leaves a flat gaze of 0.17, below 0.2, so the body's direction is
  // taken.
  const Vec3 ahead = Length(gaze) > least ? Normalize(gaze) : body;
  localDirection_ = head.DirectionToLocal(WaterJetMath::TiltDown(ahead, Up, downTiltDeg));
}

}  // namespace Doduva::Bola
