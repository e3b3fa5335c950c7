/*
 * Chooses one reaction for a person and turns the events of the bind into its screams and eye
 * play. The list of reactions is resolved once at creation, and current_ points into it, so the
 * list must not change afterwards. The choice falls at start unless SelectReaction was called
 * before, and Apply hands it to the bindable and the face. From then on events lead through
 * ScreamAfter to PlayScream, and a flag for each of the three screams lets it sound once.
 */
#include "game/people/bound/RagdollBindReaction.h"

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/sound/Sound.h"
#include "game/RoundList.h"
#include "game/people/bound/LevelBindReactionOverride.h"
#include "game/people/face/FaceExpressionRuntime.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/BindReactionSet.h"
#include "game/sound/SeManager.h"

namespace Doduva::Bola {

COMPONENT(RagdollBindReaction);

RagdollBindReaction::RagdollBindReaction() = default;
RagdollBindReaction::~RagdollBindReaction() = default;

// ---- Which reaction ----------------------------------------------------------------------------

void RagdollBindReaction::OnCreate() {
  bindable_ = Owner().Get<RagdollBindable>();
  face_ = Owner().Get<RagdollFaceExpression>();
  activeReactions_ = ResolveReactions();
}

void RagdollBindReaction::OnStart() {
  // A reaction picked from outside before the start stays.
  if (current_) return;
  SelectReaction(selectMode == SelectMode::Index ? fixedIndex : PickRandomIndex());
}

// An empty set counts as none, so the result holds at least one reaction, as the picks below need.
RagdollBindReaction::Reactions RagdollBindReaction::ResolveReactions() const {
  const auto* level = Owner().InParents<LevelBindReactionOverride>();
  if (level && level->reactionSet && !level->reactionSet->reactions.empty()) return level->reactionSet->reactions;
  if (reactionSet && !reactionSet->reactions.empty()) return reactionSet->reactions;
  return DefaultReactions();
}

RagdollBindReaction::Reactions RagdollBindReaction::DefaultReactions() {
  BindReactionDefinition struggling;
  struggling.name = "もがき";
  BindReactionDefinition glaring;
  glaring.name = "にらみつけ";
  glaring.struggle = false;
  glaring.glareLookAt = true;
  glaring.hitExpression = glaring.boundExpression = ExpressionType::Angry;
  return {struggling, glaring};
}

int RagdollBindReaction::PickRandomIndex() const {
  // Variants() is read only once the face has them ready; without a face, chance alone decides.
  if (face_ && face_->EnsureVariantsInitialized()) return PickByPersonality(*face_->Variants(), activeReactions_);
  return Random::Range(0, static_cast<int>(activeReactions_.size()));
}

int RagdollBindReaction::PickByPersonality(FaceExpressionRuntime& faces, const Reactions& reactions) {
  std::vector<float> weights;
  // One weight for each reaction, in list order, so that the picked position is also the index
  // into the list.
  for (const BindReactionDefinition& reaction : reactions)
    weights.push_back(faces.ComputeTagWeight(FaceUsageContext::Bound, ReactionTags(reaction)));
  return faces.PickWeightedIndex(weights);
}

std::vector<std::string_view> RagdollBindReaction::ReactionTags(const BindReactionDefinition& reaction) {
  std::vector<std::string_view> tags;
  if (reaction.struggle) tags.push_back(FaceEmotionTags::ReactionStruggle);
  if (reaction.glareLookAt) tags.push_back(FaceEmotionTags::ReactionGlare);
  const std::string_view emotion = FaceEmotionTags::FromLegacyExpression(reaction.boundExpression);
  if (!emotion.empty()) tags.push_back(emotion);
  return tags;
}

void RagdollBindReaction::SelectReaction(int index) {
  // Wraps round: with two reactions, index 3 picks the second.
  if (const BindReactionDefinition* reaction = RoundAt(activeReactions_, index)) Apply(*reaction);
}

void RagdollBindReaction::SelectReaction(std::string_view reactionName) {
  // Of two with the same name the first is taken. An unknown name leaves the earlier choice as it
  // was.
  for (const BindReactionDefinition& reaction : activeReactions_)
    if (reaction.name == reactionName) return Apply(reaction);
  Log::Warning(fmt::format("[RagdollBindReaction] {}: reaction '{}' not found", Owner().Name(), reactionName));
}

void RagdollBindReaction::Apply(const BindReactionDefinition& reaction) {
  current_ = &reaction;
  // Both switches are set whether on or off, so that a second choice also undoes what the first
  // one turned on.
  bindable_->SetStruggleEnabled(reaction.struggle);
  bindable_->SetGlareHeadAim(reaction.glareLookAt);
  if (face_) {
    face_->ApplyReaction(reaction, ReactionTags(reaction));
  }
  Log::Info(fmt::format(
      "[RagdollBindReaction] {}: '{}' (hit={}, bound={}, struggle={}, glare={}, anim={}, gazeAfter={})", Owner().Name(),
      reaction.name, ToText(reaction.hitExpression), ToText(reaction.boundExpression), ToText(reaction.struggle),
      ToText(reaction.glareLookAt), ToText(reaction.faceAnimation.kind), ToText(reaction.gazeAfterReaction)));
}

// ---- Screams -----------------------------------------------------------------------------------

void RagdollBindReaction::OnEnable() {
  bindable_->BindStartedEvent.Add(this, &RagdollBindReaction::HandleBindStarted);
  bindable_->BindProgressEvent.Add(this, &RagdollBindReaction::HandleBindProgress);
  bindable_->BindReactionEvent.Add(this, &RagdollBindReaction::HandleBound);
  bindable_->ClusterExplodedEvent.Add(this, &RagdollBindReaction::PlayBoundScream);
}

void RagdollBindReaction::OnDisable() {
  if (!bindable_) return;
  bindable_->BindStartedEvent.Remove(this);
  bindable_->BindProgressEvent.Remove(this);
  bindable_->BindReactionEvent.Remove(this);
  bindable_->ClusterExplodedEvent.Remove(this);
}

float RagdollBindReaction::ClusterScreamDelay() const {
  // With the default 0.25 s, somebody halfway round the bundle, at 0.5, waits 0.125 s.
  return bindable_->ClusterScreamOrder01() * screamStaggerSeconds;
}

void RagdollBindReaction::HandleBindStarted() {
  if (!playStartScream || startScreamSuppressed_ || startScreamed_) return;
  startScreamed_ = true;
  ScreamAfter(startSeDelay + ClusterScreamDelay(), Scream::Start, 1);
}

void RagdollBindReaction::HandleBindProgress(float progress01) {
  // Progress comes in steps and may jump over the mark, so reaching it is enough: with a mark of
  // 0.5, 0.48 does nothing, 0.53 screams, and the flag silences 0.6.
  if (!playStartScream || startScreamSuppressed_ || startRepeatPlayed_ || progress01 < startSeRepeatProgress) return;
  startRepeatPlayed_ = true;
  ScreamAfter(ClusterScreamDelay(), Scream::Start, startSeRepeatPitch);
}

void RagdollBindReaction::HandleBound() {
  if (!syncBoundScreamToExplosion || !bindable_->ExplosionScreamPending()) return PlayBoundScream();
  // The timer is the fallback for an explosion that never comes. If ClusterExplodedEvent arrives
  // first, it screams at once and the timer finds the flag set.
  After(std::max(explosionScreamTimeoutSeconds, 0.0f), [this] { PlayBoundScream(); });
}

void RagdollBindReaction::PlayBoundScream() {
  if (boundScreamPlayed_) return;
  // Set before the stagger and not when the sound plays, or a second cue during the wait would
  // queue another scream.
  boundScreamPlayed_ = true;
  ScreamAfter(ClusterScreamDelay(), Scream::Bound, 1);
}

void RagdollBindReaction::ScreamAfter(float seconds, Scream scream, float pitch) {
  if (seconds <= 0) return PlayScream(scream, pitch);
  After(seconds, [this, scream, pitch] { PlayScream(scream, pitch); });
}

void RagdollBindReaction::PlayScream(Scream scream, float pitch) {
  // Jittered once up here, because the length of the eye play is worked out from the very pitch
  // that is heard.
  pitch = Random::Jittered(pitch, screamPitchJitter);
  std::shared_ptr<AudioClip> clip;
  if (current_) clip = scream == Scream::Start ? current_->bindStartSe : current_->boundSe;
  if (clip) SeManager::Instance().PlayOncePerFrame(clip, screamVolume, pitch);
  // Runs without a clip too: a silent reaction still plays its eyes, for the fallback time.
  if (scream == Scream::Bound) StartFaceReactionAnimation(clip.get(), pitch);
}

// The eyes play as long as the scream sounds.
void RagdollBindReaction::StartFaceReactionAnimation(const AudioClip* clip, float pitch) {
  if (!face_ || !current_) return;
  const FaceReactionAnimation& animation = current_->faceAnimation;
  // A higher pitch plays faster: a clip of 1.2 s at pitch 1.2 lasts 1 s. The limit of 0.01 keeps
  // the division from zero.
  const float seconds = clip && pitch > 0.01f ? clip->Length() / pitch : animation.fallbackSeconds;
  face_->PlayReactionAnimation(animation, seconds + animation.extraSeconds);
}

}  // namespace Doduva::Bola
