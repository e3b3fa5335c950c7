/*
 * Enlarges the head of a person who wears a suit, in step for the visible bone, the face on it,
 * the dome that ropes meet and the physics ball. ApplyIfOn picks the scales from the body type and
 * the tuning, and Enlarge spreads them over those parts about one shared pivot. The scales
 * multiply what is there already, so a second call on the same person would enlarge the head
 * again.
 */
#include "game/people/head/BodyBigHeadFeature.h"

#include "engine/physics/Physics.h"
#include "game/people/body/ActiveRagdollBuilder.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/Face.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::Bola {

using ActiveRagdoll::ActiveRagdollBuilder;
using ActiveRagdoll::SuitVisualRetarget;

ASSET(BodyBigHeadTuning);

void BodyBigHeadFeature::ApplyIfOn(RagdollBindable& person) {
  if (!ResolveOn(&person) || !person.controller || !person.controller->PhysicsRoot()) return;
  const auto bones = ActiveRagdollBuilder::TryResolveKeyBones(person.controller->PhysicsRoot());
  const auto* suit = SuitVisualRetarget::FindBodyRetarget(&person);
  SceneObject* visualHead = bones && suit ? suit->FindSuitBoneFor(bones.head) : nullptr;
  // Without a suit bone of this very name paired with the physics head, the person keeps his own
  // size.
  if (!visualHead || visualHead->Name() != "spine.005") return;

  constexpr float fullFaceScale = 2.49f;
  const auto tuning = Assets::Load<BodyBigHeadTuning>("BodyBigHeadTuning");
  const float strength = tuning ? tuning->strength : 1;
  // A NormalMan at strength 0.5 gets 1 + (2.6 - 1) * 0.5 = 1.8; strength 0 gives 1, and Enlarge is
  // skipped.
  const float headScale = Blend(HeadScaleFor(BodyTypeOf(person.Owner())), strength);
  if (headScale > 1) Enlarge(person, *bones.head, *visualHead, headScale, Blend(fullFaceScale, strength));

  const float popRatio = tuning ? Clamp(tuning->boundPopRatio, 0.5f, 1.0f) : 1;
  if (auto* face = person.Owner().InChildren<RagdollFaceExpression>(Search::IncludeInactive))
    face->OverrideHitFaceScale(face->hitFaceScale * popRatio);
}

float BodyBigHeadFeature::HeadScaleFor(std::string_view bodyType) {
  static constexpr std::pair<std::string_view, float> scales[] = {{"NormalMan", 2.6f},   {"AthleteMan", 2.5f},
                                                                  {"SkinnyMan", 2.6f},   {"FatWoman", 2.1f},
                                                                  {"NormalWoman", 2.2f}, {"SlimWoman", 2.2f}};
  for (const auto& [type, scale] : scales)
    if (type == bodyType) return scale;
  return 2.4f;
}

std::string_view BodyBigHeadFeature::BodyTypeOf(const SceneObject& enemyRoot) {
  constexpr std::string_view prefix = "Visual_";
  // The first fitting child decides: "Visual_FatWoman" gives "FatWoman". An empty result makes
  // HeadScaleFor fall back to 2.4.
  for (const SceneObject* child : enemyRoot.Children())
    if (const std::string_view name = child->Name(); name.starts_with(prefix) && name != "Visual_Skeleton")
      return name.substr(prefix.size());
  return {};
}

// It grows about a point near the neck, so that it stays on it.
void BodyBigHeadFeature::Enlarge(RagdollBindable& person, SceneObject& physHead, SceneObject& visualHead,
                                 float headScale, float faceScale) {
  const Vec3 up = person.Owner().Up();
  const float pivot = Clamp(Dot(visualHead.Position() - physHead.Position(), up), -0.15f, 0.25f);  // m above its bone
  visualHead.SetLocalScale(visualHead.LocalScale() * headScale);
  // The face lies below the head and inherits its scale, so that is divided out again: 2.49 / 2.6
  // on a head of 2.6 leaves the face 2.49 times as large.
  if (auto* face = visualHead.InChildren<Face>(Search::IncludeInactive))
    face->Owner().SetLocalScale(face->Owner().LocalScale() * (faceScale / headScale));
  person.ScaleHeadDome(headScale, pivot / std::max(std::abs(person.Owner().Scale().y), 0.01f));
  ScaleHeadCollider(physHead, up, pivot, headScale);
}

void BodyBigHeadFeature::ScaleHeadCollider(SceneObject& physHead, Vec3 up, float pivot, float headScale) {
  auto* ball = physHead.Get<SphereCollider>();
  if (!ball) return;
  // Read before the ball changes and put back afterwards, so that the larger ball does not alter
  // how the head swings.
  auto* body = physHead.Get<Rigidbody>();  // no heavier than before
  const Vec3 center = body ? body->CenterOfMass() : Zero, inertia = body ? body->Inertia() : Zero;
  const Quat axes = body ? body->InertiaRotation() : Quat();

  const Vec3 local = physHead.DirectionToLocal(up) * (pivot / std::max(std::abs(physHead.Scale().y), 0.01f));
  // Scales about the pivot: with the pivot at 0.02, a centre at 0.12 and a scale of 2.5, the new
  // centre is 0.02 + 0.1 * 2.5 = 0.27.
  ball->SetCenter(local + (ball->Center() - local) * headScale);
  ball->SetRadius(ball->Radius() * headScale);
  if (body) {
    body->SetCenterOfMass(center);
    if (std::min({inertia.x, inertia.y, inertia.z}) > 0) body->SetInertia(inertia, axes);
  }
  const auto* person = physHead.InParents<ActiveRagdoll::ActiveRagdollController>(Search::IncludeInactive);
  // The grown ball may reach into the neck and shoulders; unless these pairs are ignored, the
  // contacts would push the body apart.
  for (Collider* other : person->PhysicsRoot()->AllInChildren<Collider>())
    if (other != ball && other->IsEnabled()) Physics::IgnorePair(*ball, *other);
}

}  // namespace Doduva::Bola
