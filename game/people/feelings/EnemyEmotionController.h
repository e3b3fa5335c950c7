// What a person feels, and what comes of it: the face it makes, where it looks, and whether it runs, cowers or dances.
//
// Its mood comes back to what is usual for it, and is pushed by what it notices. Until something alarms it, it minds
// little. A rope that winds round it ends all this; from then on the bind has face and body.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/face/ExpressionType.h"
#include "game/people/face/choice/FaceTagRule.h"
#include "game/people/feelings/EmotionBehaviourKind.h"
#include "game/people/feelings/EmotionKind.h"
#include "game/people/feelings/EmotionStimulusKind.h"
#include "game/people/feelings/GrazeLatch.h"
#include "game/people/feelings/IEmotionReactionBehaviour.h"

namespace Doduva {
class Level;
}
namespace Doduva::ActiveRagdoll {
class ActiveRagdollController;
class RagdollWalker;
}  // namespace Doduva::ActiveRagdoll
namespace Doduva::Bola {
class BolaView;
class HeldItem;
class IBindable;
class RagdollBindable;
}  // namespace Doduva::Bola

namespace Doduva::Emotion {

class EmotionReactionSet;
class IEmotionFaceOutput;
class PersonalityProfile;

class EnemyEmotionController : public Component {
 public:
  static constexpr int Order = 150;  // turns the head that the animation has posed
  static constexpr bool Single = true;

  std::shared_ptr<EmotionReactionSet> reactionSet;  // a LevelEmotionOverride goes first
  std::shared_ptr<PersonalityProfile> profile;      // its character; dealt to it from the pool unless set
  std::vector<std::shared_ptr<PersonalityProfile>> profilePool;
  std::vector<EmotionBehaviourKind> disabledBehaviours;  // what it never does; its level may forbid more
  bool enableWithoutLevel = false;
  bool logTransitions = false;  // for developers
  FIELDS(reactionSet, profile, profilePool, disabledBehaviours, enableWithoutLevel, logTransitions)

  EmotionKind CurrentKind() const { return kind_; }
  Vec2 CurrentVA() const { return va_; }  // its mood: pleasure and excitement, −1..1
  bool IsAlert() const { return alert_; }
  bool IsBindStarted() const { return bindStarted_; }
  const PersonalityProfile* Profile() const { return resolvedProfile_.get(); }  // null without feelings
  std::optional<FacePersonality> TryGetSharedPersonality();  // for its face and its voice, also before it has begun
  Vec3 BodyCenter() const;                                   // measured for whoever asks first after a tick

  // ---- The last thing that frightened it
  bool HasRecentThreat() const;
  Vec3 LastThreatLookPoint() const { return lastThreatLookPoint_; }
  float LastThreatTime() const { return lastThreatTime_; }        // s of game time, as all times here
  float JustSurvivedUntil() const { return justSurvivedUntil_; }  // so long a missed throw makes it cocky

  // ---- For gimmicks
  void SetGimmickPoseHold(bool hold);  // somebody else poses the body: nothing that it feels moves it
  bool GimmickPoseHold() const { return gimmickPoseHold_; }
  void Show(EmotionKind kind, ExpressionType expression, float seconds);  // then what it really feels
  void ShutdownNow() { SetEnabled(false); }                               // feels nothing any more
  // Looks there for at least so long, turning its head so far; 0 degrees: as far as usual.
  void RequestGlance(Vec3 point, float seconds, float maxAngleDeg);
  void RequestAttentionGaze(float seconds, float maxAngleDeg);  // the same at the bola that it watches
  bool IsGlancing() const;
  bool CanHeadLookAt(Vec3 point) const;
  const Ref<Bola::BolaView>& AttentionBola() const { return attentionBola_; }  // that it watches
  std::optional<Vec3> TryGetApproachingAttentionBola() const;                  // its middle, while it comes nearer

  // ---- For what it does with its body
  bool IsForbidden(EmotionBehaviourKind kind) const { return Contains(forbidden_, kind); }
  EmotionSnapshot BuildSnapshot() const;
  Bola::HeldItemKind HeldItems() const;  // of all that it holds

  // ---- What it notices, told by EmotionPerceptionHub (EnemyEmotionPerception.cpp)
  void OnBolaSweep(Bola::BolaView& bola, Vec3 from, Vec3 to);
  void OnBolaMissed(Bola::BolaView& bola, Vec3 position);
  void OnAllyBound(Bola::IBindable& target, Vec3 position);
  void OnAllyHarmed(Bola::IBindable& victim, Vec3 position);
  void OnHazardBurst(Vec3 position);
  void OnSelfHarmed(Vec3 position);
  void ApplyStimulus(EmotionStimulusKind kind, float distance);  // m

  EnemyEmotionController();
  ~EnemyEmotionController() override;
  void OnEnable() override;
  void OnStart() override;
  void OnLateFrame() override;
  void OnDisable() override;

 private:
  static constexpr float TickInterval = IEmotionReactionBehaviour::TickInterval;

  // ---- Its life (EnemyEmotionController.cpp)
  bool Feels(const Level* level) const;
  void ResolveConfig();  // once
  void Begin();
  void HandleBindStarted();
  void EndBehaviour(IEmotionReactionBehaviour::End end);

  void TickEmotion();
  void RefreshKind();
  void TryPresent();
  void KeepSignOverHead();
  void TickBehaviours();
  bool IsBehaviourAllowed(const IEmotionReactionBehaviour& behaviour) const;
  void LogEmotion(std::string_view message) const;

  // ---- What it notices (EnemyEmotionPerception.cpp)
  float Bravery() const;
  float Sensitivity() const;
  float PerceptionScale() const;
  bool IsBelowDeadzone(Vec2 delta) const;
  void ForceAlert(std::string_view reason);
  void RememberThreat(Vec3 point, Vec3 lookPoint);
  void RememberThreatenedBy(Bola::BolaView& bola);
  GrazeLatch& LatchOf(Bola::BolaView& bola);
  void TryNoticeBolaInView(Vec3 bolaPosition, float distance);
  void TickHazards();
  void TickContagion();
  struct Fear {  // that spreads
    const EnemyEmotionController* of;
    Vec3 place;
    Vec2 va;
  };
  static const std::vector<Fear>& Fears();
  Vec3 Hips() const;
  void TickNoticePanicNeighbors();

  // ---- Where it looks (EnemyEmotionGaze.cpp)
  struct Head {
    SceneObject* bone;
    Vec3 gaze;  // unit, where the face looks
  };
  std::optional<Head> FindHead() const;  // while it stands on its animation
  static bool IsInReach(const Head& head, Vec3 point);
  void ValidateAttention();
  bool HasAttention() const;
  bool IsCurious() const;
  std::optional<Vec3> AttentionBolaCenter() const;
  std::optional<Vec3> AttentionPoint() const;
  void PushEmotionGaze(const std::optional<Vec3>& point);
  void ApplyHeadLook(const std::optional<Vec3>& point, float seconds);

  // ---- Needed in every frame, and therefore side by side
  std::shared_ptr<PersonalityProfile> resolvedProfile_;
  float tickTimer_ = 0;  // s to the next tick
  bool alert_ = false;
  bool pushesGaze_ = false;   // its eyes have been told of a point
  float headLookWeight_ = 0;  // 0..1
  float glanceUntil_ = -Infinity, glancePointUntil_ = -Infinity, followBolaUntil_ = -Infinity;
  Ref<SceneObject> sign_;  // over its head: "!", sweat, a vein
  Ref<Bola::BolaView> attentionBola_;
  Vec3 glancePoint_{};
  float glanceMaxAngleDeg_ = 0;
  Vec3 headLookTarget_{};
  Ref<IEmotionReactionBehaviour> activeBehaviour_;
  Ref<ActiveRagdoll::ActiveRagdollController> body_;
  Ref<Bola::RagdollBindable> person_;  // null for things with a face

  // ---- In a tick
  Vec2 va_{};
  EmotionKind kind_ = EmotionKind::Neutral, presentedKind_ = EmotionKind::Neutral;
  struct Classified {  // what its present feeling was told by
    Vec2 va{};
    bool hasAttention = false, justSurvived = false;
  };
  Classified classified_;
  float presentationHoldUntil_ = 0, fxCooldownUntil_ = 0, seCooldownUntil_ = 0;
  std::shared_ptr<EmotionReactionSet> resolvedSet_;
  Ref<Bola::IBindable> bindable_;  // what a rope can wind round
  Ref<ActiveRagdoll::RagdollWalker> walker_;
  Ref<IEmotionFaceOutput> face_;
  std::vector<Ref<IEmotionReactionBehaviour>> behaviours_;
  std::vector<Ref<Bola::HeldItem>> heldItems_;
  EmotionBehaviourKind forbidden_ = EmotionBehaviourKind::None;
  int enemyIndex_ = 0;  // among the people of the level
  bool configResolved_ = false, initialized_ = false;
  bool bindStarted_ = false, gimmickPoseHold_ = false;

  // ---- What it has noticed
  mutable std::optional<Vec3> bodyCenter_;  // none until somebody asks
  std::array<float, EmotionStimulusKinds> stimulusCooldownUntil_{};
  struct Graze {
    Ref<Bola::BolaView> bola;
    GrazeLatch latch;
  };
  std::array<Graze, 4> grazes_;
  Ref<Bola::BolaView> threatenedBy_;
  float threatenedAtTime_ = -Infinity, justSurvivedUntil_ = -Infinity;
  Vec3 lastThreatPoint_{}, lastThreatLookPoint_{};
  float lastThreatTime_ = -Infinity;
  float attentionDistance_ = 0;  // m at which the bola that it watches last flew past
};

}  // namespace Doduva::Emotion
