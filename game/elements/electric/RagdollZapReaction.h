// What electricity does to somebody: whoever is bound alone may shoot up into the air, everybody else is stunned on the
// spot. Older tables have a short twitch; with Level::zapStunV2Enabled people tremble, stiffen, stare and scream.
#pragma once

#include "game/Names.h"
#include "game/elements/ElementReaction.h"
#include "game/people/bound/ConvulsionScreamLoop.h"
#include "game/people/face/choice/FaceEmotionTags.h"
#include "game/people/face/reactions/DamageFace.h"

namespace Doduva {
class Level;
}

namespace Doduva::Bola {

class RagdollZapReaction : public ElementReaction {
 public:
  struct ZapStunPlan {
    float duration = 0.8f;  // s
    float frequencyHz = 18;
    float torque = 12;  // rad/s²
    bool vibration = false, pose = false, scream = false, face = false, handsUp = false;
  };
  static ZapStunPlan ResolveZapStun(const BolaElementDefinition& element, bool v2Enabled, bool handsUpEnabled);
  static bool ResolveZapStunV2(const Level* level);

  bool IsShocked() const { return shockRemaining_ > 0; }

  void OnElementBindReaction(const std::shared_ptr<BolaElementDefinition>& element, Vec3 hitPoint) override;
  void OnFrame() override;
  void OnDisable() override;

 private:
  void Stun(const std::shared_ptr<BolaElementDefinition>& element, const ZapStunPlan& plan);
  void Scream(const std::shared_ptr<BolaElementDefinition>& element, float seconds);
  void PlayShockedFace(float seconds);
  void RestoreFace();

  ConvulsionScreamLoop scream_;
  DamageFace face_{FaceEmotionTags::DamageElectric};
  float faceRemaining_ = 0;   // s
  float shockRemaining_ = 0;  // s, with or without a face
};

}  // namespace Doduva::Bola
