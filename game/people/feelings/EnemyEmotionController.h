// What a person feels, and what comes of it: the face it makes, where it looks, and whether it runs, cowers or dances.
// It ends when a rope winds round it; from then on the bind has face and body.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/people/feelings/EmotionKind.h"

namespace Doduva::Bola {
class BolaView;
class IBindable;
}  // namespace Doduva::Bola

namespace Doduva::Emotion {

class PersonalityProfile;

class EnemyEmotionController : public Component {
 public:
  static constexpr int Order = 150;  // turns the head that the animation has posed
  static constexpr bool Single = true;

  EmotionKind CurrentKind() const { return kind_; }
  const PersonalityProfile* Profile() const { return resolvedProfile_.get(); }  // null without feelings
  bool IsBindStarted() const { return bindStarted_; }
  Vec3 BodyCenter() const { return bodyCenter_; }

  // ---- For gimmicks
  void SetGimmickPoseHold(bool hold);  // somebody else poses the body: nothing that it feels moves it
  bool GimmickPoseHold() const { return gimmickPoseHold_; }
  void ShutdownNow();                  // feels nothing any more
  // Looks there for at least so long, turning its head so far; 0 degrees: as far as usual.
  void RequestGlance(Vec3 point, float seconds, float maxAngleDeg);
  void RequestAttentionGaze(float seconds, float maxAngleDeg);  // the same at the bola that it watches
  bool CanHeadLookAt(Vec3 point) const;
  std::optional<Vec3> TryGetApproachingAttentionBola() const;  // its middle, while it watches one that comes nearer

  // ---- What it notices, told by EmotionPerceptionHub
  void OnBolaSweep(Bola::BolaView& bola, Vec3 from, Vec3 to);
  void OnBolaMissed(Bola::BolaView& bola, Vec3 position);
  void OnAllyBound(Bola::IBindable& target, Vec3 position);
  void OnAllyHarmed(Bola::IBindable& victim, Vec3 position);
  void OnHazardBurst(Vec3 position);
  void OnSelfHarmed(Vec3 position);

 private:
  EmotionKind kind_ = EmotionKind::Neutral;
  std::shared_ptr<PersonalityProfile> resolvedProfile_;
  bool bindStarted_ = false, gimmickPoseHold_ = false;
  Vec3 bodyCenter_{};
};

}  // namespace Doduva::Emotion
