// How one person takes being bound: it struggles or glares, pulls faces, and screams up to three times - at the hit,
// higher when the rope is half wound, and once it has wound. In a bundle the screams run round the pillar.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/bound/RagdollBindable.h"

namespace Engine {
class AudioClip;
}
namespace Doduva {
struct BindReactionDefinition;
class BindReactionSet;
class FaceExpressionRuntime;
class RagdollFaceExpression;
}  // namespace Doduva

namespace Doduva::Bola {

class RagdollBindReaction : public Component {
 public:
  using Companions = With<RagdollBindable>;
  using Reactions = std::vector<BindReactionDefinition>;
  enum class SelectMode : int { Random = 0, Index = 1 };

  std::shared_ptr<BindReactionSet> reactionSet;  // to choose from; the level's goes first
  SelectMode selectMode = SelectMode::Random;
  int fixedIndex = 0;           // for Index; wraps round the list
  bool playStartScream = true;  // false: it screams only when it is bound
  float screamVolume = 1;
  float screamPitchJitter = 0.08f;         // 0..0.3
  float startSeDelay = 0;                  // s from the hit
  float startSeRepeatProgress = 0.5f;      // 0..1 of the wrap at which the first scream comes again,
  float startSeRepeatPitch = 1.3f;         // so much higher
  float screamStaggerSeconds = 0.25f;      // from the first to the last of a bundle
  bool syncBoundScreamToExplosion = true;  // one of the bundle will blow up: it waits for that
  float explosionScreamTimeoutSeconds = 5;
  FIELDS(reactionSet, selectMode, fixedIndex, playStartScream, screamVolume, screamPitchJitter, startSeDelay,
         startSeRepeatProgress, startSeRepeatPitch, screamStaggerSeconds, syncBoundScreamToExplosion,
         explosionScreamTimeoutSeconds)

  void SelectReaction(int index);
  void SelectReaction(std::string_view reactionName);
  const BindReactionDefinition* Current() const { return current_; }  // null before it has chosen
  void SuppressStartScream() { startScreamSuppressed_ = true; }       // others scream for it
  float ClusterScreamDelay() const;                                   // s

  static Reactions DefaultReactions();
  static int PickByPersonality(FaceExpressionRuntime& faces, const Reactions& reactions);
  static std::vector<std::string_view> ReactionTags(const BindReactionDefinition& reaction);

  RagdollBindReaction();
  ~RagdollBindReaction() override;
  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;

 private:
  Reactions ResolveReactions() const;
  int PickRandomIndex() const;
  void Apply(const BindReactionDefinition& reaction);

  void HandleBindStarted();
  void HandleBindProgress(float progress01);
  void HandleBound();
  void PlayBoundScream();
  enum class Scream { Start, Bound };
  void ScreamAfter(float seconds, Scream scream, float pitch);
  void PlayScream(Scream scream, float pitch);
  void StartFaceReactionAnimation(const AudioClip* clip, float pitch);

  Ref<RagdollBindable> bindable_;
  Ref<RagdollFaceExpression> face_;  // some have none
  Reactions activeReactions_;
  const BindReactionDefinition* current_ = nullptr;  // one of them
  bool startScreamed_ = false, startRepeatPlayed_ = false, boundScreamPlayed_ = false;
  bool startScreamSuppressed_ = false;
};

}  // namespace Doduva::Bola
