// Where it looks: at the bola that it watches, at where one has just grazed it, or where somebody wants it to.
#include "engine/core/Time.h"
#include "game/people/body/ActiveRagdollController.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/feelings/EnemyEmotionController.h"
#include "game/people/feelings/IEmotionFaceOutput.h"
#include "game/people/feelings/PersonalityProfile.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"

namespace Doduva::Emotion {

namespace {
// Measured from where the animation has turned the face. It decides whether the head tries at all,
// not how far it gets: a point 100 degrees round is tried, but the turn still ends at its own
// limit.
constexpr float GiveUpAngleDeg = 110;  // further round the head doesn't try
constexpr float MaxAngleDeg = 35;      // that it turns on its own account
}  // namespace

// ---- What somebody wants it to look at -----------------------------------------------------------

void EnemyEmotionController::RequestGlance(Vec3 point, float seconds, float maxAngleDeg) {
  const float until = Time::Now() + std::max(seconds, 0.0f);
  glancePoint_ = point;
  glanceMaxAngleDeg_ = std::max(maxAngleDeg, 0.0f);
  // A shorter request can't cut off a longer one, though it takes over point and angle at once.
  // Asked at 10 s for 3 s and at 11 s for 1 s, it looks at the second point until 13 s.
  glancePointUntil_ = std::max(glancePointUntil_, until);
  glanceUntil_ = std::max(glanceUntil_, until);
}

void EnemyEmotionController::RequestAttentionGaze(float seconds, float maxAngleDeg) {
  const float until = Time::Now() + std::max(seconds, 0.0f);
  glanceMaxAngleDeg_ = std::max(maxAngleDeg, 0.0f);
  // This has an end of its own, so that AttentionPoint can put the bola before a glance point that
  // is still in force.
  followBolaUntil_ = std::max(followBolaUntil_, until);
  glanceUntil_ = std::max(glanceUntil_, until);
}

bool EnemyEmotionController::IsGlancing() const { return Time::Now() < glanceUntil_; }

// ---- The bola that it watches --------------------------------------------------------------------

void EnemyEmotionController::ValidateAttention() {
  // Once a bola no longer flies it is let go, and the next one to sweep by an alert person is
  // taken at whatever distance.
  if (!AttentionBolaCenter()) attentionBola_ = nullptr;
}

bool EnemyEmotionController::HasAttention() const { return attentionBola_ && IsCurious(); }

bool EnemyEmotionController::IsCurious() const { return resolvedProfile_ && resolvedProfile_->GazeEagerness() > 0.01f; }

std::optional<Vec3> EnemyEmotionController::AttentionBolaCenter() const {
  const Bola::Sim::BolaSimulation* rope = attentionBola_ ? attentionBola_->Sim() : nullptr;
  if (!rope || rope->State() != Bola::Sim::BolaState::Flight) return std::nullopt;
  return attentionBola_->RopeCenter();
}

std::optional<Vec3> EnemyEmotionController::TryGetApproachingAttentionBola() const {
  const auto center = AttentionBolaCenter();
  // Coming nearer means that its flight makes less than a right angle with the way to the body,
  // not that it will hit.
  return center && Dot(attentionBola_->Sim()->FlightVelocity(), BodyCenter() - *center) > 0 ? center : std::nullopt;
}

std::optional<Vec3> EnemyEmotionController::AttentionPoint() const {
  // A requested glance overrides a lack of curiosity. A graze sets glancePointUntil_ alone, so it
  // draws the eyes of the curious and of those already glancing.
  if (!IsGlancing() && !IsCurious()) return std::nullopt;
  const auto bola = AttentionBolaCenter();
  if (bola && Time::Now() < followBolaUntil_) return bola;
  return Time::Now() < glancePointUntil_ ? glancePoint_ : bola;
}

// ---- Eyes and head -------------------------------------------------------------------------------

void EnemyEmotionController::PushEmotionGaze(const std::optional<Vec3>& point) {
  // The face is told once that the point is gone, not again in each frame without one.
  if (!point && !pushesGaze_) return;  // most of the time
  pushesGaze_ = point.has_value();
  if (!face_) return;
  if (point)
    face_->SetEmotionGazePoint(*point);
  else
    face_->ClearEmotionGaze();
}

std::optional<EnemyEmotionController::Head> EnemyEmotionController::FindHead() const {
  const auto* part = body_ && body_->IsAnimDrivenPreBind() ? body_->Part(ActiveRagdoll::RagdollPartId::Head) : nullptr;
  SceneObject* bone = part ? part->physBone.get() : nullptr;
  const Vec3 gaze = bone ? bone->Rotation() * (person_ ? person_->GlareGazeAxis() : Forward) : Zero;
  // Zero also stands for a missing head, and has no direction to normalize.
  if (LengthSquared(gaze) < 1e-6f) return std::nullopt;
  return Head{bone, Normalize(gaze)};
}

bool EnemyEmotionController::IsInReach(const Head& head, Vec3 point) {
  static const float leastCosine = std::cos(GiveUpAngleDeg * DegToRad);
  const Vec3 way = point - head.bone->Position();
  const float distance = Length(way);
  // The gaze is a unit vector, so multiplying by the distance saves normalizing the way.
  return distance >= 1e-3f && Dot(head.gaze, way) >= leastCosine * distance;
}

bool EnemyEmotionController::CanHeadLookAt(Vec3 point) const {
  const auto head = FindHead();
  return head && IsInReach(*head, point);
}

// The animation poses the head anew in every frame.
void EnemyEmotionController::ApplyHeadLook(const std::optional<Vec3>& point, float seconds) {
  constexpr float rampPerSecond = 4, leastEagerness = 0.45f;
  const bool minds =
      alert_ && resolvedProfile_ && (IsGlancing() || resolvedProfile_->GazeEagerness() >= leastEagerness);
  if (!(minds && point) && headLookWeight_ <= 0) return;
  const auto head = FindHead();
  const bool turns = minds && head && point && IsInReach(*head, *point);
  if (turns) headLookTarget_ = *point;
  // At 4 per second it takes a quarter of a second to turn fully or to let go. While it lets go,
  // it still aims at the last target.
  headLookWeight_ = MoveTowards(headLookWeight_, turns ? 1 : 0, rampPerSecond * seconds);
  if (headLookWeight_ <= 0.001f || !head || (!turns && !IsInReach(*head, headLookTarget_))) return;
  const float limit = IsGlancing() && glanceMaxAngleDeg_ > 0 ? glanceMaxAngleDeg_ : MaxAngleDeg;
  const Vec3 way = headLookTarget_ - head->bone->Position();
  // The weight scales the limit, not the angle. With a limit of 35 degrees and a target 20 degrees
  // off, half the weight gives 17.5 degrees, and from about 0.57 on the head is fully there.
  const float angle = std::min(Angle(head->gaze, way), limit * headLookWeight_);
  head->bone->SetRotation(AngleAxis(angle, Cross(head->gaze, way)) * head->bone->Rotation());
}

}  // namespace Doduva::Emotion
