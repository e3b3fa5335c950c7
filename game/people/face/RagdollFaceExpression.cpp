// Which face it makes.
#include "game/people/face/RagdollFaceExpression.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "game/people/face/Face.h"
#include "game/people/face/FaceExpressionRuntime.h"
#include "game/people/face/FaceExpressionSettings.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/choice/FaceExpressionVariantsFeature.h"
#include "game/people/face/choice/FaceUsageContextRelay.h"
#include "game/people/face/reactions/BindReactionDefinition.h"
#include "game/people/feelings/EnemyEmotionController.h"

namespace Doduva {

COMPONENT(RagdollFaceExpression);

// Both are defaulted here because the header only declares FaceExpressionRuntime, and a unique_ptr
// needs the complete type to delete it.
RagdollFaceExpression::RagdollFaceExpression() = default;
RagdollFaceExpression::~RagdollFaceExpression() = default;

void RagdollFaceExpression::OnCreate() {
  bindable_ = Owner().Get<Bola::RagdollBindable>();
  if (!face) face = Owner().InChildren<Face>();
}

void RagdollFaceExpression::OnEnable() {
  bindable_->BindStartedEvent.Add(this, &RagdollFaceExpression::HandleBindStarted);
  bindable_->BindProgressEvent.Add(this, &RagdollFaceExpression::HandleBindProgress);
  bindable_->BindReactionEvent.Add(this, &RagdollFaceExpression::HandleBound);
}

void RagdollFaceExpression::OnDisable() {
  if (!bindable_) return;
  bindable_->BindStartedEvent.Remove(this);
  bindable_->BindProgressEvent.Remove(this);
  bindable_->BindReactionEvent.Remove(this);
}

void RagdollFaceExpression::OnStart() {
  // Has to precede ShowNow, which shows the drawn face if there are variants and
  // approachExpression if not.
  EnsureVariantsInitialized();
  ShowNow(approachExpression);
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Normal);
}

void RagdollFaceExpression::OnLateFrame() {
  if (!face) return;
  // Applied anew each frame, and returning here keeps refreshes, the reaction animation and the
  // eyes from moving the held face.
  if (heldPose_) return face->SetCurrentFaceParam(*heldPose_);
  // A forced face blocks the refresh. SelectNormal moves the deadline even when it draws the same
  // face again, in which case nothing is blended.
  if (variants_ && !forced_ && variants_->ShouldRefreshNormal(Time::Now()) &&
      variants_->SelectNormal(approachExpression, Time::Now()))
    ShowTop(Change::Blended);
  MoveEyes();
}

// ---- One face for each type, or many -----------------------------------------------------------

bool RagdollFaceExpression::EnsureVariantsInitialized() {
  // The exchange stands first so that the attempt counts as made even without a face or with the
  // feature off; later calls just report the outcome.
  if (std::exchange(variantsResolved_, true) || !face || !FaceExpressionVariantsFeature::ResolveOn(this))
    return VariantsEnabled();
  const auto settings = FaceExpressionVariantsFeature::LoadSettings();
  if (!settings || !settings->library) return false;
  const auto identity = FaceExpressionVariantsFeature::ResolveIdentity(*this, *settings, FreshSeed());
  if (identity)
    InitializeVariants(settings, identity);
  else
    Log::Warning(fmt::format("[RagdollFaceExpression] {}: 顔系統が解決できない（設定の既定も無い）。旧経路で続行",
                             Owner().Name()),
                 this);
  return VariantsEnabled();
}

std::uint32_t RagdollFaceExpression::FreshSeed() const {
  // The product wraps at 32 bits. Its factor is odd, so different 32-bit ids still give different
  // seeds when the clock part is the same.
  return static_cast<std::uint32_t>(Id()) * 0x9E3779B1 ^ static_cast<std::uint32_t>(Random::ClockSeed());
}

void RagdollFaceExpression::InitializeVariants(std::shared_ptr<FaceExpressionSettings> settings,
                                               const std::shared_ptr<FaceIdentityProfile>& identity) {
  settings_ = std::move(settings);
  face->ConfigureBrowPresentation(settings_->browLengthScale, settings_->browThicknessScale,
                                  settings_->browSpacingScale);
  // Replaces the whole runtime, so layers and running effects of an earlier identity are dropped.
  // The personality has to be set before SelectNormal, because the draw uses it.
  variants_ = std::make_unique<FaceExpressionRuntime>(settings_, identity, FreshSeed());
  if (auto* feelings = Owner().Get<Emotion::EnemyEmotionController>())
    variants_->SetPersonality(feelings->TryGetSharedPersonality());
  variants_->SelectNormal(approachExpression, Time::Now());
  Log::Info(fmt::format("[RagdollFaceExpression] {}: variants on {}", Owner().Name(), variants_->Describe()));
}

bool RagdollFaceExpression::ReassignIdentity(const std::shared_ptr<FaceIdentityProfile>& identity) {
  // Works only once variants exist, since settings_ is filled by their first initialization.
  if (!variants_ || !identity) return false;
  InitializeVariants(settings_, identity);
  ShowTop(Change::AtOnce);
  return true;
}

void RagdollFaceExpression::Show(ExpressionType type, Change change) {
  if (!face) return;
  if (change == Change::Blended)
    face->SetExpressionBlended(type);
  else
    face->SetExpression(type);
  LogChange(ToText(type), change);
}

void RagdollFaceExpression::LogChange(std::string_view shown, Change change) const {
  Log::Info(fmt::format("[RagdollFaceExpression] {0}: {1}{2}", Owner().Name(), shown,
                        change == Change::Blended ? " (blend)" : ""));
}

void RagdollFaceExpression::ShowNow(ExpressionType type) {
  // With variants the type is ignored: the caller has already put its face into a layer, and the
  // uppermost one shows.
  if (variants_)
    ShowTop(Change::AtOnce);
  else
    Show(type, Change::AtOnce);
}

void RagdollFaceExpression::ShowTop(Change change) {
  if (!face) return;
  const FaceExpressionRuntime::Selection& top = variants_->Top();
  // A forced face beats each layer but an effect: somebody with a forced face who begins to burn
  // shows the burning, and the forced face again once that ends. Needs variants_, which the
  // callers check.
  if (forced_ && top.layer != FaceExpressionRuntime::Layer::Effect) return Show(*forced_, change);
  if (top.IsLegacy()) return Show(top.legacyType, change);
  if (top.IsKeepCurrent()) {
    // Warned about once per person, or a library with gaps would fill the log. Past this block
    // top.entry is not null, because IsLegacy and IsKeepCurrent together cover each selection
    // without an entry.
    if (!std::exchange(keepWarned_, true))
      Log::Warning(fmt::format("[RagdollFaceExpression] {0}: 表情の候補・予備・基準顔が無い ({1}) → 現在の顔を維持",
                               Owner().Name(), top.Text()),
                   this);
    return;
  }
  if (change == Change::Blended)
    face->SetExpressionPoseBlended(top.entry->pose);
  else
    face->SetExpressionPose(top.entry->pose);
  LogChange(top.Text(), change);
}

// ---- What it feels -----------------------------------------------------------------------------

bool RagdollFaceExpression::AcceptsEmotion() const {
  // Being startled, bound, forced or in the middle of a reaction animation outranks feelings.
  return face && !startled_ && !forced_ && !bindable_->IsBound() && !animator_.IsPlaying();
}

bool RagdollFaceExpression::ShowEmotion(Tags tags, ExpressionType type) {
  // False means the emotion was refused and its layer left as it was. True means it was accepted,
  // even if the visible face stays the same, say under an effect.
  if (!AcceptsEmotion()) return false;
  if (!variants_)
    Show(type, Change::Blended);
  else if (variants_->SetEmotion(tags, type, Time::Now()))
    ShowTop(Change::Blended);
  return true;
}

bool RagdollFaceExpression::SetEmotionExpression(ExpressionType type) {
  // A type without a tag empties the emotion layer, and the person rests with that type instead.
  const std::string_view tag = FaceEmotionTags::FromLegacyExpression(type);
  return ShowEmotion(tag.empty() ? Tags() : Tags(&tag, 1), type);
}

bool RagdollFaceExpression::SetEmotionExpression(Emotion::EmotionKind kind, ExpressionType legacyType) {
  if (kind == Emotion::EmotionKind::Neutral) return ShowEmotion({}, approachExpression);
  // Kept in a local string because tags only holds views; it must live until ShowEmotion returns.
  const std::string mood = FaceEmotionTags::MoodOf(kind);
  const std::array<std::string_view, 2> tags{FaceEmotionTags::FromEmotionKind(kind), mood};
  return ShowEmotion(tags, legacyType);
}

// ---- The bind ----------------------------------------------------------------------------------

void RagdollFaceExpression::HandleBindStarted() {
  // Lets the next wrap startle it again; HandleBindProgress sets the flag once per bind.
  startled_ = false;
  ClearEmotionGaze();
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Binding, "bind.start");
}

void RagdollFaceExpression::HandleBindProgress(float progress01) {
  // With hitExpressionProgress 0.5, a progress of 0.4 is ignored, 0.5 startles, and 0.7 is ignored
  // again because startled_ is set by then.
  if (startled_ || bindable_->IsBound() || progress01 < hitExpressionProgress) return;
  startled_ = true;
  // Cleared before ShowNow, since ShowTop would otherwise prefer the forced face to the binding
  // layer.
  forced_.reset();
  EndEyeTracking();
  if (variants_) variants_->SetBinding(reactionTags_, hitExpression);
  ShowNow(hitExpression);
  SwellHead();
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Binding, "bind.hit");
}

void RagdollFaceExpression::HandleBound() {
  forced_.reset();
  EndEyeTracking();
  // The bound layer lies above the binding one, so it covers the startled face without that being
  // removed.
  if (variants_) variants_->SetBound(reactionTags_, boundExpression);
  ShowNow(boundExpression);
  FaceUsageContextRelay::RaiseFrom(&Owner(), FaceUsageContext::Bound);
}

// Takes effect when the handlers next read these fields, so it has to run before the wrap reaches
// hitExpressionProgress to change the startled face.
void RagdollFaceExpression::ApplyReaction(const BindReactionDefinition& reaction, Tags tags) {
  hitExpression = reaction.hitExpression;
  boundExpression = reaction.boundExpression;
  keepEyeTrackingOnBind = reaction.glareLookAt;
  gazeAfterReaction_ = reaction.gazeAfterReaction;
  // Copies the views, not their text: the strings behind the tags must outlive this component's
  // use of them.
  reactionTags_.assign(tags.begin(), tags.end());
}

void RagdollFaceExpression::PlayReactionAnimation(const FaceReactionAnimation& animation, float seconds) {
  // Starts the gaze afterwards from scratch: the eyes roll up from zero and the nearest face is
  // searched for anew.
  rolledUp_ = 0;
  gazeTarget_ = nullptr;
  if (face) animator_.Play(*face, animation, seconds);
  // Without a face, or if nothing is playing after Play, the reaction counts as finished at once
  // and the gaze after it can begin.
  reactionFinished_ = !animator_.IsPlaying();
}

// ---- Faces that others put on it ---------------------------------------------------------------

int RagdollFaceExpression::BeginEffectExpression(std::string_view damageTag, ExpressionType type) {
  // 0 stands for no request, as the runtime numbers its effects from 1.
  const int request = variants_ ? variants_->BeginEffect(damageTag, type) : 0;
  ShowNow(type);
  return request;
}

void RagdollFaceExpression::EndEffectExpression(int request) {
  if (variants_ && variants_->EndEffect(request)) ShowTop(Change::AtOnce);
}

void RagdollFaceExpression::SetBindEffectExpression(ExpressionType type) {
  // Remembered so that ShowTop and AcceptsEmotion hold on to it. It is dropped by
  // ClearBindEffectExpression, at the startle, or once bound.
  forced_ = type;
  Show(type, Change::AtOnce);
}

void RagdollFaceExpression::ClearBindEffectExpression() {
  forced_.reset();
  // The type matters only without variants; with them the uppermost layer returns.
  ShowNow(bindable_->IsBound() ? boundExpression : approachExpression);
}

void RagdollFaceExpression::HoldPose(const FaceExpression& pose) {
  // Keeps its own copy, so the caller's pose may go. Without a face it is still stored and counts
  // as held.
  heldPose_ = std::make_unique<FaceExpression>(pose);
  if (face) face->SetCurrentFaceParam(pose);
}

// Puts no earlier face back; the next OnLateFrame simply goes on with refreshes and eyes.
void RagdollFaceExpression::ReleasePose() { heldPose_.reset(); }

FaceExpression RagdollFaceExpression::WidenLids(FaceExpression pose, float openDeg) {
  // DeltaAngle folds the angle around zero first, so that the clamp works: an upper lid at 350
  // counts as -10, and opening by 20 gives -30 instead of being cut to 90.
  const auto open = [](float& lid, float degrees) { lid = Clamp(DeltaAngle(0, lid) + degrees, -90.0f, 90.0f); };
  const auto widen = [&](FaceExpression::Side& side) {
    open(side.upperLidRot.x, -openDeg);
    open(side.lowerLidRot.x, openDeg);
  };
  widen(pose.left);
  // An empty right half stays empty, so the pose gains no side of its own here.
  if (pose.right) widen(*pose.right);
  return pose;
}

}  // namespace Doduva
