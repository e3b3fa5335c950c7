/*
 * Turns the bind events of a prop into cries, expressions, a swelling head, reddening skin and a
 * look at the camera. OnCreate gathers the face, the head and the material slots to tint before
 * the handlers are subscribed. Progress deepens the tint until the bind reaction completes it and
 * shuts progress out. The flags behind the cries, the swelling and the reaction are not reset
 * here, so these come once in the component's life. The look is measured once and then applied
 * every late frame.
 */
#include "game/things/faces/PropBindReaction.h"

#include "engine/base/Random.h"
#include "engine/core/Time.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/people/face/Face.h"
#include "game/people/face/choice/FaceUsageContextRelay.h"
#include "game/people/face/reactions/HeadSwell.h"
#include "game/people/figure/RagdollColorEffectTargets.h"
#include "game/sound/SeManager.h"
#include "game/view/style/VisualStyleManager.h"

namespace Doduva::Bola {

using ActiveRagdoll::RagdollColorEffectTargets;

COMPONENT(PropBindReaction);

namespace {
constexpr std::string_view BaseColor = "_BaseColor";
}  // namespace

void PropBindReaction::OnCreate() {
  prop_ = Owner().Get<BindableProp>();
  face_ = Owner().InChildren<Face>(Search::IncludeInactive);
  if (!head && face_) head = face_->Owner().Parent() ? face_->Owner().Parent() : &face_->Owner();
  BuildTargets();
  if (!overrideSkinBaseColor) return;
  for (const Target& target : targets_) {
    PropertyBlock block = target.renderer->Block(target.slot);
    block.SetColor(BaseColor, skinBaseColor);
    target.renderer->SetBlock(std::move(block), target.slot);
  }
}

void PropBindReaction::OnEnable() {
  prop_->BindStartedEvent.Add(this, &PropBindReaction::HandleBindStarted);
  prop_->BindProgressEvent.Add(this, &PropBindReaction::HandleBindProgress);
  prop_->BindReactionEvent.Add(this, &PropBindReaction::HandleBindReaction);
}

void PropBindReaction::OnDisable() {
  if (!prop_) return;
  prop_->BindStartedEvent.Remove(this);
  prop_->BindProgressEvent.Remove(this);
  prop_->BindReactionEvent.Remove(this);
}

// ---- It reddens ------------------------------------------------------------------------------------

void PropBindReaction::BuildTargets() {
  targets_.clear();
  for (Renderer* renderer : Owner().AllInChildren<Renderer>()) {
    if (!renderer->IsEnabled()) continue;
    const auto& materials = renderer->Materials();
    // A renderer with a single material is entered as a whole, with -1, just as the eyelids are. A
    // lid that also matches by name is thus recognised as the same target and not added twice.
    for (std::size_t slot = 0; slot < materials.size(); ++slot)
      if (materials[slot] &&
          RagdollColorEffectTargets::MatchesMaterialName(materials[slot]->name, skinMaterialNames, true))
        AddTarget(*renderer, materials.size() == 1 ? -1 : static_cast<int>(slot));
  }
  if (!includeEyelids || !face_) return;
  for (Renderer* lid : RagdollColorEffectTargets::CollectEyelidRenderers(face_.get(), nullptr, true))
    AddTarget(*lid, -1);
}

void PropBindReaction::AddTarget(Renderer& renderer, int slot) {
  const bool present = std::ranges::any_of(
      targets_, [&](const Target& target) { return target.renderer == &renderer && target.slot == slot; });
  if (!present) targets_.push_back({.renderer = &renderer, .slot = slot});
}

bool PropBindReaction::IsTintAllowed() {
  // The style is asked at the first tint, not at creation, and the answer is kept from then on.
  if (!std::exchange(gateEvaluated_, true))
    tintSuppressed_ = skipWhenEnemyReskinned && VisualStyleManager::AreEnemiesReskinned();
  return !tintSuppressed_;
}

void PropBindReaction::Tint(float progress01) {
  if (!IsTintAllowed()) return;
  for (Target& target : targets_) {
    if (!target.renderer) continue;
    // The starting colour is taken only once, because later the shown colour is already tinted.
    // Every blend runs from that fixed start: red from 0.32 to 0.85 at half progress is 0.585,
    // however many steps led there.
    if (!std::exchange(target.captured, true))
      target.from = RagdollColorEffectTargets::ShownColor(*target.renderer, target.slot, BaseColor, Color::White);
    PropertyBlock block = target.renderer->Block(target.slot);
    block.SetColor(BaseColor, Lerp(target.from, skinBoundColor, Clamp01(progress01)));
    target.renderer->SetBlock(std::move(block), target.slot);
  }
}

// ---- When ------------------------------------------------------------------------------------------

void PropBindReaction::Cry(const std::shared_ptr<AudioClip>& clip, float pitch) const {
  if (clip) SeManager::Instance().Play(clip, volume, Random::Jittered(1, pitchJitter) * pitch);
}

void PropBindReaction::HandleBindStarted() {
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Binding, "bind.start");
  // The expression is raised at every start, the cry only at the first.
  if (!std::exchange(startVoiced_, true)) Cry(bindStartSe, 1);
}

void PropBindReaction::HandleBindProgress(float progress01) {
  // Progress that still arrives after the reaction would make the full tint paler again.
  if (prop_->IsBound() || boundHandled_) return;
  Tint(progress01);
  // The order matters: the flag is only spent once the threshold is reached. With 0.5, a progress
  // of 0.3 leaves it unset, 0.5 sets it off, and 0.6 stops here.
  if (progress01 < hitProgress || std::exchange(hitTriggered_, true)) return;
  Cry(bindStartSe, hitRepeatPitch);
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Binding, "bind.hit");
  if (head && !Approximately(hitHeadScale, 1)) Start(HeadSwell::To(*head, hitHeadScale, headScaleDuration));
}

void PropBindReaction::HandleBindReaction() {
  if (std::exchange(boundHandled_, true)) return;
  Tint(1);
  Cry(boundSe, 1);
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Bound);
  if (lookAtCameraOnBound) BeginLookAtCamera();
}

// ---- It turns its head to the player ---------------------------------------------------------------

void PropBindReaction::BeginLookAtCamera() {
  const SceneObject* left = face_ ? face_->PartOf(Face::Part::EyeBall, 0) : nullptr;
  const SceneObject* right = face_ ? face_->PartOf(Face::Part::EyeBall, 1) : nullptr;
  if (!head || !left || !right) return;
  // The face's axes come from its features, so the head's own axes may point anywhere: forward is
  // the mean gaze of both eyes, up runs from mouth to eyes, made square to the gaze.
  const Vec3 gaze = DirectionOr(left->Forward() + right->Forward(), Zero);
  const Vec3 eyes = (left->Position() + right->Position()) * 0.5f;
  const Vec3 mouth = face_->Mouth() ? face_->Mouth()->WorldBounds().center : head->Position();
  const Vec3 up = DirectionOr(ProjectOnPlane(eyes - mouth, gaze), Zero);
  // Eyes that look opposite ways, or a mouth in line with the gaze, give no usable axes; look_
  // then stays empty and the head is left alone.
  if (gaze == Zero || up == Zero) return;
  look_ = {LookRotation(head->DirectionToLocal(gaze), head->DirectionToLocal(up)), head->PointToLocal(eyes),
           head->LocalRotation()};
}

// From then on it keeps looking.
void PropBindReaction::OnLateFrame() {
  const Camera* camera = look_ && head ? Camera::Main() : nullptr;
  if (!camera) return;
  const Vec3 toCamera = DirectionOr(camera->Owner().Position() - head->PointToWorld(look_->eyes), Forward);
  // Looking almost straight up or down, the world's up would run along the gaze and leave the roll
  // undefined.
  const Vec3 up = std::abs(toCamera.y) > 0.999f ? Forward : Up;
  // Undoing the face's turn within the head gives the head rotation that brings the face, not the
  // head's own forward axis, onto the camera.
  Quat turn = LookRotation(toCamera, up) * Inverse(look_->face);
  // The start and the result are local rotations, so the turn has to enter the parent's space
  // before the limit is measured.
  if (const SceneObject* parent = head->Parent()) turn = Inverse(parent->Rotation()) * turn;
  turn = RotateTowards(look_->start, turn, maxLookTurnDeg);
  look_->elapsed += Time::Delta();
  const float left = lookTurnSeconds > 0 ? 1 - Clamp01(look_->elapsed / lookTurnSeconds) : 0;
  // The turn is fast at first and settles gently: at half the time left is 0.5, and 1 - 0.25 puts
  // it 75% of the way. It blends from the start each frame, so it follows a moving camera.
  head->SetLocalRotation(Slerp(look_->start, turn, 1 - left * left));
}

}  // namespace Doduva::Bola
